#pragma once
// The program's own documents: the project file, undo snapshots, render descriptions, profiles.
//
// The wrappers are handles; copies lead to the same document or node. Whatever goes wrong is told by false, 0 or a
// wrapper that holds nothing, and such a wrapper may be asked anything. Texts are UTF-8.

#include "platform/com/variant.h"
#include "platform/xml/document.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace XML {

class XMLNodeListWrapper;

class XMLNodeWrapper {
public:
    XMLNodeWrapper() = default;
    explicit XMLNodeWrapper(xml::Node node) : node_(std::move(node)) { }

    bool IsNull() const { return !node_; }
    bool GetName(std::string& name) const;
    bool GetXml(std::string& text) const;
    bool GetText(std::string& text) const;
    bool SetText(std::string_view text);

    // Children of every kind.
    int GetChildCount() const;
    XMLNodeWrapper GetChild(int index) const;
    // The quick way through all child elements.
    std::vector<XMLNodeWrapper> GetChildElements() const;
    // The name may also be a path, as for SelectNode.
    XMLNodeWrapper GetChildByName(std::string_view name) const;
    XMLNodeWrapper SelectNode(std::string_view path) const;
    XMLNodeListWrapper SelectNodes(std::string_view path) const;

    XMLNodeWrapper AddChild(std::string_view name);
    XMLNodeWrapper AppendCopy(const XMLNodeWrapper& node);
    XMLNodeWrapper RemoveChild(const XMLNodeWrapper& child);

    // Attributes keep the order in which they were first set.
    int GetAttributeCount() const;
    bool GetAttributeName(int index, std::string& name) const;
    bool GetAttributeValue(int index, std::string& value) const;
    // False, and the default, when there is no such attribute.
    bool GetAttribute(std::string_view name, std::string& value, std::string_view default_value = {}) const;
    bool SetAttribute(std::string_view name, const VARIANT& value);
    bool SetAttribute(std::string_view name, std::integral auto value)
    {
        return SetAttribute(name, std::to_string(value));
    }
    bool SetAttribute(std::string_view name, double value);
    bool SetAttribute(std::string_view name, std::string_view value);

    // Without children, attributes and text.
    bool IsEmptyNode() const;
    // Removes every node below that is empty, or is so once its own empty nodes are gone.
    void RemoveEmptyNodes();

private:
    xml::Node node_;
};

class XMLNodeListWrapper {
public:
    XMLNodeListWrapper() = default;
    explicit XMLNodeListWrapper(std::vector<xml::Node> nodes) : nodes_(std::move(nodes)) { }

    int GetCount() const { return static_cast<int>(nodes_.size()); }
    XMLNodeWrapper GetItem(int index) const;

private:
    std::vector<xml::Node> nodes_;
};

class XMLDocumentWrapper {
public:
    bool Load(const std::string& path);
    // An empty text leaves an empty document, and that is no failure.
    bool LoadXml(std::string_view text);
    // Without a path, to the file it was loaded from.
    bool Save(const std::string& path = {}) const;
    bool GetXml(std::string& text) const;

    void Clear();
    XMLNodeWrapper GetRoot() const;
    XMLNodeWrapper CreateRoot(std::string_view name);
    // An element that stands nowhere yet.
    static XMLNodeWrapper CreateNode(std::string_view name);
    void RemoveEmptyNodes();

private:
    xml::Document document_;
    std::shared_ptr<std::string> location_ = std::make_shared<std::string>();
};

// The number that an attribute begins with, else the default.
int32_t GetIntAttribute(const XMLNodeWrapper& node, std::string_view name, int32_t default_value);
std::string GetStringAttribute(const XMLNodeWrapper& node, std::string_view name, std::string_view default_value);

}
