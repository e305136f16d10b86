#pragma once

#include "options.h"

namespace slideshow {

// The converter's document for an album of the photos.
std::string ConverterDocument(const Options& options);

}
