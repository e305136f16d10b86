// How long a person waits for an album of 300 clips, and what memory it takes: until it is loaded, its first frame is
// there and every slide has its thumbnail. Each time no file is known yet.
//
//   bench_clip_album [CLIPS...]      made with ffmpeg by default

#include "pictoreel/timeline/sources/library.h"
#include "pictoreel/timeline/timeline.h"
#include "platform/base/clock.h"
#include "platform/base/files.h"
#include "platform/base/process.h"
#include "platform/com/server.h"
#include "platform/media/formats.h"
#include "vidoshift/api/video_source.h"

#include <cstdio>
#include <fstream>

using namespace TimeLineEditing;

namespace {

// Being at namespace scope, it is constructed before main begins and destroyed after it ends, so
// it outlives each album made here.
Init const timeline_library;

constexpr int kClips = 300;
constexpr int kDifferentClips = 10;

// One kind of file to make. The list in pictures has to end with -c:a, because MakeClips puts
// sound, the name of the audio codec, right behind it. Without that ending ffmpeg would take the
// codec's name for an output file.
struct Kind {
    const char* name;
    const char* ending;
    std::vector<std::string> pictures;
    const char* sound;
};

double Megabytes()
{
    constexpr double kPage = 4096;
    int64_t all = 0, resident = 0;
    // The first number is the whole address space and is read only to get to the second, the pages
    // in memory. 25,600 pages of 4096 bytes are 100 MB. If the file does not open, both stay 0.
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * kPage / (1 << 20);
}

template <class Work>
void Measure(const char* what, Work work)
{
    base::Stopwatch const watch;
    work();
    // The memory is what the process holds when the step is over, not what the step has added.
    std::printf("  %-28s %8.0f ms %8.0f MB\n", what, watch.Seconds() * 1000, Megabytes());
    std::fflush(stdout);
}

std::vector<std::string> MakeClips(const base::Path& folder, const Kind& kind)
{
    std::vector<std::string> clips;
    for (int i = 0; i < kClips; i++) {
        clips.push_back((folder / (kind.name + std::to_string(1000 + i) + kind.ending)).string());
        // The first ten rounds make real files and the others link to them, so clip 23 is clip 3
        // under another name. The loop has to run upwards, as a link needs its file to exist.
        if (i >= kDifferentClips) {
            std::filesystem::create_hard_link(clips[i % kDifferentClips], clips[i]);
            continue;
        }
        // Clip i lasts 5 + i seconds, so the ten real ones are from 5 to 14 seconds long.
        std::vector<std::string> command{"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
            "testsrc2=s=1920x1080:r=25:d=" + std::to_string(5 + i), "-f", "lavfi", "-i",
            "sine=r=48000:d=" + std::to_string(5 + i)};
        command.insert(command.end(), kind.pictures.begin(), kind.pictures.end());
        command.insert(command.end(), {kind.sound, clips[i]});
        if (base::Finished const made = base::RunProgram(command); made.exit_code != 0)
            std::puts(made.output.c_str());
    }
    return clips;
}

// As a project.
std::string MakeAlbum(const std::vector<std::string>& clips)
{
    TimeLine album;
    album.SetVideoFormat(media::DvdVideoFormat(media::TvSystem::Pal, 16, 9));
    album.SetAudioFormat(media::DvdAudioFormat());
    for (const std::string& clip : clips) {
        HRESULT result = S_OK;
        album.GetSourceLine()->AppendObject(
            std::make_unique<SourceLineObject>(VideoSource::CreateFromFile(clip, result)));
        // Each slide but the first is moved 1000 back, over the end of the one before it. The
        // first has nothing to overlap with.
        if (BaseLineObject* const last = album.GetSourceLine()->GetLastObject(); last->GetIndex() > 0)
            last->MoveBy(-1000);
    }
    XML::XMLDocumentWrapper document;
    std::string project;
    album.Save(document.CreateRoot("TimeLine"));
    document.GetXml(project);
    return project;
}

using Player = ComPtr<IKIVXMLVideoSource>;

// Opens a document and reads a single frame, so that the time includes getting a picture and not
// only opening. A failure is printed and the player is returned all the same. The caller decides
// how long it lives.
Player Play(const std::string& xml)
{
    auto const player = com::Create<CKIVXMLMultiVideoSourceClass>();
    // The player gets the shared cache before it opens anything. The lock ends with this if
    // statement, so it is no longer held while the files are opened and read.
    if (CacheLock const cache(GetVideoFilesCache()); cache)
        player->put_VideoFilesCache(cache.operator->());
    ComPtr<IUnknown> frame;
    if (player->Open(com::Bstr(xml).Get()) != S_OK || player->ReadVideo(frame.Out()) != S_OK || !frame)
        std::puts("  no picture");
    return player;
}

// Each step feeds the next: the album is made and saved as text, loaded from that text, exported
// for its first frame, and then gone through slide by slide.
void MeasureAlbum(const char* name, const std::vector<std::string>& clips)
{
    std::printf("%zu clips, %s\n", clips.size(), name);
    std::string project;
    Measure("added", [&] { project = MakeAlbum(clips); });
    // Making the album has already opened all the clips. Emptied here, the cache cannot make the
    // loading below look faster than it is for a person who opens the album afresh.
    if (CacheLock const cache(GetVideoFilesCache()); cache)
        cache->Clear();

    TimeLine album;
    Measure("loaded", [&] {
        XML::XMLDocumentWrapper document;
        if (!document.LoadXml(project) || !album.Load(document.GetRoot()))
            std::puts("  does not load");
    });
    // Declared outside the step so that the player of the whole album stays open while the
    // thumbnails are made, and counts in their memory.
    Player preview;
    Measure("first frame", [&] {
        std::string xml;
        album.ExportXml(xml);
        preview = Play(xml);
    });
    Measure("thumbnails", [&] {
        // Each slide is exported as a document of its own. Its player is released at the end of
        // the statement that made it, so these players do not pile up.
        for (auto* slide = album.GetSourceLine()->GetFirstObject(); slide;
            slide = album.GetSourceLine()->GetNextObject(slide)) {
            std::string xml;
            slide->ExportXml(xml);
            Play(xml);
        }
    });
}

}

int main(int argc, char** argv)
{
    // Files from the command line are used as they are, each once. Nothing is made or linked for
    // them.
    if (argc > 1) {
        MeasureAlbum("of your own", {argv + 1, argv + argc});
        return 0;
    }
    std::vector<std::string> const h264{"-c:v", "libx264", "-preset", "ultrafast", "-pix_fmt", "yuv420p", "-c:a"};
    Kind const kinds[] = {
        {"phone", ".mp4", h264, "aac"},
        {"camcorder", ".mts", h264, "ac3"},
        {"camera", ".avi", {"-c:v", "mjpeg", "-q:v", "8", "-c:a"}, "pcm_s16le"},
    };
    for (const Kind& kind : kinds) {
        base::TempFolder const folder;
        MeasureAlbum(kind.name, MakeClips(folder.Location(), kind));
    }
}
