/*
 * Offers loading, measuring and saving of picture files as a COM object that keeps no state: each
 * call works from its own path and arguments.
 */
#pragma once

#include "platform/com/object.h"
#include "platform/media/images.h"

namespace images {

class ImageFile : public com::Object<IImageFile3> {
public:
    /* Zeros ask for no particular size, so nothing is scaled down on purpose. */
    ComPtr<IKIVUncompressedVideoFrame> Load(std::string_view path) override { return LoadScaled(path, 0, 0); }
    ComPtr<IKIVUncompressedVideoFrame> LoadScaled(std::string_view path, int32_t width, int32_t height) override;
    ComPtr<IKIVUncompressedVideoFrame> LoadAndCheck(
        std::string_view path, int32_t width, int32_t height, bool& damaged) override;
    bool ReadSize(std::string_view path, int32_t& width, int32_t& height) override;
    HRESULT Save(IKIVUncompressedVideoFrame* frame, int32_t type, std::string_view path) override;
};

}
