/*
 * Lays out a strip of tabs, scrolls it and turns the pointer into a selection. Rearrange measures
 * the tabs one after another into spans_, then settles depth_, last_first_ and first_, on which
 * hit testing, scrolling and painting rest; whatever changes a measure has to end there. Places
 * are counted along the strip and away from the page, and only At knows on which side the page
 * lies. A selection goes through SetTabIndex, which asks OnChange before it touches the list.
 */
#include "kvztabset.h"

namespace disctorch {
namespace {

constexpr int kLeastHeight = 17;

constexpr int kImageMargin = 5; // in both directions across the strip
// Indexed by kBack and kForward. The buttons are 12 long, so in a strip of 200 they take 174 to
// 185 and 185 to 196 and share one line of pixels.
constexpr int kButtonFromEnd[] = {26, 15}; // where the buttons that scroll begin

// The positions as the tabs store them.
constexpr TKVZPositionImage kPositions[] = {sLeft, sTop, sRight, sBottom};

}

TKVZTabSet::TKVZTabSet(TComponent* owner) : Skinned(owner)
{
    ControlStyle = {csCaptureMouse, csDoubleClicks};
    Tabs.OnChange = {this, &TKVZTabSet::ListChanged};
    Tabs.OnShift = {this, &TKVZTabSet::SelectionShifts};
}

// Tabs.

void TKVZTabSet::ListChanged()
{
    // After a change of the list the old index may mean another tab, so none is hot until the
    // pointer moves again.
    hot_ = -1;
    Rearrange();
}

// The selected tab stays the same one, so nobody can refuse.
void TKVZTabSet::SelectionShifts(int index)
{
    bool ignored = true;
    OnChange(this, index, ignored);
}

void TKVZTabSet::SetTabs(const TStringList& captions)
{
    Tabs.Clear();
    Tabs.AddStrings(captions);
    SetTabIndex(0);
}

void TKVZTabSet::SetTabIndex(int index)
{
    // Without tabs both limits are -1, so SetTabs with an empty list ends with no selection.
    index = std::clamp(index, -1, Tabs.Count() - 1);
    if (index == TabIndex())
        return;
    bool allow = true;
    // The listener still finds the old TabIndex here. If it refuses, the old tab is the one
    // scrolled into view below.
    OnChange(this, index, allow);
    if (allow)
        Tabs.Select(index);
    ShowTab(TabIndex());
    Invalidate();
}

void TKVZTabSet::SetImagePos(int tab, int image, TKVZPositionImage position)
{
    int const place = static_cast<int>(std::ranges::find(kPositions, position) - kPositions);
    // The low eight bits hold the image and the next two its position. Image 3 at sRight becomes 3
    // + 256 * 2 = 515, from which ImagePosition gets 515 / 256 % 4 = 2.
    Tabs.SetData(tab, image < 0 ? TKVZTabList::kNoImage : (image & 255) + 256 * place);
}

TKVZPositionImage TKVZTabSet::ImagePosition(int tab) const
{
    return kPositions[Tabs.Data(tab) / 256 % 4];
}

void TKVZTabSet::SetImageList(TImageList* images)
{
    Closure<void()> const changed(this, &TKVZTabSet::Rearrange);
    // Removing comes before adding, so setting the same list again leaves one subscription and a
    // replaced list no longer calls here.
    if (images_)
        images_->OnChange.Remove(changed);
    images_ = images;
    if (images_)
        images_->OnChange.Add(changed);
    Rearrange();
}

// Layout.

void TKVZTabSet::BeginUpdate()
{
    // Updates nest, and only the outermost one takes the picture that Paint shows meanwhile.
    if (updates_++ == 0)
        seen_before_ = Picture();
}

void TKVZTabSet::EndUpdate()
{
    // A surplus call stays at zero. While an outer update is open, Rearrange returns at once.
    updates_ = std::max(updates_ - 1, 0);
    Rearrange();
}

void TKVZTabSet::Rearrange()
{
    if (updates_ > 0)
        return;
    canvas_.Font = Font;
    int depth = std::max<int>(TabHeight, kLeastHeight);
    if (Style == tssTabs && Element()) {
        // A skin has nine pictures for each side, so tsdTop begins at 9. The thickness of the
        // first one replaces TabHeight.
        const TBitmap& start = Element()->GetPictures()[9 * Direction];
        int const height = Horizontal() ? start.Height() : start.Width();
        depth = height > 0 ? height : depth;
    } else if (Style == tssPages)
        depth = Horizontal() ? Height() : Width();
    depth = std::max(depth, CaptionDepth());

    TSize const image = images_ ? TSize{images_->Width(), images_->Height()} : TSize();
    int const image_length = Horizontal() ? image.width : image.height;
    int const image_depth = Horizontal() ? image.height : image.width;
    spans_.clear();
    int end = FirstMargin();
    for (int i = 0; i < Tabs.Count(); i++) {
        int length = CaptionLength(Tabs[i]) + 2 * kCaptionMargin;
        if (HasImage(i)) {
            // An image beside the caption makes the tab longer, otherwise deeper. With an image of
            // 16 by 16, a separator of 4 and a caption 40 long, a tab takes 40 + 12 + 20 = 72 or
            // stays at 52.
            bool const beside = IsBeside(ImagePosition(i));
            length += beside ? image_length + SeparatorSize : 0;
            depth =
                std::max(depth, image_depth + kImageMargin + (beside ? 0 : canvas_.TextHeight("Q") + *SeparatorSize));
        }
        spans_.push_back({end, end + length});
        end += length;
    }

    depth_ = depth;
    last_first_ = 0;
    // Finds the first tab from which the rest fits. Three tabs of 60 after a margin of 5 end at
    // 185; in a length of 140 tab 0 needs 185 and tab 1 needs 185 - 65 + 5 = 125, so the result is
    // 1. Zero means that nothing overflows.
    while (last_first_ < Tabs.Count() - 1 && end - spans_[last_first_].from + FirstMargin() > Length())
        last_first_++;
    first_ = std::clamp(first_, 0, last_first_);
    Invalidate();
    // If this leads back here through Resize, the strip already has the depth it needs and the
    // second pass sets the same one.
    if (Style == tssPages)
        Horizontal() ? SetHeight(depth_) : SetWidth(depth_);
}

void TKVZTabSet::Resize()
{
    Rearrange();
    Skinned::Resize();
}

// With room on both sides; a page that is not selected has less of it.
int TKVZTabSet::CaptionDepth() const
{
    int const margin = Style == tssPages ? 5 : 3;
    return margin + (Horizontal() || !LettersOrientation ? canvas_.TextHeight("Q") : canvas_.TextWidth("W"));
}

int TKVZTabSet::CaptionLength(const std::string& caption) const
{
    if (Horizontal() || !LettersOrientation)
        return canvas_.TextWidth(caption);
    // Reserves at least the LetterStep by which PaintCaption goes down, so the letters don't run
    // past their tab.
    int const letters = static_cast<int>(canvas_.LetterPlaces(caption).size()) - 1;
    return letters * std::max(canvas_.TextWidth("Q") + 3, LetterStep());
}

TPoint TKVZTabSet::At(int along, int away) const
{
    switch (*Direction) {
    case tsdBottom:
        return {along, away};
    case tsdTop:
        return {along, Height() - 1 - away};
    case tsdLeft:
        return {Width() - 1 - away, along};
    default:
        return {away, along};
    }
}

TRect TKVZTabSet::Area(Span along, Span away) const
{
    // At mirrors for some sides, so the two corners can come in either order. With tabs on top and
    // a height of 20, along 5 to 65 and away 0 to 17 give the corners (5, 19) and (64, 3), hence
    // the rectangle 5, 3, 65, 20.
    TPoint const first = At(along.from, away.from);
    TPoint const last = At(along.to - 1, away.to - 1);
    return {std::min(first.x, last.x), std::min(first.y, last.y), std::max(first.x, last.x) + 1,
        std::max(first.y, last.y) + 1};
}

TKVZTabSet::Span TKVZTabSet::SpanOf(int tab) const
{
    // Moves the first shown tab to the margin; those before it get places further back, down to
    // negative ones. The tab must have a span.
    int const scrolled = Overflows() ? spans_[first_].from - FirstMargin() : 0;
    return {spans_[tab].from - scrolled, spans_[tab].to - scrolled};
}

void TKVZTabSet::ShowTab(int tab)
{
    if (!HasPlace(tab) || !Overflows())
        return;
    // Goes back if the tab lies before the first shown one, then forward until its end clears the
    // back button. It stops at the tab itself, so one that is too long shows its beginning.
    first_ = std::min(first_, tab);
    while (first_ < std::min(tab, last_first_) && SpanOf(tab).to > Length() - kButtonFromEnd[kBack])
        first_++;
}

TRect TKVZTabSet::ItemRect(int tab) const
{
    return HasPlace(tab) ? Area(SpanOf(tab), {0, depth_}) : TRect();
}

// Two small squares at the end of the strip.
TRect TKVZTabSet::ButtonRect(int button) const
{
    int const place = Length() - kButtonFromEnd[button];
    return Horizontal() ? TRect{place, 3, place + 12, 16} : TRect{3, place, 16, place + 12};
}

int TKVZTabSet::ButtonAt(TPoint point) const
{
    // The forward button is asked first because it is painted last, over the line they share.
    for (int button : {kForward, kBack})
        if (Overflows() && ButtonRect(button).Has(point))
            return button;
    return kNoButton;
}

int TKVZTabSet::TabAt(TPoint point) const
{
    // Tabs may run on beneath the buttons, where a press must scroll and not select.
    for (int tab = Tabs.Count() - 1; tab >= 0; tab--)
        if (ItemRect(tab).Has(point) && ButtonAt(point) == kNoButton)
            return tab;
    return -1;
}

// Pointer. The strip scrolls when its button is released.

void TKVZTabSet::MouseDown(TMouseButton, TShiftState, int x, int y)
{
    held_ = true;
    pressed_ = ButtonAt({x, y});
    Invalidate();
    if (int const tab = TabAt({x, y}); tab >= 0)
        SetTabIndex(tab);
}

void TKVZTabSet::MouseMove(TShiftState, int x, int y)
{
    // While the mouse is held, a button counts as pressed only under the pointer, so leaving it
    // before the release calls the scrolling off.
    int const pressed = held_ ? ButtonAt({x, y}) : kNoButton;
    int const hot = TabAt({x, y});
    if (std::exchange(pressed_, pressed) != pressed || std::exchange(hot_, hot) != hot)
        Invalidate();
}

void TKVZTabSet::MouseUp(TMouseButton, TShiftState, int, int)
{
    if (pressed_ != kNoButton)
        first_ = std::clamp(first_ + (pressed_ == kBack ? -1 : 1), 0, last_first_);
    MouseCancel();
}

void TKVZTabSet::MouseCancel()
{
    held_ = false;
    pressed_ = kNoButton;
    Invalidate();
}

void TKVZTabSet::MouseLeave()
{
    hot_ = -1;
    Invalidate();
    Skinned::MouseLeave();
}

// Skin.

void TKVZTabSet::SkinChanged()
{
    // A change of Style comes here too, since ElementName differs for each style.
    if (const TKVZSkinElement* const element = Element())
        BorderColor = element->GetColor(0);
    TakeSkinFonts(HotFont);
    Rearrange();
    Skinned::SkinChanged();
}

}
