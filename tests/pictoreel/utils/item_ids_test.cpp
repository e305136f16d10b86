/*
 * Checks the helpers for item lists, in which each item begins with its size in two bytes and a
 * size of zero ends the list. List builds such bytes, and Take turns a result into bytes and frees
 * it, so whole lists can be compared.
 */
#include "pictoreel/utils/item_ids.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <memory>
#include <string>

namespace KIVUTILS {
namespace {

using Bytes = std::basic_string<ITEMIDLIST>;

// Items of those sizes, each filled with its own number.
Bytes List(std::initializer_list<uint8_t> sizes)
{
    // A size includes its own two bytes, so 5 gives 5 0 5 5 5, and the list ends with 0 0.
    Bytes list;
    for (uint8_t const size : sizes)
        list += Bytes{size, 0} + Bytes(size - 2, size);
    return list + Bytes{0, 0};
}

// Takes the list over.
Bytes Take(ITEMIDLIST* list)
{
    Bytes const bytes(list, PIDLSize(list));
    DisposePIDL(list);
    return bytes;
}

}

TEST(ItemLists, AreCopiedAndJoinedByteForByte)
{
    EXPECT_EQ(PIDLSize(nullptr), 0);
    EXPECT_EQ(PIDLSize(List({}).data()), 2);
    EXPECT_EQ(PIDLSize(List({20, 30}).data()), 52);
    // The room asked for does not show; the new list is empty.
    EXPECT_EQ(Take(CreatePIDL(40)), List({}));
    EXPECT_EQ(Take(CopyPIDL(List({7, 30}).data())), List({7, 30}));
    EXPECT_EQ(Take(ConcatPIDLs(List({7, 30}).data(), List({5}).data())), List({7, 30, 5}));
    EXPECT_EQ(Take(ConcatPIDLs(nullptr, List({5}).data())), List({5}));
    EXPECT_EQ(Take(ConcatPIDLs(List({5}).data(), nullptr)), List({5}));
    EXPECT_EQ(Take(CopyITEMID(std::malloc, List({7, 30}).data())), List({7}));
}

TEST(ItemLists, AreWalkedInPlace)
{
    Bytes list = List({7, 30, 5});
    EXPECT_EQ(NextPIDL(list.data()), list.data() + 7);
    // The last item starts at 7 + 30 = 37.
    EXPECT_EQ(StripLastID(list.data()), list.data() + 37);
    EXPECT_EQ(StripLastID(nullptr), nullptr);
    Bytes empty = List({});
    EXPECT_EQ(StripLastID(empty.data()), empty.data());
}

}
