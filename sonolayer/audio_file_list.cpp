/*
 * Mixes the sounds of the overlay into one track. Reading the XML makes an item for each playable
 * source and sets up the mixer; after that every piece takes one block from each item, mixes them
 * and moves the time on.
 */
#include "audio_file_list.h"

#include "platform/base/numbers.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>

namespace NSAudioOverlay {

namespace names = vidoshift::names;

bool CAudioFileList::ReadAudioSourceXml(IKIVAudioFormat* format, const xml::Node& sources, const xml::Node& transforms)
{
    if (!SetTransforms(transforms.Xml()))
        return false;
    std::vector<double> amplifications;
    for (auto& source : sources.Children(names::AudioSource)) {
        auto item = std::make_unique<CAudioFile>();
        // A source that cannot be played is left out, and the others still sound.
        if (!item->ReadOverlaySourceXml(source))
            continue;
        // Kept in the order of `items_`, because ReadPiece hands over the blocks in that order.
        amplifications.push_back(item->Amplify() / 100);
        items_.push_back(std::move(item));
    }
    double const amplify = base::ReadDouble(sources.Attribute(names::Amplify).value_or("100")) / 100;
    // "50" gives 0.5; "150" is held at 1.
    mixer_.SetAmplify(std::clamp(amplify, 0.0, 1.0));
    bool const corrects = base::ReadInt(sources.Attribute(names::OverflowCorrection).value_or("1")) != 0;
    mixer_.SetOverflow(corrects ? media::Overflow::TurnDown : media::Overflow::Clip);
    return !items_.empty() && mixer_.SetStreams(amplifications) && mixer_.SetFormat(format) == S_OK;
}

// Items, mixer and transforms must all go to the same time, and output made for the old one is
// dropped.
void CAudioFileList::Seek(double ms)
{
    time_ = ms;
    for (auto& item : items_)
        item->Seek(ms);
    mixer_.Restart(ms);
    SeekTransforms(ms);
    ClearOutput();
}

// The end of the last sound, without its echoes; 0 when there are no items.
double CAudioFileList::Duration() const
{
    double duration = 0;
    for (auto& item : items_)
        duration = std::max(duration, item->EndTime());
    return duration;
}

ComPtr<IKIVAudioData> CAudioFileList::ReadPiece()
{
    std::vector<ComPtr<IKIVAudioData>> blocks;
    for (auto& item : items_)
        blocks.push_back(item->ReadOverlay(kPiece));
    time_ += kPiece;
    ComPtr<IKIVAudioData> mixed;
    mixer_.Transform(blocks, mixed);
    return mixed;
}

}
