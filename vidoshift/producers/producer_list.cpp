/*
 * Keeps one producer for each item of a composition and leads every request for pictures, sound or
 * seeking to the right one. Build has to come first; it makes the producers and the formats they
 * deliver in. A read then opens the item, moves it to the wanted place and falls back on black or
 * silence. The current items for pictures and for sound are tracked apart, and an item closes
 * itself once it is current for neither. With random access no item becomes current, and files are
 * given back after each read.
 */
#include "producer_list.h"

#include "media_producer.h"
#include "still_producers.h"
#include "transition_producer.h"

#include "vidoshift/silent_audio.h"

#include <algorithm>
#include <cstdlib>

namespace vidoshift {
namespace {

// Pictures this far ahead get ready side by side, since reading a photo takes longer than showing it does. Every other
// item may be a transition.
constexpr int kPicturesAhead = 8;
// Items this far behind the last one used stay open, since jumps are often short.
constexpr int kItemsBehind = 2;

}

// An object that offers both interfaces is taken for video files only. Producers receive their
// cache when they are made, so a cache set later reaches only those of the next Build.
HRESULT CVideoFileList::SetFilesCache(IUnknown* cache)
{
    if (auto const video_files = com::Query<IKIVVideoFilesCache>(cache))
        video_files_ = video_files;
    else if (auto const image_files = com::Query<IKIVImageFilesCache2>(cache))
        image_files_ = image_files;
    else
        return S_FALSE;
    return S_OK;
}

bool CVideoFileList::Build(
    const CVideoSourceSettingArray& settings, IKIVVideoFormat* video, IKIVAudioFormat* audio, bool base_source)
{
    items_.clear();
    // The old indices would otherwise point into the new list, and items that were never activated
    // would be deactivated.
    video_item_ = audio_item_ = last_item_ = -1;
    // The formats are copied, so that later changes to the caller's objects do not reach the open
    // producers. The number of decoder threads is the one setting carried over from before.
    output_ = {.video = media::Copy(ComPtr<IKIVVideoFormat>(video)),
        .audio = media::Copy(ComPtr<IKIVAudioFormat>(audio)),
        .decoder_threads = output_.decoder_threads};
    if (settings.GetCount() == 0 || !output_.video || !output_.audio)
        return false;
    black_ = MakeColorFrame(*output_.video, 0, base_source ? 255 : 0);

    items_.resize(settings.GetCount());
    for (int i = 0; i < settings.GetCount(); i++)
        items_[i].producer = MakeProducer(*settings.GetItem(i));
    // A second pass, because a transition holds references to the producers on both sides. The
    // first and last items are left out, as they lack a neighbour.
    for (int i = 1; i + 1 < settings.GetCount(); i++) {
        auto const transition = dynamic_cast<const CComposeSourceSetting*>(settings.GetItem(i));
        if (!transition)
            continue;
        items_[i].producer =
            std::make_unique<CComposeVideoFile>(*transition, *items_[i - 1].producer, *items_[i + 1].producer);
        // The item has already been playing during the transition, so its own time runs ahead by
        // that much. After a transition of 2000, time 500 of this item is 2500 for its producer.
        items_[i + 1].offset = transition->duration;
    }
    items_.front().producer->Preload(output_);
    return true;
}

// Transitions are made when their neighbours are there.
std::unique_ptr<IVideoFile> CVideoFileList::MakeProducer(const IVideoSourceSetting& setting) const
{
    if (auto const clip = dynamic_cast<const CVideoFileSourceSetting*>(&setting))
        return std::make_unique<CVideoFile>(*clip, video_files_);
    if (auto const picture = dynamic_cast<const CImageFileSourceSetting*>(&setting))
        return std::make_unique<CImageFile>(*picture, image_files_);
    if (auto const color = dynamic_cast<const CColorFileSourceSetting*>(&setting))
        return std::make_unique<CColorFile>(*color);
    return nullptr;
}

// Gives null for an index outside the list, and so for the -1 that stands for no current item.
IVideoFile* CVideoFileList::ProducerAt(int index) const
{
    return index >= 0 && index < std::ssize(items_) ? items_[index].producer.get() : nullptr;
}

// Opens an item; when it becomes the current one for pictures or for sound, the one before is left and the next one
// begins to get ready.
bool CVideoFileList::OpenItem(int index, int& current, void (IVideoFile::*activate)(bool))
{
    IVideoFile& producer = *items_[index].producer;
    // Comes before opening, so that distant items give up their files and decoders first.
    CloseFarFrom(index);
    bool const open = producer.Open(output_);
    if (random_access_ || index == current)
        return open;
    (producer.*activate)(true);
    // The new item was activated before the old one is left, so a producer that both use keeps a
    // user throughout and does not close in between. This happens even when opening failed, which
    // keeps the activations in step with the current index.
    if (IVideoFile* const previous = ProducerAt(std::exchange(current, index)))
        (previous->*activate)(false);
    // The address tells whether pictures or sound are being read, since both come through the same
    // reference.
    PreloadAfter(index, &current == &video_item_);
    return open;
}

// Preloads the next clip, also one behind a transition, and several still pictures when pictures are read.
void CVideoFileList::PreloadAfter(int index, bool pictures)
{
    for (int i = index + 1; i <= index + kPicturesAhead; i++) {
        IVideoFile* const producer = ProducerAt(i);
        // From item 3 on, clips are preloaded at 4 and 5, still pictures at 4 to 11, and those
        // only when pictures are read.
        if (dynamic_cast<CImageFile*>(producer) ? pictures : dynamic_cast<CVideoFile*>(producer) && i <= index + 2)
            producer->Preload(output_);
    }
}

// Closes what was left behind by jumps; an item that is in use closes itself.
void CVideoFileList::CloseFarFrom(int index)
{
    // Repeated reads of one item skip the walk through the list. Pictures and sound share this
    // index.
    if (std::exchange(last_item_, index) == index)
        return;
    for (int i = 0; i < std::ssize(items_); i++) {
        IVideoFile& producer = *items_[i].producer;
        // For index 10, items 8 to 18 stay open.
        bool const near = i >= index - kItemsBehind && i <= index + kPicturesAhead;
        if (!near && !producer.IsVideoActive() && !producer.IsAudioActive())
            producer.Close();
    }
}

bool CVideoFileList::ReadVideo(int index, double time, ComPtr<IVODUzuruData>& frame)
{
    IVideoFile* const producer = ProducerAt(index);
    if (!producer)
        return false;
    bool read = false;
    if (OpenItem(index, video_item_, &IVideoFile::ActivateVideo)) {
        // A time slightly before the item's beginning counts as its beginning.
        producer->SetVideoPosition(std::max(items_[index].offset + time, 0.0));
        read = producer->ReadVideo(frame);
    }
    if (random_access_)
        producer->ReleaseFile();
    // Compressed pictures have no black substitute, so the caller learns from the result alone
    // whether the read worked.
    if (output_.compressed_video)
        return read;
    // Covers an item that did not open as well as one that has no more pictures. A duplicate is
    // handed out, and black_ stays here for the next time.
    if (!frame && black_)
        frame = black_->Duplicate();
    return bool(frame);
}

bool CVideoFileList::ReadAudio(int index, double time, double length, ComPtr<IKIVAudioData>& audio)
{
    IVideoFile* const producer = ProducerAt(index);
    if (!producer)
        return false;
    if (OpenItem(index, audio_item_, &IVideoFile::ActivateAudio)) {
        producer->SetAudioPosition(std::max(items_[index].offset + time, 0.0));
        producer->ReadAudio(length, audio);
    }
    if (random_access_)
        producer->ReleaseFile();
    if (!audio) {
        // A length shorter than one sample still gives one, so that the caller does not get an
        // empty block.
        int32_t const samples = media::WholeSamples(GetSampleRate(*output_.audio), length);
        audio = MakeSilence(*output_.audio, std::max(samples, 1));
    }
    return bool(audio);
}

bool CVideoFileList::ReadSubPicture(int index, double time, ComPtr<IVODUzuruData>& data)
{
    IVideoFile* const producer = ProducerAt(index);
    // Opens the item without making it the current one, so neither activation nor preloading
    // changes.
    return producer && producer->Open(output_) && producer->ReadSubPicture(items_[index].offset + time, data);
}

double CVideoFileList::SeekItem(int index, double time)
{
    IVideoFile* const producer = ProducerAt(index);
    if (!producer || !producer->Open(output_))
        return time;
    // The producer counts with the offset and the caller without it. With an offset of 2000, a
    // seek to 500 asks for 2500; if 2300 is reached, the answer is 300.
    double const reached = producer->Seek(items_[index].offset + time, seek_mode_);
    if (random_access_)
        producer->ReleaseFile();
    return reached - items_[index].offset;
}

void CVideoFileList::SetItemVideoTransforms(int index, std::string_view xml)
{
    if (IVideoFile* const producer = ProducerAt(index))
        producer->SetVideoTransforms(xml);
}

void CVideoFileList::SetRandomAccess(bool on)
{
    // Switching it off needs nothing more, as the next read makes its item current again.
    // Switching it on gives up both current items, and setting the indices to -1 ensures that each
    // is deactivated only once.
    if (std::exchange(random_access_, on) == on || !on)
        return;
    if (IVideoFile* const producer = ProducerAt(std::exchange(video_item_, -1)))
        producer->ActivateVideo(false);
    if (IVideoFile* const producer = ProducerAt(std::exchange(audio_item_, -1)))
        producer->ActivateAudio(false);
}

}
