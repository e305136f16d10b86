#include "disc_space.h"

#include "failure.h"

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
int32_t FittingBitrate(const Albums& albums, double disc)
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

// The format in which an album's clips may go onto the disc as they are, at whatever bitrate; nothing when they have to
// be encoded anew.
VideoFormat FormatOfFilms(const TimeLine& album)
{
    auto const format = media::Copy(album.GetVideoFormat());
    format->SetBitrate(0);
    double end = 0;
    SourceLine& slides = *album.GetSourceLine();
    for (auto* slide = slides.GetFirstObject(); slide; slide = slides.GetNextObject(slide)) {
        auto* const clip = dynamic_cast<VideoSource*>(slide->GetSource());
        auto const coded = clip ? clip->CreateVideoFormat() : nullptr;
        if (!coded || slide->GetBegin() < end)
            return nullptr;
        // Players take pictures in fields, too.
        if (slide == slides.GetFirstObject())
            format->SetInterlace(coded->Interlace());
        if (!media::FitsInto(*coded, *format))
            return nullptr;
        end = slide->GetEnd();
    }
    return format;
}

// In bytes, as it is. An old DVD may hold more than the film that is taken from it.
double SizeOf(const std::string& clip)
{
    if (auto const film = dvd::Film::Open(clip))
        return double(film->PackCount()) * dvd::kSectorSize;
    std::error_code none;
    return double(std::filesystem::file_size(clip, none));
}

double SizeOfClips(const TimeLine& album)
{
    double bytes = 0;
    SourceLine& slides = *album.GetSourceLine();
    for (auto* slide = slides.GetFirstObject(); slide; slide = slides.GetNextObject(slide)) {
        if (auto* const clip = dynamic_cast<VideoSource*>(slide->GetSource()))
            bytes += SizeOf(clip->GetFileName());
    }
    return bytes;
}

double SizeEncoded(const TimeLine& album)
{
    auto const video = album.GetVideoFormat();
    return FR3::EstimateDVDSize(
        video->Bitrate(), album.GetAudioFormat()->Bitrate(), video->FrameRate(), album.GetDuration());
}

// Lets films of DVDs stay as they are. Nothing when there are none, or no room for them.
std::vector<VideoFormat> KeepFilms(const Albums& albums, double disc)
{
    std::vector<VideoFormat> films;
    std::vector<double> sizes;
    double kept = 0, largest = 0;
    for (auto& album : albums) {
        films.push_back(FormatOfFilms(*album));
        double const encoded = SizeEncoded(*album);
        sizes.push_back(films.back() ? SizeOfClips(*album) : encoded);
        kept += sizes.back();
        largest += std::max(sizes.back(), encoded);
    }
    if (kept > disc || std::ranges::count(films, nullptr) == std::ssize(films))
        return {};

    std::vector<VideoFormat> formats;
    for (size_t i = 0; i < albums.size(); i++) {
        TimeLine& album = *albums[i];
        auto format = media::Copy(album.GetVideoFormat());
        if (films[i]) {
            format->SetInterlace(films[i]->Interlace());
            // Should a player not take all of its pictures, a film is encoded anew after all, and has that much room.
            int32_t const same_size = FR3::EstimateDVDVideoBitrate(
                sizes[i], format->FrameRate(), album.GetDuration(), album.GetAudioFormat()->Bitrate());
            if (largest > disc)
                format->SetBitrate(std::min(format->Bitrate(), same_size));
            album.SetVideoFormat(films[i]);
        }
        formats.push_back(std::move(format));
    }
    return formats;
}

std::vector<VideoFormat> EncodeAt(int32_t bitrate, const Albums& albums)
{
    std::vector<VideoFormat> formats;
    for (auto& album : albums) {
        formats.push_back(media::Copy(album->GetVideoFormat()));
        formats.back()->SetBitrate(bitrate);
        // A clip may stay as it is at one and a half times the album's bitrate, but there is no room for more than
        // this.
        auto const clips = media::Copy(album->GetVideoFormat());
        clips->SetBitrate(bitrate * 2 / 3);
        album->SetVideoFormat(clips);
    }
    return formats;
}

std::string Megabits(int32_t bitrate)
{
    return base::ToFixed(bitrate / 1e6, 1);
}

}

std::vector<VideoFormat> FitToDisc(const Albums& albums)
{
    if (auto formats = KeepFilms(albums, kUsualDisc); !formats.empty())
        return formats;
    double duration = 0;
    for (auto& album : albums)
        duration += album->GetDuration();
    std::string const length = "The slideshow lasts " + std::to_string(std::lround(duration / 60'000)) + " minutes";

    int32_t const usual = albums.front()->GetVideoFormat()->Bitrate();
    int32_t bitrate = FittingBitrate(albums, kUsualDisc);
    bool const needs_two_layers = bitrate == 0;
    if (needs_two_layers) {
        bitrate = FittingBitrate(albums, kDoubleLayerDisc);
        auto formats = KeepFilms(albums, kDoubleLayerDisc);
        if (bitrate == 0 && formats.empty())
            throw Failure(length + ", longer than any DVD holds; make several slideshows of it");
        std::cout << length << "; it needs a double-layer DVD (8.5 GB)." << std::endl;
        if (!formats.empty())
            return formats;
    }
    if (bitrate < usual) {
        std::cout << (needs_two_layers ? "To fit there" : length + ". To fit a DVD") << ", its pictures get "
                  << Megabits(bitrate) << " instead of " << Megabits(usual) << " Mbit/s." << std::endl;
    }
    return EncodeAt(bitrate, albums);
}

}
