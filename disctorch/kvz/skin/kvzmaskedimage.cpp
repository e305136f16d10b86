#include "kvzmaskedimage.h"

#include "platform/base/files.h"
#include "platform/ui/control/application.h"
#include "platform/ui/draw/picture_effects.h"

namespace disctorch {

TKVZMaskedImage::TKVZMaskedImage(TComponent* owner) : SkinLinked(owner)
{
    ControlStyle = {csCaptureMouse, csDoubleClicks};
    SetBounds(0, 0, 105, 105);
}

// Where the parent aligns it, only the side that is free follows the picture.
void TKVZMaskedImage::PictureChanged()
{
    Invalidate();
    if (!AutoSiz || Picture->Empty() || Align == alClient)
        return;
    bool const across = Align == alTop || Align == alBottom, down = Align == alLeft || Align == alRight;
    SetBounds(Left(), Top(), across ? Width() : Picture->Width(), down ? Height() : Picture->Height());
}

void TKVZMaskedImage::Resize()
{
    PictureChanged();
    PictureControl::Resize();
}

bool TKVZMaskedImage::LoadFromFile(const std::string& path)
{
    uintmax_t size = 0;
    base::Descriptor const file = base::OpenFile(path, size);
    if (!file)
        return false;
    std::vector<uint8_t> bytes(size);
    size_t length = 0;
    auto const read_to = [&](int percent) {
        size_t const wanted = size * percent / 100 - length;
        auto const got = base::ReadUpTo(file, reinterpret_cast<char*>(bytes.data()) + length, wanted);
        length += got.value_or(0);
        return got == wanted;
    };

    Ref<TKVZMaskedImage> const self = this;
    TBitmap const before = Picture;
    Progress(psStarting, 0);
    // Few parts, since each is decoded anew from the beginning of the file.
    for (int percent : {25, 50, 75}) {
        if (!self || !read_to(percent))
            break;
        if (IncrementalDisplay)
            if (TBitmap const part = TBitmap::Decode(std::span(bytes).first(length)); !part.Empty())
                Picture = part;
        Progress(psRunning, percent);
    }
    if (!self)
        return false;
    TBitmap const whole = read_to(100) ? TBitmap::Decode(bytes) : TBitmap();
    Picture = whole.Empty() ? before : whole;
    Progress(psEnding, 100);
    return !whole.Empty();
}

void TKVZMaskedImage::Progress(TProgressStage stage, int percent)
{
    bool const redraw = stage == psRunning;
    if (redraw && IncrementalDisplay && Form())
        Form()->Present();
    Application().Guard([&] { OnProgress(this, stage, percent, redraw, Picture->Area(), ""); });
}

void TKVZMaskedImage::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft && shift.Has(ssDouble))
        DblClick();
    PictureControl::MouseDown(button, shift, x, y);
}

void TKVZMaskedImage::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    PictureControl::MouseUp(button, shift, x, y);
    if (Enabled() && ClientRect().Has({x, y}))
        Click();
}

void TKVZMaskedImage::Paint()
{
    if (MaskPicture->Empty() || MaskPicture->Size() != Picture->Size())
        PictureControl::Paint();
    else
        canvas_.Draw(0, 0, WithMask(Picture, MaskPicture));
}

}
