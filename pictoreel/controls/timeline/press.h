#pragma once

#include "platform/ui/draw/geometry.h"

#include <optional>

namespace pictoreel {

// Where the mouse was pressed, until the pointer leaves that place. Moves that report the same place start no drag.
class PressPlace {
public:
    void Press(ui::TPoint place) { place_ = place; }
    bool Rests(ui::TPoint place)
    {
        if (place_ != place)
            place_ = std::nullopt;
        return place_.has_value();
    }

private:
    std::optional<ui::TPoint> place_;
};

}
