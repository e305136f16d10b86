#pragma once

#include "composition.h"

#include "platform/media/images.h"

#include <vector>

namespace vidoshift {

// Subtitle files, each shown over a span of the composition.
class CSubpictureArray {
public:
    // Files that cannot be shown are left out.
    void Open(const std::vector<SubpictureSetting>& settings, int32_t frame_width, int32_t frame_height);
    void Clear() { items_.clear(); }
    int32_t GetCount() const { return static_cast<int32_t>(items_.size()); }

    void Draw(IKIVUncompressedVideoFrame& frame) const;
    // As streams of their own; nothing for an index that is not there.
    ComPtr<IUnknown> DataFormat(int32_t index) const;
    ComPtr<IVODUzuruData> DataAt(int32_t index, double time) const;

private:
    struct CSubpicture {
        ComPtr<ISubPictureRenderer> renderer;
        double start_time = 0;
        double end_time = 0;
        // What the file shows at the start.
        double offset_in_file = 0;

        bool ShowsAt(double time) const { return time >= start_time && time <= end_time; }
        double FileTime(double time) const { return time - start_time + offset_in_file; }
    };
    const CSubpicture* ItemAt(int32_t index) const;

    std::vector<CSubpicture> items_;
};

}
