#pragma once

#include "input.h"

namespace media::files {

// When a file's pictures begin, or its sound where that is all or comes well before them; ms by the file's own clock.
double FindBeginning(Input& input);
// When its tracks end, from its beginning on. Where nothing in the file says so, they are read.
HRESULT FindEnds(Input& input, Tracks& tracks, const Progress& progress);

}
