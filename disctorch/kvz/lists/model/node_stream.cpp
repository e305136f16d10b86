/*
 * Turns tree nodes into a flat run of bytes and back. A stored node is a size followed by a fixed
 * record that ends with its number of children; no levels are stored. The writer therefore needs
 * nodes in top-down order with true child counts, and the reader gets each level back by counting
 * down the children still due.
 */
#include "node_stream.h"

#include "platform/base/text.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace disctorch {
namespace {

// Numbers are copied as they lie in memory, so the stored form has the byte order of the machine.
static_assert(std::endian::native == std::endian::little);

// Length and text fill 256 bytes and the four single bytes another four after data, so each
// int32_t is aligned and no padding arises.
struct TKVZNodeInfo {
    uint8_t text_length;
    char text[255];
    int32_t data;
    uint8_t selected;
    uint8_t focused;
    uint8_t expanded;
    uint8_t reserved;
    int32_t image_index;
    int32_t selected_index;
    int32_t state_index;
    int32_t children;
};
static_assert(sizeof(TKVZNodeInfo) == 280);

// Real trees are far from it; each level costs those who walk through them some stack.
constexpr size_t kMaxLevels = 1000;

// Of the longest beginning that ends with a whole letter.
size_t FittingLength(const std::string& text, size_t limit)
{
    return text.size() <= limit ? text.size() : base::PreviousLetter(text, limit + 1);
}

void Append(std::vector<uint8_t>& stream, const void* data, size_t size)
{
    auto* const bytes = static_cast<const uint8_t*>(data);
    stream.insert(stream.end(), bytes, bytes + size);
}

bool Read(std::span<const uint8_t>& stream, void* target, size_t size)
{
    if (stream.size() < size)
        return false;
    std::memcpy(target, stream.data(), size);
    stream = stream.subspan(size);
    return true;
}

// Of a longer record only the known part counts; after a shorter one the rest stays as in the record before.
bool ReadRecord(std::span<const uint8_t>& stream, TKVZNodeInfo& record)
{
    int32_t size;
    if (!Read(stream, &size, sizeof size) || size < 0 || stream.size() < static_cast<size_t>(size))
        return false;
    // A size of 264 ends before image_index, so the three indexes and children stay from the last
    // node; of 300 bytes, 280 are copied and all 300 are passed over.
    std::memcpy(&record, stream.data(), std::min<size_t>(size, sizeof record));
    stream = stream.subspan(size);
    return true;
}

}

void WriteCount(std::vector<uint8_t>& stream, int32_t count)
{
    Append(stream, &count, sizeof count);
}

void WriteNode(std::vector<uint8_t>& stream, const NodeValues& values, int32_t children)
{
    // Zeroed, so the bytes behind a short text are stored as zeros.
    TKVZNodeInfo record{};
    record.data = static_cast<int32_t>(values.data);
    record.selected = values.selected;
    record.focused = values.focused;
    record.expanded = values.expanded;
    record.image_index = values.image_index;
    record.selected_index = values.selected_index;
    record.state_index = values.state_index;
    record.children = children;
    record.text_length = static_cast<uint8_t>(FittingLength(values.text, sizeof record.text));
    std::memcpy(record.text, values.text.data(), record.text_length);
    WriteCount(stream, sizeof record);
    Append(stream, &record, sizeof record);
}

std::vector<NodeCopy> ReadNodes(std::span<const uint8_t> stream)
{
    int32_t roots;
    if (!Read(stream, &roots, sizeof roots))
        return {};

    std::vector<NodeCopy> nodes;
    TKVZNodeInfo record{};
    // With 2 roots, the first having one child, this goes {2}, {1, 1}, {1, 0, 0}, {1}, {0, 0}, and
    // the nodes get levels 0, 1 and 0.
    std::vector<int32_t> missing{roots}; // on each level down to the current one
    while (!missing.empty()) {
        // A negative count from the stream means no children, like zero.
        if (missing.back() <= 0) {
            missing.pop_back();
            continue;
        }
        missing.back()--;
        if (missing.size() > kMaxLevels || !ReadRecord(stream, record))
            break;
        std::string_view const text(record.text, record.text_length);
        nodes.push_back({static_cast<int>(missing.size()) - 1,
            {base::ToUtf8(base::ToUtf16(text)), record.data, record.selected != 0, record.focused != 0,
                record.expanded != 0, record.image_index, record.selected_index, record.state_index}});
        missing.push_back(record.children);
    }
    return nodes;
}

}
