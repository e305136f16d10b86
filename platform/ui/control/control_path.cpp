/*
 * Brings told_ to end_ one control at a time, up to the nearest common ancestor and then down.
 */
#include "control_path.h"

#include "application.h"

namespace ui {

bool Within(const TControl* inner, const TControl* outer)
{
    while (inner && inner != outer)
        inner = inner->Parent();
    return inner;
}

void ControlPath::MoveTo(TControl* end)
{
    auto const tell = [](TControl* control, Told what) { Application().Guard([=] { (control->*what)(); }); };
    end_ = end;
    // told_ moves on before its handler runs and end_ is read anew each round, so a nested MoveTo
    // finishes the walk and this loop then stops.
    while (told_ != end_) {
        if (told_ && !Within(end_, told_)) {
            TControl* const left = std::exchange(told_, told_->Parent());
            tell(left, left_);
        } else {
            TControl* next = end_;
            while (next->Parent() != told_)
                next = next->Parent();
            told_ = next;
            tell(next, entered_);
        }
    }
}

void ControlPath::Forget(const TControl& going)
{
    if (Within(end_, &going))
        end_ = going.Parent();
    if (Within(told_, &going))
        told_ = going.Parent();
}

}
