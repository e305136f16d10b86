#pragma once

#include "platform/media/images.h"

#include <string>
#include <string_view>
#include <vector>

// Subtitle files, each shown over a span of the composition.
class CSubpictureArray {
public:
    // Reads "Subpictures"; files that cannot be shown are left out.
    bool ReadSubpicturesXml(std::string_view xml, int32_t frame_width, int32_t frame_height);
    void Clear();
    const std::string& Xml() const { return xml_; }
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
    };
    static bool ReadSubpictureXml(std::string_view xml, int32_t frame_width, int32_t frame_height, CSubpicture& item);
    const CSubpicture* ItemAt(int32_t index) const;

    std::string xml_;
    std::vector<CSubpicture> items_;
};
