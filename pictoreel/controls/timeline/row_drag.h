#pragma once

#include "edits.h"

namespace pictoreel {

// Moves a track or a group by its header.
std::shared_ptr<Edit> StartRowDrag(TKIVBaseLine3& row);

}
