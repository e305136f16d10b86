/*
 * Turns XML text into nodes of our own tree, with pugixml doing the reading. Parse loads the text
 * into a pugixml document and lets a Reader walk it; the Reader copies node by node below the
 * document node and stops at the first thing it refuses. References reach the Reader unresolved,
 * so Unescape and Resolve decide which of them are valid. A refusal can come after nodes have been
 * added, so a caller that gets false must not use what stands under the document node.
 */
#include "platform/base/text.h"
#include "tree.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <pugixml.hpp>

namespace xml {
namespace {

// Far above any real document; spares those who walk a tree by recursion.
constexpr int kDeepest = 256;

// The character that "amp", "#65" or "#x41" stands for.
std::optional<std::string> Resolve(std::string_view reference)
{
    constexpr std::pair<std::string_view, const char*> kNamed[] = {
        {"amp", "&"}, {"lt", "<"}, {"gt", ">"}, {"quot", "\""}, {"apos", "'"}};
    for (auto& [name, character] : kNamed) {
        if (reference == name)
            return character;
    }
    if (!reference.starts_with('#'))
        return std::nullopt;

    reference.remove_prefix(1);
    // "#x41" is read in base 16 and "#65" in base 10; both give 65, "A".
    int const radix = reference.starts_with('x') ? 16 : 10;
    if (radix == 16)
        reference.remove_prefix(1);
    uint32_t code = 0;
    auto const end = reference.data() + reference.size();
    auto const read = std::from_chars(reference.data(), end, code, radix);
    // The end is compared as well, so that "#65z" is refused instead of being read as 65. A
    // reference without digits fails in from_chars.
    if (read.ec != std::errc() || read.ptr != end || code == 0 || code > 0x10FFFF)
        return std::nullopt;
    if (code < 0x10000)
        return base::ToUtf8(std::u16string(1, static_cast<char16_t>(code)));
    // Beyond 0xFFFF UTF-16 needs two units; 0xD7C0 is 0xD800 less the 0x40 that 0x10000 >> 10
    // gives. 0x1F600 becomes 0xD7C0 + 0x7D = 0xD83D and 0xDC00 | 0x200 = 0xDE00.
    return base::ToUtf8(
        std::u16string{static_cast<char16_t>(0xD7C0 + (code >> 10)), static_cast<char16_t>(0xDC00 | (code & 0x3FF))});
}

// Gives nothing when an "&" has no ";" after it or its name is unknown. What a reference stands
// for is not searched again, so "&amp;lt;" becomes "&lt;" and not "<". Clean comes last, since
// "&#1;" can bring in a character that the raw text did not have.
std::optional<std::string> Unescape(std::string_view text)
{
    std::string plain;
    for (size_t mark; (mark = text.find('&')) != text.npos;) {
        size_t const end = text.find(';', mark);
        auto const character = end == text.npos ? std::nullopt : Resolve(text.substr(mark + 1, end - mark - 1));
        if (!character)
            return std::nullopt;
        plain += text.substr(0, mark);
        plain += *character;
        text.remove_prefix(end + 1);
    }
    plain += text;
    return Clean(plain);
}

// Copies what was parsed and refuses what the parser lets through.
class Reader : public pugi::xml_tree_walker {
public:
    explicit Reader(TreeNode* document) : open_{document} { }

    bool for_each(pugi::xml_node& source) override
    {
        if (depth() > kDeepest)
            return false;
        // Depth is 0 for what stands at the top, so the cut leaves the document and as many open
        // elements as the depth says, the parent being last. After a deep branch this drops the
        // elements that have ended.
        open_.resize(depth() + 1);
        switch (source.type()) {
        case pugi::node_element:
            return AddElement(source);
        case pugi::node_pcdata:
            // Text outside the outermost element is refused here, because parse_fragment lets it
            // through.
            return depth() > 0 && AddText(source);
        case pugi::node_cdata:
            return depth() > 0 && Add(NodeType::CData, source);
        case pugi::node_comment:
            return Add(NodeType::Comment, source);
        case pugi::node_pi:
            return Add(NodeType::Instruction, source);
        case pugi::node_declaration:
            return Add(NodeType::Declaration, source) && AddAttributes(source);
        case pugi::node_doctype:
            // Any other doctype is accepted but not copied.
            return std::string_view(source.value()).find("<!ENTITY") == std::string_view::npos;
        default:
            return false;
        }
    }
    bool HasRoot() const { return has_root_; }

private:
    bool Add(NodeType type, const pugi::xml_node& source)
    {
        // The new node becomes the last open one, which is where AddAttributes puts its
        // attributes; so Add has to run first.
        open_.push_back(AddNode(open_.back(), type, Clean(source.name()), Clean(source.value())));
        return true;
    }

    bool AddElement(const pugi::xml_node& source)
    {
        // The depth is tested first, so inner elements leave `has_root_` alone. A second element
        // at the top finds it already true.
        if (depth() == 0 && std::exchange(has_root_, true))
            return false;
        return Add(NodeType::Element, source) && AddAttributes(source);
    }

    bool AddText(const pugi::xml_node& source)
    {
        auto text = Unescape(source.value());
        if (text)
            AddNode(open_.back(), NodeType::Text, {}, std::move(*text));
        return text.has_value();
    }

    bool AddAttributes(const pugi::xml_node& source)
    {
        std::vector<std::string_view> names;
        for (auto& attribute : source.attributes()) {
            auto value = Unescape(attribute.value());
            if (!value)
                return false;
            open_.back()->attributes.emplace_back(Clean(attribute.name()), std::move(*value));
            names.push_back(attribute.name());
        }
        // Sorting brings equal names together, so one look at neighbours finds a duplicate. Only
        // the views are sorted; the node keeps the order of the text.
        std::ranges::sort(names);
        return std::ranges::adjacent_find(names) == names.end();
    }

    std::vector<TreeNode*> open_; // the document and the elements down to where we are
    bool has_root_ = false;
};

bool IsKnownEncoding(std::string_view name)
{
    // The empty name is that of a declaration without an encoding.
    constexpr std::string_view kKnown[] = {"", "utf-8", "us-ascii", "utf-16", "utf-32", "iso-8859-1", "latin1"};
    return std::ranges::find(kKnown, base::LowerAscii(name)) != std::end(kKnown);
}

}

bool Parse(std::string_view text, Encoding encoding, TreeNode* document)
{
    // References stay as they are, so that wrong ones are seen.
    constexpr unsigned kFlags = pugi::parse_cdata | pugi::parse_comments | pugi::parse_pi | pugi::parse_declaration |
        pugi::parse_doctype | pugi::parse_fragment | pugi::parse_eol | pugi::parse_wconv_attribute;
    pugi::xml_document parsed;
    auto const source = encoding == Encoding::Utf8 ? pugi::encoding_utf8 : pugi::encoding_auto;
    if (!parsed.load_buffer(text.data(), text.size(), kFlags, source))
        return false;
    // Asked only where the encoding is to be detected; a text handed over as UTF-8 may declare
    // what it likes. The node type matters too, as an ordinary element may have an attribute
    // called "encoding".
    if (encoding == Encoding::Any && !IsKnownEncoding(parsed.first_child().attribute("encoding").value()) &&
        parsed.first_child().type() == pugi::node_declaration)
        return false;

    Reader reader(document);
    // With parse_fragment a text of comments alone is no error to the parser, hence the question
    // for a root.
    return parsed.traverse(reader) && reader.HasRoot();
}

}
