#pragma once

#include "pictoreel/timeline/timeline.h"

#include <memory>
#include <vector>

namespace slideshow {

// Lets the albums fit on one DVD, with fewer bits for their pictures if need be. Tells the user of that, and of the
// disc that they need when the usual one is too small. True when there is also room for clips as they are, not encoded
// anew.
bool FitToDisc(const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums);

}
