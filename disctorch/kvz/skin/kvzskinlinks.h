#pragma once

#include "kvzmaskedimage.h"
#include "kvzshareimage.h"
#include "skinned.h"

#include "platform/ui/draw/image_list.h"
#include "platform/ui/widgets/label.h"

namespace disctorch {

// Brings a skin to what has none of its own: labels, pictures and image lists. Each takes the element of its name, a
// label that of "TLabel" and its tag. A skin says that it has such elements by one named "TKVZSkinLinks".
class TKVZSkinLinks : public Skinned<TComponent> {
public:
    using Skinned::Skinned;

    bool Register(TComponent* component);
    void Unregister(TComponent* component) { std::erase(components_, component); }

    TRefreshItemEvent OnRefreshItem;

protected:
    std::string ElementName() const override { return "TKVZSkinLinks"; }
    void SkinChanged() override;

private:
    // False for what can't be linked.
    bool Apply(TComponent* component) const;

    std::vector<Ref<TComponent>> components_;
};

}
