#pragma once

#include "disc.h"
#include "disc_space.h"

namespace slideshow {

// Renders the albums into the disc's work folder, each as a title set in its format, and shows the progress. False when
// the user interrupts it.
bool Render(const Albums& albums, const std::vector<VideoFormat>& formats, const Disc& disc);
// Whether the user has interrupted that, or what came after it.
bool IsInterrupted();

}
