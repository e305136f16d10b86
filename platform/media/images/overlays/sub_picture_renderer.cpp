/*
 * Draws subtitles either onto a given frame or into a transparent picture of its own. Open and
 * OpenText load the text with the look set by SetFont, so the font is set first; nothing here
 * tells an open text of a later change. Draw uses the size of the frame it gets, while DataAt
 * needs SetFrameSize before it.
 */
#include "sub_picture_renderer.h"

#include "platform/base/files.h"
#include "platform/com/server.h"
#include "platform/graphics/mix.h"
#include "platform/media/formats.h"
#include "platform/media/images/drawing/layer.h"

namespace images {

void SubPictureRenderer::SetFrameSize(int32_t width, int32_t height)
{
    width_ = width;
    height_ = height;
}

void SubPictureRenderer::SetFont(
    std::string_view family, double size, bool bold, bool italic, bool underline, bool strikeout)
{
    look_.font = family;
    look_.size = size;
    look_.bold = bold;
    look_.italic = italic;
    look_.underline = underline;
    look_.strikeout = strikeout;
}

HRESULT SubPictureRenderer::Open(std::string_view path)
{
    // Dropped before reading, so a file that fails does not leave the old text showing.
    subtitles_ = nullptr;
    auto const file = base::ReadFile(path);
    return file ? OpenText(*file) : E_FAIL;
}

HRESULT SubPictureRenderer::OpenText(std::string_view content)
{
    subtitles_ = nullptr;
    auto subtitles = std::make_unique<Subtitles>(content, look_);
    if (!subtitles->HasText())
        return E_FAIL;
    subtitles_ = std::move(subtitles);
    return S_OK;
}

HRESULT SubPictureRenderer::Draw(IKIVUncompressedVideoFrame* frame)
{
    if (!media::HasPixels(frame) || !subtitles_)
        return E_FAIL;
    // Most pictures have no text; they are left alone.
    if (subtitles_->Show(frame->TimeStamp(), frame->Width(), frame->Height(), media::ShapeOf(*frame)))
        PaintOnto(*frame, [&](const Stage& stage) { subtitles_->Draw(stage.Target()); });
    return S_OK;
}

ComPtr<IUnknown> SubPictureRenderer::DataFormat() const
{
    auto const format = com::Create<CKIVVideoFormat>();
    format->SetWidth(width_);
    format->SetHeight(height_);
    format->SetColorSpace(kBgra);
    return format;
}

ComPtr<IVODUzuruData> SubPictureRenderer::DataAt(double ms)
{
    if (!subtitles_ || width_ <= 0 || height_ <= 0)
        return nullptr;
    // The size alone gives the shape here, which takes pixels as square.
    if (!subtitles_->Show(ms, width_, height_, double(width_) / height_))
        return nullptr;
    Frame const picture = media::MakeFrame(width_, height_, 0, 0);
    if (!picture)
        return nullptr;
    picture->SetTimeStamp(ms);
    graphics::PixelTarget const target = media::Target(*picture);
    // Cleared to fully transparent, so only the text is seen when the picture is laid over
    // another.
    Fill(target, 0);
    subtitles_->Draw(target);
    // Drawing leaves colours multiplied by alpha, so this comes last: white at alpha 128 is stored
    // as 128 and becomes 255 again.
    graphics::Unpremultiply(target);
    return picture;
}

}
