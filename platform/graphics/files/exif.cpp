#include "exif.h"

#include <libexif/exif-data.h>
#include <memory>

namespace graphics {

Orientation ExifOrientation(std::span<const uint8_t> block)
{
    std::unique_ptr<ExifData, decltype(&exif_data_unref)> const data(
        exif_data_new_from_data(block.data(), static_cast<unsigned>(block.size())), &exif_data_unref);
    if (!data)
        return Orientation::Normal;
    ExifEntry* const entry = exif_content_get_entry(data->ifd[EXIF_IFD_0], EXIF_TAG_ORIENTATION);
    if (!entry || entry->format != EXIF_FORMAT_SHORT || entry->size < 2)
        return Orientation::Normal;
    int const orientation = exif_get_short(entry->data, exif_data_get_byte_order(data.get()));
    return orientation >= 1 && orientation <= 8 ? static_cast<Orientation>(orientation) : Orientation::Normal;
}

}
