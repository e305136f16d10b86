/*
 * Declares the list of COM classes that write media files.
 */
#pragma once

#include "platform/com/server.h"

#include <vector>

namespace media::files {

std::vector<com::ServedClass> WritingClasses();

}
