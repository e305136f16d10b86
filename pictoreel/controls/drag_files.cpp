#include "drag_files.h"

namespace pictoreel {

void TKVZDragFiles::SetDragDropComponent(TWinControl* control)
{
    TDropFilesEvent const drop(this, &TKVZDragFiles::Drop);
    // Unless somebody else has taken them since.
    if (control_ && control_->OnDropFiles == drop)
        control_->OnDropFiles = before_;
    control_ = control;
    if (control_)
        before_ = std::exchange(control_->OnDropFiles, drop);
}

void TKVZDragFiles::Leave()
{
    SetDragDropComponent(nullptr);
    TComponent::Leave();
}

}
