#pragma once

#include "list_views.h"
#include "platform/media/images.h"

#include <span>

namespace pictoreel {

// Effects by category, in the order in which people see them. A negative category is all of them in a row.
class EffectsByCategory {
public:
    using Effect = TransitionInfo; // those of one category stand together
    explicit EffectsByCategory(std::vector<Effect> effects = {}) : effects_(std::move(effects)) { }

    int GetCategoriesCount() const { return static_cast<int>(Categories().size()); }
    std::string GetCategoryName(int category) const; // empty out of range
    // Out of range: of all categories.
    int GetEffectsCount(int category) const;
    // Out of range: an empty name, and the id -1.
    std::string GetEffectName(int category, int index) const;
    int GetEffectID(int category, int index) const;

protected:
    std::span<const Effect> Effects(int category) const;
    std::vector<Effect> effects_;

private:
    std::vector<std::span<const Effect>> Categories() const;
    const Effect* Find(int category, int index) const;
};

// A list view that shows such effects. Its items have an EffectID.
template <std::derived_from<TStaticListView> List, class Item>
class EffectList : public List, public EffectsByCategory {
public:
    using List::List;

    void Fill(int category)
    {
        this->Items.BeginUpdate();
        this->Items.Clear();
        for (const Effect& effect : Effects(category))
            AddItem(effect.name, effect.id);
        this->Items.EndUpdate();
        this->SetItemFocused(this->Items[0]);
        this->SetSelected(this->Items[0]);
    }

    // One more behind those that are listed.
    Item* AddItem(const std::string& name, int id)
    {
        auto* const item = static_cast<Item*>(this->Items.Add());
        item->Caption = name;
        item->EffectID = id;
        return item;
    }

protected:
    std::unique_ptr<TListItem> CreateListItem() override { return std::make_unique<Item>(this); }
};

}
