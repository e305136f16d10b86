/*
 * Shows a hint once the pointer has rested on a control, and hides it again after a while. One
 * timer serves both phases: it runs out either with no tip visible, which shows one, or with a
 * visible tip, which hides it. A move cancels both and starts the wait anew where a hint is due,
 * except within the area of the shown hint. The long text doesn't wait and follows the pointer at
 * once.
 */
#include "hints.h"

#include "application.h"
#include "drag.h"
#include "mouse.h"

namespace ui {
namespace {

constexpr int kWidest = 400;
constexpr int kBelowPointer = 20;
constexpr TTextLayout kLayout{.wrap = true};

// The first control that shows hints, or that doesn't leave it to its parent, decides.
bool ShowsHint(const TControl* control)
{
    while (control && !control->ShowHint && control->ParentShowHint)
        control = control->Parent();
    return control && control->ShowHint;
}

std::string NearestHint(const TControl* control)
{
    while (control && control->Hint.empty())
        control = control->Parent();
    return control ? control->Hint : "";
}

std::string ShortHint(const TControl* control)
{
    std::string const hint = NearestHint(control);
    // "Save|Saves the file" gives "Save"; without a "|" find returns npos and substr keeps
    // everything.
    return hint.substr(0, hint.find('|'));
}

}

TTipWindow::TTipWindow(TComponent* owner) : TForm(owner, fkTip)
{
    BorderStyle = bsNone;
    Color = clInfoBk;
    Font = Font->With(clInfoText);
}

void TTipWindow::ShowAt(TPoint place, const std::string& text)
{
    Caption = text;
    TSize const extent = canvas_.LayoutExtent(text, kWidest, kLayout);
    TSize const size{extent.width + 2 * kTextPlace.x, extent.height + 2 * kTextPlace.y};
    TRect const screen = Screen().WorkArea(place);
    // Left and top win when the tip is larger than the work area. With a right edge of 1920 and a
    // width of 100, a place at 1900 becomes 1820.
    SetBounds(TRect::At({std::max(std::min(place.x, screen.right - size.width), screen.left),
                            std::max(std::min(place.y, screen.bottom - size.height), screen.top)},
        size));
    Invalidate();
    Show();
}

void TTipWindow::Paint()
{
    canvas_.FrameRect(ClientRect(), clInfoText);
    canvas_.TextRect(ClientRect().Inset(kTextPlace.x, kTextPlace.y), *Caption, kLayout);
}

Hints& Hints::Main()
{
    static auto* const hints = new Hints;
    return *hints;
}

Hints::Hints()
{
    timer_.SetEnabled(false);
    timer_.OnTimer = {this, &Hints::TimeOver};
}

void Hints::SetWindow(std::unique_ptr<TTipWindow> tip)
{
    Cancel();
    tip_ = std::move(tip);
}

void Hints::TellLongText()
{
    std::string const hint = NearestHint(Mouse::Main().Inside());
    std::string const text = hint.substr(hint.find('|') + 1); // all of it where there is no "|"
    // Stored before the call, so OnHint already finds the new text in LongText.
    if (std::exchange(long_text_, text) != text)
        Application().OnHint();
}

void Hints::PointerLeft()
{
    Cancel();
    TellLongText();
}

void Hints::PointerMoved()
{
    TellLongText();
    // The timer runs on, so moving about in the area doesn't keep the tip open longer.
    if (tip_ && tip_->Visible() && area_.Has(Mouse::Main().Place()))
        return;
    Cancel();
    if (DragDrop::Main().Source() || !ShowsHint(Mouse::Main().Inside()))
        return;
    timer_.SetInterval(Application().HintPause);
    timer_.SetEnabled(true);
}

void Hints::TimeOver(TComponent*)
{
    if (tip_ && tip_->Visible())
        Cancel();
    else
        Activate(Mouse::Main().Place());
}

void Hints::Activate(TPoint screen)
{
    Cancel();
    TControl* const control = Screen().ControlAt(screen, true);
    if (!ShowsHint(control))
        return;
    TControl::HintRequest request{
        ShortHint(control), screen + TPoint{0, kBelowPointer}, control->ClientRect(), control->ScreenToClient(screen)};
    if (!control->HintShow(request) || request.text.empty())
        return;
    area_ = request.area.Moved(control->ClientToScreen({}));
    if (!tip_)
        tip_ = std::make_unique<TTipWindow>(nullptr);
    tip_->Font = request.font;
    // Moved back by the margin, so that the text and not the window's corner starts at the place.
    tip_->ShowAt(request.over_text ? request.place - TTipWindow::kTextPlace : request.place, request.text);
    timer_.SetInterval(request.time > 0 ? request.time : Application().HintHidePause);
    timer_.SetEnabled(true);
}

void Hints::Cancel()
{
    timer_.SetEnabled(false);
    if (tip_)
        tip_->Hide();
}

}
