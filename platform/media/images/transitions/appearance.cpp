/*
 * Lets a picture come or go by running a transition between it and an empty picture of its size,
 * in buffers kept between calls.
 */
#include "appearance.h"

namespace images {

const Texture& Appearance::Show(const Texture& picture, double shape, double there)
{
    if (id_ <= 0 || there >= 1)
        return picture;
    int32_t const width = picture.Whole().width, height = picture.Whole().height;
    ptrdiff_t const stride = width * ptrdiff_t(4);
    nothing_.resize(size_t(stride) * height);
    pixels_.resize(nothing_.size());
    PixelTarget const target{pixels_.data(), stride, width, height};
    Texture nothing;
    nothing.Set({nothing_.data(), stride, width, height});
    Stage const stage(target, shape);
    // Going runs the transition towards nothing: 0.25 there is 0.75 of the way.
    if (way_ == Way::Comes)
        transition_.Draw(nothing, picture, there, stage);
    else
        transition_.Draw(picture, nothing, 1 - there, stage);
    shown_.Set(target);
    return shown_;
}

}
