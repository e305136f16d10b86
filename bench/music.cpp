// An hour of three mixed music files, read as a render reads it.

#include "platform/base/files.h"
#include "platform/base/numbers.h"
#include "platform/base/process.h"
#include "tests/sonolayer/overlay/overlay.h"

#include <benchmark/benchmark.h>

#include <fstream>

namespace {

// Times in this benchmark are in milliseconds.
constexpr double kMinute = 60'000;
constexpr double kHour = 60 * kMinute;

// Five minutes of noise and tones in each of the kinds that music comes in.
class Music {
public:
    // The files are made at the first call and then shared by all the benchmarks, as ffmpeg would
    // take too long to run for each. They are first needed inside a timed loop or just before one,
    // depending on which benchmark runs first.
    static const Music& Instance()
    {
        static Music const music;
        return music;
    }

    std::string Document(const std::string& attributes) const
    {
        std::string sources;
        for (auto name : kNames) {
            // All the sources start at 0 and last the whole hour, so they sound together and do
            // not follow one another. The attributes of the benchmark go to each of them.
            sources += overlay::Source("StartTime='0' Duration='" + base::ToText(kHour) + "' Amplify='30'",
                attributes + " FilePath='" + (folder_.Location() / name).string() + "'");
        }
        return overlay::Document(sources);
    }

private:
    static constexpr const char* kNames[] = {"a.mp3", "b.m4a", "c.flac"};

    Music()
    {
        for (auto name : kNames) {
            // The ending of the name tells ffmpeg which format to write, so one command serves for
            // all three. d=300 is five minutes.
            base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
                "anoisesrc=d=300:a=0.3:r=44100:c=pink,aformat=channel_layouts=stereo", "-b:a", "192k",
                folder_.Location() / name});
        }
    }

    base::TempFolder folder_;
};

double MemoryInMegabytes()
{
    std::ifstream status("/proc/self/statm");
    double all = 0, resident = 0;
    status >> all >> resident;
    // Megabytes of a million bytes: 25,000 pages are 102.4.
    return resident * 4096 / 1e6;
}

void ReadAnHour(benchmark::State& state, const std::string& attributes)
{
    double memory = 0;
    for (auto _ : state) {
        auto const overlay = overlay::Open(Music::Instance().Document(attributes));
        if (!overlay) {
            state.SkipWithError("the music cannot be played");
            return;
        }
        // 40 ms at a time is 25 reads for a second of sound, and 90,000 for the hour.
        for (double time = 0; time < kHour; time += 40) {
            overlay::Read(*overlay, 40);
            // Memory is first noted after a minute, when what is needed for playing at all is
            // there, so the difference shows what the other 59 minutes add. The comparison is
            // exact, because 60,000 is a multiple of 40 and a double holds such whole numbers
            // without error.
            if (time == kMinute)
                memory = MemoryInMegabytes();
        }
        memory = MemoryInMegabytes() - memory;
    }
    // Seconds of sound divided by the time taken: an hour that is read in 20 seconds gives 180.
    state.counters["times_real_time"] =
        benchmark::Counter(kHour / 1000 * state.iterations(), benchmark::Counter::kIsRate);
    state.counters["megabytes_grown"] = memory;
}
// One iteration is enough, since it already holds 90,000 reads.
BENCHMARK_CAPTURE(ReadAnHour, AsItIs, "")->Unit(benchmark::kSecond)->Iterations(1);
BENCHMARK_CAPTURE(ReadAnHour, Faster, "Speed='1.1'")->Unit(benchmark::kSecond)->Iterations(1);

void SeekAndRead(benchmark::State& state, const std::string& attributes)
{
    // Opened once before the loop, so a round times only the jump and the first 40 ms after it.
    auto const overlay = overlay::Open(Music::Instance().Document(attributes));
    if (!overlay) {
        state.SkipWithError("the music cannot be played");
        return;
    }
    for (double place = 0; auto _ : state) {
        place = place > kHour - kMinute ? 0 : place + 1234567;
        overlay->Seek(place);
        overlay::Read(*overlay, 40);
    }
}
BENCHMARK_CAPTURE(SeekAndRead, AsItIs, "")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SeekAndRead, Faster, "Speed='1.1'")->Unit(benchmark::kMillisecond);

}
