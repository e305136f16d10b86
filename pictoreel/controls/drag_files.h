#pragma once

#include "platform/ui/control/win_control.h"

namespace pictoreel {

using namespace ui;

// Lets one control at a time take files that are dropped on it from outside.
class TKVZDragFiles : public TComponent {
public:
    using TComponent::TComponent;
    ~TKVZDragFiles() override { TKVZDragFiles::Leave(); }

    TWinControl* DragDropComponent() const { return control_; }
    void SetDragDropComponent(TWinControl* control);

    Closure<void(TComponent*, const std::vector<std::string>& paths)> OnDragFinish;

protected:
    void Leave() override;

private:
    void Drop(const std::vector<std::string>& paths, TPoint) { OnDragFinish(this, paths); }

    Ref<TWinControl> control_;
    TDropFilesEvent before_; // who took the control's files
};

}
