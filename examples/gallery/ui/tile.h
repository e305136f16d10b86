#pragma once

#include "sample.h"

namespace gallery {

// The least that a control can be: it shows its state, takes the focus and is clicked with the pointer or the space
// bar.
class Tile : public ui::TWinControl {
public:
    explicit Tile(ui::TComponent* owner);

    ui::Property<bool> Dark{this, false};

    void MouseEnter() override;
    void MouseLeave() override;
    void MouseDown(ui::TMouseButton button, ui::TShiftState shift, int x, int y) override;
    void KeyDown(ui::TKey& key, ui::TShiftState shift) override;
    void DoEnter() override;
    void DoExit() override;

protected:
    void Paint() override;
};

}
