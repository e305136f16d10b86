/*
 * Keeps at most one reader, of decoded pictures or of packets, and makes it only when something is
 * asked of it. Seek just notes a place; Prepare, with which Position, Pass and Read begin, opens
 * the reader that fits the settings and goes to that place. A changed setting closes the reader
 * and notes its position, so that reading goes on from there.
 */
#include "picture_source.h"

namespace media::files {

void PictureSource::SetStream(int stream)
{
    if (stream == stream_)
        return;
    // This must come before the new value is set: CloseReaders asks the old reader for its
    // position by way of Prepare, which goes by the settings.
    CloseReaders();
    stream_ = stream;
}

void PictureSource::SetCompressed(bool value)
{
    if (value == compressed_)
        return;
    CloseReaders();
    compressed_ = value;
}

void PictureSource::SetDecoderThreads(int threads)
{
    if (threads == decoder_threads_)
        return;
    CloseReaders();
    decoder_threads_ = threads;
}

void PictureSource::CloseReaders()
{
    // A place that was sought but not yet gone to stands, with its own mode.
    if (!wanted_ && (pictures_ || packets_))
        wanted_ = {Position(), SeekMode::Exact};
    pictures_.reset();
    packets_.reset();
}

HRESULT PictureSource::Prepare()
{
    if (stream_ < 0)
        return E_FAIL;
    HRESULT result = S_OK;
    bool const is_new = !pictures_ && !packets_;
    if (compressed_ && !packets_) {
        packets_ = std::make_unique<PacketReader>(input_, stream_);
        result = packets_->Open();
    } else if (!compressed_ && !pictures_) {
        pictures_ = std::make_unique<VideoReader>(input_, stream_);
        result = pictures_->Open(decoder_threads_);
    }
    if (Failed(result)) {
        pictures_.reset();
        packets_.reset();
        return result;
    }
    // Taken only once the reader is open, so a failed attempt leaves the place for the next one.
    auto const place = std::exchange(wanted_, std::nullopt);
    if (packets_ && place)
        packets_->Seek(place->ms);
    if (pictures_ && (place || is_new))
        pictures_->Seek(place ? place->ms : 0, place ? place->mode : SeekMode::Exact);
    return S_OK;
}

HRESULT PictureSource::Pass(const std::function<bool(double begin, double end)>& is_over)
{
    HRESULT const result = Prepare();
    if (Succeeded(result) && pictures_)
        pictures_->Pass(is_over);
    return result;
}

double PictureSource::Position()
{
    if (Failed(Prepare()))
        return wanted_ ? wanted_->ms : 0;
    return packets_ ? packets_->Position() : pictures_->Position();
}

std::vector<double> PictureSource::KeyFrames()
{
    // This notes the position, and the next read seeks back to it with a new reader.
    CloseReaders();
    return stream_ < 0 ? std::vector<double>() : input_.KeyFrames(stream_);
}

HRESULT PictureSource::Read(IKIVVideoFrameTransform* format, bool keeps_fields, ComPtr<IVODUzuruData>& picture)
{
    picture.Reset();
    if (HRESULT const result = Prepare(); Failed(result))
        return result;
    if (packets_) {
        ComPtr<IKIVCompressedVideoFrame> packet;
        HRESULT const result = packets_->Read(packet);
        picture = packet;
        return result;
    }
    ComPtr<IKIVUncompressedVideoFrame> frame;
    HRESULT const result = pictures_->Read(format, keeps_fields, frame);
    picture = frame;
    return result;
}

}
