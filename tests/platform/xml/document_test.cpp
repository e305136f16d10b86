/*
 * Checks how XML is read, changed, searched and written, through documents and through handles to
 * single nodes. Loading takes a text or a file and either gives a whole tree or leaves the
 * document empty, and Xml() writes the tree in one fixed form that the tests compare. Nodes can
 * also be made, moved and searched without a document, since a handle keeps its tree alive.
 */
#include "platform/base/files.h"
#include "platform/xml/document.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

namespace xml {
namespace {

// An element without the attribute n appears by its own name, so an unexpected match shows up in
// the comparison.
std::vector<std::string> Names(const std::vector<Node>& nodes)
{
    std::vector<std::string> names;
    for (auto& node : nodes)
        names.push_back(node.Attribute("n").value_or(node.Name()));
    return names;
}

}

TEST(Xml, WritesWhatItReads)
{
    // Load() takes the text as UTF-8 whatever encoding it declares. The declaration, the DOCTYPE
    // and blank text between elements go, comments and instructions stay. Line ends in attributes
    // are written as numbers, since a reader would turn plain ones into spaces. Each broken byte
    // becomes U+FFFD.
    struct {
        std::string text, expected;
    } const cases[] = {
        {"<a/>", "<a/>"},
        {"<?xml version='1.0' encoding='ISO-8859-1'?>\n<a z='1' b='ü'/>", "<a z=\"1\" b=\"ü\"/>"},
        {"\xEF\xBB\xBF<a> <b/>\n <c>x &amp; <!--k-->&#x1F39E;</c> </a>", "<a><b/><c>x &amp; <!--k-->🎞</c></a>"},
        {"<a t='1&#10;2&quot;&#13;'>&#13;]]&gt;</a>", "<a t=\"1&#10;2&quot;&#13;\">&#13;]]&gt;</a>"},
        {"<!DOCTYPE a SYSTEM 'a.dtd'><?go on?><a><![CDATA[<&]]></a>", "<?go on?><a><![CDATA[<&]]></a>"},
        {"<a>\xFF"
         "b\xC3</a>",
            "<a>\uFFFDb\uFFFD</a>"},
    };
    for (auto& c : cases) {
        Document document;
        EXPECT_TRUE(document.Load(c.text)) << c.text;
        EXPECT_EQ(document.Xml(), c.expected);
        EXPECT_TRUE(document.Load(c.expected));
        EXPECT_EQ(document.Xml(), c.expected);
    }
}

TEST(Xml, RefusesTextsThatAreNoDocument)
{
    std::string deep, shallow;
    for (int i = 0; i < 1000000; i++)
        deep += "<a>";
    // Well formed, but a million levels deep, and refused for that.
    std::string const closed = deep + [] {
        std::string ends;
        for (int i = 0; i < 1000000; i++)
            ends += "</a>";
        return ends;
    }();
    std::string const cases[] = {"", " ", "text", "<a>", "<a></b>", "<a/><b/>", "<a/>x", "x<a/>", "<!--only-->",
        "<a b='1' b='2'/>", "<a>&none;</a>", "<a>R & B</a>", "<a>&#0;</a>", "<a b='&#x110000;'/>", "<a b=1/>", deep,
        closed, "<!DOCTYPE a [<!ENTITY x 'xx'><!ENTITY y '&x;&x;'>]><a>&y;</a>"};
    Document document;
    for (auto& text : cases) {
        // Gives the document some content first, so the checks below show that a failed load
        // leaves nothing of it.
        ASSERT_TRUE(document.Load("<old/>"));
        EXPECT_FALSE(document.Load(text)) << text.substr(0, 80);
        EXPECT_FALSE(document.Root());
        EXPECT_FALSE(document.Top().FirstChild());
    }
}

TEST(Xml, WhateverIsSetCanBeReadAgain)
{
    std::string every;
    for (int c = 0; c < 256; c++)
        every += static_cast<char>(c);
    // The bytes from 128 on aren't UTF-8 in this order, and XML doesn't allow U+FFFE and U+FFFF.
    every += "]]>-->\uFFFE\uFFFF🎞";

    Document document;
    Node root = document.Top().AddChild("root");
    EXPECT_TRUE(root.SetAttribute("a", every));
    root.AddChild("text").SetText(every);
    for (std::string name : {"", "a b", "1a", "a>", "a\x01", "\xFF"}) {
        EXPECT_FALSE(root.SetAttribute(name, "")) << name;
        EXPECT_FALSE(root.AddChild(name)) << name;
    }
    EXPECT_FALSE(document.Top().AddChild("second"));

    Document read;
    ASSERT_TRUE(read.Load(document.Xml()));
    EXPECT_EQ(read.Root().Attribute("a"), root.Attribute("a"));
    EXPECT_EQ(read.Root().Text(), root.Text());
    // Bytes 9 to 14: tab, line feed and carriage return stay, while 11, 12 and 14 are replaced as
    // soon as they are set, since XML can't hold them.
    EXPECT_THAT(root.Text(), testing::HasSubstr("\t\n\uFFFD\uFFFD\r\uFFFD"));
}

TEST(Xml, AHandleKeepsItsTreeAndFollowsItsNode)
{
    Node inner, moved;
    {
        Document from, to;
        ASSERT_TRUE(from.Load("<a><b><c n='1'/></b><d/></a>"));
        ASSERT_TRUE(to.Load("<x><y/><z/></x>"));
        inner = from.Root().SelectSingle("b/c");
        moved = inner.Parent();
        // A node can't go beneath itself or its own descendant, which would close a ring.
        EXPECT_FALSE(inner.Append(moved));
        EXPECT_FALSE(moved.Append(moved));
        // Moves the node instead of copying it, so the other document loses b along with c.
        EXPECT_TRUE(to.Root().Append(moved));
        EXPECT_EQ(from.Xml(), "<a><d/></a>");
        EXPECT_FALSE(from.Root().Remove(moved));
        EXPECT_TRUE(to.Top().Remove(to.Root()));
    }
    EXPECT_EQ(inner.Parent(), moved);
    EXPECT_EQ(moved.Parent().Xml(), "<x><y/><z/><b><c n=\"1\"/></b></x>");

    Node const x = moved.Parent();
    EXPECT_TRUE(x.Parent() == Node());
    // Replaces the children of x, yet the handle keeps b, now detached, with c below it. The copy
    // is there because x is const; it refers to the same node.
    EXPECT_TRUE(Node(x).SetText("t"));
    EXPECT_EQ(moved.Xml(), "<b><c n=\"1\"/></b>");
}

TEST(Xml, FindsByPath)
{
    Document document;
    ASSERT_TRUE(
        document.Load("<m><a n='1'><b n='2'><a n='3'><b n='4'/></a></b><b n='5'/></a><a n='6'/>text<c n='7'/></m>"));
    // The b numbered 4 lies within two elements a, yet //a//b lists it once. Indexes count from
    // one, so a[0] finds nothing, and neither do malformed paths.
    struct {
        const char* path;
        std::vector<std::string> expected;
    } const cases[] = {{"a", {"1", "6"}}, {"*", {"1", "6", "7"}}, {"a/b", {"2", "5"}}, {"a[2]", {"6"}}, {"*[3]", {"7"}},
        {"//a", {"1", "3", "6"}}, {"//a//b", {"2", "4", "5"}}, {"//m/a[1]/b[2]", {"5"}}, {"/m/c", {"7"}}, {"/c", {}},
        {"./c", {"7"}}, {".//b", {"2", "4", "5"}}, {"//b/a", {"3"}}, {"", {}}, {"a/", {}}, {"a[0]", {}}, {"a[", {}},
        {"///a", {}}, {"a b", {}}};
    for (auto& c : cases) {
        EXPECT_EQ(Names(document.Root().Select(c.path)), c.expected) << c.path;
        EXPECT_EQ(
            document.Root().SelectSingle(c.path).Attribute("n").value_or(""), c.expected.empty() ? "" : c.expected[0]);
    }

    // A path that begins with a slash starts at the top of the node's own tree, even where no
    // document holds it.
    Node detached = CreateElement("m");
    detached.AddChild("c").SetAttribute("n", "9");
    EXPECT_THAT(Names(detached.Child("c").Select("//m/c")), ElementsAre("9"));
}

TEST(Xml, ATreeMayBeDeepAndWide)
{
    Node top = CreateElement("a");
    Node inner = top;
    // Copying, writing or freeing the tree by recursion could exhaust the stack at this depth.
    for (int i = 0; i < 300000; i++)
        inner = inner.AddChild("a");
    inner.SetText("end");
    Node const copy = top.Clone();
    EXPECT_EQ(copy.Xml(), top.Xml());
    EXPECT_EQ(copy.Text(), "end");

    Node wide = CreateElement("w");
    for (int i = 0; i < 300000; i++)
        wide.AddChild("i");
    EXPECT_EQ(wide.Select("i").size(), 300000u);
    EXPECT_TRUE(wide.SelectSingle("i[299999]"));
}

TEST(Xml, ThreadsMayReadOneTree)
{
    Document document;
    ASSERT_TRUE(document.Load("<a><b><c>1</c></b><b><c>2</c></b></a>"));
    auto const read = [&] {
        for (int i = 0; i < 2000; i++) {
            Node const inner = document.Root().SelectSingle("b[2]/c");
            ASSERT_EQ(inner.Parent().Parent().Text(), "12");
        }
    };
    {
        std::jthread first(read), second(read);
    }
    EXPECT_EQ(document.Root().Text(), "12");
}

TEST(Xml, FilesMayHaveOtherEncodings)
{
    base::TempFolder const folder;
    auto const load = [&](std::string_view bytes) {
        EXPECT_TRUE(base::ReplaceFile(folder.Location() / "in.xml", bytes));
        Document document;
        return document.LoadFile(folder.Location() / "in.xml") ? document.Root().Text() : "refused";
    };
    // Unlike Load(), LoadFile() goes by the declared encoding.
    EXPECT_EQ(load("<?xml version='1.0' encoding='iso-8859-1'?><a>\xFC</a>"), "ü");
    // The length is given because of the zeros within: 2 bytes of byte order mark and 8 characters
    // of 2 bytes make 18.
    EXPECT_EQ(load({"\xFF\xFE<\0a\0>\0\xFC\0<\0/\0a\0>\0", 18}), "ü");
    EXPECT_EQ(load("<?xml version='1.0' encoding='koi8-r'?><a>\xC1</a>"), "refused");

    Document document;
    EXPECT_FALSE(document.LoadFile(folder.Location() / "missing.xml"));
    // A document without a root isn't saved.
    EXPECT_FALSE(document.SaveFile(folder.Location() / "empty.xml"));
    ASSERT_TRUE(document.Load("<?xml version='1.0' encoding='iso-8859-1'?><a>ü</a>"));
    EXPECT_TRUE(document.SaveFile(folder.Location() / "out.xml"));
    EXPECT_TRUE(document.LoadFile(folder.Location() / "out.xml"));
    EXPECT_EQ(document.Root().Text(), "ü");
}

}
