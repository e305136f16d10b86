#include "drag_files.h"

namespace pictoreel {

void TKVZDragFiles::SetDragDropComponent(TWinControl* control)
{
    if (control_)
        control_->OnDropFiles = nullptr;
    control_ = control;
    if (control_)
        control_->OnDropFiles = {this, &TKVZDragFiles::Drop};
}

}
