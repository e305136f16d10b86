#pragma once
// A desktop in memory: windows keep their pictures, and a person made of code uses them. For tests, and for pictures
// without a display.

#include "platform/ui/control/application.h"

#include <condition_variable>
#include <mutex>

namespace ui {

// What a form's window was told.
class HeadlessWindow : public HostWindow {
public:
    explicit HeadlessWindow(TForm& form) : form_(form) { }
    void TakeFrame(const TForm&) override { }
    void SetBounds(const TRect& client) override { bounds = client; }
    void SetVisible(bool shown) override { visible = shown; }
    void SetState(int window_state) override;
    void Activate() override { }
    void Present(const TBitmap& composed, const TRect& changed) override;
    void SetRegion(const std::optional<TRegion>& shape) override { region = shape; }
    void SetCursor(int number) override { cursor = number; }
    void SetTextCursor(const TRect& place) override { text_cursor = place; }
    void StackBelow(HostWindow& other) override { above = &other; }
    bool BeginMove() override { return moved_by_desktop = desktop_moves; }

    TBitmap picture;
    TRect bounds; // with a frame of the form's own
    bool visible = false;
    std::optional<TRegion> region;
    TCursor cursor = crDefault;
    TRect text_cursor;
    HostWindow* above = nullptr;
    bool desktop_moves = false; // whether the desktop takes over when the form is moved
    bool moved_by_desktop = false;

private:
    TForm& form_;
};

// Its clock moves only when a test steps it, or when the program waits: then to the next timer. A program that waits
// for something that never happens gets a std::logic_error.
class HeadlessHost : public Host {
public:
    // A new one becomes the program's host.
    static HeadlessHost& Install();
    static HeadlessWindow& WindowOf(TForm& form) { return static_cast<HeadlessWindow&>(*form.Window()); }

    std::unique_ptr<HostWindow> MakeWindow(TForm& form) override { return std::make_unique<HeadlessWindow>(form); }
    void ProcessEvents(bool wait) override;
    void Wake() override;
    bool AllowsShadows() override { return allows_shadows; }
    TRect WorkArea(std::optional<TPoint> place) override
    {
        return place && second_monitor.Has(*place) ? second_monitor : work_area;
    }
    std::string ClipboardText() override { return clipboard; }
    void SetClipboardText(const std::string& text) override { clipboard = text; }
    void EndComposing() override { }
    void Beep() override { beeps++; }
    void Open(const std::string& target) override { opened.push_back(target); }
    std::optional<std::string> ChooseFolder(
        const std::string&, const std::string& start, const MayChoose& may_choose) override;
    std::unique_ptr<TrayIcon> ShowTrayIcon(const TBitmap&, const std::string&, TrayClick clicked) override;

    TRect work_area{0, 0, 1280, 960};
    TRect second_monitor; // none
    std::string clipboard;
    int beeps = 0;
    std::vector<std::string> opened;
    // How a person answers, and where they were asked to begin.
    std::string folder_to_choose;
    std::string first_folder;
    bool allows_shadows = true;
    bool has_tray = true;
    TrayClick click_tray_icon; // empty when none is shown
    std::string tray_hint;
    std::chrono::milliseconds patience{5000}; // with other threads, when no timer is due

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool woken_ = false;
};

// Uses whatever window lies at a place. After each step the program takes a turn, as it would before a person's next.
class Person {
public:
    // A place in a control; its middle when no other is named.
    struct Spot {
        Spot(const TControl* control) : Spot(control, TRect{0, 0, control->Width(), control->Height()}.Centre()) { }
        Spot(const TControl* control, TPoint place) : screen(control->ClientToScreen(place)) { }
        Spot(TPoint screen) : screen(screen) { }
        TPoint screen;
    };

    void MoveTo(Spot spot);
    void Press(TMouseButton button = mbLeft);
    void Release(TMouseButton button = mbLeft);
    // Waits first where the click would otherwise be the second of a double click.
    void Click(Spot spot, TMouseButton button = mbLeft);
    void DoubleClick(Spot spot);
    void Drag(Spot from, Spot to);
    void TurnWheel(Spot spot, int notches); // upwards
    void DropFiles(Spot spot, const std::vector<std::string>& paths);

    void Key(TKey key, TShiftState shift = {});
    void Type(std::string_view text);

    TShiftState holding; // Shift, Ctrl and Alt during mouse actions

private:
    TForm* Under() const;
    template <class Action>
    void Act(const Action& action);

    TPoint place_;
    TShiftState buttons_; // that are down
    Ref<TForm> pressed_; // keeps the pointer until the release
    TPoint last_click_{-1, -1};
    Milliseconds last_click_time_ = 0;
};

}
