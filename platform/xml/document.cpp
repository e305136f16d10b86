/*
 * Hands out an XML tree as Node handles, each of which holds its tree node for as long as it
 * lives. Append lets a node in only where Accepts allows it, so nothing comes to lie within itself
 * and a document gets no second root element through it. An empty handle stands for nothing found
 * or a name that isn't valid, and can be asked for its name, text or children like any other.
 * Document keeps one top node for life; loading replaces the content below it, and saving writes
 * it out.
 */
#include "document.h"

#include "platform/base/files.h"
#include "tree.h"

#include <algorithm>
#include <sys/stat.h>
#include <unistd.h>

namespace xml {
namespace {

bool IsElement(const TreeNode* node)
{
    return node && node->type == NodeType::Element;
}

bool IsWithin(const TreeNode* node, const TreeNode* outer)
{
    // Nothing but itself is within a node without content.
    while (node && node != outer && outer->first)
        node = node->parent;
    return node == outer;
}

TreeNode* RootOf(const TreeNode* document)
{
    TreeNode* child = document->first;
    while (child && child->type != NodeType::Element)
        child = child->next;
    return child;
}

// Whether a child may come into the parent's content.
bool Accepts(const TreeNode* parent, const TreeNode* child)
{
    // A parent that lies within the child would close a loop, and walks up or down the tree would
    // not end.
    if (!parent || !child || child->type == NodeType::Document || IsWithin(parent, child))
        return false;
    if (parent->type == NodeType::Element)
        return true;
    // Directly below a document there is no place for text; it belongs inside the root element.
    if (parent->type != NodeType::Document || child->type == NodeType::Text || child->type == NodeType::CData)
        return false;
    TreeNode* const root = RootOf(parent);
    // The present root may be appended again, which moves it behind its siblings.
    return child->type != NodeType::Element || !root || root == child;
}

void RemoveContent(TreeNode* node)
{
    while (node->first) {
        // The handle keeps the child alive during Unlink and lets go at the end of each turn; a
        // child held elsewhere lives on outside the tree.
        Node const held(node->first);
        Unlink(node->first);
    }
}

// By nobody, or not by this user. The folder alone would let the file be replaced.
bool IsWriteProtected(const std::string& path)
{
    struct stat about;
    // Both tests count: the superuser passes access even when no write bit is set. A path that
    // doesn't exist fails stat and so isn't protected, which lets new files be saved.
    return stat(path.c_str(), &about) == 0 && (!(about.st_mode & 0222) || access(path.c_str(), W_OK) != 0);
}

}

Node::Node(TreeNode* node) : node_(node)
{
    Hold(node_);
}

Node::~Node()
{
    Release(node_);
}

NodeType Node::Type() const
{
    return node_ ? node_->type : NodeType::None;
}

std::string Node::Name() const
{
    return node_ ? node_->name : std::string();
}

std::string Node::Text() const
{
    if (!node_)
        return {};
    std::string text;
    auto const enter = [&](TreeNode* node) {
        // The node's own value counts whatever its type, so a comment gives its text when asked
        // itself, but adds nothing to that of an element around it.
        if (node == node_ || node->type == NodeType::Text || node->type == NodeType::CData)
            text += node->value;
        return true;
    };
    Walk(node_, enter, [](TreeNode*) { });
    return text;
}

bool Node::SetText(std::string_view text)
{
    switch (Type()) {
    case NodeType::Text:
    case NodeType::CData:
        node_->value = Clean(text);
        return true;
    case NodeType::Element:
        break;
    default:
        return false;
    }
    // All content goes, child elements included; an empty text then leaves the element with no
    // children at all.
    RemoveContent(node_);
    if (!text.empty())
        AddNode(node_, NodeType::Text, {}, Clean(text));
    return true;
}

std::optional<std::string> Node::Attribute(std::string_view name) const
{
    if (!node_)
        return std::nullopt;
    auto const found = std::ranges::find(node_->attributes, name, &std::pair<std::string, std::string>::first);
    return found == node_->attributes.end() ? std::nullopt : std::optional(found->second);
}

bool Node::SetAttribute(std::string_view name, std::string_view value)
{
    if (!IsElement(node_) || !IsName(name))
        return false;
    auto const found = std::ranges::find(node_->attributes, name, &std::pair<std::string, std::string>::first);
    // A known attribute keeps its place in the order; a new one goes to the end.
    if (found != node_->attributes.end())
        found->second = Clean(value);
    else
        node_->attributes.emplace_back(name, Clean(value));
    return true;
}

std::vector<std::pair<std::string, std::string>> Node::Attributes() const
{
    if (!node_)
        return {};
    return node_->attributes;
}

Node Node::Parent() const
{
    return Node(node_ ? node_->parent : nullptr);
}

Node Node::FirstChild() const
{
    return Node(node_ ? node_->first : nullptr);
}

Node Node::NextSibling() const
{
    return Node(node_ ? node_->next : nullptr);
}

std::vector<Node> Node::Children(std::string_view name) const
{
    std::vector<Node> children;
    for (TreeNode* child = node_ ? node_->first : nullptr; child; child = child->next) {
        // An empty name takes in every child element.
        if (IsElement(child) && (name.empty() || child->name == name))
            children.emplace_back(child);
    }
    return children;
}

Node Node::Child(std::string_view name) const
{
    TreeNode* child = node_ ? node_->first : nullptr;
    while (child && !(IsElement(child) && child->name == name))
        child = child->next;
    return Node(child);
}

Node Node::AddChild(std::string_view name)
{
    // A name that isn't valid gives an empty handle, which Append refuses, so one test covers this
    // and a parent that can't take children.
    Node const child = CreateElement(name);
    return Append(child) ? child : Node();
}

bool Node::Append(const Node& child)
{
    if (!Accepts(node_, child.node_))
        return false;
    // Taken out first, since the child may still have a parent, even this one; appending therefore
    // moves a node and never copies it. The caller's handle keeps it alive in between.
    Unlink(child.node_);
    Link(node_, child.node_);
    return true;
}

bool Node::Remove(const Node& child)
{
    // Only a direct child is removed; a deeper descendant gives false.
    if (!child || child.Parent() != *this)
        return false;
    Unlink(child.node_);
    return true;
}

Node Node::Clone() const
{
    if (!node_)
        return {};
    Node copy;
    TreeNode* parent = nullptr;
    // parent follows the walk within the copy: entering a node steps down to its new twin, leaving
    // steps up again. For a with children b and c, leaving b returns to the copy of a, so c lands
    // beside b. The first twin is the top of the copy and goes into a handle at once, as it has no
    // parent.
    auto const enter = [&](TreeNode* node) {
        parent = AddNode(parent, node->type, node->name, node->value);
        parent->attributes = node->attributes;
        if (!copy)
            copy = Node(parent);
        return true;
    };
    Walk(node_, enter, [&](TreeNode*) { parent = parent->parent; });
    return copy;
}

Node Node::SelectSingle(std::string_view path) const
{
    auto const found = node_ ? Find(node_, path, 1) : std::vector<Node>();
    return found.empty() ? Node() : found.front();
}

std::vector<Node> Node::Select(std::string_view path) const
{
    return node_ ? Find(node_, path, SIZE_MAX) : std::vector<Node>();
}

std::string Node::Xml() const
{
    return node_ ? Write(node_) : std::string();
}

Node CreateElement(std::string_view name)
{
    return IsName(name) ? Node(AddNode(nullptr, NodeType::Element, std::string(name))) : Node();
}

Document::Document() : top_(AddNode(nullptr, NodeType::Document, {})) { }

bool Document::Load(std::string_view text)
{
    return Read(text, Encoding::Utf8);
}

bool Document::LoadFile(const std::string& path)
{
    auto const text = base::ReadFile(path);
    // A file that can't be read is parsed as empty text, so the earlier content is gone in that
    // case too.
    return Read(text.value_or(""), Encoding::Any);
}

bool Document::Read(std::string_view text, Encoding encoding)
{
    RemoveContent(top_.node_);
    if (Parse(text, encoding, top_.node_))
        return true;
    // Parsing may stop halfway; clearing again leaves an empty document instead of part of one.
    RemoveContent(top_.node_);
    return false;
}

bool Document::SaveFile(const std::string& path) const
{
    // Without a root nothing is written, so saving after a failed load leaves the file on disk as
    // it was.
    return Root() && !IsWriteProtected(path) && base::ReplaceFile(path, Xml());
}

Node Document::Top() const
{
    return top_;
}

Node Document::Root() const
{
    return Node(RootOf(top_.node_));
}

std::string Document::Xml() const
{
    return top_.Xml();
}

}
