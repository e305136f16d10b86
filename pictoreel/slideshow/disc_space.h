#pragma once

#include "pictoreel/timeline/timeline.h"

#include <memory>
#include <vector>

namespace slideshow {

using Albums = std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>;
using VideoFormat = ComPtr<IKIVVideoFormat>;

// Lets the albums fit on one DVD, with fewer bits for their pictures if need be. Tells the user of that, and of the
// disc that they need when the usual one is too small. Throws when they are longer than any.
//
// Gives the formats in which the albums are to be encoded. Clips that have the album's own format may stay as they are.
std::vector<VideoFormat> FitToDisc(const Albums& albums);

}
