/*
 * Mixes as many samples as the shortest stream can give and stamps each mixed block with a running
 * time. The streams have to be set first, and each call then brings one block for each of them in
 * the same order. Setting streams or XML puts the time back to zero.
 */
#include "audio_mixer.h"

#include <algorithm>

namespace NSAudioMixer2 {
namespace {

constexpr int32_t kMostStreams = 99;

}

HRESULT CAudioMixer::SetAdditionalParam(std::string_view name, const VARIANT& value)
{
    if (name != "StreamCount")
        return S_FALSE;
    // A value of another type, or one outside 0 to 99, sets an empty list of streams instead of
    // keeping the earlier one.
    int32_t const count = value.vt == VT_I4 ? value.lVal : -1;
    bool const accepted = count >= 0 && count <= kMostStreams;
    SetStreams(std::vector<double>(accepted ? count : 0, 1));
    return accepted ? S_OK : S_FALSE;
}

HRESULT CAudioMixer::SetXml(std::string_view xml)
{
    time_ = 0;
    return mixer_.SetXml(xml) ? S_OK : S_FALSE;
}

bool CAudioMixer::SetStreams(const std::vector<double>& amplifications)
{
    time_ = 0;
    return mixer_.SetStreams(amplifications);
}

void CAudioMixer::Restart(double ms)
{
    time_ = ms;
    mixer_.Restart();
}

HRESULT CAudioMixer::Transform(const std::vector<ComPtr<IKIVAudioData>>& blocks, ComPtr<IKIVAudioData>& mixed)
{
    if (!mixer_.Format() || blocks.size() != mixer_.StreamCount() || std::ranges::count(blocks, nullptr) > 0)
        return S_FALSE;
    int32_t samples = blocks.empty() ? 0 : INT32_MAX;
    for (size_t i = 0; i < blocks.size(); i++) {
        mixer_.Add(i, blocks[i].Get());
        // If two streams hold 4800 and 9600 samples, 4800 are mixed and the longer one keeps the
        // rest for the next call.
        samples = std::min(samples, mixer_.Held(i));
    }
    mixed = mixer_.Mix(samples);
    if (!mixed)
        return S_FALSE;
    mixed->SetTimeStamp(time_);
    time_ += mixed->Duration();
    return S_OK;
}

}
