#include "parts.h"

namespace skin::kvz {

TBitmap Draw(TSize size, const Box& box, TColor behind)
{
    TBitmap picture(size.width, size.height);
    TCanvas canvas(picture);
    if (behind != clNone)
        canvas.FillRect(picture.Area(), behind);
    DrawBox(canvas, picture.Area(), box);
    return picture;
}

TBitmap Part(const TBitmap& picture, const TRect& part)
{
    TBitmap cut(part.Width(), part.Height());
    TCanvas(cut).Copy(0, 0, picture, part);
    return cut;
}

KvzSkinRecord Record(const std::string& name, std::vector<TColor> colors, std::vector<int32_t> data)
{
    KvzSkinRecord record;
    record.name = name;
    record.colors = std::move(colors);
    record.data = std::move(data);
    return record;
}

std::vector<TBitmap> Frame(const Box& box, int side)
{
    constexpr int kCorner = 4, kSize = 2 * kCorner + 1, kEnd = kSize - kCorner;
    TBitmap const whole = Draw({kSize, kSize}, box);
    std::vector<TBitmap> pieces;
    for (const TRect& part : {TRect{0, 0, kCorner, kCorner}, {kEnd, 0, kSize, kCorner}, {0, kEnd, kCorner, kSize},
             {kEnd, kEnd, kSize, kSize}, {kCorner, 0, kEnd, side}, {kCorner, kSize - side, kEnd, kSize},
             {0, kCorner, side, kEnd}, {kSize - side, kCorner, kSize, kEnd}})
        pieces.push_back(Part(whole, part));
    return pieces;
}

std::vector<TBitmap> Frames()
{
    std::vector<TBitmap> soft = Frame({kPaper, kLine}, 2);
    std::ranges::copy(Frame({kPaper, kAccent}, 2), std::back_inserter(soft));
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    return pictures;
}

void Append(std::vector<TBitmap>& pictures, const std::vector<TBitmap>& soft)
{
    pictures.insert(pictures.end(), soft.begin(), soft.end());
    std::ranges::transform(soft, std::back_inserter(pictures), KvzSkinRecord::MaskOf);
}

}
