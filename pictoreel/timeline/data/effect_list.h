#pragma once

#include "effect.h"
#include "list.h"

namespace TimeLineEditing {

// The effects of one kind on a line object. Every operation announces itself, also when an index does not exist and
// nothing is done.
class EffectList : public TimeLineDataObject, public List<Effect> {
public:
    explicit EffectList(TimeLineObject* line_object) : owner_(line_object) { }
    TimeLineObject* GetParent() override { return owner_; }

    Effect* Insert(int index) override;
    void Remove(int index) override;
    void Move(int from, int to) override;
    void Exchange(int first, int second) override;
    void Clear() override;

    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    std::unique_ptr<Effect> CreateItem() override { return std::make_unique<Effect>(this); }

    TimeLineObject* owner_;
};

}
