#pragma once
// Files that exist only for the tests, told by a files cache of their own.

#include "pictoreel/timeline/sources/library.h"

#include <map>

namespace fakes {

struct File {
    double duration = 0;
    int32_t video_tracks = 1;
    int32_t audio_tracks = 1;
    int32_t width = 720;
    int32_t height = 576;
    int32_t aspect_x = 0;
    int32_t aspect_y = 0;
};

// What lies on the disk, by path.
std::map<std::string, File>& Files();

// Brings the caches into the process and keeps the library running.
class Library {
public:
    Library();

private:
    TimeLineEditing::Init init_;
};

}
