#pragma once
// The border to the desktop. A host shows pictures and reports input, nothing else: focus, capture, hovering, double
// clicks, hints and drags are the library's own, so every host behaves alike.

#include "keys.h"

#include "platform/ui/core/clock.h"
#include "platform/ui/draw/bitmap.h"
#include "platform/ui/draw/region.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ui {

class TControl;
class TForm;

// Where a host reports what happens to a form's window. Places are in the form's client area.
class FormInput {
public:
    explicit FormInput(TForm& form) : form_(form) { }

    void PointerMoved(TPoint place, TShiftState shift); // with the buttons that are down
    void PointerLeft();
    void Pressed(TMouseButton button, TPoint place, TShiftState shift);
    void Released(TMouseButton button, TPoint place, TShiftState shift);
    void Wheel(int delta, TPoint place, TShiftState shift); // small steps of a touchpad add up to notches
    void KeyPressed(TKey key, TShiftState shift, std::string_view text); // 0 for keys without a number here
    void KeyReleased(TKey key, TShiftState shift);
    void TextEntered(std::string_view text); // from an input method
    void TextComposed(std::string_view text);
    bool TakesFiles(TPoint place) const { return FilesReceiver(place); }
    void FilesDropped(const std::vector<std::string>& paths, TPoint place);

    void Moved(const TRect& bounds); // by the user, or by the desktop's own will
    void Activated(bool active);
    void StateChanged(int window_state);
    void CloseAsked();

private:
    TControl* FilesReceiver(TPoint place) const;

    TForm& form_;
};

// A form's window outside. Calls may come before it is shown.
class HostWindow {
public:
    virtual ~HostWindow() = default;
    // After the caption, icon, border, opacity or kind changed.
    virtual void TakeFrame(const TForm& form) = 0;
    virtual void SetBounds(const TRect& bounds) = 0; // without the frame that the host adds
    virtual void SetVisible(bool visible) = 0;
    virtual void SetState(int window_state) = 0;
    virtual void Activate() = 0;
    virtual void Present(const TBitmap& picture, const TRect& changed) = 0;
    virtual void SetRegion(const std::optional<TRegion>& region) = 0;
    virtual void SetCursor(int cursor) = 0;
    virtual void SetTextCursor(const TRect& place) = 0; // empty: no text is entered
    virtual void StackBelow(HostWindow& other) = 0;
    // The desktop moves the window with the pointer until its button is released, which is not reported. False where it
    // can't, and when the button is up already.
    virtual bool BeginMove() { return false; }
};

// An icon beside the desktop's clock, for as long as this lives.
class TrayIcon {
public:
    virtual ~TrayIcon() = default;
    virtual void SetHint(const std::string& hint) = 0;
};

class Host {
public:
    virtual ~Host() = default;
    virtual std::unique_ptr<HostWindow> MakeWindow(TForm& form) = 0;
    // Delivers what has happened and moves the clock on. With wait it first sleeps until something happens, the next
    // timer falls due or Wake is called.
    virtual void ProcessEvents(bool wait) = 0;
    virtual void Wake() = 0; // from any thread

    // Whether see-through windows may lie around others: some desktops give them all clicks there.
    virtual bool AllowsShadows() = 0;
    // Of the monitor nearest to a place; of the main one when none is named.
    virtual TRect WorkArea(std::optional<TPoint> place) = 0;
    virtual std::string ClipboardText() = 0;
    virtual void SetClipboardText(const std::string& text) = 0;
    virtual void EndComposing() = 0; // the input method forgets the text that it has begun
    virtual void Beep() = 0;
    // A document or an address, in the program that the person uses for it.
    virtual void Open(const std::string& target) = 0;

    // Lets the person choose one of the folders that may be chosen; nothing when they don't.
    using MayChoose = std::function<bool(const std::string& folder)>;
    virtual std::optional<std::string> ChooseFolder(
        const std::string& caption, const std::string& start, const MayChoose& may_choose) = 0;
    // Nothing where the desktop has no place for such icons.
    using TrayClick = Closure<void(TMouseButton button, TPoint screen)>;
    virtual std::unique_ptr<TrayIcon> ShowTrayIcon(
        const TBitmap& picture, const std::string& hint, TrayClick clicked) = 0;
};

}
