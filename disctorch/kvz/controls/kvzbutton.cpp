#include "kvzbutton.h"

#include "disctorch/kvz/skin/list_images.h"

namespace disctorch {
namespace {

// The skin element holds, for each state in the order of TSkinState, eight pictures of a frame, a colour for the face
// and one for the caption, and how far the content moves.
constexpr int kStates = 4;
constexpr int kFramePictures = 8;
constexpr int kToMasks = kStates * kFramePictures;
constexpr int kEmbossing = 8;
constexpr int kAroundCaption = 4; // both sides together
constexpr TTextLayout kCaptionLayout{.horizontal = taCenter, .ellipsis = true, .mnemonic = true};

// Where two things begin that share a length.
struct Places {
    int image, caption;
};

Places Arrange(int room, int image, int caption, int gap, int margin, bool image_first)
{
    int const edge = margin + 2;
    if (gap >= 0) {
        int const all = image + gap + caption;
        int const start = margin < 0 ? (room - all) / 2 : image_first ? edge : room - edge - all;
        return image_first ? Places{start, start + image + gap} : Places{start + caption + gap, start};
    }
    int const third = room / 3, two_thirds = 2 * room / 3;
    if (margin < 0)
        return {(image_first ? third : two_thirds) - image / 2, (image_first ? two_thirds : third) - caption / 2};
    return {image_first ? edge : room - edge - image, (room + (image_first ? image : -image) - caption) / 2};
}

}

// Behaviour.

void TKVZButton::SetDown(bool down)
{
    if (StaysDown() && std::exchange(down_, down) != down)
        Invalidate();
}

bool TKVZButton::Has(TPoint point) const
{
    return SkinnedButton::Has(point) && (Element() || !IsCutOff(point, ClientRect(), Style));
}

void TKVZButton::Click()
{
    SetDown(!down_);
    SkinnedButton::Click();
}

// Does not change whether the button is down.
bool TKVZButton::DialogChar(std::string_view letter)
{
    bool const ours = IsMarked(*Caption, letter) && CanFocus();
    if (ours)
        SkinnedButton::Click();
    return ours;
}

TSkinState TKVZButton::State(int part) const
{
    return Down() && Enabled() ? skDown : SkinnedButton::State(part);
}

void TKVZButton::ImagesChanged()
{
    for (TImageList* list : {*ImageList, *HotImageList, *DisImageList, *MaskImageList, *MaskImageListHot})
        if (list)
            list->OnChange.Add({this, &TKVZButton::Invalidate});
    Invalidate();
}

bool TKVZButton::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().CountWithoutMasks() >= kToMasks;
}

void TKVZButton::SkinChanged()
{
    TakeSkinFont();
    TakeShape();
    SkinnedButton::SkinChanged();
}

void TKVZButton::Resize()
{
    TakeShape();
    SkinnedButton::Resize();
}

void TKVZButton::TakeShape()
{
    auto* const element = Element();
    if (!SkinRegion || !element)
        return SetRegion(std::nullopt);
    TBitmap frame(Width(), Height());
    TCanvas canvas(frame);
    const SkinPictures& pictures = element->GetPictures();
    DrawSkinFrame(canvas, frame.Area(), pictures.Pieces(0, kFramePictures, kToMasks), clNone, true);
    canvas.FillRect(InsideOfFrame(frame.Area(), pictures), clBlack);
    SetRegion(TRegion::Seen(frame));
}

// Layout.

// Above or below the picture it is broken once, at the last blank that the first line has room for.
std::string TKVZButton::CaptionLines() const
{
    std::string lines = Caption;
    auto const fits = [&](size_t length) {
        return canvas_.LayoutExtent(lines.substr(0, length), 0, {.mnemonic = true}).width <= Width() - kAroundCaption;
    };
    if (PositionImage == sLeft || PositionImage == sRight || fits(lines.size()))
        return lines;
    size_t last = lines.npos;
    for (size_t blank = lines.find(' '); blank != lines.npos && fits(blank); blank = lines.find(' ', blank + 1))
        last = blank;
    if (last != lines.npos)
        lines[last] = '\n';
    return lines;
}

TKVZButton::Content TKVZButton::Layout() const
{
    bool const has_image = *ImageList && ImageIndex >= 0;
    TSize const image = has_image ? TSize{(*ImageList)->Width(), (*ImageList)->Height()} : TSize();
    int const gap = has_image ? *SizeSeparator : 0;
    bool const beside = PositionImage == sLeft || PositionImage == sRight;
    int const room = Width() - kAroundCaption - (beside ? image.width + std::max(gap, 0) : 0);
    TSize const caption = canvas_.LayoutExtent(CaptionLines(), room, kCaptionLayout);
    TPoint image_place{(Width() - image.width) / 2, (Height() - image.height) / 2};
    TPoint caption_place{(Width() - caption.width) / 2, (Height() - caption.height) / 2};
    bool const first = PositionImage == sLeft || PositionImage == sTop;
    if (beside) {
        auto const along = Arrange(Width(), image.width, caption.width, gap, Margin, first);
        image_place.x = along.image;
        caption_place.x = along.caption;
    } else {
        auto const along = Arrange(Height(), image.height, caption.height, gap, Margin, first);
        image_place.y = along.image;
        caption_place.y = along.caption;
    }
    return {TRect::At(image_place, image), TRect::At(caption_place, caption)};
}

// Painting.

bool TKVZButton::HasFace() const
{
    bool const hot_light = ButtonStyle == bsHotlight || ButtonStyle == bsChecksHotlight;
    bool const stays = Down() && !Element(); // even when disabled
    return !hot_light || stays || State() == skActive || State() == skDown;
}

void TKVZButton::Paint()
{
    if (auto* element = Element())
        PaintSkin(*element);
    else
        PaintFlat();
    if (HasFocus())
        canvas_.FocusRect(ClientRect().Inset(2));
}

void TKVZButton::PaintSkin(const TKVZSkinElement& element)
{
    int const state = State();
    if (HasFace()) {
        const SkinPictures& pictures = element.GetPictures();
        DrawSkinFrame(canvas_, ClientRect(), pictures.Pieces(state * kFramePictures, kFramePictures, kToMasks),
            element.GetColor(2 * state), pictures.HasMasks());
    }
    bool const embossed = state == skDisabled && Style == sRect3D;
    PaintContent({element.GetShift(2 * state), element.GetShift(2 * state + 1)}, TextColor(),
        embossed ? element.GetColor(kEmbossing) : clNone);
}

void TKVZButton::PaintFlat()
{
    int const state = State();
    if (HasFace() && !DrawThemeRect(canvas_, ClientRect(), "BUTTON", 1, 1 + state)) {
        TColor const from = state == skDown ? DownFaceColor : state == skActive ? ActiveFaceColor : FaceColor;
        TColor const to = state == skDown ? EndDownFaceColor : state == skActive ? EndActiveFaceColor : EndFaceColor;
        if (!Transparent)
            FillFace(canvas_, ClientRect(), from, to, Gradient);
        PaintBorder();
    }
    int const shift = state == skDown;
    if (state == skDisabled)
        PaintContent({}, TextColor(), clBtnHighlight);
    else
        PaintContent({shift, shift}, TextColor(), clNone);
}

TColor TKVZButton::TextColor() const
{
    if (auto* element = Element())
        return element->GetColor(2 * State() + 1);
    return State() == skDisabled ? cl3DDkShadow : Font->color;
}

void TKVZButton::PaintBorder()
{
    TRect const rect = ClientRect();
    bool const down = State() == skDown || Down();
    bool const lit = State() == skActive || HasFocus();
    if (Style != sRect3D) {
        DrawFlatBorder(canvas_, rect, Style,
            State() == skDown         ? DownBorderColor
                : State() == skActive ? ActiveBorderColor
                                      : BorderColor);
    } else if (down && ButtonStyle == bsButton) {
        canvas_.FrameRect(rect, cl3DDkShadow);
        canvas_.FrameRect(rect.Inset(1), clBtnShadow);
    } else if (down) {
        canvas_.FrameRect(rect, clBtnShadow, clBtnHighlight);
    } else if (lit && ButtonStyle != bsChecksHotlight) {
        canvas_.FrameRect(rect, clBtnShadow, cl3DDkShadow);
        canvas_.FrameRect(rect.Inset(1), clBtnHighlight, clBtnShadow);
    } else {
        canvas_.FrameRect(rect, clBtnHighlight, clBtnShadow);
    }
}

void TKVZButton::PaintContent(TPoint shift, TColor text, TColor embossing)
{
    auto const [image, caption] = Layout();
    if (!image.Empty())
        PaintImage(image.TopLeft() + shift);
    DrawEmbossed(canvas_, caption.Moved(shift), CaptionLines(), kCaptionLayout, text, embossing);
}

void TKVZButton::PaintImage(TPoint place)
{
    bool const disabled = State() == skDisabled, lit = !disabled && State() != skNormal;
    const TImageList* const masks = *MaskImageList;
    if (lit && *HotImageList && (!masks || *MaskImageListHot))
        DrawImage(canvas_, place, **HotImageList, masks ? *MaskImageListHot : nullptr, ImageIndex);
    else if (disabled && *DisImageList && !masks)
        DrawImage(canvas_, place, **DisImageList, nullptr, ImageIndex);
    else
        DrawImage(canvas_, place, **ImageList, masks, ImageIndex, clNone, !disabled);
}

}
