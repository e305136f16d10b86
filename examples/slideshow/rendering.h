#pragma once

#include "pictoreel/timeline/timeline.h"

#include <memory>
#include <string>
#include <vector>

namespace slideshow {

// Renders the albums into a DVD folder, each as a title set, and shows the progress. False when the user interrupts it.
bool Render(const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums, const std::string& folder);

}
