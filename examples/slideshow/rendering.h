#pragma once

#include "disc.h"

#include "pictoreel/timeline/timeline.h"

#include <memory>
#include <vector>

namespace slideshow {

// Renders the albums into the disc's work folder, each as a title set, and shows the progress. False when the user
// interrupts it. Clips that suit a DVD may be kept as they are, not encoded anew.
bool Render(
    const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums, bool may_keep_clips, const Disc& disc);

}
