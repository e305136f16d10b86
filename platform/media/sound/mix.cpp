/*
 * Hands one block per stream to the mixer, draws as much as stream 0 then holds, and stamps the
 * result from a running clock.
 */
#include "mix.h"

#include <algorithm>

namespace media {

bool CAudioMix::SetXml(std::string_view xml)
{
    time_ = 0;
    return mixer_.SetXml(xml);
}

void CAudioMix::SetStartTime(double ms)
{
    time_ = ms;
    mixer_.Restart();
}

ComPtr<IKIVAudioData> CAudioMix::Mix(std::span<const ComPtr<IKIVAudioData>> blocks)
{
    if (blocks.empty() || !blocks[0] || mixer_.StreamCount() == 0)
        return nullptr;
    for (size_t i = 0; i < std::min(blocks.size(), mixer_.StreamCount()); i++)
        mixer_.Add(i, blocks[i].Get());
    auto mixed = mixer_.Mix(mixer_.Held(0));
    if (!mixed)
        return nullptr;
    mixed->SetTimeStamp(time_);
    mixed->SetDiscontinuity(blocks[0]->Discontinuity());
    // Moves on only by what was mixed, so a call without a result leaves the clock alone.
    time_ += mixed->Duration();
    return mixed;
}

}
