#pragma once

#include "platform/media/data.h"
#include "platform/ui/draw/bitmap.h"
#include "platform/ui/shell/items.h"

#include <functional>
#include <map>
#include <memory>

namespace pictoreel {

using namespace ui;

// A file at one time: once it is changed, it is another photo.
struct Photo {
    std::string path;
    int64_t size = 0;
    std::optional<FileDetails::Time> modified;

    auto operator<=>(const Photo&) const = default;
};

struct Thumbnail {
    TBitmap picture; // empty when the file is no picture
    TSize photo_size;
    TSize box; // that it was made to fit in
};

// The whole picture, as large as fits in the box.
TSize FitIn(TSize picture, TSize box);

// Makes thumbnails on threads of the program's and keeps those that were wanted lately.
class ThumbnailLoader {
public:
    // The picture of a file, large enough for the box; nothing when it has none. Any thread asks.
    using Reader = ComPtr<IKIVUncompressedVideoFrame> (*)(const std::string& path, TSize box);
    static ComPtr<IKIVUncompressedVideoFrame> ReadPhoto(const std::string& path, TSize box);

    // Told on the main thread when another thumbnail has come.
    explicit ThumbnailLoader(std::function<void()> arrived, Reader read = ReadPhoto);
    ~ThumbnailLoader(); // does not wait

    // Nothing before it is loaded; one for another box until the right one is.
    const Thumbnail* Find(const Photo& photo);
    // Loads these, the first one first, and nothing that was wanted before.
    void Load(std::vector<Photo> photos, TSize box);

private:
    class Work;
    void Keep(const Photo& photo, Thumbnail thumbnail);

    struct Kept {
        Thumbnail thumbnail;
        int64_t last_use = 0;
    };
    std::map<Photo, Kept> kept_;
    int64_t uses_ = 0;
    size_t kept_pixels_ = 0;
    std::function<void()> const arrived_;
    std::shared_ptr<Work> const work_;
};

}
