/*
 * Finds out what the finished albums lack and names it on the error stream, a line for each loss.
 * Two collectors, held from the constructor on, supply the photos and media that failed. Tell
 * takes their lists first and then opens the clips and songs again itself, since a file that
 * merely stops early need not be in them. Clips and songs listed as unread are passed over in that
 * second round. The losses go through one local function, which also keeps the worst for the
 * caller. NameOtherFilms stands apart and needs only the albums.
 */
#include "report.h"

#include "part.h"
#include "progress.h"

#include "pictoreel/timeline/sources/library.h"
#include "platform/dvd/disc.h"

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <set>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

constexpr char kBreaksOff[] = "breaks off before its end; the slideshow lacks the rest of it.";

const char* Complaint(media::Loss loss, bool is_photo)
{
    switch (loss) {
    case media::Loss::Part:
        return is_photo ? "is damaged; a part of its picture is missing."
                        : "cannot be read in places; something of it is missing in the slideshow.";
    case media::Loss::Whole:
        return "is damaged; its slide is black.";
    default:
        return "could not be read when it was needed; the new slideshow lacks it, or a part of it.";
    }
}

// Files tell their length only roughly.
double NearEnd(double duration)
{
    // Takes off a twentieth and then 1000 more as a margin: 60000 gives 56000. Lengths up to about
    // 1052 give 0, so such short files are read from their start.
    return std::max(duration * 0.95 - 1000, 0.0);
}

// Some kinds of file tell their whole length even when they were copied in part.
bool HasAllPictures(IVideoFile3& file)
{
    if (file.BreaksOff())
        return false;
    double const near_end = NearEnd(file.VideoDuration());
    // Mostly it shows without decoding them. The packets of bare streams tell no times.
    for (bool const compressed : {true, false}) {
        file.SetCompressedVideo(compressed);
        file.Seek(near_end);
        HRESULT result;
        ComPtr<IVODUzuruData> picture;
        while ((result = file.ReadVideo(picture)) == S_OK && picture) {
            if (picture->TimeStamp() + picture->Duration() > near_end)
                return true;
        }
        // A good result without a picture means that the file has ended, and too early. With
        // another result the pass is over: after the compressed one decoding gets its turn, after
        // that the file counts as cut.
        if (result == S_OK)
            return false;
    }
    return false;
}

bool HasAllSound(const std::string& path)
{
    auto const file = CreatePart<CVideoFile3>();
    if (file->Open(path) != S_OK || file->BreaksOff())
        return false;
    file->Seek(NearEnd(file->AudioDuration()));
    ComPtr<IKIVAudioData> sound;
    return file->ReadAudio(100, sound) == S_OK && sound;
}

// A set, so that a clip used on several slides is opened and named once. Sources other than videos
// are skipped.
std::set<std::string> ClipsOf(const std::vector<std::unique_ptr<TimeLine>>& albums)
{
    std::set<std::string> clips;
    for (auto& album : albums) {
        SourceLine& slides = *album->GetSourceLine();
        for (auto* slide = slides.GetFirstObject(); slide; slide = slides.GetNextObject(slide)) {
            if (auto* const clip = dynamic_cast<VideoSource*>(slide->GetSource()))
                clips.insert(clip->GetFileName());
        }
    }
    return clips;
}

}

Report::Report() : media_(CreatePart<CUnreadableMedia>())
{
    CreatePart<CKIVImageFilesCacheClass>();
    CacheLock const cache(GetImageFilesCache());
    if (!cache)
        throw Failure("A part of this program could not be loaded; please start it again");
    // photos_ keeps the interface for Tell after the lock has gone with the constructor.
    photos_ = com::Query<IUnreadablePictures>(cache.operator->());
}

std::optional<media::Loss> Report::Tell(
    const std::vector<std::unique_ptr<TimeLine>>& albums, const std::vector<std::string>& music) const
{
    std::optional<media::Loss> worst;
    auto const report = [&](const std::string& path, media::Loss loss, std::string_view complaint) {
        std::error_code none;
        // With an error code given, exists does not throw; a path it does not find still gets the
        // test for a disc.
        bool const is_there = std::filesystem::exists(path, none) || dvd::IsDisc(path);
        std::cerr << "'" << path << "' " << (is_there ? complaint : "has vanished; the new slideshow may lack it.")
                  << std::endl;
        // Relies on the order of media::Loss, where the greater value counts as the worse loss.
        // The first loss is compared with itself.
        worst = std::max(worst.value_or(loss), loss);
    };
    for (auto& [path, loss] : photos_->Take())
        report(path, loss, Complaint(loss, true));
    media::Losses const lost = media_->Take();
    for (auto& [path, loss] : lost)
        report(path, loss, Complaint(loss, false));
    auto const is_unread = [&](const std::string& path) {
        auto const found = lost.find(path);
        return found != lost.end() && found->second == media::Loss::Unread;
    };
    for (auto& path : ClipsOf(albums)) {
        // It has been named above; checking it again would only add a second line.
        if (is_unread(path))
            continue;
        // The checks below do not exclude each other, so one clip can be named for its pictures,
        // its sound and a recording.
        auto const file = CreatePart<CVideoFile3>();
        if (file->Open(path) != S_OK || !HasAllPictures(*file))
            report(path, media::Loss::Part, kBreaksOff);
        if (file->LosesSound())
            report(path, media::Loss::Part, "has sound in a format that cannot be read; the slideshow lacks it.");
        if (auto const ticks = dvd::LengthOfLostChain(path)) {
            report(path, media::Loss::Part,
                "has a recording (" + TimeText(double(*ticks) / dvd::kTicksPerSecond) +
                    ") that none of its titles is known to play; the slideshow lacks it.");
        }
    }
    for (auto& song : std::set(music.begin(), music.end())) {
        if (!is_unread(song) && !HasAllSound(song))
            report(song, media::Loss::Part, kBreaksOff);
    }
    return worst;
}

void NameOtherFilms(const std::vector<std::unique_ptr<TimeLine>>& albums)
{
    std::set<std::string> const clips = ClipsOf(albums);
    for (auto& clip : clips) {
        std::string others;
        for (auto& [name, ticks] : dvd::OtherFilms(clip)) {
            // Films that the albums use as clips of their own were not left out.
            if (!clips.contains(name))
                others += (others.empty() ? "'" : ", '") + name.string() + "' (" +
                    TimeText(double(ticks) / dvd::kTicksPerSecond) + ")";
        }
        if (!others.empty())
            std::cout << "Of the DVD '" << clip << "' the longest film was taken; the others are " << others
                      << std::endl;
    }
}

}
