#pragma once
// What there is once in a program with windows. All of it belongs to the main thread, except where told.

#include "form.h"

#include <exception>
#include <functional>
#include <map>

namespace ui {

class TApplication : public TComponent {
public:
    // The program's host; it must be set before the first form is shown.
    void SetHost(std::unique_ptr<Host> host);
    Host& GetHost();

    std::string Title;
    TForm* MainForm() const { return main_form_; }
    void SetMainForm(TForm* form) { main_form_ = form; }

    void Run(); // until the main form is closed or Terminate is called
    void Terminate();
    bool Terminated() const { return terminated_; }
    // One turn of the loop: input, what was posted, timers, then pictures; and frees what was deleted.
    void ProcessMessages(bool wait = false);

    // Runs in a later turn. From any thread.
    void Post(std::function<void()> task);
    // Runs on the main thread while the calling one waits. A main thread that waits for others with WaitFor goes on
    // serving these.
    void Synchronize(const std::function<void()>& task);
    void WaitFor(const std::function<bool()>& done);

    // An exception that left a handler, or a task on any thread that is guarded: it is told on the main thread. Without
    // a listener its text goes to standard error.
    Closure<void(const std::exception&)> OnException;
    void HandleException();
    void Guard(const std::function<void()>& task); // hands what the task throws to HandleException

    // Hints.
    Milliseconds HintPause = 500;
    Milliseconds HintHidePause = 2500;
    void ActivateHint(TPoint screen);
    void CancelHint();
    // The long text of the hint under the pointer: what follows "|", or all of it. Told when it is another.
    const std::string& Hint() const;
    Signal<> OnHint;

private:
    friend TApplication& Application();
    TApplication();
    void Serve(const std::vector<std::function<void()>>& tasks);
    void ShowPictures();

    struct Loop;
    std::unique_ptr<Loop> loop_;
    Ref<TForm> main_form_;
    bool terminated_ = false;
};

TApplication& Application();

struct TCursorPicture {
    TBitmap picture;
    TPoint hot_spot;
};

class TScreen {
public:
    // What windows may cover of the monitor nearest to a place; of the main one when none is named.
    TRect WorkArea(std::optional<TPoint> place = {}) const;
    const std::vector<TForm*>& Forms() const { return forms_; } // the one in front last
    TForm* ActiveForm() const { return active_form_; }
    TPoint CursorPos() const;
    TControl* CaptureControl() const;
    TControl* ControlAt(TPoint place, bool also_disabled = false) const; // the innermost, on a form that takes input

    // Overrides the cursor of every control; crDefault ends that.
    TCursor Cursor() const { return cursor_; }
    void SetCursor(TCursor cursor);
    // The program's own cursors by number.
    std::map<TCursor, TCursorPicture> Cursors;

private:
    friend class FormInput;
    friend class TForm;
    void BringToFront(TForm& form);
    void SetActiveForm(TForm* form);
    void Deactivate(const TForm& form);
    void ActivateNext(); // the one in front
    void Forget(const TForm& form);

    std::vector<TForm*> forms_;
    TForm* active_form_ = nullptr;
    TCursor cursor_ = crDefault;
};

TScreen& Screen();

// Sizes that layouts count on, whatever the desktop's are.
inline constexpr int kScrollBarSize = 17;
inline constexpr int kCaptionHeight = 19;
inline constexpr int kMenuHeight = 19;
inline constexpr int kFrameWidth = 4;
inline constexpr int kLeastFormWidth = 100; // that dragging an edge leaves
inline constexpr int kDialogFrameWidth = 3;
inline constexpr Milliseconds kDoubleClickTime = 500;
inline constexpr int kDragThreshold = 5;
inline constexpr int kWheelNotch = 120; // as MouseWheel counts

}
