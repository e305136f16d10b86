/*
 * Adds access by index, conversion of attribute values and the removal of empty elements to the
 * nodes and documents of the xml namespace. Access by index builds a new list on each call and
 * checks it with InRange, while access by name is a path query. The attribute setters turn their
 * value into text and end in the overload for string_view; GetIntAttribute and GetStringAttribute
 * both read through GetAttribute. A document also remembers the file it was loaded from, for a
 * Save without a path.
 */
#include "wrapper.h"

#include "platform/base/numbers.h"

namespace XML {
namespace {

// With three items, 0 to 2 pass and -1 and 3 do not; an empty list admits no index.
template <class T>
bool InRange(const std::vector<T>& items, int index)
{
    return index >= 0 && static_cast<size_t>(index) < items.size();
}

// The handles are collected before the caller uses them, so it may remove nodes during its loop
// without losing the way to the next sibling.
std::vector<xml::Node> AllChildren(const xml::Node& node)
{
    std::vector<xml::Node> children;
    for (xml::Node child = node.FirstChild(); child; child = child.NextSibling())
        children.push_back(child);
    return children;
}

}

bool XMLNodeWrapper::GetName(std::string& name) const
{
    name = node_.Name();
    // For "a:b" the colon is at 1, so two characters go and "b" stays. Without a colon find gives
    // npos, adding 1 wraps to 0, and nothing is erased.
    name.erase(0, name.find(':') + 1); // a prefix is no part of it
    return !IsNull();
}

bool XMLNodeWrapper::GetXml(std::string& text) const
{
    text = node_.Xml();
    return !IsNull();
}

bool XMLNodeWrapper::GetText(std::string& text) const
{
    text = node_.Text();
    return !IsNull();
}

bool XMLNodeWrapper::SetText(std::string_view text)
{
    return node_.SetText(text);
}

int XMLNodeWrapper::GetChildCount() const
{
    return static_cast<int>(AllChildren(node_).size());
}

// Each call walks all the children again, so a loop over the indexes takes time that grows with
// the square of their number.
XMLNodeWrapper XMLNodeWrapper::GetChild(int index) const
{
    auto const children = AllChildren(node_);
    return InRange(children, index) ? XMLNodeWrapper(children[index]) : XMLNodeWrapper();
}

std::vector<XMLNodeWrapper> XMLNodeWrapper::GetChildElements() const
{
    std::vector<XMLNodeWrapper> elements;
    for (auto& child : node_.Children())
        elements.emplace_back(child);
    return elements;
}

XMLNodeWrapper XMLNodeWrapper::GetChildByName(std::string_view name) const
{
    return SelectNode(name);
}

XMLNodeWrapper XMLNodeWrapper::SelectNode(std::string_view path) const
{
    return XMLNodeWrapper(node_.SelectSingle(path));
}

XMLNodeListWrapper XMLNodeWrapper::SelectNodes(std::string_view path) const
{
    return XMLNodeListWrapper(node_.Select(path));
}

XMLNodeWrapper XMLNodeWrapper::AddChild(std::string_view name)
{
    return XMLNodeWrapper(node_.AddChild(name));
}

XMLNodeWrapper XMLNodeWrapper::AppendCopy(const XMLNodeWrapper& node)
{
    // The given node stays where it is. The result leads to the clone, so changes meant for this
    // document must go through it.
    xml::Node const copy = node.node_.Clone();
    return node_.Append(copy) ? XMLNodeWrapper(copy) : XMLNodeWrapper();
}

XMLNodeWrapper XMLNodeWrapper::RemoveChild(const XMLNodeWrapper& child)
{
    return node_.Remove(child.node_) ? child : XMLNodeWrapper();
}

int XMLNodeWrapper::GetAttributeCount() const
{
    return static_cast<int>(node_.Attributes().size());
}

bool XMLNodeWrapper::GetAttributeName(int index, std::string& name) const
{
    auto const attributes = node_.Attributes();
    if (!InRange(attributes, index))
        return false;
    name = attributes[index].first;
    return true;
}

bool XMLNodeWrapper::GetAttributeValue(int index, std::string& value) const
{
    auto const attributes = node_.Attributes();
    if (!InRange(attributes, index))
        return false;
    value = attributes[index].second;
    return true;
}

bool XMLNodeWrapper::GetAttribute(std::string_view name, std::string& value, std::string_view default_value) const
{
    auto const found = node_.Attribute(name);
    // The default stands in only for an absent attribute; one that is present but empty gives an
    // empty value and true.
    value = found.value_or(std::string(default_value));
    return found.has_value();
}

bool XMLNodeWrapper::SetAttribute(std::string_view name, const VARIANT& value)
{
    com::Variant text;
    // If the value cannot be turned into text, the attribute is left as it was.
    return Succeeded(VariantChangeType(text, value, VT_BSTR)) && SetAttribute(name, com::ToUtf8(text.bstrVal));
}

bool XMLNodeWrapper::SetAttribute(std::string_view name, double value)
{
    return SetAttribute(name, base::ToText(value));
}

bool XMLNodeWrapper::SetAttribute(std::string_view name, std::string_view value)
{
    return node_.SetAttribute(name, value);
}

bool XMLNodeWrapper::IsEmptyNode() const
{
    // A null wrapper does not count as empty, which keeps XMLDocumentWrapper::RemoveEmptyNodes
    // from clearing a document that has no root.
    return !IsNull() && !node_.FirstChild() && node_.Attributes().empty() && node_.Text().empty();
}

void XMLNodeWrapper::RemoveEmptyNodes()
{
    // Works from the bottom up: if b holds only an empty c, c goes first, which makes b empty, and
    // then b goes too. The node it was called on stays, even if nothing is left in it.
    for (xml::Node& child : AllChildren(node_)) {
        XMLNodeWrapper wrapped(child);
        wrapped.RemoveEmptyNodes();
        if (wrapped.IsEmptyNode())
            node_.Remove(child);
    }
}

XMLNodeWrapper XMLNodeListWrapper::GetItem(int index) const
{
    return InRange(nodes_, index) ? XMLNodeWrapper(nodes_[index]) : XMLNodeWrapper();
}

bool XMLDocumentWrapper::Load(const std::string& path)
{
    // A failed load also forgets the earlier file, so a Save without a path then returns false
    // instead of writing there. Copies of the wrapper share location_ and see the change.
    bool const loaded = document_.LoadFile(path);
    *location_ = loaded ? path : "";
    return loaded;
}

bool XMLDocumentWrapper::LoadXml(std::string_view text)
{
    // Empty text is not well-formed XML, so it is handled without the parser. location_ is not
    // touched in either case.
    if (!text.empty())
        return document_.Load(text);
    Clear();
    return true;
}

bool XMLDocumentWrapper::Save(const std::string& path) const
{
    const std::string& target = path.empty() ? *location_ : path;
    return !target.empty() && document_.SaveFile(target);
}

bool XMLDocumentWrapper::GetXml(std::string& text) const
{
    text = document_.Xml();
    return true;
}

void XMLDocumentWrapper::Clear()
{
    document_.Top().Remove(document_.Root());
}

XMLNodeWrapper XMLDocumentWrapper::GetRoot() const
{
    return XMLNodeWrapper(document_.Root());
}

XMLNodeWrapper XMLDocumentWrapper::CreateRoot(std::string_view name)
{
    // An existing root is not removed here, so call Clear first to replace one.
    return XMLNodeWrapper(document_.Top().AddChild(name));
}

XMLNodeWrapper XMLDocumentWrapper::CreateNode(std::string_view name)
{
    return XMLNodeWrapper(xml::CreateElement(name));
}

void XMLDocumentWrapper::RemoveEmptyNodes()
{
    // The recursion removes only what lies below a node, so the root itself is tested afterwards.
    XMLNodeWrapper root = GetRoot();
    root.RemoveEmptyNodes();
    if (root.IsEmptyNode())
        Clear();
}

int32_t GetIntAttribute(const XMLNodeWrapper& node, std::string_view name, int32_t default_value)
{
    std::string text;
    // The result can be ignored: an absent attribute leaves the text empty, and that yields the
    // default. "12px" gives 12.
    node.GetAttribute(name, text);
    std::string_view rest = text;
    return base::TakeNumber<int32_t>(rest).value_or(default_value);
}

std::string GetStringAttribute(const XMLNodeWrapper& node, std::string_view name, std::string_view default_value)
{
    std::string text;
    // An empty attribute comes back as empty text here, while GetIntAttribute turns it into the
    // default.
    node.GetAttribute(name, text, default_value);
    return text;
}

}
