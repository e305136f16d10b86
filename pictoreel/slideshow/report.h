#pragma once

#include "pictoreel/timeline/timeline.h"

#include <memory>
#include <string>
#include <vector>

namespace slideshow {

// Names the photos, clips and music that the finished albums do not hold whole. True when there are none.
bool IsEverythingShown(
    const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums, const std::vector<std::string>& music);

// Tells how to name the films of DVDs that were left out because the longest was taken.
void NameOtherFilms(const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums);

}
