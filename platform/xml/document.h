#pragma once
// The document object model: trees of XML nodes that can be built, moved between documents, searched and written.
//
// A Node is a handle: cheap to copy, it keeps its whole tree alive. An empty handle stands for "no such node"; every
// question to it gets an empty answer, so a search can be written in one line. Calls that change something answer false
// when they could not.
//
// All texts are UTF-8. What XML cannot hold, such as control characters, becomes U+FFFD when it is set, so whatever is
// written can be read again. Several threads may read one tree as long as none changes it.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace xml {

enum class NodeType { None, Document, Element, Text, CData, Comment, Instruction, Declaration };

struct TreeNode;
enum class Encoding { Utf8, Any };

class Node {
public:
    Node() = default;
    explicit Node(TreeNode* node);
    Node(const Node& other) : Node(other.node_) { }
    Node(Node&& other) noexcept : node_(std::exchange(other.node_, nullptr)) { }
    ~Node();
    Node& operator=(Node other) noexcept
    {
        std::swap(node_, other.node_);
        return *this;
    }
    explicit operator bool() const { return node_ != nullptr; }
    bool operator==(const Node& other) const = default;

    NodeType Type() const;
    std::string Name() const;

    // All text inside the node, as one; setting it replaces the content of an element.
    std::string Text() const;
    bool SetText(std::string_view text);

    std::optional<std::string> Attribute(std::string_view name) const;
    // Attributes are written in the order in which they were first set.
    bool SetAttribute(std::string_view name, std::string_view value);
    std::vector<std::pair<std::string, std::string>> Attributes() const;

    Node Parent() const;
    Node FirstChild() const;
    Node NextSibling() const;
    // The child elements, or those of one name.
    std::vector<Node> Children(std::string_view name = {}) const;
    // The first child element of that name.
    Node Child(std::string_view name) const;

    // A new element at the end of the content; none when the name is no XML name.
    Node AddChild(std::string_view name);
    // Takes the node out of where it stands, another document included, and puts it at the end of the content. Refused
    // when that would put a node into itself or a second element at the top of a document.
    bool Append(const Node& child);
    // Takes the child out; it stays whole for those who hold it.
    bool Remove(const Node& child);
    // A tree of its own, equal to this one.
    Node Clone() const;

    // By a path as in XPath, relative to this node: "a/b", "*", "Item[2]", "//a/b" anywhere in the tree, ".//a"
    // anywhere below. In document order; a path that cannot be read finds nothing.
    Node SelectSingle(std::string_view path) const;
    std::vector<Node> Select(std::string_view path) const;

    // The node with all its content, without a declaration and without added formatting.
    std::string Xml() const;

private:
    friend class Document;
    TreeNode* node_ = nullptr;
};

// An element that stands in no document yet.
Node CreateElement(std::string_view name);

// Copies are views of one document.
class Document {
public:
    Document();
    Document(const Document&) = default;
    Document& operator=(const Document&) = default;

    // A text that is not well-formed, is nested absurdly deep or declares entities leaves an empty document and gives
    // false. Text of white space alone is dropped.
    bool Load(std::string_view text);
    // A file may also be in UTF-16, UTF-32 or Latin-1.
    bool LoadFile(const std::string& path);
    // Writes beside the file and renames, so that the old file stays whole until the new one is. A document without a
    // root is not written, nor over a write-protected file.
    bool SaveFile(const std::string& path) const;

    // The document itself; its first child is the declaration, comment or element that the text begins with.
    Node Top() const;
    // The outermost element.
    Node Root() const;
    std::string Xml() const;

private:
    bool Read(std::string_view text, Encoding encoding);

    Node top_;
};

}
