#pragma once
// The pictures of a skin element, and the frames and bars that controls build from them. Whatever is see-through shows
// what lies behind the control.

#include "platform/ui/draw/canvas.h"

namespace disctorch {

using namespace ui;

// Pictures cut from one bitmap. An element with soft edges brings a grey mask for each of them, at a distance that
// every kind of control knows; the others are see-through in one colour.
class SkinPictures {
public:
    SkinPictures() = default;
    SkinPictures(const TBitmap& bitmap, std::span<const TRect> places, bool has_masks);

    int Count() const { return static_cast<int>(pictures_.size()); }
    bool HasMasks() const { return has_masks_; }
    int CountWithoutMasks() const { return Count() / (has_masks_ ? 2 : 1); }
    // An empty bitmap for an index out of range.
    const TBitmap& operator[](int index) const;
    // Of one that a control takes its measures from; a damaged skin makes nothing absurdly large.
    TSize PartSize(int index) const;
    // Some pictures in a row, with their masks applied when there are any.
    std::vector<TBitmap> Pieces(int first, int count, int to_masks) const;

private:
    std::vector<TBitmap> pictures_;
    bool has_masks_ = false;
};

// Eight pieces in the order top left, top right, bottom left, bottom right, top, bottom, left, right. The inside has
// the colour. Where pieces are see-through it shows, too, or in a clear frame what lies behind the control.
void DrawSkinFrame(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, TColor inside, bool clear);
// What the corners of an element's frame leave.
TRect InsideOfFrame(const TRect& rect, const SkinPictures& frame);

// Elements of many controls begin with such a frame for the control at rest, and another for the active one. Those of
// boxes and lists are clear, those of fields only with masks.
enum class FrameOf { kField, kBox };
bool HasActiveFrame(const SkinPictures& pictures);
void DrawActiveFrame(TCanvas& canvas, const TRect& rect, const SkinPictures& pictures, bool active, TColor inside,
    FrameOf kind, int first = 0);

// A start, a middle that stretches, and an end. They are as thick as the rectangle when full, else as they are. A bar
// too short for both ends is made of one half of each.
void DrawSkinBarHorz(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, bool full);
void DrawSkinBarVert(TCanvas& canvas, const TRect& rect, std::span<const TBitmap> pieces, bool full);

}
