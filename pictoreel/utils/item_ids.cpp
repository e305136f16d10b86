/*
 * Measures, joins and walks item lists by adding each item's size to a byte pointer until a size
 * of 0. CopyPIDL is a join with nothing in front, and new lists come from malloc through
 * CreatePIDL, except in CopyITEMID, which uses the caller's allocator.
 */
#include "item_ids.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace KIVUTILS {
namespace {

constexpr ITEMIDLIST kEnd[] = {0, 0};

// Items may begin at odd addresses.
uint16_t SizeOfItem(const ITEMIDLIST* item)
{
    uint16_t size;
    std::memcpy(&size, item, sizeof size);
    return size;
}

// Without the end.
size_t SizeOfItems(const ITEMIDLIST* list)
{
    const ITEMIDLIST* end = list;
    while (end && SizeOfItem(end) > 0)
        end += SizeOfItem(end);
    return end - list;
}

}

ITEMIDLIST* CreatePIDL(size_t size)
{
    auto* const list = static_cast<ITEMIDLIST*>(std::malloc(size));
    // Zeroes at most four bytes, enough for an end; the rest is uninitialized.
    if (list)
        std::fill_n(list, std::min<size_t>(size, 4), 0);
    return list;
}

void DisposePIDL(ITEMIDLIST* list)
{
    std::free(list);
}

ITEMIDLIST* CopyPIDL(const ITEMIDLIST* list)
{
    return ConcatPIDLs(nullptr, list);
}

ITEMIDLIST* ConcatPIDLs(const ITEMIDLIST* first, const ITEMIDLIST* second)
{
    size_t const first_size = SizeOfItems(first), second_size = SizeOfItems(second);
    ITEMIDLIST* const joined = CreatePIDL(first_size + second_size + sizeof kEnd);
    // Reads from the inside out, each copy returning where the next begins. Items of 4 and 6 bytes
    // make a list of 12.
    if (joined)
        std::copy_n(kEnd, sizeof kEnd, std::copy_n(second, second_size, std::copy_n(first, first_size, joined)));
    return joined;
}

ITEMIDLIST* CopyITEMID(void* (*allocate)(size_t size), const ITEMIDLIST* list)
{
    size_t const size = SizeOfItem(list);
    auto* const item = static_cast<ITEMIDLIST*>(allocate(size + sizeof kEnd));
    if (item)
        std::copy_n(kEnd, sizeof kEnd, std::copy_n(list, size, item));
    return item;
}

int PIDLSize(const ITEMIDLIST* list)
{
    return list ? static_cast<int>(SizeOfItems(list) + sizeof kEnd) : 0;
}

ITEMIDLIST* NextPIDL(ITEMIDLIST* list)
{
    // At the end the size is 0, so the pointer stays put.
    return list + SizeOfItem(list);
}

ITEMIDLIST* StripLastID(ITEMIDLIST* list)
{
    // Nothing is written to the list; an empty one, or null, is returned as given.
    ITEMIDLIST* last = list;
    for (ITEMIDLIST* item = list; item && SizeOfItem(item) > 0; item = NextPIDL(item))
        last = item;
    return last;
}

}
