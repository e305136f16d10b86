#include "xml_reader.h"

namespace {

std::string AttributeOf(const xml::Node& node, std::string_view name, std::string_view default_value)
{
    return node.Attribute(name).value_or(std::string(default_value));
}

}

bool CXMLReader::LoadXml(std::string_view text)
{
    nodes_.clear();
    // A text that does not load leaves the document empty.
    document_.Load(text);
    return SelectRoot();
}

bool CXMLReader::SelectRoot()
{
    node_ = document_.Top().FirstChild();
    return bool(node_);
}

bool CXMLReader::SelectNode(std::string_view name)
{
    node_ = node_.SelectSingle(name);
    return bool(node_);
}

bool CXMLReader::SelectNodes(std::string_view name)
{
    if (!node_)
        return false;
    nodes_ = node_.Select(name);
    return true;
}

std::string CXMLReader::GetAttribute(std::string_view name, std::string_view default_value) const
{
    return AttributeOf(node_, name, default_value);
}

std::string CXMLReader::GetXml() const
{
    return node_.Xml();
}

std::string CXMLReader::GetRootChildXml(std::string_view path)
{
    SelectRoot();
    SelectNode(path);
    return GetXml();
}

std::string CXMLReader::GetNodeAttribute(int index, std::string_view name, std::string_view default_value) const
{
    return AttributeOf(NodeAt(index), name, default_value);
}

std::string CXMLReader::GetNodeName(int index) const
{
    return NodeAt(index).Name();
}

std::string CXMLReader::GetNodeXml(int index, std::string_view default_value) const
{
    xml::Node const node = NodeAt(index);
    return node ? node.Xml() : std::string(default_value);
}

xml::Node CXMLReader::NodeAt(int index) const
{
    return index >= 0 && index < GetNodesCount() ? nodes_[index] : xml::Node();
}
