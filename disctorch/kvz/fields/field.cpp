#include "field.h"

namespace disctorch {

// The frame of each state, then their masks.
constexpr int kFramePictures = 8;
constexpr int kToMasks = 2 * kFramePictures;

void DrawField(TCanvas& canvas, const TRect& rect, const FieldLook& look)
{
    canvas.FillRect(rect, look.face);
    if (look.style != sRect3D)
        return DrawFlatBorder(canvas, rect, look.style, look.border);
    canvas.FrameRect(rect, clBtnShadow, clBtnHighlight);
    canvas.FrameRect(rect.Inset(1), look.active ? cl3DDkShadow : look.face, clBtnFace);
}

bool HasFieldFrame(const TKVZSkinElement& element)
{
    const SkinPictures& pictures = element.GetPictures();
    return pictures.Count() >= (pictures.HasMasks() ? 2 : 1) * kToMasks;
}

TRect InsideOfFrame(const TRect& rect, const SkinPictures& frame)
{
    return {rect.left + frame[0].Width(), rect.top + frame[0].Height(), rect.right - frame[1].Width(),
        rect.bottom - frame[2].Height()};
}

void DrawFieldFrame(TCanvas& canvas, const TRect& rect, const TKVZSkinElement& frame, bool active)
{
    const SkinPictures& pictures = frame.GetPictures();
    DrawSkinFrame(canvas, rect, pictures.Pieces(active * kFramePictures, kFramePictures, kToMasks),
        frame.GetColor(active), pictures.HasMasks());
}

}
