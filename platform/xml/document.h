#pragma once
// The document object model: trees of XML nodes that can be built, moved between documents, searched and written.
//
// A Node is a handle: cheap to copy, it keeps its whole tree alive. An empty handle stands for "no such node"; every
// question to it gets an empty answer, so a search can be written in one line. All texts are UTF-8.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace xml {

enum class NodeType { None, Document, Element, Text, CData, Comment, Instruction, Declaration };

class Node {
public:
    Node();
    explicit operator bool() const;
    bool operator==(const Node& other) const;

    NodeType Type() const;
    std::string Name() const;

    // All text inside the node, as one; setting it replaces the content.
    std::string Text() const;
    void SetText(std::string_view text);

    std::optional<std::string> Attribute(std::string_view name) const;
    // Attributes are written in the order in which they were first set.
    void SetAttribute(std::string_view name, std::string_view value);
    void RemoveAttribute(std::string_view name);
    std::vector<std::pair<std::string, std::string>> Attributes() const;

    Node Parent() const;
    Node FirstChild() const;
    Node NextSibling() const;
    // The child elements, or those of one name.
    std::vector<Node> Children(std::string_view name = {}) const;
    // The first child element of that name.
    Node Child(std::string_view name) const;

    // A new element at the end of the content.
    Node AddChild(std::string_view name);
    // Takes the node out of where it stands, another document included, and puts it at the end of the content; false
    // when that would put a node into itself.
    bool Append(const Node& child);
    // Puts the new node into the old one's place; the old one is then a tree of its own.
    bool Replace(const Node& old_child, const Node& new_child);
    // Takes the child out; it stays whole for those who hold it.
    bool Remove(const Node& child);
    // A tree of its own, equal to this one.
    Node Clone() const;

    // XPath, relative to this node; an expression that cannot be read finds nothing.
    Node SelectSingle(std::string_view path) const;
    std::vector<Node> Select(std::string_view path) const;

    // The node with all its content, without a declaration and without added formatting.
    std::string Xml() const;

private:
    friend class Document;
    struct Impl;
    explicit Node(std::shared_ptr<Impl> impl);
    std::shared_ptr<Impl> impl_;
};

// An element that stands in no document yet.
Node CreateElement(std::string_view name);

class Document {
public:
    Document();

    // A text that is not well-formed, is nested absurdly deep or declares entities leaves an empty document and gives
    // false. Text of white space alone is dropped. The text may have any encoding its first bytes or its declaration
    // name.
    bool Load(std::string_view text);
    bool LoadFile(const std::string& path);
    // Writes beside the file and renames, so that the old file stays whole until the new one is.
    bool SaveFile(const std::string& path) const;

    // The document itself; its first child is the declaration, comment or element that the text begins with.
    Node Top() const;
    // The outermost element.
    Node Root() const;
    std::string Xml() const;

private:
    Node top_;
};

}
