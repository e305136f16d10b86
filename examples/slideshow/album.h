#pragma once

#include "options.h"

#include "pictoreel/timeline/timeline.h"

namespace slideshow {

// The timeline of an album. Throws when a photo or clip cannot be read.
std::unique_ptr<TimeLineEditing::TimeLine> MakeAlbum(const std::vector<std::string>& files, const Options& options);

}
