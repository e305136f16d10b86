// Media files that lack something, or were put together from several.

#include "films.h"
#include "tests/support/media/tones.h"

#include <atomic>
#include <cerrno>
#include <dlfcn.h>
#include <fstream>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// Length of the stretch that cannot be read. It begins at bad_place.
constexpr int64_t kBadBytes = 4096;
// An offset that holds for whatever file is read, not for a certain one; -1 means that there is no
// such place. A test has to set it back before other files are read.
std::atomic<int64_t> bad_place = -1;
// So many of the next reads fail, wherever they begin.
std::atomic<int> failing_reads = 0;

// FFmpeg's pieces of memory. One of them is refused: the first is number 1.
constexpr size_t kLargePiece = 1 << 16;
// Counts the large pieces asked for since a test last set it to 0.
std::atomic<int> large_pieces = 0;
// With 0 none is refused, as the count is raised before it is compared.
std::atomic<int> refused_piece = 0;

}

// Takes the system's place for this program and its servers.
extern "C" ssize_t pread(int file, void* bytes, size_t count, off_t position)
{
    // Read once, so that the conditions below agree even if a test changes it meanwhile.
    int64_t const bad = bad_place;
    bool const begins_there = bad >= 0 && position >= bad && position < bad + kBadBytes;
    // A read that fails because of its place does not use up one of failing_reads.
    if (begins_there || (failing_reads > 0 && failing_reads-- > 0)) {
        errno = EIO;
        return -1;
    }
    // A read that begins ahead of the bad place gets only the bytes up to it, as pread may return
    // fewer than were wanted. With the bad place at 8192, a read of 16384 bytes at 4096 gives 4096
    // bytes, and the next one, at 8192, fails.
    if (bad > position)
        count = std::min<size_t>(count, bad - position);
    // Asks the kernel directly, because a call of pread would end up in this function again.
    return syscall(SYS_pread64, file, bytes, count, position);
}

// Replaces the system's function in the same way, but hands everything except the refused piece on
// to it.
extern "C" int posix_memalign(void** memory, size_t alignment, size_t size)
{
    // RTLD_NEXT finds the definition behind this one, that of the system's library. It is looked
    // up at the first call only.
    static auto const system = reinterpret_cast<decltype(&posix_memalign)>(dlsym(RTLD_NEXT, "posix_memalign"));
    // Small pieces are not counted, as the right side is evaluated for large ones only. The count
    // passes the wanted number once, so a single piece is refused. This function returns its error
    // instead of setting errno.
    bool const is_refused = size >= kLargePiece && ++large_pieces == refused_piece;
    return is_refused ? ENOMEM : system(memory, alignment, size);
}

namespace media {
namespace {

// Hands over the losses noted so far. Tests also call it without using the result, to drop what
// earlier reads left.
Losses TakeUnreadable()
{
    return com::Create<CUnreadableMedia>()->Take();
}

TEST(DamagedFile, GoesOnBehindAPlaceThatCannotBeRead)
{
    constexpr int kFrames = 500;
    TemporaryFolder const folder;
    for (const char* name : {"a.mpg", "b.ts", "c.mp4", "d.mkv", "e.avi"}) {
        SCOPED_TRACE(name);
        std::string const path = folder / name;
        WriteFilm(path, kFrames, 25);
        TakeUnreadable();

        auto const file = Open(path);
        auto const whole = ReadSound(*file, 100);
        // A single failure, which the reader should overcome by trying again. Nothing may be
        // missing then and no loss be noted.
        failing_reads = 1;
        file->Seek(0);
        EXPECT_EQ(ReadSound(*file, 100).size(), whole.size());
        EXPECT_THAT(TakeUnreadable(), testing::IsEmpty()) << "it could be read at the second attempt";

        // The pictures until the next key frame suffer.
        bad_place = int64_t(std::filesystem::file_size(path) / 5) / kBadBytes * kBadBytes;
        // Opened anew while the bad place is set, so that opening has to cope with it, too.
        auto const damaged = Open(path);
        ComPtr<IVODUzuruData> frame;
        std::vector<int> numbers;
        // The end of a film is a success without a frame, so both conditions are needed to stop at
        // an error as well as at the end.
        while (damaged->ReadVideo(frame) == S_OK && frame)
            numbers.push_back(NumberOf(frame));
        auto const sound = ReadSound(*damaged, 100);
        // Otherwise the film of the next round could not be read either.
        bad_place = -1;
        EXPECT_GT(numbers.size(), kFrames / 2);
        EXPECT_EQ(numbers.back(), kFrames - 1);
        // At most a twentieth of the sound may be lost, while the pictures above may lose up to
        // half.
        EXPECT_GT(sound.size(), whole.size() * 19 / 20);
        // The last two seconds are silence after a tone.
        EXPECT_GT(*std::max_element(sound.end() - 3 * 48'000, sound.end()), 10'000);
        // One entry for the file, however many reads failed in it.
        EXPECT_THAT(TakeUnreadable(), testing::ElementsAre(testing::Pair(path, Loss::Part)));
    }
}

// Damages one picture at a time, first the second one of the film and then the last, behind which
// no other picture could give the damage away.
TEST(DamagedFile, IsNamedWhenAnHevcPictureCannotBeDecoded)
{
    TemporaryFolder const folder;
    std::string const path = folder / "film.mp4";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=128x128:rate=25:duration=2", "-c:v",
        "libx265", "-x265-params", "bframes=0:log-level=none", path});
    std::string const whole = *base::ReadFile(path);
    constexpr std::string_view kBegin = "\x02\x01\xD0"; // of each picture but the first
    for (size_t const place : {whole.find(kBegin), whole.rfind(kBegin)}) {
        // Without this check, a sequence that was not found would go unnoticed: npos + 2 wraps
        // around to 1, and the start of the file would be overwritten.
        ASSERT_NE(place, std::string::npos);
        // Works on a copy, so that each round has one damaged place. The length stays the same,
        // which keeps the offsets in the film's index valid.
        std::ofstream(path, std::ios::binary) << std::string(whole).replace(place + 2, 2, "\x80\x01");
        TakeUnreadable();
        auto const file = Open(path);
        ComPtr<IVODUzuruData> frame;
        while (file->ReadVideo(frame) == S_OK && frame) { }
        EXPECT_THAT(TakeUnreadable(), testing::ElementsAre(testing::Pair(path, Loss::Part)));
    }
}

TEST(DamagedFile, EndsWhereItsIndexNamesAPictureOfManyMegabytes)
{
    TemporaryFolder const folder;
    std::string const path = folder / "film.mp4";
    WriteFilm(path, 60, 25);
    std::string film = *base::ReadFile(path);
    // The sizes of the pictures begin 16 bytes behind the start of the name "stsz", with 4 bytes
    // for each, the highest first. This changes the highest byte of entry 20, counted from 0, so
    // that the picture seems to have at least 0x2D000000 bytes, about 755 million.
    std::ofstream(path) << film.replace(film.find("stsz") + 16 + 20 * 4, 1, "\x2D");
    auto const file = Open(path);
    ComPtr<IVODUzuruData> frame;
    int pictures = 0;
    while (file->ReadVideo(frame) == S_OK && frame)
        pictures++;
    // Those stored ahead of the damaged entry, give or take two.
    EXPECT_NEAR(pictures, 20, 2);
}

TEST(DamagedFile, IsToldApartFromOneWhoseDiskHasGone)
{
    TemporaryFolder const folder;
    WriteFilm(folder / "a.mpg", 200, 25);
    WriteFilm(folder / "disc", 200, 25, static_cast<int32_t>(FileType::DvdFolder));
    // The order matters: a case that removes its source has to come after the ones that still need
    // it.
    struct {
        const char* source;
        const char* file;
        const char* gone; // the folder where a DVD was mounted stays behind
    } const cases[] = {{"a.mpg", "a.mpg", nullptr}, {"a.mpg", "a.mpg", "a.mpg"},
        {"disc#1", "disc/VIDEO_TS/VTS_01_1.VOB", nullptr}, {"disc", "disc/VIDEO_TS/VTS_01_1.VOB", "disc/VIDEO_TS"}};
    for (auto& c : cases) {
        std::string const path = folder / c.source;
        TakeUnreadable();
        auto const file = Open(path);
        // Lies at nine tenths of the file, so that most of it plays first. The size has to be
        // taken before the files are removed.
        bad_place = int64_t(std::filesystem::file_size(folder / c.file) * 9 / 10) / kBadBytes * kBadBytes;
        // The film is open already, and Linux keeps the content of a removed file as long as it is
        // open. So both kinds of cases meet the same read error, and only the missing path tells
        // them apart.
        if (c.gone)
            std::filesystem::remove_all(folder / c.gone);
        ComPtr<IVODUzuruData> frame;
        while (file->ReadVideo(frame) == S_OK && frame) { }
        bad_place = -1;
        EXPECT_THAT(TakeUnreadable(), testing::ElementsAre(testing::Pair(path, c.gone ? Loss::Unread : Loss::Part)));
    }
}

// Decoders take want of memory for damage, and make up what they lack.
TEST(FileWithoutMemory, NeverGivesOtherPicturesUnnoticed)
{
    constexpr int kFrames = 12;
    // Gives a hash of each picture, or nothing if the film could not be opened or read to its end.
    // An exception for want of memory counts as such an answer, too.
    auto const read = [](const std::string& path) -> std::optional<std::vector<size_t>> {
        std::vector<size_t> pictures;
        // Numbers the pieces from 1 in each reading, so that refused_piece refers to the one under
        // way.
        large_pieces = 0;
        try {
            auto const file = com::Create<CVideoFile3>();
            HRESULT result = file->Open(path);
            ComPtr<IVODUzuruData> picture;
            // The first condition covers the opening, the second each reading; a success without a
            // picture is the end.
            while (Succeeded(result) && Succeeded(result = file->ReadVideo(picture)) && picture) {
                std::string_view const bytes(reinterpret_cast<const char*>(picture->Buffer()), picture->BufferSize());
                pictures.push_back(std::hash<std::string_view>()(bytes));
            }
            // An error must have left a note of the loss. After a success the list is not touched,
            // so the caller can still look into it.
            EXPECT_TRUE(Succeeded(result) || !TakeUnreadable().empty());
            return Succeeded(result) ? std::optional(pictures) : std::nullopt;
        } catch (const std::bad_alloc&) {
            return std::nullopt;
        }
    };
    TemporaryFolder const folder;
    for (std::string const coding : {"libx264", "mpeg4", "prores"}) {
        std::string const path = folder / coding + ".mov";
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=768x576", "-frames:v",
            std::to_string(kFrames), "-c:v", coding, path});
        auto const whole = read(path);
        ASSERT_EQ(whole.value().size(), kFrames);
        // Copied at once, because the next reading starts the count anew.
        int const pieces = large_pieces;
        EXPECT_GT(pieces, 0);
        TakeUnreadable();
        // Reads the whole film once for each large piece that the undisturbed reading needed, and
        // refuses another one each time.
        for (int piece = 1; piece <= pieces; piece++) {
            refused_piece = piece;
            auto const pictures = read(path);
            refused_piece = 0;
            bool const is_told = !pictures || !TakeUnreadable().empty();
            // Either the want of memory is told, by an error or a noted loss, or the pictures are
            // the same as without it. Different pictures without a word are the one result that is
            // not allowed.
            EXPECT_TRUE(is_told || pictures == whole) << coding << ", piece " << piece << " of " << pieces;
        }
    }
}

TEST(FileWithoutMemory, IsHeardOnceThereIsSome)
{
    TemporaryFolder const folder;
    std::string const path = folder / "film.mp4";
    WriteFilm(path, 60, 25);
    auto const file = Open(path);
    ComPtr<IKIVAudioData> block;
    // Opening the film may have counted pieces already. The count goes back to 0 so that number 1
    // is the first piece asked for from here on.
    large_pieces = 0;
    refused_piece = 1;
    EXPECT_THROW(file->ReadAudio(100, block), std::bad_alloc);
    refused_piece = 0;
    // The same object must go on as if nothing had happened and give what a newly opened file
    // gives.
    EXPECT_EQ(ReadSound(*file, 100), ReadSound(*Open(path), 100));
}

TEST(DamagedFile, SaysWhenItWasCutOff)
{
    TemporaryFolder const folder;
    for (const char* name : {"a.avi", "b.mkv", "c.wmv"}) {
        SCOPED_TRACE(name);
        std::string const path = folder / name;
        WriteFilm(path, 500, 25);
        EXPECT_FALSE(Open(path)->BreaksOff());
        // Half of the film remains, so its header or index, where there is one, promises more than
        // is left.
        std::filesystem::resize_file(path, std::filesystem::file_size(path) / 2);
        auto const file = Open(path);
        EXPECT_TRUE(file->BreaksOff());
        // The length is that of what is left.
        double const duration = file->VideoDuration();
        // The loop ends with an empty frame, so the last picture has to be kept apart.
        ComPtr<IVODUzuruData> frame, last;
        while (file->ReadVideo(frame) == S_OK && frame)
            last = frame;
        ASSERT_TRUE(last);
        // Within 100 ms, which is two and a half pictures at 25 a second.
        EXPECT_NEAR(duration, last->TimeStamp() + last->Duration(), 100);
    }
    // Songs with a name and without, in stereo and mono.
    for (std::vector<std::string> const& options :
        {std::vector<std::string>{"-ac", "2", "-metadata", "title=Song"}, {"-ac", "1", "-write_id3v2", "0"}}) {
        std::string const path = folder / "song.mp3";
        // Needs -y, as the second song replaces the first under the same name.
        std::vector<std::string> command{"ffmpeg", "-y", "-v", "error", "-f", "lavfi", "-i", "anoisesrc=duration=2"};
        command.insert(command.end(), options.begin(), options.end());
        command.push_back(path);
        OutputOf(command);
        EXPECT_FALSE(Open(path)->BreaksOff()) << options[1];
        std::filesystem::resize_file(path, std::filesystem::file_size(path) / 2);
        EXPECT_TRUE(Open(path)->BreaksOff()) << options[1];
    }
}

// They end where somebody pressed the button, which is no damage.
TEST(DamagedFile, IsNoRecordingThatEndsAmidAPicture)
{
    TemporaryFolder const folder;
    std::string const stream = folder / "stream.m2v";
    // The stream comes last because it is taken out of film.mpg, which the earlier round has left
    // shortened. Nothing below depends on the number of pictures.
    for (std::string const& path : {folder / "film.mpg", folder / "film.ts", stream}) {
        SCOPED_TRACE(path);
        if (path == stream)
            OutputOf({"ffmpeg", "-v", "error", "-i", folder / "film.mpg", "-c", "copy", stream});
        else
            WriteFilm(path, 100, 25);
        auto const size = std::filesystem::file_size(path);
        TakeUnreadable();
        for (int cut = 1; cut < 12; cut++) {
            // Each cut is counted from the full size and takes 1777 bytes more than the one
            // before. That is no multiple of the 188 bytes of a transport packet, so the ends fall
            // on different places within the packets.
            std::filesystem::resize_file(path, size - cut * 1777);
            auto const file = Open(path);
            double end = 0;
            ComPtr<IVODUzuruData> frame;
            while (file->ReadVideo(frame) == S_OK && frame) {
                // Pictures between the last ones may be missing, too.
                EXPECT_EQ(NumberOf(frame), std::round(frame->TimeStamp() / 40));
                end = frame->TimeStamp() + frame->Duration();
            }
            // The length has to be that of the pictures which are really shown, whatever the cut
            // took away.
            EXPECT_NEAR(end, file->VideoDuration(), 1);
        }
        EXPECT_THAT(TakeUnreadable(), testing::IsEmpty());
    }
}

TEST(DamagedFile, NeverClaimsToLastForHours)
{
    TemporaryFolder const folder;
    std::string const path = folder / "film.avi";
    WriteFilm(path, 60, 25);
    std::string const whole = *base::ReadFile(path);
    // The first such header in the file; the two offsets count from the start of its name.
    size_t const header = whole.find("strh");
    constexpr size_t kPictureLength = 31, kPictures = 43; // their highest bytes
    auto const open_with = [&](size_t damaged_byte) {
        std::string damaged = whole;
        // The numbers have their lowest byte first, so a 1 in the highest adds 16,777,216. So many
        // pictures would last about 186 hours at 25 a second.
        damaged[header + damaged_byte] = 1;
        std::ofstream(path, std::ios::binary) << damaged;
        auto file = com::Create<CVideoFile3>();
        return file->Open(path) == S_OK ? file : nullptr;
    };
    // With such a length of a single picture the film is refused, while a wrong number of pictures
    // is corrected to the 60 there are.
    EXPECT_FALSE(open_with(kPictureLength));
    auto const file = open_with(kPictures);
    ASSERT_TRUE(file);
    EXPECT_NEAR(file->VideoDuration(), 60 * 40, 1);
    // Drops what these damaged files may have left in the list, so that no later test finds it.
    TakeUnreadable();
}

TEST(DamagedFile, IsNamedWhenAPieceIsMissing)
{
    TemporaryFolder const folder;
    for (std::string const& path : {folder / "film.mpg", folder / "film.ts"}) {
        WriteFilm(path, 300, 25);
        std::string const whole = *base::ReadFile(path);
        for (int const percent : {20, 43, 61}) {
            // Takes out 15 percent from the given place on, for example from 20 to 35 percent. The
            // last gap ends at 76, so there is always film behind it.
            std::string const lacking = std::string(whole).erase(whole.size() * percent / 100, whole.size() * 15 / 100);
            std::ofstream(path, std::ios::binary) << lacking;
            auto const file = Open(path);
            ComPtr<IVODUzuruData> frame;
            while (file->ReadVideo(frame) == S_OK && frame) { }
            EXPECT_THAT(TakeUnreadable(), testing::ElementsAre(testing::Pair(path, Loss::Part))) << percent;
        }
    }
}

// A program stream stores the picture behind the pause ahead of the pause's sound.
TEST(PausedPictures, AreNoDamageWhileTheSoundGoesOn)
{
    TemporaryFolder const folder;
    for (std::string const format : {"vob", "mpeg", "mpegts"}) {
        std::string const path = folder / format;
        // Leaves out the pictures from second 2 up to second 3, which are 25 of 125, while the
        // tone goes on. With vfr the pause stays a pause and is not filled with repeated pictures.
        // The files have no extension, so the format is named.
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=s=720x576:r=25:d=5", "-f", "lavfi", "-i",
            "sine=r=48000:d=5", "-vf", "select='lt(t,2)+gte(t,3)'", "-vsync", "vfr", "-c:v", "mpeg2video", "-b:v", "5M",
            "-bf", "2", "-c:a", "mp2", "-f", format, path});
        TakeUnreadable();
        auto const file = Open(path);
        int pictures = 0;
        for (ComPtr<IVODUzuruData> frame; file->ReadVideo(frame) == S_OK && frame;)
            pictures++;
        EXPECT_EQ(pictures, 100) << format;
        EXPECT_THAT(TakeUnreadable(), testing::IsEmpty()) << format;
    }
}

// Each second of a file's sound: '#' where it is loud.
std::string LoudSeconds(IVideoFile3& file)
{
    // Changes a copy and sets that as the output, with 16 bits to match the samples that ReadSound
    // gives.
    auto const format = Copy(file.AudioFormat());
    format->SetSampleRate(48'000);
    format->SetSampleSize(16);
    file.SetOutputAudioFormat(format.Get());
    file.Seek(0);
    auto const sound = ReadSound(file, 100);
    std::string seconds;
    // Listens to 2400 samples, which are 50 ms, from the middle of each second on, so that a tone
    // beginning or ending a little off does not matter. A last second that breaks off before its
    // middle gets no sign.
    for (size_t middle = 24'000; middle < sound.size(); middle += 48'000) {
        size_t const end = std::min(middle + 2400, sound.size());
        seconds += *std::max_element(&sound[middle], &sound[end - 1]) > 6000 ? '#' : '.';
    }
    return seconds;
}

// Puts the bytes one after the other and adapts nothing, so the clocks and tables of each
// recording begin anew in the middle of the file.
void Join(const std::vector<std::string>& files, const std::string& joined)
{
    std::ofstream whole(joined, std::ios::binary);
    for (auto& file : files)
        whole << *base::ReadFile(file);
}

TEST(JoinedRecordings, PlayOneAfterTheOther)
{
    constexpr int kFrames[] = {100, 50, 250};
    TemporaryFolder const folder;
    for (std::string const kind : {".ts", ".mpg"}) {
        SCOPED_TRACE(kind);
        std::vector<std::string> parts;
        std::vector<int> expected;
        for (int const frames : kFrames) {
            parts.push_back(folder / std::to_string(frames) + kind);
            WriteFilm(parts.back(), frames, 25);
            // Each part numbers its pictures from 0, so the joined film shows 0 to 99, 0 to 49 and
            // 0 to 249, which are 400 pictures or 16 s.
            for (int i = 0; i < frames; i++)
                expected.push_back(i);
        }
        std::string const joined = folder / "joined" + kind;
        Join(parts, joined);
        TakeUnreadable();

        auto const file = Open(joined);
        EXPECT_NEAR(file->VideoDuration(), 16'000, 1);
        ComPtr<IVODUzuruData> frame;
        for (size_t i = 0; i < expected.size(); i++) {
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            ASSERT_EQ(NumberOf(frame), expected[i]) << i;
            EXPECT_NEAR(frame->TimeStamp(), i * 40.0, 1);
        }
        // The parts last 4, 2 and 10 s. All are even, so the change of tone and silence goes on
        // across the seams.
        EXPECT_EQ(LoudSeconds(*file), "#.#.#.#.#.#.#.#.");
        // Goes back and forth between the parts. 99 and 100 lie on both sides of the first seam,
        // 150 is the first picture of the third part and 399 the last of all.
        for (int const wanted : {120, 3, 399, 150, 99, 100, 320}) {
            // Aims 10 ms into the picture, which must be found all the same.
            file->Seek(wanted * 40 + 10);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), expected[wanted]) << wanted;
            EXPECT_NEAR(frame->TimeStamp(), wanted * 40, 1);
        }
        EXPECT_THAT(TakeUnreadable(), testing::IsEmpty());
    }
}

TEST(JoinedRecordings, OfDifferentKindsAreNotTakenForTheWhole)
{
    TemporaryFolder const folder;
    std::string const film = folder / "film.ts";
    WriteFilm(film, 100, 25);
    auto const variant = [&](const std::string& name, std::vector<std::string> options) {
        // The pictures are copied unless the options name another codec, since ffmpeg heeds the
        // last one given.
        options.insert(options.begin(), {"ffmpeg", "-v", "error", "-i", film, "-c:v", "copy"});
        options.push_back(folder / name);
        OutputOf(options);
        return folder / name;
    };
    // Apart from the codec of the sound, each variant differs in a trait that matters at a seam:
    // no sound, other stream numbers, other pictures, another size or a shorter length. In the
    // last one the tables are due every 100 s, longer than the film of 4 s, so they are not
    // repeated.
    std::string const mp2 = variant("mp2.ts", {"-c:a", "mp2"}), ac3 = variant("ac3.ts", {"-c:a", "ac3"}),
                      mute = variant("mute.ts", {"-an"}),
                      other_numbers = variant("numbers.ts", {"-c:a", "mp2", "-mpegts_start_pid", "800"}),
                      mp2_program = variant("mp2.mpg", {"-c:a", "mp2"}),
                      ac3_program = variant("ac3.mpg", {"-c:a", "ac3"}),
                      h264 = variant("h264.ts", {"-c:v", "libx264", "-c:a", "mp2"}),
                      short_h264 = variant("short_h264.ts", {"-t", "1", "-c:v", "libx264", "-c:a", "mp2"}),
                      larger = variant("larger.ts", {"-c:v", "mpeg2video", "-s", "640x480", "-c:a", "mp2"}),
                      one_table = variant("one_table.ts",
                          {"-c:v", "mpeg2video", "-g", "250", "-sc_threshold", "1000000000", "-pat_period", "100",
                              "-c:a", "mp2"});
    // The order of a pair counts. If sound begins only in the second part, some of the file is not
    // played; if it ends with the first, nothing is left out. A mere change of the picture's size
    // is no loss either.
    struct {
        std::string first, second;
        bool lacks_some;
    } const cases[] = {{mp2, other_numbers, true}, {mp2, ac3, true}, {ac3, mp2, true}, {mute, mp2, true},
        {mp2_program, ac3_program, true}, {mp2, h264, true}, {h264, mp2, true}, {one_table, h264, true},
        {mp2, short_h264, true}, {mp2, larger, false}, {mp2, mute, false}, {ac3, ac3, false}};
    for (auto& [first, second, lacks_some] : cases) {
        std::string const joined = folder / "joined";
        Join({first, second}, joined);
        auto const file = Open(joined);
        EXPECT_EQ(file->BreaksOff(), lacks_some) << first << " and " << second;
        EXPECT_GE(file->VideoDuration(), 3999) << first << " and " << second << ": the first one plays to its end";
    }
}

// As the tables of a transport stream have it.
uint32_t ChecksumOf(std::string_view table)
{
    // Begins with all bits set, takes the highest bit first and does not invert the result, unlike
    // the checksum of zip files.
    uint32_t sum = ~0u;
    for (uint8_t const byte : table) {
        sum ^= uint32_t(byte) << 24;
        for (int bit = 0; bit < 8; bit++)
            sum = sum << 1 ^ (sum >> 31 ? 0x04C11DB7 : 0);
    }
    return sum;
}

TEST(Recording, PlaysAlthoughItsTablesLeaveTheFormatOpen)
{
    constexpr size_t kPacket = 188, kSum = 4;
    constexpr char kPrivateData = 6;
    TemporaryFolder const folder;
    std::string const path = folder / "film.ts";
    WriteFilm(path, 100, 25);
    std::string bytes = *base::ReadFile(path);
    for (size_t packet = 0; packet < bytes.size(); packet += kPacket) {
        // A packet in which a table of the program begins. The length is given because the bytes
        // end in a zero, where a plain string would stop.
        if (bytes.compare(packet, 3, "\x47\x50\x00", 3) != 0)
            continue;
        // Skips the packet's 4 bytes of header and the one that tells where the table begins.
        char* const table = &bytes[packet + 5];
        // The third byte holds the length of what follows it, the checksum included. The higher
        // bits of the length stand in the byte before and are left out, which is enough for a
        // table as short as this.
        size_t const size = 3 + table[2] - kSum;
        // Byte 11 is the length of the descriptions that come ahead of the first stream.
        table[12 + table[11]] = kPrivateData; // the first stream's format
        // Has to follow the change, as a table whose checksum does not fit would be ignored. It is
        // stored with its highest byte first.
        uint32_t const sum = ChecksumOf({table, size});
        for (size_t i = 0; i < kSum; i++)
            table[size + i] = static_cast<char>(sum >> 8 * (kSum - 1 - i));
    }
    std::ofstream(path, std::ios::binary) << bytes;
    EXPECT_EQ(Open(path)->VideoDuration(), 4000);
}

// A broadcast's clock begins anew every 26.5 hours. A clip that was trimmed without being encoded anew still has the
// pictures before.
TEST(FilesWithPacketsBeforeTime0, BeginWithTheirFirstPicture)
{
    constexpr int kFrames = 500;
    // The clock has 33 bits at 90 kHz and begins anew after 95,443.7 s. Starting at 95,430, the
    // films of 20 s pass that point after 13.7 s. The third is trimmed at 3.2 s, which is picture
    // 80 at 25 a second.
    struct {
        const char* name;
        const char* trimmed; // s
        const char* clock; // s
        int first;
    } constexpr kCases[] = {{"a.ts", "0", "95430", 0}, {"b.mpg", "0", "95430", 0}, {"c.mov", "3.2", "0", 80}};
    TemporaryFolder const folder;
    std::string const whole = folder / "whole.mp4", long_groups = folder / "long_groups.mp4";
    WriteFilm(whole, kFrames, 25);
    // A key frame only every 125 pictures: copying from 3.2 s on has to begin at picture 0, so 80
    // pictures lie before time 0.
    OutputOf({"ffmpeg", "-v", "error", "-i", whole, "-c:v", "mpeg2video", "-q:v", "2", "-g", "125", "-bf", "2", "-c:a",
        "mp2", long_groups});
    for (auto& [name, trimmed, clock, first] : kCases) {
        SCOPED_TRACE(name);
        std::string const path = folder / name;
        OutputOf({"ffmpeg", "-v", "error", "-ss", trimmed, "-i", long_groups, "-c", "copy", "-output_ts_offset", clock,
            path});
        auto const file = Open(path);
        EXPECT_NEAR(file->VideoDuration(), (kFrames - first) * 40, 1);
        ComPtr<IVODUzuruData> frame;
        // Picture 400 is due at 16 s, behind the clock's new start, and picture 130 at 5.2 s,
        // ahead of it. The others check the way back to the beginning.
        for (int const wanted : {0, 400, 1, 130, 0}) {
            file->Seek(wanted * 40);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), first + wanted);
            EXPECT_NEAR(frame->TimeStamp(), wanted * 40, 1);
        }
    }
}

TEST(RecordingCutFromAnother, BeginsWithItsFirstWholePicture)
{
    TemporaryFolder const folder;
    for (std::string const& path : {folder / "film.mpg", folder / "film.ts"}) {
        SCOPED_TRACE(path);
        WriteFilm(path, 250, 25);
        std::string const whole = *base::ReadFile(path);
        // Without its first third the recording begins at an arbitrary byte, amid a packet and a
        // group of pictures.
        std::ofstream(path, std::ios::binary) << whole.substr(whole.size() / 3);
        auto const file = Open(path);
        ComPtr<IVODUzuruData> frame;
        ASSERT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_EQ(frame->TimeStamp(), 0);
        int const first = NumberOf(frame);
        // About 83 of the 250 pictures are gone, though not exactly, as their sizes differ. The
        // number is therefore read from the picture and used below.
        EXPECT_GT(first, 50);
        EXPECT_NEAR(file->VideoDuration(), (250 - first) * 40, 1);
        // The tone begins again every two seconds.
        constexpr int kPeriod = 2 * 48'000;
        auto const sound = ReadSound(*file, 100);
        // The sound may begin amid a tone, so the start of the next one is looked for behind the
        // first 50 ms of silence.
        auto const silence = std::search_n(sound.begin(), sound.end(), 2400, 0);
        auto const tone = std::find_if(silence, sound.end(), [](int16_t value) { return std::abs(value) > 3000; });
        // Compares the sound with the pictures: if the first picture is number 90, it stood at
        // sample 172,800, and the next tone, due at 192,000, must begin 19,200 samples into the
        // sound. The remainder is the distance to the nearest period, early or late, and may be 10
        // ms.
        EXPECT_NEAR(std::remainder(tone - sound.begin() + first * 48'000 / 25.0, kPeriod), 0, 480);
        EXPECT_THAT(TakeUnreadable(), testing::IsEmpty());
    }
}

TEST(RecordingCutFromAnother, IsNamedWhenLittleOfItCanBeShown)
{
    TemporaryFolder const folder;
    struct {
        std::string name, codec;
        int key_frame; // s; two more follow
        int cut; // percent
    } const cases[] = {{"a.ts", "mpeg2video", 8, 33}, {"b.ts", "libx264", 12, 15}, {"c.mpg", "mpeg2video", 12, 15}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::string const path = folder / c.name;
        // Makes two groups: one of key_frame seconds and one of the last two. The threshold keeps
        // the encoders from adding key frames where the scene changes.
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=s=160x120:r=25", "-f", "lavfi", "-i", "sine",
            "-t", std::to_string(c.key_frame + 2), "-c:v", c.codec, "-g", std::to_string(c.key_frame * 25),
            "-sc_threshold", c.codec == "libx264" ? "0" : "1000000000", path});
        std::string const whole = *base::ReadFile(path);
        std::ofstream(path, std::ios::binary) << whole.substr(whole.size() * c.cut / 100);
        // The cut takes the first key frame away, so the rest of that group cannot be shown and
        // only the last 2 s remain. In the first case 6.7 of 10 s are left, of which 4.7 are lost,
        // and that has to be told.
        EXPECT_NEAR(Open(path)->VideoDuration(), 2000, 1);
        EXPECT_THAT(TakeUnreadable(), testing::ElementsAre(testing::Pair(path, Loss::Part)));
    }
}

// The clock goes on in a pause, however long it is.
TEST(PausedSound, GoesOnAtItsPlace)
{
    TemporaryFolder const folder;
    for (const char* name : {"a.mkv", "b.ts", "c.mp4"}) {
        std::string const whole = folder / name, paused = folder / ("paused_" + std::string(name));
        WriteFilm(whole, 500, 25);
        // Drops the packets of sound between 3.1 and 15.9 s and copies the rest with their times;
        // the pictures have no pause.
        OutputOf({"ffmpeg", "-v", "error", "-i", whole, "-c", "copy", "-bsf:a", "noise=drop='between(pts*tb,3.1,15.9)'",
            paused});
        auto const file = Open(paused);
        EXPECT_NEAR(file->VideoDuration(), 20'000, 1);
        // The tone of second 16 must be heard at second 16. Sound that was simply strung together
        // would bring it at about second 3.
        EXPECT_EQ(LoudSeconds(*file), "#.#.............#.#.") << name;
    }
}

// Each block was converted by itself once, which buzzed.
TEST(JoinedRecordings, StayCleanWhenTheSampleRateChanges)
{
    TemporaryFolder const folder;
    std::vector<std::string> parts;
    for (std::string const rate : {"48000", "44100"}) {
        parts.push_back(folder / rate + ".mp3");
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=1000:duration=3:sample_rate=" + rate, "-b:a",
            "192k", parts.back()});
    }
    std::string const joined = folder / "joined.mp3";
    Join(parts, joined);
    auto const file = Open(joined);
    // The second recording begins at 3 s. The 2 s read from 3.5 s on lie wholly within it, away
    // from the seam and from the end.
    file->Seek(3500);
    auto const sound = ReadSound(*file, 100, 96'000);
    ASSERT_EQ(sound.size(), 96'000u);
    std::vector<double> const samples(sound.begin(), sound.end());
    double const tone = tones::AmplitudeAt(samples, 48'000, 1000);
    // The mean square of all samples. It is summed up in floating point, as the 0.0 sets the type
    // of the sum.
    double const all = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0) / samples.size();
    // A sine of amplitude A has the mean square A * A / 2, so the quotient is the tone's share in
    // the whole sound. Noise and buzzing may make up a thousandth at most.
    EXPECT_NEAR(tone * tone / 2 / all, 1, 0.001);
}

}
}
