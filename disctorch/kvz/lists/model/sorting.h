#pragma once

#include "platform/ui/core/closure.h"

#include <string>

namespace disctorch {

enum TKVZSortType { sNone, sText, sData, sBoth };

// A negative answer puts the first item behind the second.
template <class Item>
using TKVZCompareEvent = ui::Closure<void(ui::TComponent* sender, Item* first, Item* second, int data, int& compare)>;

// By the listener when there is one, unless the texts are to decide; these ascend by their bytes.
template <class Item>
bool BelongsAfter(TKVZSortType type, const TKVZCompareEvent<Item>& on_compare, ui::TComponent* sender, Item* first,
    Item* second, const std::string& first_text, const std::string& second_text)
{
    if (type == sText || !on_compare)
        return first_text > second_text;
    int compare = 0;
    on_compare(sender, first, second, 0, compare);
    return compare < 0;
}

}
