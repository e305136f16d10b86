#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace disctorch {

// What a tree node holds for itself.
struct NodeValues {
    std::string text;
    intptr_t data = 0;
    bool selected = false;
    bool focused = false;
    bool expanded = false;
    int image_index = -1;
    int selected_index = -1;
    int state_index = -1;
};

struct NodeCopy {
    int level = 0;
    NodeValues values;
    bool shows_children = false;
};

// Stored trees: the number of roots, then each node before its children. Texts are cut to 255 bytes and data to 32
// bits.
void WriteCount(std::vector<uint8_t>& stream, int32_t count);
void WriteNode(std::vector<uint8_t>& stream, const NodeValues& values, int32_t children);
// The whole nodes before the first damage, a node before its children.
std::vector<NodeCopy> ReadNodes(std::span<const uint8_t> stream);

}
