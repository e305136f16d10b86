#pragma once
// What kinds of files there are, and what the writer's settings text asks for.

#include "dvd_title_set.h"

#include "platform/media/files/ffmpeg/handles.h"

#include <string_view>

namespace media::files {

struct FileKind {
    const char* container; // FFmpeg's name
    const char* endings; // each with a blank behind it
    AVCodecID video; // where the format leaves it open
    AVCodecID audio;
    AVCodecID pcm; // AV_CODEC_ID_NONE when it takes none
};

// By the type, or by the name's ending where the type leaves it open; nothing for kinds that cannot be written.
const FileKind* FindFileKind(int32_t type, std::string_view path);

struct WriterSettings {
    DvdSettings dvd;
    std::vector<double> chapters; // ms
};
// False for a text that is no XML.
bool ReadSettings(std::string_view xml, WriterSettings& settings);

}
