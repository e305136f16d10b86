/*
 * Adds scroll bars, line lists and typed returns and tabs to the many-line edit. PlaceBars sets
 * the bars and lays out the text in the room they leave, while Scrolled carries the content size
 * and scroll place over to them.
 */
#include "memo.h"

#include "platform/ui/control/application.h"

namespace ui {

constexpr int kLinesPerNotch = 3;

TMemo::TMemo(TComponent* owner) : TCustomEdit(owner, true)
{
    for (TScrollBar* bar : {&across_, &down_}) {
        bar->SetParent(this);
        bar->OnChange = {this, &TMemo::BarMoved};
    }
    PlaceBars();
}

TStringList TMemo::Lines() const
{
    TStringList lines;
    lines.SetText(Text());
    return lines;
}

void TMemo::SetLines(const TStringList& lines)
{
    std::string text = lines.Text();
    // The last line end goes, or the text would show an empty line more.
    if (text.ends_with('\n'))
        text.pop_back();
    SetText(text);
}

// Keys.

// What a key types that is otherwise the form's.
const char* TMemo::LetterOf(TKey key, TShiftState shift) const
{
    // With WantReturns or WantTabs set, the plain key types; without it, the key needs Ctrl, and
    // the plain one is left to the form.
    auto typed = [&](bool wanted) { return !ReadOnly && shift == (wanted ? TShiftState() : TShiftState(ssCtrl)); };
    if (key == VK_RETURN && typed(WantReturns))
        return "\n";
    return key == VK_TAB && typed(WantTabs) ? "\t" : nullptr;
}

bool TMemo::WantKey(TKey key, TShiftState shift)
{
    // Must agree with KeyDown on the keys taken, which is why both ask LetterOf.
    return LetterOf(key, shift) || TCustomEdit::WantKey(key, shift);
}

void TMemo::KeyDown(TKey& key, TShiftState shift)
{
    TCustomEdit::KeyDown(key, shift);
    if (const char* const letter = LetterOf(key, shift))
        SetSelText(letter);
}

// Scrolling.

bool TMemo::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TCustomEdit::MouseWheel(shift, delta, place))
        return true;
    // When all lines fit, the wheel is reported as unused.
    if (ContentSize().height <= TextArea().Height())
        return false;
    // One notch is 120, so a delta of -240 moves the text on by six lines.
    ScrollTo(Scroll() - TPoint{0, delta / 120 * kLinesPerNotch * LineHeight()});
    return true;
}

TRect TMemo::TextArea() const
{
    TRect area = TCustomEdit::TextArea();
    if (down_.Visible())
        area.right -= kScrollBarSize;
    if (across_.Visible())
        area.bottom -= kScrollBarSize;
    return area;
}

void TMemo::PlaceBars()
{
    TRect const inside = Inside();
    // Visibility has to be settled before LayOut below, as TextArea takes off room only for
    // visible bars.
    across_.SetVisible(ScrollBars == ssHorizontal || ScrollBars == ssBoth);
    down_.SetVisible(ScrollBars == ssVertical || ScrollBars == ssBoth);
    // With both bars, each stops short of the corner so that they don't overlap.
    int const corner = ScrollBars == ssBoth ? kScrollBarSize : 0;
    across_.SetBounds({inside.left, inside.bottom - kScrollBarSize, inside.right - corner, inside.bottom});
    down_.SetBounds({inside.right - kScrollBarSize, inside.top, inside.right, inside.bottom - corner});
    LayOut();
}

void TMemo::Resize()
{
    // PlaceBars ends in LayOut, so the text is laid out again here, and the call below goes past
    // TCustomEdit to its base.
    PlaceBars();
    TCustomControl::Resize();
}

void TMemo::Scrolled()
{
    TSize const content = ContentSize();
    TSize const area = TextArea().Size();
    across_.SetRange(content.width, area.width);
    down_.SetRange(content.height, area.height);
    across_.SetPosition(Scroll().x);
    down_.SetPosition(Scroll().y);
}

}
