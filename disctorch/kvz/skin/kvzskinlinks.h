#pragma once

#include "skinned.h"

namespace disctorch {

// Brings a skin to what has none of its own: labels, shapes, pictures and image lists. Each takes the element of its
// name; a label takes that of "TLabel" and its tag, a shape that of "TShape" and its tag. A skin says that it has such
// elements by one named "TKVZSkinLinks".
class TKVZSkinLinks : public Skinned<TComponent> {
public:
    using Skinned::Skinned;

    bool Register(TComponent* component);
    void Unregister(TComponent* component) { std::erase(components_, component); }
    int GetRefreshingCount() const
    {
        return std::ranges::count_if(components_, [](TComponent* component) { return component; });
    }

    TRefreshItemEvent OnRefreshItem;

protected:
    std::string ElementName() const override { return "TKVZSkinLinks"; }
    void SkinChanged() override;

private:
    // False for what can't be linked.
    bool Apply(TComponent* component) const;

    std::vector<Ref<TComponent>> components_;
};

// What registers itself with the links that it is given.
template <std::derived_from<TComponent> Base>
class SkinLinked : public Base {
public:
    using Base::Base;

    TKVZSkinLinks* SkinLinks() const { return links_; }
    void SetSkinLinks(TKVZSkinLinks* links)
    {
        if (links == SkinLinks())
            return;
        if (links_)
            links_->Unregister(this);
        links_ = links && links->Register(this) ? links : nullptr;
    }

private:
    Ref<TKVZSkinLinks> links_;
};

}
