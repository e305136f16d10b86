/*
 * Runs the program's forms without a display. HeadlessWindow keeps what was drawn in a bitmap,
 * HeadlessHost moves the clock to the next timer instead of sleeping, and Person plays the user.
 * Person's actions go straight to the input of the form concerned and then process messages, so
 * their effects have been worked off when the call returns.
 */
#include "headless.h"

#include "platform/base/text.h"

#include <stdexcept>

namespace ui {

void HeadlessWindow::SetState(int window_state)
{
    if (window_state == wsMaximized)
        form_.Input().Moved(Screen().WorkArea());
}

void HeadlessWindow::Present(const TBitmap& composed, const TRect& changed)
{
    picture.SetSize(composed.Width(), composed.Height());
    TCanvas(picture).Copy(changed.left, changed.top, composed, changed);
}

HeadlessHost& HeadlessHost::Install()
{
    auto host = std::make_unique<HeadlessHost>();
    // Taken before the move, after which `host` is empty; the application owns the host from then
    // on.
    HeadlessHost& installed = *host;
    Application().SetHost(std::move(host));
    return installed;
}

void HeadlessHost::Wake()
{
    std::lock_guard const lock(mutex_);
    // The flag remembers a call that comes before anybody waits; the notice alone would be lost.
    woken_ = true;
    changed_.notify_all();
}

void HeadlessHost::ProcessEvents(bool wait)
{
    if (!wait)
        return;
    std::unique_lock lock(mutex_);
    if (!woken_) {
        if (auto const due = Clock::Main().NextDue()) {
            // Released first, because Wake takes the same mutex and may be called while the clock
            // moves.
            lock.unlock();
            Clock::Main().MoveTo(*due);
            return;
        }
        // Only another thread can help now.
        if (!changed_.wait_for(lock, patience, [&] { return woken_; }))
            throw std::logic_error("The program waits, but there is neither a timer nor anybody to wake it");
    }
    // One waking ends one wait, however many calls to Wake led to it.
    woken_ = false;
}

std::optional<std::string> HeadlessHost::ChooseFolder(
    const std::string&, const std::string& start, const MayChoose& may_choose)
{
    first_folder = start;
    if (folder_to_choose.empty() || !may_choose(folder_to_choose))
        return std::nullopt;
    return folder_to_choose;
}

std::unique_ptr<TrayIcon> HeadlessHost::ShowTrayIcon(const TBitmap&, const std::string& hint, TrayClick clicked)
{
    struct Icon : TrayIcon {
        explicit Icon(HeadlessHost& host) : host(host) { }
        // Once the icon is gone there is nothing left to click. The icon refers to the host, so it
        // must not outlive it.
        ~Icon() override { host.click_tray_icon = nullptr; }
        void SetHint(const std::string& hint) override { host.tray_hint = hint; }
        HeadlessHost& host;
    };
    if (!has_tray)
        return nullptr;
    click_tray_icon = std::move(clicked);
    tray_hint = hint;
    return std::make_unique<Icon>(*this);
}

TForm* Person::Under() const
{
    // While a button is held, the form it was pressed on gets the input, even when the pointer is
    // outside it.
    if (pressed_)
        return pressed_;
    auto const& forms = Screen().Forms();
    // Searched from the end, so of overlapping forms the last in the list wins; tips are passed
    // over.
    auto const form = std::find_if(forms.rbegin(), forms.rend(), [&](const TForm* form) {
        return form->Visible() && form->Kind() != fkTip && form->WindowBounds().Has(place_);
    });
    return form == forms.rend() ? nullptr : *form;
}

template <class Action>
void Person::Act(const Action& action)
{
    if (TForm* const form = Under())
        action(form->Input(), form->ScreenToClient(place_));
    Application().ProcessMessages();
}

void Person::MoveTo(Spot spot)
{
    // Asked before the place changes. PointerLeft is sent only if no form lies under the new
    // place; a step to another form shows as a move there.
    TForm* const left = Under();
    place_ = spot.screen;
    if (left && !Under())
        left->Input().PointerLeft();
    Act([&](FormInput& input, TPoint place) { input.PointerMoved(place, holding | buttons_); });
}

void Person::Press(TMouseButton button)
{
    pressed_ = Under();
    buttons_.Put(kButtonKeys[button], true);
    Act([&](FormInput& input, TPoint place) { input.Pressed(button, place, holding); });
}

void Person::Release(TMouseButton button)
{
    buttons_.Put(kButtonKeys[button], false);
    Act([&](FormInput& input, TPoint place) {
        // Cleared after Act has chosen the form but before the form hears of it: the release still
        // reaches the form that was pressed, and its handler already finds the pointer free.
        pressed_ = nullptr;
        input.Released(button, place, holding);
    });
}

void Person::Click(Spot spot, TMouseButton button)
{
    // Two separate clicks on one spot would pass for a double click, so the clock is moved beyond
    // the limit.
    if (spot.screen == last_click_ && Clock::Main().Now() - last_click_time_ <= kDoubleClickTime)
        Clock::Main().Advance(kDoubleClickTime + 1);
    MoveTo(spot);
    Press(button);
    Release(button);
    last_click_ = spot.screen;
    last_click_time_ = Clock::Main().Now();
}

void Person::DoubleClick(Spot spot)
{
    Click(spot);
    // Pressed directly, since Click would move the clock and make this a separate click.
    Press();
    Release();
}

void Person::Drag(Spot from, Spot to)
{
    MoveTo(from);
    Press();
    // Drags begin on the way and see the end as a move of its own.
    MoveTo(TPoint{(from.screen.x + to.screen.x) / 2, (from.screen.y + to.screen.y) / 2});
    MoveTo(to);
    Release();
}

void Person::TurnWheel(Spot spot, int notches)
{
    MoveTo(spot);
    Act([&](FormInput& input, TPoint place) { input.Wheel(notches * kWheelNotch, place, holding); });
}

void Person::DropFiles(Spot spot, const std::vector<std::string>& paths)
{
    // Set without MoveTo, so the form sees the drop but no pointer move before it.
    place_ = spot.screen;
    Act([&](FormInput& input, TPoint place) { input.FilesDropped(paths, place); });
}

static void Stroke(TKey key, TShiftState shift, std::string_view text)
{
    TForm* const form = Screen().ActiveForm();
    if (!form)
        throw std::logic_error("No form is active to take the keys");
    // The key may destroy the form, by closing it for instance; then the release is left out.
    // Otherwise it goes to the same form, even if another has become active.
    Ref<TForm> const still_there = form;
    form->Input().KeyPressed(key, shift, text);
    Application().ProcessMessages();
    if (still_there)
        form->Input().KeyReleased(key, shift);
    Application().ProcessMessages();
}

void Person::Key(TKey key, TShiftState shift)
{
    Stroke(key, shift, "");
}

void Person::Type(std::string_view text)
{
    while (!text.empty()) {
        size_t const length = base::NextLetter(text, 0);
        std::string const letter(text.substr(0, length));
        text.remove_prefix(length);
        // A letter of several bytes counts as '\0' here and gets key 0, but its text is still
        // passed on.
        char const c = length == 1 ? letter[0] : '\0';
        bool const capital = c >= 'A' && c <= 'Z';
        bool const small = c >= 'a' && c <= 'z';
        bool const same_number = capital || c == ' ' || (c >= '0' && c <= '9');
        // Keys carry the capital's code. Typing "aB?" sends key 'A' without shift, key 'B' with
        // shift, and key 0 with the text "?".
        TKey const key = small ? c - 'a' + 'A' : same_number ? c : 0;
        Stroke(key, capital ? TShiftState(ssShift) : TShiftState(), letter);
    }
}

}
