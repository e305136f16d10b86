/*
 * Paints the strip from the places that Rearrange has settled. The order makes the overlaps right:
 * background, unselected tabs from last to first, the line along the page, the selected tab that
 * breaks this line, and the scrolling buttons on top. A tab gets its face from skin pictures, or
 * from a polygon when there are none for it, and then its image and caption. Faces are described
 * along the strip and away from the page, so the same code serves all four sides.
 */
#include "kvztabset.h"

#include "platform/base/text.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {

TKVZTabSet::State TKVZTabSet::StateOf(int tab) const
{
    // Selected wins over hot. The values also count the groups of three pictures in PaintSkinFace.
    return tab == TabIndex() ? kSelected : tab == hot_ ? kHot : kNormal;
}

void TKVZTabSet::Paint()
{
    // During updates the list may already differ from spans_, so only the stored picture is shown.
    if (updates_ > 0) {
        canvas_.Copy(0, 0, seen_before_, seen_before_.Area());
        return;
    }
    if (!Transparent) {
        TColor const color = ParentBackground ? Color : BackgroundColor;
        canvas_.FillRect(ClientRect(), DitherBackground ? ColorChannelsChange(color, 30) : color);
    }
    // Each lies over the next, and the selected one over all.
    for (int tab = Tabs.Count() - 1; tab >= 0; tab--)
        if (tab != TabIndex())
            PaintTab(tab);
    // Must stand between the two: it closes off the other tabs, and the selected one paints over
    // it to look joined to its page.
    PaintBaseLine();
    if (TabIndex() >= 0)
        PaintTab(TabIndex());
    if (Overflows())
        for (int button : {kBack, kForward})
            PaintButton(button);
}

void TKVZTabSet::PaintBaseLine()
{
    // Only slanted tabs in 3D without a skin have this second line, one pixel further from the
    // page.
    if (!Element() && Style == tssTabs && BorderStyle == sRect3D)
        canvas_.Line(At(0, 1), At(Length(), 1), OuterIsLight() ? clBtnFace : cl3DDkShadow);
    canvas_.Line(At(0, 0), At(Length(), 0), Element() ? *BorderColor : Outer());
}

void TKVZTabSet::PaintTab(int tab)
{
    if (!HasPlace(tab))
        return;
    State const state = StateOf(tab);
    Span const span = SpanOf(tab);
    if (!PaintSkinFace(span, state))
        PaintFlatFace(span, state);
    // PaintFlatFace makes a page at rest two pixels lower, so its content is centred in what
    // remains: 22 of a depth of 24.
    int const lower = Style == tssPages && state == kNormal ? 2 : 0;
    PaintContent(tab, Area(span, {0, depth_ - lower}));
}

// Three pictures along the tab; for pages twice, since their outer part keeps its thickness. False when some are
// missing.
bool TKVZTabSet::PaintSkinFace(Span span, State state)
{
    if (!Element())
        return false;
    const SkinPictures& pictures = Element()->GetPictures();
    int const count = pictures.CountWithoutMasks();
    int const bars = Style == tssPages ? 2 : 1;
    // Pictures are ordered by side, then state, then piece. A selected slanted tab on the left
    // begins at 9 * 2 + 3 * 2 = 24; pages have twice as many and begin at 48. If the skin ends
    // before the group does, PaintTab falls back to the flat face.
    int const first = (9 * Direction + 3 * state) * bars;
    if (first + 3 * bars > count)
        return false;

    auto const paint = [&](int picture, Span along, Span away) {
        auto const pieces = pictures.Pieces(picture, 3, count);
        if (Horizontal())
            DrawSkinBarHorz(canvas_, Area(along, away), pieces, true);
        else
            DrawSkinBarVert(canvas_, Area(along, away), pieces, true);
    };
    if (Style == tssTabs) {
        // Reaches two pixels past both ends, so neighbours overlap by four and the painting order
        // shows.
        paint(first, {span.from - 2, span.to + 2}, {0, depth_});
        return true;
    }
    bool const outer_first = Direction == tsdTop || Direction == tsdLeft;
    // On top and left the three outer pictures come before the inner ones, otherwise after them.
    int const outer = first + (outer_first ? 0 : 3);
    int const inner = first + (outer_first ? 3 : 0);
    // Only the inner part stretches. With a depth of 24 and outer pictures 4 thick, it fills 0 to
    // 20 and the outer part 20 to 24.
    int const edge = depth_ - (Horizontal() ? pictures[outer].Height() : pictures[outer].Width());
    paint(inner, span, {0, edge});
    paint(outer, span, {edge, depth_});
    return true;
}

// Pages have upright sides, which are lower while nothing happens and have cut corners under the pointer.
void TKVZTabSet::PaintFlatFace(Span span, State state)
{
    bool const pages = Style == tssPages;
    bool const selected = state == kSelected;
    int const slope = pages ? 0 : 3;
    int const cut = pages && state == kHot ? 2 : 0;
    int const outer = depth_ - 1 - (pages && state == kNormal ? 2 : 0);
    // Slanted tabs reach one pixel further at either end and so overlap, while pages only touch.
    int const from = span.from - (pages ? 0 : 1);
    int const to = span.to - (pages ? 1 : 0);
    // Runs from the page up one side, across and back down. A slanted tab from 5 to 65 with a
    // depth of 17 gives (4, 0), (7, 16) twice, (62, 16) twice and (65, 0); the corners coincide
    // because cut is 0. A hot page from 0 to 60 with a depth of 24 turns off at (0, 21) towards
    // (2, 23).
    TPoint const corners[] = {At(from, 0), At(from + slope, outer - cut), At(from + slope + cut, outer),
        At(to - slope - cut, outer), At(to - slope, outer - cut), At(to, 0)};

    TColor const face = selected ? SelectedColor : UnselectedColor;
    // Unselected slanted tabs of a transparent strip are outlines only, and what lies behind shows
    // through.
    if (pages || selected || !Transparent)
        canvas_.Polygon(corners, face, face);
    // Slanted tabs have bevels inside a dark outline. The selected one has none where the light falls on it.
    bool const bevelled = !pages && BorderStyle == sRect3D;
    bool const lit = selected && OuterIsLight();
    TColor const around = lit ? clBtnFace : cl3DDkShadow;
    auto const outline = std::span(corners);
    // The last three corners are the side at the tab's end, the middle two the outer edge and the
    // first three the side at its start.
    canvas_.Polyline(outline.subspan(3, 3), bevelled ? around : Dark());
    canvas_.Line(corners[2], corners[3], bevelled && !lit ? around : Outer());
    canvas_.Polyline(outline.first(3), bevelled ? around : Light());
    if (!selected)
        return;
    if (bevelled) {
        // The bevels run one pixel inside the outline.
        canvas_.Line(At(from + 1, 0), At(from + slope + 1, outer), clBtnHighlight);
        canvas_.Line(At(to - 1, 0), At(to - slope - 1, outer), clBtnShadow);
    }
    // Open to the page.
    canvas_.Line(At(from + 1, 0), At(to, 0), face);
}

void TKVZTabSet::PaintContent(int tab, TRect room)
{
    // The selected tab gets HotFont under the pointer as well. Rearrange measures with Font alone,
    // so a larger HotFont gets no more room.
    canvas_.Font = tab == hot_ && (HotTrack || Element()) ? HotFont : Font;
    room = Horizontal() ? room.Inset(kCaptionMargin, 0) : room.Inset(0, kCaptionMargin);
    if (HasImage(tab)) {
        TSize const size{images_->Width(), images_->Height()};
        TKVZPositionImage const position = ImagePosition(tab);
        if (!IsBeside(position))
            room = Horizontal() ? room.Inset(0, 2) : room.Inset(2, 0);
        // The image is centred both ways first, then moved along one axis to its side, and the
        // caption keeps the rest. In a room from 11 to 59 an image 16 wide at sLeft takes 11 to
        // 27, and with a gap of 4 the caption's room begins at 31.
        TRect place = TRect::At(room.Centre() - TPoint{size.width / 2, size.height / 2}, size);
        int const gap = SeparatorSize;
        if (position == sLeft) {
            place = place.Moved(room.left - place.left, 0);
            room.left = place.right + gap;
        } else if (position == sRight) {
            place = place.Moved(room.right - place.right, 0);
            room.right = place.left - gap;
        } else if (position == sTop) {
            place = place.Moved(0, room.top - place.top);
            room.top = place.bottom + gap;
        } else {
            place = place.Moved(0, room.bottom - place.bottom);
            room.bottom = place.top - gap;
        }
        // The mask drops the position that SetImagePos stores above the image.
        images_->Draw(canvas_, place.left, place.top, Tabs.Data(tab) & 255);
    }
    PaintCaption(Tabs[tab], room);
}

void TKVZTabSet::PaintCaption(const std::string& caption, const TRect& room)
{
    TSize const text = canvas_.TextExtent(caption);
    // Turned text is placed by its own beginning, so width and height change roles. A text of 40
    // by 12 around (10, 50) starts at (4, 70) and runs up on the left, or at (16, 30) and runs
    // down on the right.
    TPoint const centre = room.Centre();
    if (Horizontal())
        canvas_.TextOut(centre.x - text.width / 2, centre.y - text.height / 2, caption);
    else if (!LettersOrientation && Direction == tsdLeft)
        canvas_.TextOut(centre.x - text.height / 2, centre.y + text.width / 2, caption, ttUp);
    else if (!LettersOrientation)
        canvas_.TextOut(centre.x + text.height / 2, centre.y - text.width / 2, caption, ttDown);
    else {
        int y = room.top;
        for (size_t begin = 0; begin < caption.size(); y += LetterStep()) {
            // A letter may take several bytes, so the text is cut where the next letter begins.
            size_t const end = base::NextLetter(caption, begin);
            std::string const letter = caption.substr(begin, end - begin);
            canvas_.TextOut(centre.x - canvas_.TextWidth(letter) / 2, y, letter);
            begin = end;
        }
    }
}

void TKVZTabSet::PaintButton(int button)
{
    TRect const rect = ButtonRect(button);
    bool const enabled = button == kBack ? first_ > 0 : first_ < last_first_;
    // A button with nowhere to scroll never looks pressed. A pressed one swaps its bevel colours,
    // and its arrow moves by one pixel both ways, since down counts as 1.
    bool const down = enabled && pressed_ == button;
    canvas_.RoundRect(rect, 0, BorderColor, ParentBackground || Transparent ? Color : BackgroundColor);
    if (BorderStyle == sRect3D)
        canvas_.FrameRect(rect.Inset(1), down ? clBtnShadow : clBtnHighlight, down ? clBtnHighlight : clBtnShadow);
    PaintArrow(rect.Moved(down, down), button, enabled);
}

// With a shaft behind its head. It is black until a program chooses the border's colour, and then a little darker than
// that.
void TKVZTabSet::PaintArrow(const TRect& rect, int button, bool enabled)
{
    constexpr TArrow kArrows[2][2] = {{arUp, arDown}, {arLeft, arRight}};
    bool const back = button == kBack;
    bool const chosen = !Element() && BorderColor != cl3DDkShadow;
    TColor const color = !enabled ? *BorderColor : chosen ? ColorChannelsChange(BorderColor, -30) : clBlack;
    // The shaft lies on the side away from the arrow's point: further along for the back arrow,
    // nearer the start for the forward one.
    int const shaft = back ? 7 : 3;
    if (Horizontal()) {
        DrawArrow(canvas_, rect.Moved(-back, 0), kArrows[true][button], color);
        canvas_.FillRect(TRect::At(rect.TopLeft() + TPoint{shaft, 5}, {2, 3}), color);
    } else {
        DrawArrow(canvas_, rect.Moved(0, -back), kArrows[false][button], color);
        canvas_.FillRect(TRect::At(rect.TopLeft() + TPoint{5, shaft}, {3, 2}), color);
    }
}

}
