/*
 * Checks the XML wrappers: reading and writing attributes, finding children, pruning, files, and
 * wrappers with nothing inside. Most tests parse a short text and question its root node. What is
 * written is compared as a whole text, so the order of attributes and the form of numbers count as
 * well.
 */
#include "pictoreel/timeline/xml/wrapper.h"
#include "platform/base/files.h"

#include <gtest/gtest.h>

namespace XML {

TEST(XmlWrapper, ReadsAttributesWithDefaults)
{
    XMLDocumentWrapper document;
    ASSERT_TRUE(document.LoadXml(R"(<a n="12" mixed="12ms" word="ms" varianttype="5" x="-0.5"/>)"));
    XMLNodeWrapper const node = document.GetRoot();
    // The default is 7, so it can be told from a value that was read. "12ms" gives its leading
    // digits, "ms" has none and gives the default, and "-0.5" is read up to the point as 0.
    struct {
        const char* name;
        int expected;
    } const cases[] = {{"n", 12}, {"mixed", 12}, {"word", 7}, {"missing", 7}, {"x", 0}};
    for (auto& c : cases)
        EXPECT_EQ(GetIntAttribute(node, c.name, 7), c.expected) << c.name;

    std::string text = "old";
    // The result tells that the attribute is missing, but the default still replaces the old text.
    EXPECT_FALSE(node.GetAttribute("missing", text, "x"));
    EXPECT_EQ(text, "x");
    EXPECT_EQ(node.GetAttributeCount(), 5);
    EXPECT_TRUE(node.GetAttributeName(3, text));
    EXPECT_EQ(text, "varianttype");
    // Indexes start at 0, so 5 is one past the last of five attributes.
    EXPECT_FALSE(node.GetAttributeValue(5, text));
}

TEST(XmlWrapper, WritesEveryKindOfNumber)
{
    XMLNodeWrapper node = XMLDocumentWrapper::CreateNode("a");
    // The numbers need their full width: -5'000'000'000 does not fit into 32 bits, nor the largest
    // one into a signed 64-bit type.
    node.SetAttribute("size", std::string("abc").size());
    node.SetAttribute("large", int64_t(-5'000'000'000));
    node.SetAttribute("largest", UINT64_MAX);
    node.SetAttribute("truth", true);
    node.SetAttribute("half", 0.5);
    std::string text;
    node.GetXml(text);
    EXPECT_EQ(text, R"(<a size="3" large="-5000000000" largest="18446744073709551615" truth="1" half="0.5"/>)");
}

TEST(XmlWrapper, FindsChildrenByNameOrPath)
{
    XMLDocumentWrapper document;
    ASSERT_TRUE(document.LoadXml("<a><b n='1'/><b n='2'><c n='3'/></b></a>"));
    // An expected 0 means that nothing was found. "b/c" reaches into the second b, since the first
    // has no c. "c" alone is no direct child, and "b c" is not a valid path.
    struct {
        const char* path;
        int expected;
    } const cases[] = {{"b", 1}, {"b[2]", 2}, {"b/c", 3}, {"*", 1}, {"c", 0}, {"b c", 0}};
    for (auto& c : cases)
        EXPECT_EQ(GetIntAttribute(document.GetRoot().GetChildByName(c.path), "n", 0), c.expected) << c.path;
}

TEST(XmlWrapper, PrunesWhatIsEmpty)
{
    // Children go before their parents are judged: without e, d is empty and goes too, even up to
    // the root. Text or an attribute, even an empty one, keeps an element.
    struct {
        const char* text;
        const char* pruned;
    } const cases[] = {
        {R"(<a><b/><c x="1"/><d><e/></d><f>g</f></a>)", R"(<a><c x="1"/><f>g</f></a>)"},
        {"<a><b/><d><e/></d></a>", ""},
        {R"(<a x=""><b/></a>)", R"(<a x=""/>)"},
    };
    for (auto& c : cases) {
        XMLDocumentWrapper document;
        std::string text;
        ASSERT_TRUE(document.LoadXml(c.text));
        document.RemoveEmptyNodes();
        EXPECT_TRUE(document.GetXml(text));
        EXPECT_EQ(text, c.pruned);
    }
}

TEST(XmlWrapper, SavesToWhereItCameFrom)
{
    base::TempFolder const folder;
    std::string const path = folder.Location() / "проект.xml";
    XMLDocumentWrapper document;
    EXPECT_FALSE(document.Load(path));
    EXPECT_FALSE(document.Save());
    document.CreateRoot("a").SetAttribute("n", 1.5);
    EXPECT_TRUE(document.Save(path));

    XMLDocumentWrapper loaded;
    ASSERT_TRUE(loaded.Load(path));
    // The node is copied in, so the first document keeps its own root.
    loaded.GetRoot().AddChild("b").AppendCopy(document.GetRoot());
    // Without a path, Save writes to the file that was loaded.
    EXPECT_TRUE(loaded.Save());
    EXPECT_EQ(base::ReadFile(path), R"(<a n="1.5"><b><a n="1.5"/></b></a>)");
}

TEST(XmlWrapper, AnEmptyWrapperAnswersEverything)
{
    XMLDocumentWrapper document;
    // Empty text is accepted and leaves no root, while the broken text at the end is refused.
    EXPECT_TRUE(document.LoadXml(""));
    XMLNodeWrapper node = document.GetRoot();
    std::string text;
    EXPECT_TRUE(node.IsNull());
    EXPECT_TRUE(node.AddChild("a").IsNull());
    // Each call on an empty wrapper gives another empty one, so chains of calls need no checks in
    // between.
    EXPECT_TRUE(node.SelectNode("a").GetChild(0).IsNull());
    EXPECT_TRUE(node.SelectNodes("a").GetItem(0).IsNull());
    EXPECT_TRUE(node.AppendCopy(node).IsNull());
    EXPECT_FALSE(node.SetAttribute("a", 1));
    EXPECT_FALSE(node.GetXml(text));
    // A wrapper without a node is null, which is not the same as an empty element.
    EXPECT_FALSE(node.IsEmptyNode());
    node.RemoveEmptyNodes();
    EXPECT_FALSE(document.LoadXml("<a>"));
}

}
