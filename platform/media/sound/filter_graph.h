#pragma once
// Sound through a chain of FFmpeg's filters.

#include "effect.h"

#include "platform/media/files/ffmpeg/filters.h"

namespace media {

class FilterGraph {
public:
    // The description is that of the filters' own language: "highpass=f=100,vibrato".
    FilterGraph(const std::string& description, const StreamFormat& format);

    // False when the filters do not exist or do not work together.
    explicit operator bool() const { return out_ != nullptr; }
    // Gives what is ready after these samples.
    Samples Push(const Samples& samples);
    // Gives the rest; nothing can be pushed afterwards.
    Samples Finish();

private:
    bool Build(const std::string& description);
    void Pull(Samples& samples);

    StreamFormat const format_;
    files::FiltersHandle graph_;
    AVFilterContext* in_ = nullptr;
    AVFilterContext* out_ = nullptr;
    int64_t pushed_ = 0;
};

}
