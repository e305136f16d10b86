#pragma once

#include "options.h"

#include "pictoreel/timeline/timeline.h"

namespace slideshow {

// The timeline of each album. Throws when a file cannot be read, and names all that cannot.
std::vector<std::unique_ptr<TimeLineEditing::TimeLine>> MakeAlbums(const Options& options);

}
