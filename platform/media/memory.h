#pragma once

#include <cstddef>
#include <cstdint>

namespace media {

// Memory for pictures and sound, aligned for vectors. Frames come and go by the thousand in a few sizes and from many
// threads; the general heap would keep a share of that for every thread. Throws bad_alloc.
uint8_t* AllocateMemory(size_t size);
void FreeMemory(uint8_t* memory, size_t size);

// Large pieces straight from the system, all zero. Throws bad_alloc.
uint8_t* MapMemory(size_t size);
void UnmapMemory(uint8_t* memory, size_t size);

}
