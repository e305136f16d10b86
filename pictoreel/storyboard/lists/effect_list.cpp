/*
 * Answers questions about a flat list of effects by cutting it into runs of equal category. The
 * runs are found anew for each question about a single category, so a changed list needs no other
 * update; the name, id and count methods all go through Effects.
 */
#include "effect_list.h"

namespace pictoreel {

std::vector<std::span<const EffectsByCategory::Effect>> EffectsByCategory::Categories() const
{
    std::vector<std::span<const Effect>> categories;
    for (auto begin = effects_.begin(); begin != effects_.end();) {
        // The run ends at the first effect of another category. It holds at least the effect at
        // begin, so no category is empty and the loop moves on.
        auto const end = std::find_if(
            begin, effects_.end(), [&](const Effect& effect) { return effect.category != begin->category; });
        categories.emplace_back(begin, end);
        begin = end;
    }
    return categories;
}

std::span<const EffectsByCategory::Effect> EffectsByCategory::Effects(int category) const
{
    if (category < 0)
        return effects_;
    auto const categories = Categories();
    return category < static_cast<int>(categories.size()) ? categories[category] : std::span<const Effect>();
}

std::string EffectsByCategory::GetCategoryName(int category) const
{
    auto const effects = Effects(category);
    return category < 0 || effects.empty() ? "" : effects[0].category;
}

int EffectsByCategory::GetEffectsCount(int category) const
{
    auto const effects = Effects(category);
    // No effects means that the category is out of range. Of the 17 sound effects, category 0 has
    // 7, while category 9 gives 17.
    return static_cast<int>(effects.empty() ? effects_.size() : effects.size());
}

const EffectsByCategory::Effect* EffectsByCategory::Find(int category, int index) const
{
    auto const effects = Effects(category);
    return index >= 0 && index < static_cast<int>(effects.size()) ? &effects[index] : nullptr;
}

std::string EffectsByCategory::GetEffectName(int category, int index) const
{
    const Effect* const effect = Find(category, index);
    return effect ? effect->name : "";
}

int EffectsByCategory::GetEffectID(int category, int index) const
{
    const Effect* const effect = Find(category, index);
    return effect ? effect->id : -1;
}

}
