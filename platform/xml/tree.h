#pragma once
// The nodes behind the handles.
//
// A node counts its holders: the handles to it, and each child that is held itself. So a handle to any node keeps the
// whole tree up to its top, and a tree goes when nobody holds a node of it. Nothing here recurses, however deep a tree.

#include "document.h"

#include <atomic>
#include <cstdint>

namespace xml {

struct TreeNode {
    NodeType type = NodeType::Element;
    std::string name;
    std::string value; // the text of all that is no element
    std::vector<std::pair<std::string, std::string>> attributes{};

    TreeNode* parent = nullptr;
    TreeNode* first = nullptr;
    TreeNode* last = nullptr;
    TreeNode* previous = nullptr;
    TreeNode* next = nullptr;
    std::atomic<uint32_t> holders = 0;
};

void Hold(TreeNode* node);
void Release(TreeNode* node);

// Puts a node that stands nowhere at the end of the content.
void Link(TreeNode* parent, TreeNode* child);
// Takes out a child that somebody holds.
void Unlink(TreeNode* child);
TreeNode* AddNode(TreeNode* parent, NodeType type, std::string name, std::string value = {});

// Visits a node and all below it in document order. `enter` says whether to go into the node's content; `leave` comes
// after the content and may delete the node.
template <class Enter, class Leave>
void Walk(TreeNode* start, Enter enter, Leave leave)
{
    for (TreeNode* node = start;;) {
        if (enter(node) && node->first) {
            node = node->first;
            continue;
        }
        for (;;) {
            TreeNode* const parent = node->parent;
            TreeNode* const next = node->next;
            bool const finished = node == start;
            leave(node);
            if (finished)
                return;
            if (next) {
                node = next;
                break;
            }
            node = parent;
        }
    }
}

// The text without what XML cannot hold.
std::string Clean(std::string_view text);
bool IsName(std::string_view text);

// Adds the content of a text to an empty document node.
bool Parse(std::string_view text, Encoding encoding, TreeNode* document);
std::string Write(TreeNode* node);
// The nodes that a path leads to, at most `limit`.
std::vector<Node> Find(TreeNode* from, std::string_view path, size_t limit);

}
