/*
 * Paints the background, rows, clips and texts of the timeline and gives out the colours and
 * measures that depend on its skin. A painter looks up a skin record by type and name through
 * Find; with one it cuts pieces out of the skin's picture, without one it draws plain shapes in
 * palette colours. Nothing is kept between calls: selection, enabling and the group under a
 * dragged track are read from the items while painting. DrawOffset, ExpandButtonSize and
 * ClipMargins read the same records as the painters, so that sizes and pictures agree.
 */
#include "look.h"

#include "common/controls/skin_records.h"
#include "timeline.h"
#include "track_area.h"

namespace pictoreel::look {
namespace {

using namespace common;

struct ClipColors {
    TColor inside;
    TColor frame;
    // Also used for fades and for the diagonal of an overlap.
    TColor curve;
};

// `enabled` is passed apart from the clip because a curve can be disabled on a clip that is not.
// Look() is used as an index into kColors, so it has to be 0, 1 or 2. The result refers to a
// static table and may be kept.
const ClipColors& ColorsOf(const TKIVSelection3& clip, bool enabled)
{
    static constexpr ClipColors kDisabled{Hex(0xeceff3), skin::kLine, skin::kDisabledText};
    static constexpr ClipColors kColors[] = {
        {skin::kSelection, skin::kSelectionLine, skin::kAccent},
        {skin::kAmber, skin::kAmberLine, skin::kDarkAmber},
        {skin::kGreen, skin::kGreenLine, skin::kDarkGreen},
    };
    return enabled ? kColors[clip.Look()] : kDisabled;
}
const ClipColors& ColorsOf(const TKIVSelection3& clip)
{
    return ColorsOf(clip, clip.Enabled());
}

// Null when there is no skin as well as when the skin has no such record. A result that is not
// null therefore proves that SkinData() is there, and the painters use it without asking again.
template <class Record>
const Record* Find(const TKIVTimeLine3& timeline, const std::string& name)
{
    return timeline.SkinData() ? timeline.SkinData()->Find<Record>(name) : nullptr;
}
template <class Record>
const Record* Find(const TKIVDrawItem3& item)
{
    return Find<Record>(item.TimeLine(), item.SkinName());
}

// A state without a picture of its own looks like the normal one.
const TRect& InState(
    const TKIVDrawItem3& item, bool selected, const TRect& normal, const TRect& active, const TRect& disabled)
{
    // Being disabled goes before being selected. A disabled item for which the skin has no
    // disabled picture falls through, and may then still look selected.
    if (!item.Enabled() && !disabled.Empty())
        return disabled;
    return selected && !active.Empty() ? active : normal;
}

// Call it only with a record that came from Find, since it uses SkinData() unchecked. Track and
// group records pass through here too.
void DrawMainPiece(
    TCanvas& canvas, const TKIVDrawItem3& item, bool selected, const TKIVSelectionSkinData& record, const TRect& target)
{
    TRect const& place = InState(item, selected, record.SkinRect, record.ActivedRect, record.DisabledRect);
    DrawSkinRect(canvas, target, item.TimeLine().SkinData()->Picture(record), record.Piece(place));
}

// The body lies between two end pieces while the ruler's cursor has limits.
void DrawTrack(TCanvas& canvas, const TKIVLine3& track, const TKIVLineSkinData& record, const TRect& rect)
{
    TKIVTimeLine3 const& timeline = track.TimeLine();
    TBitmap const& picture = timeline.SkinData()->Picture(record);
    bool const selected = track.Selected();
    int const head = timeline.HeadWidth;
    TRect body{head, rect.top, rect.right, rect.bottom};
    // False when the skin has none.
    auto const end = [&](const SkinCutValue& normal, const TRect& active, const TRect& disabled, const TRect& target) {
        // Only the place changes with the state; the rest of the cut is that of the normal piece.
        // When the place is empty the caller leaves the body as it is, so the body covers that
        // stretch.
        SkinPiece piece = normal;
        piece.place = InState(track, selected, normal.Place, active, disabled);
        DrawSkinRect(canvas, target, picture, piece);
        return !piece.place.Empty();
    };
    if (TKIVScaleSlider3 const* const scale = timeline.Scale()) {
        // A negative limit means none. With the header ending at 100 and the limit at pixel 180,
        // the left piece covers 100 to 180 and the body begins at 180. A limit scrolled behind the
        // header gives no piece, and one beyond the right edge is held to that edge.
        int const first = std::min(timeline.PixelOf(scale->MinCursorPos()), rect.right);
        if (scale->MinCursorPos() >= 0 && first > head &&
            end(record.LeftLine, record.SelLeftLineRect, record.DisLeftLineRect, {head, rect.top, first, rect.bottom}))
            body.left = first;
        // The mirror of the left end: a limit that lies left of the header's edge is held there,
        // so that the right piece never runs into the header.
        int const last = std::max(timeline.PixelOf(scale->MaxCursorPos()), head);
        if (scale->MaxCursorPos() >= 0 && last < rect.right &&
            end(record.RightLine, record.SelRightLineRect, record.DisRightLineRect,
                {last, rect.top, rect.right, rect.bottom}))
            body.right = last;
    }
    DrawMainPiece(canvas, track, selected, record, body);
    SkinPiece header = record.Header;
    header.place = InState(track, selected, header.place, record.HeaderSelectedRect, record.HeaderDisabledRect);
    DrawSkinRect(canvas, {track.HeadOffset(), rect.top, head, rect.bottom}, picture, header);
}

// A group that a dragged track would join looks selected. Painting and ExpandButtonSize both
// choose here, so the button's size is that of the picture shown.
const TRect& ButtonPicture(const TKIVLineGroup3& group, const TKIVGroupLineSkinData& record)
{
    bool const selected = group.Selected() || group.TimeLine().Area().DropGroup() == &group;
    return group.Expanded()
        ? InState(group, selected, record.OpenHeaderRect, record.OpenHeaderSelectedRect, record.OpenHeaderDisabledRect)
        : InState(group, selected, record.HeaderRect, record.HeaderSelectedRect, record.HeaderDisabledRect);
}

// The button's rectangle is relative to its row, and `top` brings it to where the row is drawn.
void PaintExpandButton(TCanvas& canvas, const TKIVLineGroup3& group, int top, bool selected)
{
    TRect const button = group.ExpandButton().Moved(0, top);
    if (button.Empty())
        return;
    if (auto* const record = Find<TKIVGroupLineSkinData>(group)) {
        canvas.Draw(
            button.left, button.top, group.TimeLine().SkinData()->Picture(*record), ButtonPicture(group, *record));
        return;
    }
    canvas.RoundRect(button, 3, skin::kHotLine, selected ? skin::kSelection : skin::kPaper);
    // A minus, which the second bar turns into a plus while the group is collapsed. In a button of
    // 9 by 9 the bars are 5 by 1 and 1 by 5.
    canvas.FillRect(button.Inset(2, 4), skin::kMutedText);
    if (!group.Expanded())
        canvas.FillRect(button.Inset(4, 2), skin::kMutedText);
}

}

// Lines.

TColor LineColors::Of(const TKIVMarkers3& markers, int index) const
{
    // The active marker is told apart even when it is fixed, so this test comes first.
    if (index == markers.ActivedMarker())
        return active_marker;
    return markers[index]->Fixed ? fixed_marker : marker;
}

// Without a timeline, a skin or a record, the defaults in LineColors apply.
LineColors LinesOf(const TKIVTimeLine3* timeline)
{
    auto* const record = timeline ? Find<TKIVTimelineSkinData>(*timeline, timeline->SkinDataName()) : nullptr;
    if (!record)
        return {};
    // Filled by position, so the order has to follow the fields of LineColors.
    return {record->CursorColor, record->MoveCursorColor, record->FullLineColor, record->MarkerColor,
        record->ActivedMarkerColor, record->FixedMarkerColor, record->MoveRectColor};
}

void PaintFrame(TCanvas& canvas, const TRect& rect, TColor color)
{
    if (rect.Empty())
        return;
    canvas.FrameRect(rect, color);
    canvas.FrameRect(rect.Inset(1), color);
}

// Rows.

void PaintBackground(TCanvas& canvas, const TKIVTimeLine3& timeline, const TRect& rect)
{
    canvas.FillRect(rect, skin::kPaper);
    if (auto* const record = Find<TKIVTimelineSkinData>(timeline, timeline.SkinDataName()))
        DrawSkinRect(canvas, rect, timeline.SkinData()->Picture(*record), record->Piece());
}

void PaintText(TCanvas& canvas, const TKIVDrawItem3& item, const TRect& rect, TKVZAlignStyle alignment)
{
    // Only a font of the item's own brings its colour along. One taken from the timeline is drawn
    // in the standard text colour, and disabled text is grey in either case.
    TColor const color = !item.Enabled() ? skin::kDisabledText : item.OwnFont() ? item.OwnFont()->color : skin::kText;
    DrawAlignText(canvas, item.Caption(), rect, item.Font().With(color), item.TLTextAlign().value_or(alignment));
}

void PaintTrack(TCanvas& canvas, const TKIVLine3& track, const TRect& rect)
{
    if (auto* const record = Find<TKIVLineSkinData>(track)) {
        DrawTrack(canvas, track, *record, rect);
        return;
    }
    int const head = track.TimeLine().HeadWidth;
    // In plain colours a disabled track does not look selected.
    bool const selected = track.Selected() && track.Enabled();
    canvas.FillRect(rect, skin::kPaper);
    canvas.RoundRect({track.HeadOffset() + 1, rect.top + 1, head - 2, rect.bottom - 1}, 6, clNone,
        selected ? skin::kSelection : skin::kWindow);
    canvas.FillRect({head, rect.top + 1, rect.right, rect.bottom - 1}, selected ? skin::kFaintSelection : skin::kRow);
}

void PaintGroup(TCanvas& canvas, const TKIVLineGroup3& group, const TRect& rect)
{
    bool const selected = group.Selected() || group.TimeLine().Area().DropGroup() == &group;
    if (auto* const record = Find<TKIVGroupLineSkinData>(group)) {
        DrawMainPiece(canvas, group, selected, *record, rect);
    } else {
        canvas.FillRect(rect, selected ? skin::kSelection : skin::kWindow);
        canvas.FillRect({rect.left, rect.bottom - 1, rect.right, rect.bottom}, skin::kPanelLine);
    }
    // The rectangle includes the stretch by which the picture reaches up, so the button starts
    // lower by that much.
    PaintExpandButton(canvas, group, rect.top + DrawOffset(group), selected);
}

int DrawOffset(const TKIVBaseLine3& row)
{
    // The kind of row need not be known: the record of a track is tried first, then that of a
    // group. Without either the rows do not overlap.
    if (auto* const track = Find<TKIVLineSkinData>(row))
        return track->DrawOffset;
    auto* const group = Find<TKIVGroupLineSkinData>(row);
    return group ? *group->DrawOffset : 0;
}

TSize ExpandButtonSize(const TKIVLineGroup3& group)
{
    auto* const record = Find<TKIVGroupLineSkinData>(group);
    return record ? ButtonPicture(group, *record).Size() : TSize{9, 9};
}

Margins ClipMargins(const TKIVLine3& track)
{
    auto* const record = Find<TKIVLineSkinData>(track);
    return record ? Margins{record->TopSelectionOffset, record->BottomSelectionOffset} : Margins();
}

// Clips.

void PaintClip(TCanvas& canvas, const TKIVSelection3& clip, const TRect& rect, const TRect& view)
{
    // A clip may be far wider than any picture; its edges are drawn where they are near.
    constexpr int kFar = 20;
    constexpr double kRadius = 4;
    // With a view from 0 to 800, a clip from -5000 to 9000 is drawn from -20 to 820. Its rounded
    // ends then fall out of view, as they should, while an end that is in view stays where it is.
    int const left = std::max(rect.left, view.left - kFar), right = std::min(rect.right, view.right + kFar);
    if (auto* const record = Find<TKIVSelectionSkinData>(clip)) {
        DrawMainPiece(canvas, clip, clip.Selected(), *record, {left, rect.top, right, rect.bottom});
        return;
    }
    ClipColors const& colors = ColorsOf(clip);
    // A stroke lies half on either side of its path. Moving the path in by half the line's width
    // keeps the frame inside the clip's rectangle.
    double const line = clip.Selected() ? 2 : 1, inset = line / 2;
    // The radius shrinks with a narrow clip: one 5 wide that is not selected gets 2 - 0.5 = 1.5
    // instead of 4.
    TSmoothCanvas(canvas)
        .RoundRect({left + inset, rect.top + inset, right - inset, rect.bottom - inset},
            std::min(kRadius, (right - left) / 2 - inset))
        .Fill(colors.inside)
        .Stroke(clip.Selected() ? skin::kAccent : colors.frame, line);
}

void PaintOverlap(TCanvas& canvas, const TKIVSelection3& clip, const TRect& overlap)
{
    // The sign of the setting does not count. At 0.25 `through` is 0.75 and the fill gets 128 *
    // 0.75 = 96; from 1 on nothing is drawn.
    float const through = 1 - std::min(std::abs(*clip.TimeLine().TransparentCrossSelection), 1.0f);
    if (overlap.Empty() || through == 0)
        return;
    ClipColors const& colors = ColorsOf(clip);
    double const left = overlap.left, right = overlap.right, top = overlap.top, bottom = overlap.bottom;
    TSmoothCanvas smooth(canvas);
    smooth.RoundRect({left, top, right, bottom}, 0).Fill(colors.frame, static_cast<int>(128 * through));
    // A path stays after it is filled, so without a new one the stroke would also go round the
    // rectangle.
    smooth.NewPath();
    smooth.MoveTo({left, bottom}).LineTo({right, top}).Stroke(colors.curve, 1, 128);
}

TColor FadeColor(const TKIVSelection3& clip)
{
    auto* const record = Find<TKIVSelectionSkinData>(clip);
    // Without a record the clip's selection makes no difference to the fade.
    if (!record)
        return ColorsOf(clip).curve;
    return !clip.Enabled() ? record->DisabledFadeColor : clip.Selected() ? record->SelectFadeColor : record->FadeColor;
}

CurveColors ColorsOf(const TKIVEnvelope3& curve, const TKIVSelection3& clip)
{
    bool const enabled = clip.Enabled() && curve.Enabled();
    // Looked up by the curve's own skin name, not the clip's. The curve counts as disabled when
    // either of the two is.
    if (auto* const record = Find<TKIVEnvelopeSkinData>(clip.TimeLine(), curve.SkinName())) {
        if (!enabled)
            return {record->DisabledLineColor, record->DisabledPointColor};
        return curve.Selected() ? CurveColors{record->SelectedLineColor, record->SelectedPointColor}
                                : CurveColors{record->LineColor, record->PointColor};
    }
    TColor const line = ColorsOf(clip, enabled).curve;
    return {line, line};
}

}
