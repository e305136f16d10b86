#pragma once

// In front of a function whose loop runs over pixels or samples: it is also compiled for the wider registers of newer
// processors, and the right one is chosen when the program starts. Sanitizers cannot look through that choice.
#if defined(__x86_64__) && !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
#define VECTORIZED __attribute__((target_clones("arch=x86-64-v4", "avx2", "default")))
#else
#define VECTORIZED
#endif
