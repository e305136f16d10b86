/*
 * Paints the board and makes the pictures of transitions. PaintItems walks the cells from the
 * first one shown and paints slide and transition of each; LookOf picks the state that PaintBorder
 * turns into a skin piece or plain lines, and the content goes into the room it returns.
 * Transitions at rest come from previews_, filled on demand and emptied by SamplesChanged, while
 * the one under the pointer is composed anew for the current phase_.
 */
#include "common/controls/drawing.h"
#include "common/skin/palette/palette.h"
#include "common/windows/kivgraphics.h"
#include "storyboard.h"

namespace pictoreel {
namespace {

constexpr int kBorder = 2;
constexpr double kStill = 0.45; // how far a transition at rest is

// The whole picture, as large as it fits.
void DrawFitted(TCanvas& canvas, const TRect& room, const TBitmap& picture)
{
    // Also keeps the scale below from dividing by zero.
    if (picture.Empty() || room.Empty())
        return;
    // The smaller ratio wins: a picture of 200 x 100 in a room of 40 x 40 is scaled by 0.2 to 40 x
    // 20 and starts 10 pixels down.
    double const scale = std::min(double(room.Width()) / picture.Width(), double(room.Height()) / picture.Height());
    TSize const size{static_cast<int>(picture.Width() * scale), static_cast<int>(picture.Height() * scale)};
    TPoint const place{(room.Width() - size.width) / 2, (room.Height() - size.height) / 2};
    canvas.SmoothDraw(TRect::At(room.TopLeft() + place, size), picture, picture.Area());
}

}

void StoryBoard::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    if (Focused())
        DrawFocusFrame(canvas, ClientRect(), SkinData());
    PaintItems(canvas);
}

void StoryBoard::PaintItems(TCanvas& canvas)
{
    TRect const clip = canvas.Clip();
    // Cells at the edges may reach over the frame or the scroll bar; the clip cuts them there. The
    // old clip is put back at the end.
    canvas.SetClip(clip & Inside());
    // Has no upper bound by count: behind the end item ItemAt answers null, and the rest of the
    // view fills with empty, disabled borders.
    for (int i = FirstShown(); Shows(i); i++) {
        PaintFrame(canvas, i);
        PaintTransition(canvas, i);
    }
    // Comes after the cells so that it lies over them.
    canvas.FillRect(mark_, skin::kAccent);
    canvas.SetClip(clip);
}

// Borders.

StoryBoard::Look StoryBoard::LookOf(const SBItem* item, SBItemType type) const
{
    // The order of the tests is the priority: disabled, then selected, then hot. An item selected
    // with sbiNone matches neither its slide nor its transition here, so neither looks selected.
    if (!item || !(type == sbiFrame ? item->Frame.Enabled : item->Transition.Enabled))
        return lkDisabled;
    if (selected_.Is(item, type) && (GetSkinData() || Focused() || !HideSelection))
        return lkSelected;
    return hot_.Is(item, type) ? lkHot : lkNormal;
}

const TKVZStoryBoardSkinData::Cells& StoryBoard::CellsOf(Look look) const
{
    // Needs skin data, so callers check for it first. The array must stay in the order of the Look
    // enum, which indexes it.
    auto const& record = *GetSkinData();
    const TKVZStoryBoardSkinData::Cells* const cells[] = {
        &record.Normal, &record.Active, &record.Selected, &record.Disabled};
    return *cells[look];
}

TColor StoryBoard::LineColor(Look look) const
{
    if (look == lkDisabled)
        return clBtnShadow;
    return look == lkSelected && Focused() ? ColorChannelsChange(clHighlight, -40) : clHighlight;
}

// Answers with the room inside.
TRect StoryBoard::PaintBorder(TCanvas& canvas, const TRect& rect, SBItemType type, Look look) const
{
    if (auto* const record = GetSkinData()) {
        SkinPiece const piece = type == sbiFrame ? CellsOf(look).Frame : CellsOf(look).Trans;
        DrawSkinRect(canvas, rect, SkinData()->Picture(*record), piece);
        return piece.ClientIn(rect);
    }
    canvas.FrameRect(rect, LineColor(look));
    // The second line goes one pixel outside rect, so the room inside is the same for each look
    // and the content doesn't jump.
    if (look == lkHot || look == lkSelected)
        canvas.FrameRect(rect.Inset(-1), LineColor(look));
    return rect.Inset(kBorder);
}

// Slides.

void StoryBoard::PaintFrame(TCanvas& canvas, int index)
{
    SBItem* const item = ItemAt(index);
    Look const look = LookOf(item, sbiFrame);
    TRect const room = PaintBorder(canvas, FrameRect(index), sbiFrame, look);
    if (!item)
        return;
    const SBFrame& frame = item->Frame;
    if (!frame.Picture->Empty()) {
        DrawFitted(canvas, room, frame.Picture);
        // Badges line up from the top right corner to the left: with right at 100 and widths of 12
        // and 10, the effect is drawn at 88 and the colour correction at 78. If the first is off,
        // the second takes its place.
        int right = room.right;
        for (const TBitmap* badge :
            {frame.Effect ? &*EffectImage : nullptr, frame.ColorCorrection ? &*ColorCorrectionImage : nullptr})
            if (badge) {
                right -= badge->Width();
                canvas.Draw(right, room.top, *badge);
            }
    } else {
        auto* const record = GetSkinData();
        canvas.Font = record ? TFont(record->TextFont) : Font->With(clBtnText);
        canvas.TextRect(room.Inset(1), *frame.Text,
            {.horizontal = taCenter, .vertical = taVerticalCenter, .wrap = true, .ellipsis = true});
    }
    if (!frame.Caption->empty())
        PaintCaption(canvas, *item, CaptionRect(index), look);
    // The end item has no draw event, and the empty cells behind it have left above.
    if (item != EndItem())
        OnDrawItem(this, item, sbiFrame, canvas, room);
}

// Arrange measures with this font too, so caption_height_ fits what PaintCaption draws.
TFont StoryBoard::CaptionFont() const
{
    auto* const record = GetSkinData();
    return record ? TFont(record->CaptionFont) : Font->With(clBtnText);
}

void StoryBoard::PaintCaption(TCanvas& canvas, const SBItem& item, const TRect& rect, Look look) const
{
    const std::string& caption = item.Frame.Caption;
    auto* const record = GetSkinData();
    SkinPiece const piece = record ? SkinPiece(CellsOf(look).Caption) : SkinPiece();
    // Must be set before TextWidth, which measures with the canvas font.
    canvas.Font = CaptionFont();
    int const margins = record ? piece.place.Width() - piece.ClientIn(piece.place).Width() : 2 * kBorder;
    // The background hugs the text: 20 pixels of text with margins of 4 in a place 40 wide give
    // 24, starting 8 pixels in. Longer text stops at the slide's width and ends in an ellipsis.
    int const width = std::min(canvas.TextWidth(caption) + margins, rect.Width());
    TRect const back = TRect::At({(rect.left + rect.right - width) / 2, rect.top}, {width, rect.Height()});
    if (record) {
        DrawSkinRect(canvas, back, SkinData()->Picture(*record), piece);
    } else if (selected_.Is(&item, sbiFrame)) {
        canvas.FillRect(back, LineColor(look));
        canvas.Font.color = clHighlightText;
    }
    canvas.TextRect(record ? piece.ClientIn(back) : back.Inset(kBorder, 0), caption,
        {.horizontal = taCenter, .vertical = taVerticalCenter, .ellipsis = true});
}

// Transitions.

void StoryBoard::PaintTransition(TCanvas& canvas, int index)
{
    SBItem* const item = ItemAt(index);
    Look const look = LookOf(item, sbiTransition);
    TRect const room = PaintBorder(canvas, TransitionRect(index), sbiTransition, look);
    // The end item and the empty cells get a border and nothing in it.
    if (!item || item == EndItem())
        return;
    const SBTransition& transition = item->Transition;
    if (!transition.HasEffect()) {
        PaintEmptyTransition(canvas, room);
    } else {
        bool const plays = hot_.Is(item, sbiTransition);
        const TBitmap& picture = plays ? Compose(transition.Type, phase_) : PreviewOf(transition.Type);
        canvas.SmoothDraw(room, picture, picture.Area());
    }
    OnDrawItem(this, item, sbiTransition, canvas, room);
}

void StoryBoard::PaintEmptyTransition(TCanvas& canvas, const TRect& room) const
{
    auto* const record = GetSkinData();
    if (record && !record->EmptyTransImage->Empty()) {
        TRect const& part = record->EmptyTransImage;
        // Smaller in both directions, the skin's image is centred in its own size; otherwise it is
        // stretched to the room.
        bool const fits = part.Width() < room.Width() && part.Height() < room.Height();
        TPoint const centred{(room.left + room.right - part.Width()) / 2, (room.top + room.bottom - part.Height()) / 2};
        DrawCutOut(canvas, fits ? TRect::At(centred, part.Size()) : room, SkinData()->Picture(*record), part,
            record->TransparentColor);
    } else {
        canvas.SmoothDraw(room, TransImageEmpty, TransImageEmpty->Area());
    }
}

void StoryBoard::SamplesChanged()
{
    sample_a_ = FR3::BitmapToVideoData(TransImageA, true, true);
    sample_b_ = FR3::BitmapToVideoData(TransImageB, true, true);
    // The stored previews were composed from the old samples.
    previews_.clear();
    Invalidate();
}

TBitmap StoryBoard::Compose(int type, double completeness) const
{
    // Without the compose server or one of the samples the answer is an empty bitmap, as it is
    // when composing fails.
    if (!compose_ || !sample_a_ || !sample_b_)
        return {};
    auto const composed = compose_->Compose(sample_a_.Get(), sample_b_.Get(), completeness, type);
    return composed ? FR3::VideoDataToBitmap(composed.Get()) : TBitmap();
}

const TBitmap& StoryBoard::PreviewOf(int type)
{
    // A new type starts with an empty bitmap. If composing fails it stays empty and is tried again
    // at the next paint. The reference returned holds until previews_ is cleared, since adding to
    // a std::map doesn't move its entries.
    TBitmap& preview = previews_[type];
    if (preview.Empty())
        preview = Compose(type, kStill);
    return preview;
}

}
