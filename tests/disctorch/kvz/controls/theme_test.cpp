/*
 * Checks that controls without a skin can be drawn by the desktop's theme, and with which
 * requests. A recorder stands in as the theme manager of the container and notes kind, part and
 * state of each request. A helper makes one control at a time, lets the test set it up, updates it
 * and returns what was noted.
 */
#include "disctorch/kvz/controls/kvzboundlessslider.h"
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "skinned_desk.h"

namespace disctorch {
namespace {

// A desktop with a look of its own, which writes down what it is asked to draw.
struct Recorder : ZERIVozezAdaruri {
    using ZERIVozezAdaruri::ZERIVozezAdaruri;
    bool DrawThemeRect(TCanvas&, const TRect&, std::string_view kind, int part, int state) override
    {
        drawn += std::string(kind) + " " + std::to_string(part) + " " + std::to_string(state) + ";";
        return true;
    }
    std::string drawn;
};

TEST_F(SkinnedDesk, ControlsWithoutASkinMayLookLikeTheDesktop)
{
    Recorder recorder(nullptr);
    container.SetThemeManager(&recorder);
    // The pointer is null at each call and only carries the type, from which Control is deduced;
    // it is not dereferenced.
    auto const drawn = [&]<class Control>(Control*, auto set) {
        Control control(nullptr);
        control.SetBounds(0, 0, 100, 20);
        control.SetSkinContainer(&container);
        set(control);
        control.Update();
        // Emptying the record here lets the next control start from nothing.
        return std::exchange(recorder.drawn, "");
    };
    auto const plain = [](auto&) { };
    // The theme manager alone changes nothing: the requests come only after SetUseTheme.
    EXPECT_EQ(drawn((TKVZButton*)nullptr, plain), "");
    container.SetUseTheme(true);
    EXPECT_EQ(drawn((TKVZButton*)nullptr, plain), "BUTTON 1 1;");
    EXPECT_EQ(drawn((TKVZBoundlessSlider*)nullptr, plain), "PROGRESS 1 0;PROGRESS 3 0;");
    EXPECT_EQ(drawn((TKVZPanel*)nullptr, plain), "EDIT 11 11;");
    EXPECT_EQ(drawn((TKVZCheckBox*)nullptr, [](auto& box) { box.SetChecked(true); }), "BUTTON 3 5;");
    EXPECT_EQ(drawn((TKVZRadioButton*)nullptr, [](auto& button) { button.SetEnabled(false); }), "BUTTON 2 4;");
    EXPECT_EQ(drawn((TKVZHScrollBar*)nullptr, plain), "SCROLLBAR 4 1;SCROLLBAR 1 9;SCROLLBAR 1 13;SCROLLBAR 2 1;");
    // The common bounds are 20 high, so the upright bar gets a length of 100.
    EXPECT_EQ(drawn((TKVZVScrollBar*)nullptr, [](auto& bar) { bar.SetHeight(100); }),
        "SCROLLBAR 6 1;SCROLLBAR 1 1;SCROLLBAR 1 5;SCROLLBAR 3 1;");
    EXPECT_EQ(drawn((TKVZSlider*)nullptr, plain), "TRACKBAR 1 1;TRACKBAR 3 1;");
    EXPECT_EQ(drawn((TKVZSlider*)nullptr, [](auto& bar) { bar.Type = tProgress; }), "PROGRESS 1 0;PROGRESS 3 0;");
}

}
}
