/*
 * Keeps what is needed to lay subtitle texts over video frames: the frame size, the look of plain
 * texts and the subtitles themselves.
 */
#pragma once

#include "subtitles.h"

#include "platform/com/object.h"
#include "platform/media/images.h"

namespace images {

class SubPictureRenderer : public com::Object<ISubPictureRenderer> {
public:
    void SetFrameSize(int32_t width, int32_t height) override;
    /* Only stored, like alpha and colour below: Subtitles uses a look while it is constructed, so
       a later change does not reach texts already read. */
    void SetTop(bool value) override { look_.top = value; }
    void SetFont(std::string_view family, double size, bool bold, bool italic, bool underline, bool strikeout) override;
    void SetAlpha(int32_t value) override { look_.alpha = value; }
    void SetColor(int32_t value) override { look_.color = value; }
    HRESULT Open(std::string_view path) override;
    HRESULT Draw(IKIVUncompressedVideoFrame* frame) override;
    ComPtr<IUnknown> DataFormat() const override;
    ComPtr<IVODUzuruData> DataAt(double ms) override;

private:
    int32_t width_ = 0;
    int32_t height_ = 0;
    SubtitleLook look_;
    /* Null at first. */
    std::unique_ptr<Subtitles> subtitles_;
};

}
