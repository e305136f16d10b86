#include "disc_space.h"

#include "pictoreel/utils/mediautils.h"
#include "platform/base/numbers.h"
#include "platform/dvd/film.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <iostream>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

// In bytes; a little less than they hold, for the tables and the file system.
constexpr double kUsualDisc = 4'690'000'000;
constexpr double kDoubleLayerDisc = 8'530'000'000;
// With fewer bits a second, moving pictures fall apart into blocks.
constexpr int32_t kLeastBitrate = 3'000'000;
constexpr int32_t kBitrateStep = 10'000;

// How the time of an album is divided, in milliseconds.
struct Times {
    double clips = 0;
    double transitions = 0;
    double stills = 0;

    double All() const { return clips + transitions + stills; }
    // About the bits that its pictures take. What photos save while they stand still may go to clips beside them.
    double Bits(double bitrate) const
    {
        constexpr double kMostForClips = 9'000'000, kStills = 2'000'000;
        return std::min(bitrate * All(), kMostForClips * clips + bitrate * transitions + kStills * stills) / 1000;
    }
};

Times TimesOf(const TimeLine& album)
{
    double clips = 0, photos = 0;
    SourceLine& slides = *album.GetSourceLine();
    for (auto* slide = slides.GetFirstObject(); slide; slide = slides.GetNextObject(slide))
        (dynamic_cast<TimedSource*>(slide->GetSource()) ? clips : photos) += slide->GetDuration();
    double const all = album.GetDuration();
    // Each transition takes its time from two slides.
    double const transitions = clips + photos - all;
    Times times;
    times.stills = std::max(photos - 2 * transitions, 0.0);
    times.clips = std::min(clips, all - times.stills);
    times.transitions = all - times.stills - times.clips;
    return times;
}

// The best rate at which the pictures of all albums fit on a disc; 0 when there is none.
int32_t FittingBitrate(const std::vector<std::unique_ptr<TimeLine>>& albums, double disc)
{
    std::vector<Times> all_times;
    double duration = 0;
    for (auto& album : albums) {
        all_times.push_back(TimesOf(*album));
        duration += album->GetDuration();
    }
    auto const format = albums.front()->GetVideoFormat();
    double const average =
        FR3::EstimateDVDVideoBitrate(disc, format->FrameRate(), duration, albums.front()->GetAudioFormat()->Bitrate());
    int32_t bitrate = format->Bitrate();
    auto const fits = [&] {
        double bits = 0;
        for (auto& times : all_times)
            bits += times.Bits(bitrate);
        return bits <= average * duration / 1000;
    };
    while (bitrate >= kLeastBitrate && !fits())
        bitrate -= kBitrateStep;
    return bitrate >= kLeastBitrate ? bitrate : 0;
}

// In bytes, as it is. An old DVD may hold more than the film that is taken from it.
double SizeOf(const VideoSource& clip)
{
    if (auto const film = dvd::Film::Open(clip.GetFileName()))
        return double(film->PackCount()) * dvd::kSectorSize;
    std::error_code none;
    return double(std::filesystem::file_size(clip.GetFileName(), none));
}

// Whether there is room for clips as they are. Only an album of a single clip may be made without encoding it anew.
bool HasRoomForWholeClips(const std::vector<std::unique_ptr<TimeLine>>& albums, double disc)
{
    double bytes = 0;
    for (auto& album : albums) {
        auto const video = album->GetVideoFormat();
        double const encoded = FR3::EstimateDVDSize(
            video->Bitrate(), album->GetAudioFormat()->Bitrate(), video->FrameRate(), album->GetDuration());
        auto* const clip = dynamic_cast<VideoSource*>(album->GetSourceLine()->GetFirstObject()->GetSource());
        bytes += std::max(encoded, clip ? SizeOf(*clip) : 0);
    }
    return bytes <= disc;
}

std::string Megabits(int32_t bitrate)
{
    return base::ToFixed(bitrate / 1e6, 1);
}

}

bool FitToDisc(const std::vector<std::unique_ptr<TimeLine>>& albums)
{
    double duration = 0;
    for (auto& album : albums)
        duration += album->GetDuration();
    std::string const length = "The slideshow lasts " + std::to_string(std::lround(duration / 60'000)) + " minutes";

    int32_t bitrate = FittingBitrate(albums, kUsualDisc);
    bool const needs_two_layers = bitrate == 0;
    if (needs_two_layers) {
        bitrate = FittingBitrate(albums, kDoubleLayerDisc);
        std::cout << length
                  << (bitrate > 0 ? "; it needs a double-layer DVD (8.5 GB)."
                                  : ", longer than any DVD holds; to burn it, make several.")
                  << std::endl;
    }
    int32_t const usual = albums.front()->GetVideoFormat()->Bitrate();
    if (bitrate == 0)
        return true;
    if (bitrate == usual)
        return HasRoomForWholeClips(albums, needs_two_layers ? kDoubleLayerDisc : kUsualDisc);
    std::cout << (needs_two_layers ? "To fit there" : length + ". To fit a DVD") << ", its pictures get "
              << Megabits(bitrate) << " instead of " << Megabits(usual) << " Mbit/s." << std::endl;
    for (auto& album : albums) {
        auto const smaller = media::Copy(album->GetVideoFormat());
        smaller->SetBitrate(bitrate);
        album->SetVideoFormat(smaller);
    }
    return false;
}

}
