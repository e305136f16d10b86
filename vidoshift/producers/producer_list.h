#pragma once

#include "producer.h"
#include "settings_array.h"

#include <memory>
#include <vector>

namespace vidoshift {

// Plays the items of a composition: one producer for each, opened when its turn comes.
//
// An item that cannot deliver is black and silent for as long as it lasts, so that everything after it stays at its
// time.
class CVideoFileList {
public:
    // Takes either of the two caches; S_FALSE for anything else.
    HRESULT SetFilesCache(IUnknown* cache);

    // Where something lies below the composition, an item without a picture lets it be seen.
    bool Build(
        const CVideoSourceSettingArray& settings, IKIVVideoFormat* video, IKIVAudioFormat* audio, bool base_source);

    // The picture of an item at a time since its start; nothing only when frames are handed out as they are.
    bool ReadVideo(int index, double time, ComPtr<IVODUzuruData>& frame);
    // The sound from there on, of about that length.
    bool ReadAudio(int index, double time, double length, ComPtr<IKIVAudioData>& audio);
    bool ReadSubPicture(int index, double time, ComPtr<IVODUzuruData>& data);
    // Gives the time that was reached.
    double SeekItem(int index, double time);
    void SetItemVideoTransforms(int index, std::string_view xml);

    // Whether the caller jumps about; then no file is kept from others between two reads.
    void SetRandomAccess(bool on);
    SeekMode GetSeekMode() const { return seek_mode_; }
    void SetSeekMode(SeekMode mode) { seek_mode_ = mode; }
    void SetDecoderThreads(int32_t threads) { output_.decoder_threads = threads; }
    bool CompressedVideo() const { return output_.compressed_video; }
    void SetCompressedVideo(bool on) { output_.compressed_video = on; }
    bool SeparateSubPictureTracks() const { return output_.separate_sub_pictures; }
    void SetSeparateSubPictureTracks(bool on) { output_.separate_sub_pictures = on; }

private:
    struct Item {
        std::unique_ptr<IVideoFile> producer;
        // How much of the item a transition before it plays.
        double offset = 0;
    };

    std::unique_ptr<IVideoFile> MakeProducer(const IVideoSourceSetting& setting) const;
    IVideoFile* ProducerAt(int index) const;
    bool OpenItem(int index, int& current, void (IVideoFile::*activate)(bool));
    void PreloadAfter(int index, bool pictures);
    void CloseFarFrom(int index);

    ComPtr<IKIVVideoFilesCache> video_files_;
    ComPtr<IKIVImageFilesCache2> image_files_;
    OutputSettings output_;
    ComPtr<IVODUzuruData> black_;
    std::vector<Item> items_;
    int video_item_ = -1;
    int audio_item_ = -1;
    int last_item_ = -1;
    bool random_access_ = false;
    SeekMode seek_mode_ = SeekMode::Exact;
};

}
