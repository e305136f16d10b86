#include "pictures.h"

#include "platform/ui/draw/picture_effects.h"

namespace disctorch {
namespace {

constexpr int kFramePieces = 8;
constexpr int kBothFrames = 2 * kFramePieces;

void Stretch(TCanvas& canvas, const TRect& target, const TBitmap& picture)
{
    canvas.SmoothDraw(target, picture, picture.Area());
}

// Where the middle of a bar begins and ends.
struct Cuts {
    int first;
    int second;

    Cuts(int begin, int end, int start_size, int end_size) : first(begin + start_size), second(end - end_size)
    {
        if (first > second)
            first = second = begin + (end - begin) / 2;
    }
};

}

SkinPictures::SkinPictures(const TBitmap& bitmap, std::span<const TRect> places, bool has_masks) : has_masks_(has_masks)
{
    TBitmap const source = has_masks ? bitmap : WithoutColor(bitmap, clFuchsia);
    for (const TRect& place : places) {
        TRect const part = place & source.Area();
        TBitmap& picture = pictures_.emplace_back(part.Width(), part.Height());
        TCanvas(picture).Copy(0, 0, source, part);
    }
}

const TBitmap& SkinPictures::operator[](int index) const
{
    static const TBitmap none;
    return index >= 0 && index < Count() ? pictures_[index] : none;
}

TSize SkinPictures::PartSize(int index) const
{
    constexpr int kLargest = 100;
    TSize const size = (*this)[index].Size();
    return {std::min(size.width, kLargest), std::min(size.height, kLargest)};
}

std::vector<TBitmap> SkinPictures::Pieces(int first, int count, int to_masks) const
{
    std::vector<TBitmap> pieces;
    for (int i = first; i < first + count; i++)
        pieces.push_back(has_masks_ ? WithMask((*this)[i], (*this)[i + to_masks]) : (*this)[i]);
    return pieces;
}

void DrawSkinFrame(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, TColor inside, bool clear)
{
    auto const [left, top, right, bottom] = rect;
    auto const width = [&](int i) { return pieces[i].Width(); };
    auto const height = [&](int i) { return pieces[i].Height(); };
    TRect const places[] = {
        {left, top, left + width(0), top + height(0)},
        {right - width(1), top, right, top + height(1)},
        {left, bottom - height(2), left + width(2), bottom},
        {right - width(3), bottom - height(3), right, bottom},
        {left + width(0), top, right - width(1), top + height(4)},
        {left + width(2), bottom - height(5), right - width(3), bottom},
        {left, top + height(0), left + width(6), bottom - height(2)},
        {right - width(7), top + height(1), right, bottom - height(3)},
    };
    canvas.FillRect(rect, inside);
    for (int i : {4, 5, 6, 7, 0, 1, 2, 3}) {
        if (clear)
            canvas.Clear(places[i]);
        Stretch(canvas, places[i], pieces[i]);
    }
}

TRect InsideOfFrame(const TRect& rect, const SkinPictures& frame)
{
    return {rect.left + frame[0].Width(), rect.top + frame[0].Height(), rect.right - frame[1].Width(),
        rect.bottom - frame[2].Height()};
}

bool HasActiveFrame(const SkinPictures& pictures)
{
    return pictures.CountWithoutMasks() >= kBothFrames;
}

void DrawActiveFrame(TCanvas& canvas, const TRect& rect, const SkinPictures& pictures, bool active, TColor inside,
    FrameOf kind, int first)
{
    auto const pieces = pictures.Pieces(first + active * kFramePieces, kFramePieces, kBothFrames);
    DrawSkinFrame(canvas, rect, pieces, inside, pictures.HasMasks() || kind == FrameOf::kBox);
}

void DrawSkinBarHorz(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, bool full)
{
    Cuts const cuts(rect.left, rect.right, pieces[0].Width(), pieces[2].Width());
    auto const bottom = [&](const TBitmap& piece) { return full ? rect.bottom : rect.top + piece.Height(); };
    Stretch(canvas, {cuts.first, rect.top, cuts.second, bottom(pieces[1])}, pieces[1]);
    Stretch(canvas, {rect.left, rect.top, cuts.first, bottom(pieces[0])}, pieces[0]);
    Stretch(canvas, {cuts.second, rect.top, rect.right, bottom(pieces[2])}, pieces[2]);
}

void DrawSkinBarVert(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, bool full)
{
    Cuts const cuts(rect.top, rect.bottom, pieces[0].Height(), pieces[2].Height());
    auto const right = [&](const TBitmap& piece) { return full ? rect.right : rect.left + piece.Width(); };
    Stretch(canvas, {rect.left, cuts.first, right(pieces[1]), cuts.second}, pieces[1]);
    Stretch(canvas, {rect.left, rect.top, right(pieces[0]), cuts.first}, pieces[0]);
    Stretch(canvas, {rect.left, cuts.second, right(pieces[2]), rect.bottom}, pieces[2]);
}

}
