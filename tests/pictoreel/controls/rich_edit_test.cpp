/*
 * Tests a text control whose markup can hold links, by moving the pointer over it and looking at
 * the colours drawn. Links are found by colour, not by fixed places: blue at rest and red under
 * the pointer. The fixture writes each link event into one list, and the host records what would
 * have been opened, so a click that is reported can be told from one that opens something.
 */
#include "pictoreel/controls/rich_edit.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

using testing::ElementsAre;

class RichEdit : public WindowTest {
protected:
    RichEdit()
    {
        form->SetBounds(0, 0, 300, 100);
        form->Color = clWhite;
        edit->OnLinkEnter = [this](auto, auto& link, auto& text) { events.push_back("enter " + link + ": " + text); };
        edit->OnLinkLeave = [this](auto, auto& link, auto&) { events.push_back("leave " + link); };
        // The control asks the listener whether to open the link; opens is the answer a test wants
        // to give.
        edit->OnLinkClick = [this](auto, auto& link, auto&, bool& open) {
            events.push_back("click " + link);
            open = opens;
        };
        form->Show();
    }

    // The first place with a pixel that is more of the colour than of the others.
    TPoint Find(int shift, TPoint from = {0, 0})
    {
        const TBitmap& picture = form->Compose();
        for (int y = from.y; y < picture.Height(); y++)
            for (int x = from.x; x < picture.Width(); x++) {
                uint32_t const pixel = picture.Pixel(x, y);
                // The shift picks the wanted channel and the next lines read the two others,
                // wrapping round at 24: for red, 16, they are 0 and 8. The lead of 90 passes over
                // black, white and grey pixels.
                int const wanted = pixel >> shift & 255;
                if (wanted > int(pixel >> (shift + 8) % 24 & 255) + 90 &&
                    wanted > int(pixel >> (shift + 16) % 24 & 255) + 90)
                    return {x, y};
            }
        return {-1, -1};
    }
    static constexpr int kRed = 16, kBlue = 0;

    TKVZRichEdit* const edit = Add<TKVZRichEdit>({0, 0, 300, 100});
    std::vector<std::string> events;
    bool opens = true;
};

TEST_F(RichEdit, LinksAnswerToThePointer)
{
    edit->Text = "Visit <l=https://example.org>our site<~l> today";
    // Find gives the topmost coloured pixel; the small offset moves the pointer well inside the
    // link.
    TPoint const link = Find(kBlue) + TPoint{4, 3};
    // Nothing is red before the pointer arrives, so red found later must come from the link.
    EXPECT_EQ(Find(kRed), (TPoint{-1, -1}));
    person.MoveTo(link);
    EXPECT_THAT(events, ElementsAre("enter https://example.org: our site"));
    EXPECT_NE(Find(kRed), (TPoint{-1, -1}));
    person.Click(link);
    EXPECT_THAT(host.opened, ElementsAre("https://example.org"));
    // From here the listener declines, so the count of opened links stays at one.
    opens = false;
    person.Click(link);
    person.Drag(link, TPoint{2, 5});
    EXPECT_EQ(host.opened.size(), 1u);
    person.MoveTo(TPoint{2, 6});
    EXPECT_EQ(events.back(), "leave https://example.org");
    EXPECT_EQ(Find(kRed), (TPoint{-1, -1}));
}

TEST_F(RichEdit, ASkinSaysHowLinksLook)
{
    TspSkinData skin(form);
    // The links take their look from the second record, which is why index 1 is changed below.
    for (auto* name : {"label", "stdlabel"}) {
        auto record = std::make_unique<TspDataSkinLabelControl>(name);
        record->Type = TspDataSkinLabelControl::kType;
        skin.ControlList.push_back(std::move(record));
    }
    auto& links = static_cast<TspDataSkinLabelControl&>(*skin.ControlList[1]);
    edit->Text = "<l=a>our site<~l>";
    edit->SetSkinData(&skin);
    EXPECT_NE(Find(kBlue), (TPoint{-1, -1})) << "not like the text around them";
    links.Font = TFont{"Arial", 14, {}, clRed};
    links.ActiveFontColor = clBlue;
    // The record was changed in place, so the control has to be told to read it again.
    edit->ChangeSkinData();
    TPoint const link = Find(kRed);
    EXPECT_EQ(Find(kBlue), (TPoint{-1, -1}));
    person.MoveTo(link + TPoint{4, 3});
    EXPECT_NE(Find(kBlue), (TPoint{-1, -1}));
    // The skin is a local and goes before the control does, so it is taken off first.
    edit->SetSkinData(nullptr);
}

TEST_F(RichEdit, StartsNoPrograms)
{
    // The clicks are reported as usual and the listener agrees to opening, yet none of these
    // targets may reach the host.
    for (auto* target : {"file:///bin/sh", "/bin", "javascript:alert(1)", "", "--help"}) {
        edit->Text = std::string("<l=") + target + ">click here<~l>";
        person.Click(Find(kBlue) + TPoint{4, 3});
        EXPECT_EQ(events.back(), std::string("click ") + target);
    }
    EXPECT_THAT(host.opened, ElementsAre());
}

TEST_F(RichEdit, ALinkGoesOnOnTheNextLine)
{
    // At 60 pixels the link wraps. Both rows are one link, so going from the first to the second
    // gives neither a leave nor another enter.
    edit->SetBounds(0, 0, 60, 100);
    edit->Text = "<l=http://a>word word word word<~l>";
    person.MoveTo(TPoint{10, 5});
    person.MoveTo(TPoint{10, 20});
    EXPECT_EQ(events.size(), 1u);
    // The link vanishes under the pointer with its text; the next move reports no leave for it.
    edit->Text = "No link";
    person.MoveTo(TPoint{10, 6});
    EXPECT_EQ(events.size(), 1u);
}

TEST_F(RichEdit, DrawsWhatIsNoTag)
{
    // Returns the picture by value, so it can be compared with later ones.
    auto const drawn = [&](const char* text) {
        edit->Text = text;
        return form->Compose();
    };
    TBitmap const plain = drawn("a b");
    // Known tags take up no room, even around nothing, while a closing tag without its opening one
    // and a lone bracket are drawn as text.
    EXPECT_EQ(drawn("<u><~u>a<c=0> b"), plain);
    EXPECT_NE(drawn("a<~l> b"), plain);
    EXPECT_NE(drawn("a< b"), plain);
    EXPECT_EQ(drawn("<c=a b"), plain) << "a colour without an end is black";
}

}
}
