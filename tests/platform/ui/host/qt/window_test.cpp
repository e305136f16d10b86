// Real windows on a display of their own, used from outside: by typed keys and clicks, and judged by what is on the
// screen.

#include "platform/base/process.h"
#include "platform/ui/control/application.h"
#include "platform/ui/host/qt/qt_host.h"

#include <clocale>
#include <gmock/gmock.h>
#include <map>
#include <unistd.h>
#include <xcb/xcb.h>

namespace ui {
namespace {

constexpr TColor kGreen = Hex(0x00FF00);
constexpr TColor kRed = Hex(0xFF0000);

// Fills itself with one colour and counts what reaches it, so a test can find it on the screen by
// its pixels and tell from typed and clicks which input it got.
class Field : public TWinControl {
public:
    // Without the tab stop, the Tab key could not move the focus from one field to the other.
    explicit Field(TComponent* owner) : TWinControl(owner) { TabStop = true; }

    void KeyPress(std::string& letter) override { typed += letter; }
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override
    {
        SetFocus();
        TWinControl::MouseDown(button, shift, x, y);
    }
    void Click() override { clicks++; }

    std::string typed;
    int clicks = 0;

protected:
    void Paint() override { canvas_.FillRect(ClientRect(), Color); }
};

class RealWindow : public testing::Test {
protected:
    // Runs once for all tests of the suite. The server is static so that it outlives this function
    // and serves them all.
    static void SetUpTestSuite()
    {
        // Servers that look for a free number at the same time may take the same one.
        std::string const own_number = ":" + std::to_string(1000 + getpid() % 50'000);
        // A server that outlived a test which died would hold up whoever waits for the end of its output.
        static base::Process server({"setpriv", "--pdeathsig", "KILL", "Xvfb", own_number, "-noreset", "-displayfd",
                                        "1", "-screen", "0", "640x480x24"},
            base::Process::Output::Read);
        // Because of -displayfd 1 the server writes its number to its output when it is ready, so
        // nobody connects too early. The text ends with a line break, which is cut off below:
        // "1042\n" becomes ":1042".
        std::string const number = server.Read();
        ASSERT_FALSE(number.empty()) << "There is no display";
        setenv("DISPLAY", (":" + number.substr(0, number.find('\n'))).c_str(), 1);
        // The tests look for the windows on the X display, so the host has to go there although
        // this variable asks for Wayland.
        setenv("QT_QPA_PLATFORM", "wayland", 1);
        setenv("LC_ALL", "C.UTF-8", 1);
        ASSERT_TRUE(InstallQtHost());
    }

    // The form covers 100 to 300 across and 100 to 200 down on the screen. This puts the green
    // field at 110 to 190 and the red one at 210 to 290, both from 110 to 190 down. Waiting for
    // the green pixel lets each test begin with a window that is really shown.
    RealWindow()
    {
        form.SetBounds(100, 100, 200, 100);
        field = Add(form, {10, 10, 90, 90}, kGreen);
        other = Add(form, {110, 10, 190, 90}, kRed);
        form.Show();
        EXPECT_TRUE(Soon([&] { return PixelAt({150, 150}) == kGreen; }));
    }

    static Field* Add(TForm& form, const TRect& place, TColor color)
    {
        auto* const field = new Field(&form);
        field->SetParent(&form);
        field->SetBounds(place);
        field->Color = color;
        return field;
    }

    // The program runs on until something is true.
    static bool Soon(const std::function<bool()>& happened)
    {
        auto const end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!happened() && std::chrono::steady_clock::now() < end) {
            // ProcessMessages(true) may sleep until something happens, and a change on the screen
            // need not send this program anything. The timer wakes it about every 10 ms so that
            // the condition and the time limit are looked at again.
            TTimer pause(nullptr);
            pause.SetInterval(10);
            pause.OnTimer = [](TComponent*) { };
            Application().ProcessMessages(true);
        }
        // Asked once more, so that what came true during the last round still counts.
        return happened();
    }

    // Runs xdotool as a program of its own and waits for its end. The input is then with the
    // display server, but this program learns of it only when it processes messages, so checks of
    // the effect go through Soon.
    static void Use(std::vector<std::string> actions)
    {
        actions.insert(actions.begin(), "xdotool");
        base::Finished const done = base::RunProgram(actions);
        EXPECT_EQ(done.exit_code, 0) << done.output;
    }
    static void ClickAt(TPoint place)
    {
        Use({"mousemove", std::to_string(place.x), std::to_string(place.y), "click", "1"});
    }

    // Reads from the root window over a connection of its own, so the answer is what all windows
    // together show at that place, not what this program believes it has drawn.
    static TColor PixelAt(TPoint place)
    {
        xcb_connection_t* const server = xcb_connect(nullptr, nullptr);
        xcb_window_t const screen = xcb_setup_roots_iterator(xcb_get_setup(server)).data->root;
        auto const request = xcb_get_image(server, XCB_IMAGE_FORMAT_Z_PIXMAP, screen, place.x, place.y, 1, 1, ~0u);
        auto* const image = xcb_get_image_reply(server, request, nullptr);
        // The data lies inside the reply and must be read before that is freed. The mask below
        // keeps the 24 bits of colour and drops the unused top byte.
        uint32_t const pixel = *reinterpret_cast<uint32_t*>(xcb_get_image_data(image));
        std::free(image);
        xcb_disconnect(server);
        return Hex(pixel & 0xFFFFFF);
    }

    TForm form{nullptr};
    Field* field;
    Field* other;
};

}

TEST(NoDesktop, IsSaidWithoutEndingTheProgram)
{
    // The first case sets nothing at all; each of the others names one thing that cannot be
    // reached. Qt by itself would end the program here, while InstallQtHost has to return false.
    std::map<std::string, std::string> const cases[] = {
        {}, {{"DISPLAY", ":9999"}}, {{"WAYLAND_DISPLAY", "wayland-99"}}, {{"QT_QPA_PLATFORM", "unheard-of"}}};
    auto const forget_all = [] {
        for (auto name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
            unsetenv(name);
    };
    for (auto& variables : cases) {
        forget_all();
        for (auto& [name, value] : variables)
            setenv(name.c_str(), value.c_str(), 1);
        EXPECT_FALSE(InstallQtHost()) << testing::PrintToString(variables);
    }
    // The environment belongs to the whole process, so nothing of the last case may be left for
    // the tests that follow.
    forget_all();
}

TEST_F(RealWindow, TakesClicksAndKeys)
{
    ClickAt({250, 150});
    // The click gives the red field the focus. Typing before it has arrived could send the letters
    // elsewhere.
    EXPECT_TRUE(Soon([&] { return other->clicks == 1; }));
    Use({"type", "--delay", "50", "Aa1 +"});
    Use({"key", "Tab", "b"});
    // The "b" is typed last, so once it has arrived the letters before it have too, and the other
    // field can be checked without waiting.
    EXPECT_TRUE(Soon([&] { return field->typed == "b"; }));
    EXPECT_EQ(other->typed, "Aa1 +");
    // LC_ALL names another locale, which Qt takes over at its start. Numbers must still be read
    // and written with a point.
    EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C");
}

TEST_F(RealWindow, ShowsWhatIsDrawnAtAnyTime)
{
    field->Color = clBlue;
    EXPECT_TRUE(Soon([&] { return PixelAt({150, 150}) == clBlue; }));
    form.SetBounds(300, 200, 300, 100);
    // The field now covers 310 to 390 across and 210 to 290 down. The old place must show the
    // empty screen again.
    EXPECT_TRUE(Soon([&] { return PixelAt({350, 250}) == clBlue && PixelAt({150, 150}) == clBlack; }));
}

TEST_F(RealWindow, GoesBackFromASizeThatItsFormRefuses)
{
    form.Caption = "Album";
    form.OnCanResize = [](TComponent*, TSize& size, bool& accept) { accept = size.width <= 300; };
    // Asks the display server for the width, since the form itself might only tell what it wishes
    // to be.
    auto const width_is = [](const std::string& width) {
        return Soon([&] {
            auto const found = base::RunProgram({"xdotool", "search", "--name", "Album", "getwindowgeometry"});
            return found.output.find("Geometry: " + width + "x") != std::string::npos;
        });
    };
    ASSERT_TRUE(width_is("200"));
    Use({"search", "--name", "Album", "windowsize", "400", "100"});
    // Soon looks before it processes any message, so the refused width is still found here. Only
    // then does the form hear of it and go back to 200.
    EXPECT_TRUE(width_is("400"));
    EXPECT_TRUE(width_is("200"));
    Use({"search", "--name", "Album", "windowsize", "300", "150"});
    // A width of exactly 300 is accepted: 100 + 300 = 400 and 100 + 150 = 250.
    EXPECT_TRUE(Soon([&] { return form.Bounds() == TRect{100, 100, 400, 250}; }));
}

// The release may have come while the program still works on the move before it.
TEST_F(RealWindow, IsMovedByTheDesktopOnlyWhileTheButtonIsDown)
{
    // As a window manager tells that it moves windows.
    std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> const server(
        xcb_connect(nullptr, nullptr), xcb_disconnect);
    auto const atom = [&](std::string_view name) {
        auto* const reply = xcb_intern_atom_reply(
            server.get(), xcb_intern_atom(server.get(), false, name.size(), name.data()), nullptr);
        xcb_atom_t const found = reply->atom;
        std::free(reply);
        return found;
    };
    xcb_window_t const screen = xcb_setup_roots_iterator(xcb_get_setup(server.get())).data->root;
    xcb_atom_t const moves = atom("_NET_WM_MOVERESIZE");
    xcb_change_property(
        server.get(), XCB_PROP_MODE_REPLACE, screen, atom("_NET_SUPPORTED"), XCB_ATOM_ATOM, 32, 1, &moves);
    xcb_flush(server.get());

    Use({"mousemove", "150", "150", "mousedown", "1"});
    // Tried repeatedly, because the program can begin a move only after it has heard of the press.
    EXPECT_TRUE(Soon([&] { return form.Window()->BeginMove(); }));
    Use({"mouseup", "1"});
    // Nothing has processed messages since the release, so the answer cannot rest on the events
    // handled so far.
    EXPECT_FALSE(form.Window()->BeginMove());
}

TEST_F(RealWindow, ADialogTakesAllInput)
{
    TForm dialog(nullptr, fkDialog);
    dialog.SetBounds(400, 300, 100, 100);
    Field* const button = Add(dialog, {10, 10, 90, 90}, kRed);
    button->OnMouseDown = [&](TComponent*, TMouseButton, TShiftState, int, int) { dialog.ModalResult = mrOk; };
    // Posted beforehand because ShowModal does not return until the dialog ends; the clicks are
    // made from within its loop. The first goes to the form behind and must be lost, the second
    // ends the dialog. As they arrive in this order, the first has been dealt with when ShowModal
    // returns.
    Application().Post([&] {
        ClickAt({150, 150});
        ClickAt({450, 350});
    });
    EXPECT_EQ(dialog.ShowModal(), mrOk);
    EXPECT_EQ(field->clicks, 0);
    ClickAt({150, 150});
    // The same click counts again once the dialog has gone.
    EXPECT_TRUE(Soon([&] { return field->clicks == 1; }));
}

TEST_F(RealWindow, TipsLieWhereTheyAreToldAndOutOfThePointersWay)
{
    TForm tip(nullptr, fkTip);
    tip.BorderStyle = bsNone;
    tip.SetBounds(100, 100, 300, 50);
    Add(tip, {0, 0, 300, 50}, clBlue);
    // The region leaves only the upper 30 of 50 rows, which is 100 to 130 on the screen. At 120
    // the tip is seen, at 140 the green field beneath it.
    tip.SetRegion(TRegion(TRect{0, 0, 300, 30}));
    tip.Show();
    EXPECT_TRUE(Soon([&] { return PixelAt({150, 120}) == clBlue; }));
    EXPECT_EQ(PixelAt({150, 140}), kGreen);
    EXPECT_TRUE(form.Active());
    // The tip is what is seen at this place, yet the click must pass through it to the field.
    ClickAt({150, 120});
    EXPECT_TRUE(Soon([&] { return field->clicks == 1; }));

    tip.Window()->StackBelow(*form.Window());
    EXPECT_TRUE(Soon([&] { return PixelAt({150, 120}) == kGreen; }));
    // The tip reaches to 400 and the form only to 300, so this part stays in sight even below the
    // form.
    EXPECT_EQ(PixelAt({350, 120}), clBlue);
}

// Also where the desktop does not mix windows.
TEST_F(RealWindow, WhatIsSeeThroughShowsWhatLiesBehind)
{
    struct Glass : TForm {
        // Nothing is painted where no control lies. The blue field fills the quarter from 150 to
        // 200, and at 130 the green field of the form behind has to show.
        Glass() : TForm(nullptr, fkTip) { ControlStyle.Put(csOpaque, false); }
    } glass;
    glass.SetBounds(100, 100, 100, 100);
    Add(glass, {50, 50, 100, 100}, clBlue);
    glass.Show();
    EXPECT_TRUE(Soon([&] { return PixelAt({170, 170}) == clBlue; }));
    EXPECT_TRUE(Soon([&] { return PixelAt({130, 130}) == kGreen; }));
}

TEST_F(RealWindow, AHandlerMayDeleteItsForm)
{
    auto* const doomed = new TForm(nullptr);
    doomed->SetBounds(400, 300, 100, 100);
    // The field that is clicked dies with the form while its own MouseDown is still running, so
    // nothing on the way back may touch either of them.
    Add(*doomed, {0, 0, 100, 100}, clBlue)->OnMouseDown = [=](auto...) { delete doomed; };
    doomed->Show();
    ASSERT_TRUE(Soon([&] { return PixelAt({450, 350}) == clBlue; }));
    ClickAt({450, 350});
    EXPECT_TRUE(Soon([&] { return PixelAt({450, 350}) == clBlack; }));
}

TEST_F(RealWindow, AnotherThreadWakesTheProgram)
{
    bool woken = false;
    std::thread other_thread([&] {
        // The pause gives the main thread time to fall asleep in ProcessMessages, so that Post has
        // to wake it.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        Application().Post([&] { woken = true; });
    });
    while (!woken)
        Application().ProcessMessages(true);
    // A thread that is still joinable when it is destroyed ends the program.
    other_thread.join();
}

}
