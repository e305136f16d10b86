#pragma once

#include "platform/ui/draw/smooth.h"
#include "platform/ui/pack/skin_piece.h"

#include <functional>

namespace skin {

using namespace ui;

// A rounded area with a line around it, both inside its rectangle.
struct Box {
    TColor inside = clNone;
    TColor line = clNone;
    double line_width = 1;
    double radius = 3;
    int margin = 0; // see-through around it
};
void DrawBox(TCanvas& canvas, const TRect& rect, const Box& box);

// Places drawings beside each other in one picture.
class Sheet {
public:
    // Draws in a rectangle that begins at 0, 0; answers with its place in the picture.
    TRect Add(TSize size, const std::function<void(TCanvas&)>& draw);
    // A box that fits any size.
    SkinPiece Add(const Box& box) { return AddAlike(std::array{box})[0]; }
    // Boxes that are cut alike, so that one can take another's place.
    template <size_t kCount>
    std::array<SkinPiece, kCount> AddAlike(const std::array<Box, kCount>& boxes)
    {
        int corner = 0;
        for (const Box& box : boxes)
            corner = std::max(corner, Corner(box));
        std::array<SkinPiece, kCount> pieces;
        std::ranges::transform(boxes, pieces.begin(), [&](const Box& box) { return AddBox(box, corner); });
        return pieces;
    }

    const TBitmap& Picture() const { return picture_; }

private:
    static constexpr int kWidth = 256;
    static int Corner(const Box& box);
    SkinPiece AddBox(const Box& box, int corner);

    TBitmap picture_;
    TPoint next_;
    int row_height_ = 0;
};

}
