/*
 * Turns pieces of whatever length a derived class delivers into blocks of exactly the length asked
 * for. Each piece passes through the transform, if one is set, and what is left over waits in the
 * output buffer for the next read. A derived class that seeks has to clear that buffer and seek
 * the transforms itself.
 */
#include "audio_item.h"

#include "platform/com/server.h"

#include <algorithm>

namespace NSAudioOverlay {
namespace {

// Transforms may hold sound back, yet not for ever.
constexpr int kMostPiecesWithoutSound = 100;

}

int32_t PieceOf(int32_t sample_rate)
{
    return std::max(media::WholeSamples(sample_rate, kPiece), 1);
}

CAudioItem::CAudioItem() : output_(com::Create<CKIVAudioBuffer>()) { }

bool CAudioItem::SetTransforms(std::string_view xml)
{
    transform_ = nullptr;
    if (xml.empty())
        return true;
    auto const transform = com::Create<AudioTransform>();
    if (!transform || !transform->SetXml(xml))
        return false;
    transform_ = transform;
    return true;
}

ComPtr<IKIVAudioData> CAudioItem::Read(int32_t samples)
{
    for (int fruitless = 0; output_->SampleCount() < samples;) {
        auto piece = ReadPiece();
        if (piece && transform_)
            piece = transform_->Transform(piece.Get());
        // A piece that already has the right length bypasses the buffer, but only while nothing
        // older waits there, or sound would come out of order.
        if (piece && piece->SampleCount() == samples && output_->SampleCount() == 0)
            return piece;
        if (piece && piece->SampleCount() > 0 && Succeeded(output_->Append(piece.Get())))
            fruitless = 0;
        else if (++fruitless == kMostPiecesWithoutSound)
            return nullptr;
    }
    return output_->Take(samples);
}

void CAudioItem::Skip(int64_t samples)
{
    int64_t const piece = PieceOf(SampleRate());
    // The last round asks for what is left: at 48000 Hz, 10000 samples are read as 9600 and 400.
    while (samples > 0 && Read(static_cast<int32_t>(std::min(samples, piece))))
        samples -= piece;
}

ComPtr<IKIVAudioData> CAudioItem::Silence(int32_t samples) const
{
    const IKIVAudioFormat& format = Format();
    return media::MakeAudio(format.SampleRate(), format.Channels(), format.SampleSize(), samples);
}

void CAudioItem::FinishTransforms()
{
    if (auto const rest = transform_ ? transform_->Finish() : nullptr)
        output_->Append(rest.Get());
}

void CAudioItem::SeekTransforms(double ms)
{
    if (transform_)
        transform_->Seek(ms);
}

}
