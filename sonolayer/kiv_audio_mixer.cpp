/*
 * Puts the mixer behind a COM interface: strings, variants and objects become the mixer's own
 * types, and its answers go back as HRESULTs. Transform unpacks an array of blocks, mixes them
 * and, for more than two channels, rewrites the result with an extended header that carries the
 * channel mask. When nothing was mixed, the caller gets a newly created block in place of a mixed
 * one.
 */
#include "kiv_audio_mixer.h"

#include "platform/com/results.h"
#include "platform/com/server.h"

#include <cstring>
#include <new>
#include <optional>

namespace {

// Follows the header of sound with more channels than two loudspeakers play.
#pragma pack(push, 1)
struct ExtendedHeader {
    uint16_t valid_bits;
    uint32_t channel_mask;
    GUID sub_format;
};
#pragma pack(pop)
// The header announces this size as its extra bytes and the samples follow directly, so padding
// would shift them.
static_assert(sizeof(ExtendedHeader) == 22);

constexpr uint16_t kExtensible = 0xFFFE;
constexpr GUID kPcm = "{00000001-0000-0010-8000-00AA00389B71}"_guid;

// An element that is no sound becomes none.
std::optional<std::vector<ComPtr<IKIVAudioData>>> BlocksOf(const VARIANT& value)
{
    // Only a one-dimensional array of IUnknown pointers is taken. For anything else there is no
    // list, and Transform answers S_FALSE.
    bool const is_array = value.vt == (VT_ARRAY | VT_UNKNOWN);
    if (!is_array || !value.parray || value.parray->extents.size() != 1)
        return {};
    std::vector<ComPtr<IKIVAudioData>> blocks;
    // A null keeps its place in the list, so the mixer sees it and refuses the whole call.
    for (auto& object : value.parray->objects)
        blocks.push_back(object.As<IKIVAudioData>());
    return blocks;
}

}

HRESULT CKIVAudioMixer::SetAdditionalParam(BSTR ParamName, VARIANT ParamValue)
{
    return mixer_.SetAdditionalParam(com::ToUtf8(ParamName), ParamValue);
}

HRESULT CKIVAudioMixer::SetFormat(IUnknown* Format)
{
    return mixer_.SetFormat(com::Query<IKIVAudioFormat>(Format).Get());
}

HRESULT CKIVAudioMixer::SetXml(BSTR Xml, VARIANT_BOOL* Success)
{
    HRESULT const result = mixer_.SetXml(com::ToUtf8(Xml));
    if (Success)
        *Success = ToVariantBool(result == S_OK);
    return result;
}

HRESULT CKIVAudioMixer::SetInitTime(double Time)
{
    mixer_.SetInitTime(Time);
    return S_OK;
}

HRESULT CKIVAudioMixer::Transform(VARIANT AudioDataArray, IUnknown** AudioDataOut)
{
    if (!AudioDataOut)
        return E_POINTER;
    ComPtr<IKIVAudioData> mixed;
    HRESULT const result = com::Guarded([&] {
        auto const blocks = BlocksOf(AudioDataArray);
        HRESULT const answer = blocks ? mixer_.Transform(*blocks, mixed) : S_FALSE;
        mixed = answer == S_OK ? WithChannelMask(mixed) : nullptr;
        return answer;
    });
    *AudioDataOut = (result == S_OK ? mixed : com::Create<CKIVAudioData>()).Detach();
    return result;
}

ComPtr<IKIVAudioData> CKIVAudioMixer::WithChannelMask(const ComPtr<IKIVAudioData>& block) const
{
    WaveHeader header = block->Header();
    if (header.channels <= 2)
        return block;
    header.tag = kExtensible;
    header.extra = sizeof(ExtendedHeader);
    ExtendedHeader const extended{header.bits_per_sample, static_cast<uint32_t>(mixer_.Format()->ChannelMask()), kPcm};

    auto const marked = com::Create<CKIVAudioData>();
    // The size of the block counts its plain header too, which is replaced here and so must not be
    // copied with the samples.
    int32_t const samples = block->DataSize() - int32_t(sizeof header);
    if (Failed(marked->Allocate(int32_t(sizeof header + sizeof extended) + samples)))
        throw std::bad_alloc();
    uint8_t* const bytes = marked->Buffer();
    std::memcpy(bytes, &header, sizeof header);
    std::memcpy(bytes + sizeof header, &extended, sizeof extended);
    std::memcpy(bytes + sizeof header + sizeof extended, block->Samples(), samples);
    marked->SetTimeStamp(block->TimeStamp());
    marked->SetDuration(block->Duration());
    return marked;
}
