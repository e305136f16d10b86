#include "xml_reader.h"

#include "platform/base/numbers.h"

namespace vidoshift {

bool CXMLReader::LoadXml(std::string_view text)
{
    xml::Document document;
    // A text that does not load leaves the document empty.
    document.Load(text);
    node_ = document.Top().FirstChild();
    return bool(node_);
}

std::vector<CXMLReader> CXMLReader::GetNodes(std::string_view name) const
{
    std::vector<CXMLReader> readers;
    for (const xml::Node& child : node_.Children(name))
        readers.push_back(CXMLReader(child));
    return readers;
}

std::string CXMLReader::GetAttribute(std::string_view name, std::string_view default_value) const
{
    return node_.Attribute(name).value_or(std::string(default_value));
}

int32_t CXMLReader::GetInt(std::string_view name, std::string_view default_value) const
{
    return base::ReadInt(GetAttribute(name, default_value));
}

double CXMLReader::GetDouble(std::string_view name, std::string_view default_value) const
{
    return base::ReadDouble(GetAttribute(name, default_value));
}

}
