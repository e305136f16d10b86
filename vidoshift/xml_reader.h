#pragma once
// Reads an XML document with a cursor: a current node and a current list of nodes.
//
//     CXMLReader xml;
//     if (xml.LoadXml(text) && xml.SelectNode("Destination"))
//         path = xml.GetAttribute("FilePath", "");
//
// Nothing here fails loudly: what is not there reads as the caller's default. Numbers are read from the texts with
// base::ReadInt and base::ReadDouble.

#include "platform/xml/document.h"

#include <string>
#include <string_view>
#include <vector>

class CXMLReader {
public:
    // The cursor then stands at the root element. A comment or declaration ahead of it would be taken for the root.
    bool LoadXml(std::string_view text);
    bool SelectRoot();
    // Moves to the first node on that path from the current node; where there is none, no node is current any more.
    bool SelectNode(std::string_view name);
    // Lists the children of that name, or with "*" all child elements.
    bool SelectNodes(std::string_view name);
    int GetNodesCount() const { return static_cast<int>(nodes_.size()); }

    // A missing attribute gives the default, an empty one the empty text.
    std::string GetAttribute(std::string_view name, std::string_view default_value) const;
    std::string GetXml() const;
    // The whole element on that path from the root, or the empty text. The cursor then stands there.
    std::string GetRootChildXml(std::string_view path);

    // Of a node in the list.
    std::string GetNodeAttribute(int index, std::string_view name, std::string_view default_value) const;
    std::string GetNodeName(int index) const;
    std::string GetNodeXml(int index, std::string_view default_value) const;

private:
    xml::Node NodeAt(int index) const;

    xml::Document document_;
    xml::Node node_;
    std::vector<xml::Node> nodes_;
};
