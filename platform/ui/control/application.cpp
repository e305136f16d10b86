/*
 * Runs the main loop and keeps the order of the forms. Other threads leave tasks in two queues
 * under one mutex; the main thread takes a whole queue at a time and runs it unlocked, between the
 * host's events and the showing of pictures. What a task throws ends in HandleException, which
 * passes errors from other threads on to the main one. Activating a form runs handlers that may
 * delete or activate others, so what is active is looked at again after them.
 */
#include "application.h"

#include "hints.h"
#include "mouse.h"

#include "platform/base/reason.h"
#include "platform/base/threads.h"

#include <condition_variable>
#include <iostream>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace ui {

// What other threads hand to the main one.
struct TApplication::Loop {
    using Tasks = std::vector<std::function<void()>>;

    std::unique_ptr<Host> host;
    // The thread that first calls Application() counts as the main one, as the loop is made there.
    std::thread::id const main_thread = std::this_thread::get_id();
    std::mutex mutex;
    std::condition_variable changed;
    Tasks posted;
    Tasks synchronized; // whose callers wait

    // Wakes the main thread in both places where it may sleep: WaitFor by the condition,
    // ProcessEvents by the host.
    void Add(Tasks& tasks, std::function<void()> task)
    {
        std::lock_guard const lock(mutex);
        tasks.push_back(std::move(task));
        changed.notify_all();
        if (host)
            host->Wake();
    }
    // Empties the queue in one go, so that tasks run without the mutex and may add others; those
    // wait for the next Take.
    Tasks Take(Tasks& tasks)
    {
        std::lock_guard const lock(mutex);
        return std::exchange(tasks, {});
    }
    bool HasTasks()
    {
        std::lock_guard const lock(mutex);
        return !posted.empty() || !synchronized.empty();
    }
};

TApplication& Application()
{
    static auto* const application = new TApplication;
    return *application;
}

TApplication::TApplication() : TComponent(nullptr), loop_(std::make_unique<Loop>())
{
    // Application() is called when an error comes, not here, where its static object is still
    // being made.
    ReportHandlerError = [] { Application().HandleException(); };
}

void TApplication::SetHost(std::unique_ptr<Host> host)
{
    for (TForm* form : Screen().Forms())
        form->window_.reset();
    {
        // Another thread may just be waking the old one.
        std::lock_guard const lock(loop_->mutex);
        // The old host ends up in the parameter and is destroyed after the mutex is free.
        loop_->host.swap(host);
    }
    terminated_ = false;
}

Host& TApplication::GetHost()
{
    if (!loop_->host)
        throw std::logic_error("The program has no host for its windows");
    return *loop_->host;
}

void TApplication::Run()
{
    while (!terminated_)
        ProcessMessages(true);
}

void TApplication::Terminate()
{
    terminated_ = true;
    GetHost().Wake();
}

void TApplication::ProcessMessages(bool wait)
{
    if (wait)
        ShowPictures();
    // Tasks added while there was no host woke nobody, so a waiting turn looks at the queues
    // first.
    GetHost().ProcessEvents(wait && !loop_->HasTasks());
    Serve(loop_->Take(loop_->synchronized));
    Serve(loop_->Take(loop_->posted));
    ShowPictures();
    FreeDeletedComponents();
}

void TApplication::Serve(const std::vector<std::function<void()>>& tasks)
{
    // A task that throws does not keep the rest from running.
    for (const auto& task : tasks)
        Guard(task);
}

void TApplication::ShowPictures()
{
    auto const forms = Screen().Forms();
    for (Ref<TForm> const form : forms)
        if (form)
            Guard([&] { form->Present(); });
}

void TApplication::Guard(const std::function<void()>& task)
{
    try {
        task();
    } catch (...) {
        HandleException();
    }
}

void TApplication::Post(std::function<void()> task)
{
    loop_->Add(loop_->posted, std::move(task));
}

void TApplication::Synchronize(const std::function<void()>& task)
{
    // Queued, the task would wait for the very thread that waits for it.
    if (std::this_thread::get_id() == loop_->main_thread) {
        task();
        return;
    }
    base::Promise<std::exception_ptr> done;
    loop_->Add(loop_->synchronized, [&] {
        try {
            task();
            done.Set(nullptr);
        } catch (...) {
            done.Set(std::current_exception());
        }
    });
    if (done.Wait())
        std::rethrow_exception(done.Wait());
}

void TApplication::WaitFor(const std::function<bool()>& done)
{
    // Nothing says when the answer changes.
    constexpr std::chrono::milliseconds kPause(5);
    while (!done()) {
        // Posted tasks and input are left for a regular turn.
        Serve(loop_->Take(loop_->synchronized));
        std::unique_lock lock(loop_->mutex);
        loop_->changed.wait_for(lock, kPause, [&] { return !loop_->synchronized.empty(); });
    }
}

void TApplication::HandleException()
{
    if (std::this_thread::get_id() != loop_->main_thread) {
        // Thrown again in Serve, it comes back here through Guard, now on the main thread.
        Post([error = std::current_exception()] { std::rethrow_exception(error); });
        return;
    }
    auto tell = [&](const std::exception& error) {
        if (OnException)
            OnException(error);
        else
            std::cerr << base::ReasonOf(error) << std::endl;
    };
    try {
        // Finds the type of the exception being handled; outside a catch block this would end the
        // program.
        throw;
    } catch (const std::exception& error) {
        tell(error);
    } catch (...) {
        tell(std::runtime_error("Unknown error"));
    }
}

void TApplication::ActivateHint(TPoint screen)
{
    Hints::Main().Activate(screen);
}

void TApplication::CancelHint()
{
    Hints::Main().Cancel();
}

const std::string& TApplication::Hint() const
{
    return Hints::Main().LongText();
}

// Screen.

TScreen& Screen()
{
    static auto* const screen = new TScreen;
    return *screen;
}

TRect TScreen::WorkArea(std::optional<TPoint> place) const
{
    return Application().GetHost().WorkArea(place);
}

TPoint TScreen::CursorPos() const
{
    return Mouse::Main().Place();
}

TControl* TScreen::CaptureControl() const
{
    return Mouse::Main().Capture();
}

TControl* TScreen::ControlAt(TPoint place, bool also_disabled) const
{
    auto const under = [&](const TForm* form) {
        return form->ControlUnder(form->ScreenToClient(place), also_disabled);
    };
    // The first form from the front with a control at the place decides. If that form takes no
    // input the answer is null, even if another lies behind it.
    auto const form = std::find_if(forms_.rbegin(), forms_.rend(),
        [&](const TForm* form) { return form->Visible() && form->Kind() != fkTip && under(form); });
    return form != forms_.rend() && (*form)->TakesInput() ? under(*form) : nullptr;
}

void TScreen::SetCursor(TCursor cursor)
{
    cursor_ = cursor;
    Mouse::Main().ShowCursor();
}

void TScreen::BringToFront(TForm& form)
{
    std::erase(forms_, &form);
    forms_.push_back(&form);
}

void TScreen::SetActiveForm(TForm* form)
{
    if (form == active_form_)
        return;
    Ref<TForm> const previous = std::exchange(active_form_, form);
    Mouse::Main().CancelAll();
    if (previous)
        previous->TellActive(false);
    // A handler above may have activated another form or removed this one, so the pointer is used
    // only while it is still the active one.
    if (form && form == active_form_)
        form->TellActive(true);
}

void TScreen::Deactivate(const TForm& form)
{
    if (active_form_ != &form)
        return;
    SetActiveForm(nullptr);
    ActivateNext();
}

void TScreen::ActivateNext()
{
    // These are Refs, since activating one form may delete others. Once a form has become active
    // the loop passes over the rest.
    std::vector<Ref<TForm>> const forms(forms_.rbegin(), forms_.rend());
    for (TForm* form : forms)
        if (form && !active_form_)
            form->Activate();
}

void TScreen::Forget(const TForm& form)
{
    std::erase(forms_, &form);
    if (active_form_ != &form)
        return;
    // Unlike in Deactivate, the form itself is not told.
    active_form_ = nullptr;
    ActivateNext();
}

}
