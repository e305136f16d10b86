#pragma once

#include "platform/ui/control/control.h"

#include <functional>

namespace ui {

// The items of any control that has some: rows, nodes, tabs, pages, slides.
struct ItemsOfControl {
    int count = 0;
    std::function<void(int index)> insert; // nothing in a control without items
    std::function<void(int index)> remove;
};

ItemsOfControl ItemsOf(TControl& control);

}
