#pragma once
// Reads an XML document element by element.
//
//     CXMLReader document;
//     if (document.LoadXml(text))
//         path = document.GetNode(names::Destination).GetAttribute(names::FilePath);
//
// Nothing here fails loudly: an element that is not there has no attributes and no content, and a missing attribute
// reads as the caller's default.

#include "platform/xml/document.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vidoshift {

class CXMLReader {
public:
    CXMLReader() = default;
    // The reader then stands for the root element. A comment or declaration ahead of it would be taken for the root.
    bool LoadXml(std::string_view text);
    explicit operator bool() const { return bool(node_); }

    // The first child element of that name.
    CXMLReader GetNode(std::string_view name) const { return CXMLReader(node_.Child(name)); }
    // All child elements, or those of one name.
    std::vector<CXMLReader> GetNodes(std::string_view name = {}) const;

    std::string GetName() const { return node_.Name(); }
    // An empty attribute gives the empty text, not the default.
    std::string GetAttribute(std::string_view name, std::string_view default_value = {}) const;
    // The number that the attribute begins with, or 0.
    int32_t GetInt(std::string_view name, std::string_view default_value = {}) const;
    double GetDouble(std::string_view name, std::string_view default_value = {}) const;
    // The whole element, or the empty text.
    std::string GetXml() const { return node_.Xml(); }
    const xml::Node& Node() const { return node_; }

private:
    explicit CXMLReader(xml::Node node) : node_(std::move(node)) { }

    xml::Node node_;
};

}
