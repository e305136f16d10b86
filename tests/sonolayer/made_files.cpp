/*
 * Puts sound files that exist only in memory in place of real ones. AddMadeFile() stores a
 * description under a path, and a reader registered under the class id of CVideoFile3 looks it up
 * there and computes samples from its wave function as they are asked for. ReadSoFar() tells how
 * much all readers together have delivered.
 */
#include "made_files.h"

#include "platform/com/server.h"
#include "tests/support/media/stub_video_file.h"

#include <algorithm>
#include <map>

namespace {

std::map<std::string, MadeFile>& Files()
{
    static std::map<std::string, MadeFile> files;
    return files;
}

double read_so_far = 0;

class MadeFileReader : public StubVideoFile {
public:
    HRESULT Open(std::string_view path) override
    {
        auto const found = Files().find(std::string(path));
        if (found == Files().end())
            return kFileNotFound;
        file_ = found->second;
        return S_OK;
    }
    int32_t AudioTracksCount() const override { return 1; }
    double AudioDuration() const override { return file_.duration; }
    ComPtr<IKIVAudioFormat> AudioFormat() const override
    {
        auto format = com::Create<CKIVAudioFormat>();
        format->SetSampleRate(file_.format.sample_rate);
        format->SetChannels(file_.format.channels);
        format->SetSampleSize(file_.format.bits);
        return format;
    }
    HRESULT Seek(double ms) override
    {
        next_ = media::SampleAt(file_.format.sample_rate, ms);
        return S_OK;
    }
    double AudioPosition() const override { return next_ * 1000.0 / file_.format.sample_rate; }
    HRESULT ReadAudio(double ms, ComPtr<IKIVAudioData>& block) override
    {
        double const from = AudioPosition();
        // Sound ends at the lesser of duration and readable, while AudioDuration() still tells the
        // whole. With 1000 and 600, asking for 200 at 500 gives 100.
        double const length = std::min(ms, std::min(file_.duration, file_.readable) - from);
        // At the end or past it the call succeeds and leaves block as it was.
        if (media::WholeSamples(file_.format.sample_rate, length) <= 0)
            return S_OK;
        block = tones::Make(
            file_.format, length, [&](double time, int channel) { return file_.wave(from + time, channel); });
        // Counts the samples really made, so rounded lengths don't add up to a drift.
        next_ += block->SampleCount();
        read_so_far += block->Duration();
        return S_OK;
    }

private:
    MadeFile file_;
    int64_t next_ = 0;
};

com::ServerModule made_files("MadeFiles", GUID(), {com::Serve<MadeFileReader>(CVideoFile3::Clsid, "CVideoFile3")});
// Registers the class while statics are initialised. It must stand below made_files, which has to
// be built first.
int const registered = (com::AddBuiltinClasses(made_files), 0);

}

void AddMadeFile(const std::string& path, MadeFile file)
{
    Files()[path] = std::move(file);
}

double ReadSoFar()
{
    return read_so_far;
}
