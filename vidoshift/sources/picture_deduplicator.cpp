/*
 * Keeps a copy of the last distinct picture and compares newcomers with it, first by content id,
 * then by format and bytes. An equal picture is answered with a copy of the kept one.
 */
#include "picture_deduplicator.h"

#include "platform/media/frames.h"

#include <cstring>

namespace vidoshift {
namespace {

bool Equal(const IKIVUncompressedVideoFrame& a, const IKIVUncompressedVideoFrame& b)
{
    return a.Width() == b.Width() && a.Height() == b.Height() && a.ColorSpace() == b.ColorSpace() &&
        a.AspectRatioX() == b.AspectRatioX() && a.AspectRatioY() == b.AspectRatioY() && a.DataSize() == b.DataSize() &&
        std::memcmp(a.Data(), b.Data(), a.DataSize()) == 0;
}

}

ComPtr<IKIVUncompressedVideoFrame> PictureDeduplicator::Deduplicate(ComPtr<IKIVUncompressedVideoFrame> picture)
{
    if (!picture || (last_ && last_->ContentId() == picture->ContentId()))
        return picture;
    if (!last_ || !Equal(*last_, *picture)) {
        last_ = media::Copy(picture);
        return picture;
    }
    auto const same = media::Copy(last_);
    // The scene is the same but the moment is not.
    media::CopyTime(*picture, *same);
    return same;
}

}
