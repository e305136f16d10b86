/*
 * Writes a tree as XML text so that Parse reads the same content from it. Write walks the nodes
 * without recursion: Open puts down what stands before the content, and the end tag follows when
 * the walk leaves the element. Each kind of text has its own escaping, because different
 * characters would be lost or misread in each.
 */
#include "tree.h"

namespace xml {
namespace {

void AppendText(std::string& out, std::string_view text)
{
    for (char c : text) {
        switch (c) {
        case '&':
            out += "&amp;";
            break;
        case '<':
            out += "&lt;";
            break;
        // "]]>" must not stand in plain text, so ">" is always escaped.
        case '>':
            out += "&gt;";
            break;
        // A bare one would come back as a line feed, since parsers normalise line ends.
        case '\r':
            out += "&#13;";
            break;
        default:
            out += c;
        }
    }
}

// Values stand in double quotes, so an apostrophe needs no escape. The name goes out as it is.
void AppendAttribute(std::string& out, std::string_view name, std::string_view value)
{
    out += ' ';
    out += name;
    out += "=\"";
    for (char c : value) {
        switch (c) {
        case '&':
            out += "&amp;";
            break;
        case '<':
            out += "&lt;";
            break;
        case '>':
            out += "&gt;";
            break;
        case '"':
            out += "&quot;";
            break;
        // A reader turns bare ones into blanks.
        case '\t':
            out += "&#9;";
            break;
        case '\n':
            out += "&#10;";
            break;
        case '\r':
            out += "&#13;";
            break;
        default:
            out += c;
        }
    }
    out += '"';
}

void AppendCData(std::string& out, std::string_view text)
{
    out += "<![CDATA[";
    // A CDATA section cannot hold its own end mark, so the mark is divided between two sections:
    // "a]]>b" is written as "a]]" and ">b". Only two of the three characters are removed, and the
    // ">" opens the next section. Read again, these are two nodes with the same text together.
    for (size_t end; (end = text.find("]]>")) != text.npos; text.remove_prefix(end + 2)) {
        out += text.substr(0, end + 2);
        out += "]]><![CDATA[";
    }
    out += text;
    out += "]]>";
}

void Open(std::string& out, const TreeNode& node)
{
    switch (node.type) {
    case NodeType::Element:
        out += '<';
        out += node.name;
        for (auto& [name, value] : node.attributes)
            AppendAttribute(out, name, value);
        // `leave` in Write asks the same question; both must agree, or an end tag is missing or
        // left over. A child with empty text still counts as content.
        out += node.first ? ">" : "/>";
        break;
    case NodeType::Text:
        AppendText(out, node.value);
        break;
    case NodeType::CData:
        AppendCData(out, node.value);
        break;
    case NodeType::Comment:
        out += "<!--" + node.value + "-->";
        break;
    case NodeType::Instruction:
        // The blank is written only when a value follows it.
        out += "<?" + node.name + (node.value.empty() ? "" : " " + node.value) + "?>";
        break;
    // Readers of our documents take the first node for the root.
    case NodeType::Declaration:
    case NodeType::Document:
    case NodeType::None:
        break;
    }
}

}

std::string Write(TreeNode* start)
{
    std::string out;
    auto const enter = [&](TreeNode* node) {
        Open(out, *node);
        return true;
    };
    auto const leave = [&](TreeNode* node) {
        if (node->type == NodeType::Element && node->first)
            out += "</" + node->name + '>';
    };
    // The walk ends with the start node, so its siblings are not written.
    Walk(start, enter, leave);
    return out;
}

}
