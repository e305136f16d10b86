#include "report.h"

#include "progress.h"

#include "pictoreel/timeline/sources/library.h"
#include "platform/com/server.h"
#include "platform/dvd/disc.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <filesystem>
#include <iostream>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

constexpr char kBreaksOff[] = "breaks off before its end; the slideshow lacks the rest of it.";

// Files tell their length only roughly.
double NearEnd(double duration)
{
    return std::max(duration * 0.95 - 1000, 0.0);
}

// Some kinds of file tell their whole length even when they were copied in part.
bool HasAllPictures(const std::string& path)
{
    auto const file = com::Create<CVideoFile3>();
    if (!file || file->Open(path) != S_OK || file->BreaksOff())
        return false;
    // Whether they are there shows without decoding them.
    file->SetCompressedVideo(true);
    double const near_end = NearEnd(file->VideoDuration());
    file->Seek(near_end);
    ComPtr<IVODUzuruData> picture;
    while (file->ReadVideo(picture) == S_OK && picture) {
        if (picture->TimeStamp() + picture->Duration() > near_end)
            return true;
    }
    return false;
}

bool HasAllSound(const std::string& path)
{
    auto const file = com::Create<CVideoFile3>();
    if (!file || file->Open(path) != S_OK || file->BreaksOff())
        return false;
    file->Seek(NearEnd(file->AudioDuration()));
    ComPtr<IKIVAudioData> sound;
    return file->ReadAudio(100, sound) == S_OK && sound;
}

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

bool IsEverythingShown(const std::vector<std::unique_ptr<TimeLine>>& albums, const std::vector<std::string>& music)
{
    bool all = true;
    auto const report = [&](const std::string& path, const char* complaint) {
        std::error_code none;
        bool const is_there = std::filesystem::exists(path, none) || dvd::IsDisc(path);
        std::cerr << "'" << path << "' " << (is_there ? complaint : "has vanished; it may be missing in the slideshow.")
                  << std::endl;
        all = false;
    };
    {
        CacheLock const cache(GetImageFilesCache());
        if (auto const photos = cache ? com::Query<IUnreadablePictures>(cache.operator->()) : nullptr) {
            for (auto& path : photos->TakeUnreadable())
                report(path, "is damaged; its slide is black.");
            for (auto& path : photos->TakeDamaged())
                report(path, "is damaged; a part of its picture is missing.");
        }
    }
    if (auto const media = com::Create<CUnreadableMedia>()) {
        for (auto& path : media->Take())
            report(path, "cannot be read in places; something of it is missing in the slideshow.");
    }
    for (auto& path : ClipsOf(albums)) {
        if (!HasAllPictures(path))
            report(path, kBreaksOff);
    }
    for (auto& song : std::set(music.begin(), music.end())) {
        if (!HasAllSound(song))
            report(song, kBreaksOff);
    }
    return all;
}

void NameOtherFilms(const std::vector<std::unique_ptr<TimeLine>>& albums)
{
    std::set<std::string> const clips = ClipsOf(albums);
    for (auto& clip : clips) {
        std::string others;
        for (auto& [name, ticks] : dvd::OtherFilms(clip)) {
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
