#pragma once
// Places in the shell's tree as lists of items. An item begins with its size in bytes, in 16 bits that count
// themselves; a size of 0 ends the list.

#include <cstddef>
#include <cstdint>

namespace KIVUTILS {

using ITEMIDLIST = uint8_t;

// New lists belong to the caller, who frees them with DisposePIDL. Null when there is no memory.
ITEMIDLIST* CreatePIDL(size_t size);
void DisposePIDL(ITEMIDLIST* list);
ITEMIDLIST* CopyPIDL(const ITEMIDLIST* list);
// The items of both; null has none.
ITEMIDLIST* ConcatPIDLs(const ITEMIDLIST* first, const ITEMIDLIST* second);
// The first item alone, in memory from a function such as malloc.
ITEMIDLIST* CopyITEMID(void* (*allocate)(size_t size), const ITEMIDLIST* list);

// In bytes, with the end; 0 for null.
int PIDLSize(const ITEMIDLIST* list);
// Both lead into the given list: behind its first item, and to its last one.
ITEMIDLIST* NextPIDL(ITEMIDLIST* list);
ITEMIDLIST* StripLastID(ITEMIDLIST* list);

}
