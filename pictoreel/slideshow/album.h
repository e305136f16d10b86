#pragma once

#include "options.h"

#include "pictoreel/timeline/timeline.h"

namespace slideshow {

// The timeline of each album. What is neither photo, clip nor sound is named and leaves the options. Throws when
// another file cannot be read, and names all that cannot.
std::vector<std::unique_ptr<TimeLineEditing::TimeLine>> MakeAlbums(Options& options);

}
