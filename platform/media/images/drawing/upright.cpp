/*
 * Gives an upright copy of a picture by leaving the pixels to Reorient and looking after size,
 * aspect and time itself.
 */
#include "upright.h"

#include "platform/media/frames.h"

#include <utility>

namespace images {

ComPtr<IKIVUncompressedVideoFrame> TurnUpright(
    ComPtr<IKIVUncompressedVideoFrame> picture, graphics::Orientation orientation)
{
    // The same object comes back when there is nothing to turn.
    if (!picture || orientation == graphics::Orientation::Normal)
        return picture;
    int32_t width = picture->Width(), height = picture->Height();
    int32_t aspect_x = picture->AspectRatioX(), aspect_y = picture->AspectRatioY();
    // The new frame must have its sides swapped before Reorient fills it.
    if (SwapsSides(orientation)) {
        std::swap(width, height);
        std::swap(aspect_x, aspect_y);
    }
    auto upright = media::MakeFrame(width, height, aspect_x, aspect_y);
    if (!upright)
        return nullptr;
    media::CopyTime(*picture, *upright);
    Reorient(media::View(*picture), orientation, media::Target(*upright));
    return upright;
}

}
