/*
 * Reads from an Exif block how a picture is turned, and copies pictures upright. ExifOrientation
 * gives 1 to 8, which TurnedUpright turns into a starting corner and two steps through the old
 * pixels, so that one loop serves every turn and mirroring.
 */
#include "orientation.h"

#include "platform/media/pixels.h"

#include <algorithm>
#include <cstring>
#include <libexif/exif-data.h>
#include <memory>

namespace images {

int ExifOrientation(std::span<const uint8_t> block)
{
    // Owns the entry found below too, so that one needs no freeing.
    std::unique_ptr<ExifData, decltype(&exif_data_unref)> const data(
        exif_data_new_from_data(block.data(), static_cast<unsigned>(block.size())), &exif_data_unref);
    if (!data)
        return 1;
    ExifEntry* const entry = exif_content_get_entry(data->ifd[EXIF_IFD_0], EXIF_TAG_ORIENTATION);
    // Format and size are checked before two bytes are read from the entry.
    if (!entry || entry->format != EXIF_FORMAT_SHORT || entry->size < 2)
        return 1;
    // The block says itself in which order its bytes stand.
    int const orientation = exif_get_short(entry->data, exif_data_get_byte_order(data.get()));
    return orientation >= 1 && orientation <= 8 ? orientation : 1;
}

ComPtr<IKIVUncompressedVideoFrame> TurnedUpright(ComPtr<IKIVUncompressedVideoFrame> picture, int orientation)
{
    // Upright pictures come back as they are, not copied.
    if (!picture || orientation <= 1)
        return picture;
    int32_t const width = IsSideways(orientation) ? picture->Height() : picture->Width();
    int32_t const height = IsSideways(orientation) ? picture->Width() : picture->Height();
    auto turned = media::MakeFrame(width, height, width, height);
    if (!turned)
        return nullptr;

    // Where the upright picture's top left pixel lies, and the steps to its right and lower neighbours.
    media::PixelView const old = media::View(*picture);
    bool const from_right = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
    bool const from_bottom = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    const uint8_t* const corner =
        old.Row(from_bottom ? old.height - 1 : 0) + (from_right ? (old.width - 1) * ptrdiff_t(4) : 0);
    ptrdiff_t right = from_right ? -4 : 4;
    ptrdiff_t down = from_bottom ? -old.stride : old.stride;
    // On its side, a step right in the new picture is a step up or down in the old one.
    // Orientation 6 starts at the bottom left with steps 4 and -stride; swapped, the first new row
    // climbs the old left column.
    if (IsSideways(orientation))
        std::swap(right, down);

    // Small tiles keep the rows that are read and written in the processor's cache.
    constexpr int32_t kTile = 32;
    media::PixelTarget const target = media::Target(*turned);
    for (int32_t top = 0; top < height; top += kTile) {
        for (int32_t left = 0; left < width; left += kTile) {
            // Tiles at the edge are cut: a width of 70 gives 32, 32 and 6.
            int32_t const end = std::min(left + kTile, width);
            for (int32_t y = top; y < std::min(top + kTile, height); y++) {
                // Found anew for each row of a tile, as `down` may be negative or only one pixel
                // long.
                const uint8_t* from = corner + y * down + left * right;
                uint8_t* to = target.Row(y) + left * 4;
                for (int32_t x = left; x < end; x++, from += right, to += 4)
                    std::memcpy(to, from, 4);
            }
        }
    }
    return turned;
}

}
