/*
 * Keeps the links and the holder counts of the tree in step, and decides which texts and names may
 * go into it. A held node counts once in its parent, so a count that leaves or reaches zero is
 * carried upwards. Link and Unlink move that share along with the child.
 */
#include "tree.h"

#include "platform/base/text.h"

#include <algorithm>

namespace xml {

void Hold(TreeNode* node)
{
    // Stops at the first node that was held already, since its parents have been counted for it.
    while (node && node->holders++ == 0)
        node = node->parent;
}

void Release(TreeNode* node)
{
    while (node && --node->holders == 0) {
        // Read before the walk, which may delete the node. A node that still has a parent is not
        // deleted when its count reaches zero; it goes with its tree.
        TreeNode* const parent = node->parent;
        if (!parent)
            Walk(node, [](TreeNode*) { return true; }, [](TreeNode* left) { delete left; });
        node = parent;
    }
}

void Link(TreeNode* parent, TreeNode* child)
{
    child->parent = parent;
    child->previous = parent->last;
    (child->previous ? child->previous->next : parent->first) = child;
    parent->last = child;
    if (child->holders)
        Hold(parent);
}

void Unlink(TreeNode* child)
{
    TreeNode* const parent = std::exchange(child->parent, nullptr);
    if (!parent)
        return;
    (child->previous ? child->previous->next : parent->first) = child->next;
    (child->next ? child->next->previous : parent->last) = child->previous;
    child->previous = child->next = nullptr;
    // Comes last, as it may delete the old tree; by now the child is cut off and survives.
    Release(parent);
}

// Without a parent the node belongs to nobody until the caller holds or links it.
TreeNode* AddNode(TreeNode* parent, NodeType type, std::string name, std::string value)
{
    auto* const node = new TreeNode{.type = type, .name = std::move(name), .value = std::move(value)};
    if (parent)
        Link(parent, node);
    return node;
}

std::string Clean(std::string_view text)
{
    // Plain ASCII is copied without conversion; a tab takes the longer way but is kept.
    if (std::ranges::all_of(text, [](char c) { return c >= ' ' || c == '\n'; }))
        return std::string(text);

    std::u16string wide = base::ToUtf16(text);
    auto const forbidden = [](char16_t c) {
        return (c < ' ' && c != '\t' && c != '\n' && c != '\r') || c == 0xFFFE || c == 0xFFFF;
    };
    std::ranges::replace_if(wide, forbidden, u'\xFFFD');
    return base::ToUtf8(wide);
}

bool IsName(std::string_view text)
{
    auto const starts = [](unsigned char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == ':' || c >= 0x80;
    };
    auto const continues = [&](unsigned char c) { return starts(c) || (c >= '0' && c <= '9') || c == '-' || c == '.'; };
    return !text.empty() && starts(text.front()) && std::ranges::all_of(text, continues) && Clean(text) == text;
}

}
