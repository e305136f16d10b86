#include "application.h"
#include "drag.h"
#include "hints.h"
#include "mouse.h"

#include "platform/base/text.h"

namespace ui {
namespace {

// What a handler throws ends here, and what it deletes stays in memory until it has returned.
void Deliver(const std::function<void()>& event)
{
    HandlerScope const running;
    Application().Guard(event);
}

// The one in front that wants the keys.
TForm* OpenPopup()
{
    auto const& forms = Screen().Forms();
    auto const popup = std::find_if(forms.rbegin(), forms.rend(),
        [](const TForm* form) { return form->Kind() == fkPopup && form->Visible() && form->ActiveControl(); });
    return popup == forms.rend() ? nullptr : *popup;
}

// Where keys go: a popup comes before the active form.
TForm& FormWithKeys(TForm& reporting)
{
    if (TForm* const popup = OpenPopup())
        return *popup;
    return Screen().ActiveForm() ? *Screen().ActiveForm() : reporting;
}

TWinControl& KeyTarget(TForm& form)
{
    return form.ActiveControl() ? *form.ActiveControl() : form;
}

// Offers a key to the form and all in it.
template <class Takes>
bool Offer(TWinControl& control, const Takes& takes)
{
    // A child form behind another one hears of none.
    auto* const form = control.Parent() ? dynamic_cast<TForm*>(&control) : nullptr;
    if (!control.Visible() || !control.Enabled() || (form && !form->Active()))
        return false;
    if (takes(control))
        return true;
    auto const children = control.Controls();
    return std::ranges::any_of(children, [&](TControl* child) {
        auto* const windowed = dynamic_cast<TWinControl*>(child);
        return windowed && Offer(*windowed, takes);
    });
}

// Alt and a letter: the one that it types, or the Latin one on the key, which other alphabets hide.
bool TakenByMark(TForm& form, TKey key, std::string_view text)
{
    bool const latin = (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9');
    std::string const on_key = latin ? base::LowerAscii(std::string(1, static_cast<char>(key))) : "";
    for (std::string_view letter : {text, std::string_view(on_key)})
        if (!letter.empty() && Offer(form, [&](TWinControl& control) { return control.DialogChar(letter); }))
            return true;
    return false;
}

// The menus of the focused control and of those around it.
bool TakenByMenu(const TControl* control, TKey key, TShiftState shift)
{
    while (control && !(control->PopupMenu && control->PopupMenu->ClickShortCut(key, shift)))
        control = control->Parent();
    return control;
}

// Shortcuts, the default button, marked letters and Tab.
bool TakenByForm(TForm& form, TKey key, TShiftState shift, std::string_view text)
{
    bool handled = TakenByMenu(&KeyTarget(form), key, shift);
    if (!handled)
        form.OnShortCut(key, shift, handled);
    if (handled || Offer(form, [&](TWinControl& control) { return control.DialogKey(key, shift); }))
        return true;
    if (shift == ssAlt)
        return TakenByMark(form, key, text);
    if (key != VK_TAB || shift.Has(ssCtrl))
        return false;
    form.SelectNext(!shift.Has(ssShift));
    return true;
}

// Letter by letter, to the form first when it wants to see them.
void TypeInto(TForm& form, Ref<TWinControl> target, std::string_view text)
{
    while (!text.empty()) {
        size_t const length = base::NextLetter(text, 0);
        std::string letter(text.substr(0, length));
        text.remove_prefix(length);
        bool const control_character =
            letter.size() == 1 && (static_cast<unsigned char>(letter[0]) < ' ' || letter[0] == '\x7F');
        if (control_character)
            continue;
        if (form.KeyPreview && target != &form)
            form.KeyPress(letter);
        if (target && !letter.empty())
            target->KeyPress(letter);
    }
}

}

// Pointer.

void FormInput::PointerMoved(TPoint place, TShiftState shift)
{
    if (form_.TakesInput())
        Deliver([&] {
            Mouse::Main().NoteButtons(shift);
            Mouse::Main().Move(form_, place, shift);
            Hints::Main().PointerMoved();
        });
}

void FormInput::PointerLeft()
{
    Deliver([&] {
        Mouse::Main().MoveAway();
        Hints::Main().PointerLeft();
    });
}

void FormInput::Pressed(TMouseButton button, TPoint place, TShiftState shift)
{
    if (!form_.TakesInput())
        return;
    Deliver([&] {
        Application().CancelHint();
        Ref<TForm> const still_there = &form_;
        TControl* const under = form_.ControlUnder(place, true);
        Ref<TForm> const child = under ? under->InnerForm() : nullptr;
        form_.Activate();
        if (child)
            child->Activate();
        if (still_there)
            Mouse::Main().Press(form_, button, place, shift);
    });
}

void FormInput::Released(TMouseButton button, TPoint place, TShiftState shift)
{
    if (form_.TakesInput())
        Deliver([&] { Mouse::Main().Release(form_, button, place, shift); });
}

void FormInput::Wheel(int delta, TPoint place, TShiftState shift)
{
    if (form_.TakesInput())
        Deliver([&] {
            Application().CancelHint();
            Mouse::Main().Wheel(form_, delta, place, shift);
        });
}

void FormInput::FilesDropped(const std::vector<std::string>& paths, TPoint place)
{
    if (TControl* const receiver = FilesReceiver(place))
        Deliver([&] { receiver->OnDropFiles(paths, receiver->ScreenToClient(form_.ClientToScreen(place))); });
}

TControl* FormInput::FilesReceiver(TPoint place) const
{
    TControl* receiver = form_.TakesInput() ? form_.ControlUnder(place, false) : nullptr;
    while (receiver && !receiver->OnDropFiles)
        receiver = receiver->Parent();
    return receiver;
}

// Keys.

void FormInput::KeyPressed(TKey key, TShiftState shift, std::string_view text)
{
    // Alt alone gives commands, with Ctrl it gives the third letter of a key.
    bool const types = shift.Has(ssAlt) == shift.Has(ssCtrl);
    if (key == 0 && types) {
        TextEntered(text);
        return;
    }
    TForm& form = FormWithKeys(form_);
    if (!form.TakesInput())
        return;
    Deliver([&] {
        Application().CancelHint();
        if (DragDrop::Main().Source()) {
            if (key == VK_ESCAPE)
                DragDrop::Main().Cancel();
            return;
        }
        Ref<TWinControl> const target = &KeyTarget(form);
        if (!target->WantKey(key, shift) && TakenByForm(form, key, shift, text))
            return;
        if (form.KeyPreview && target != &form && key)
            form.KeyDown(key, shift);
        if (target && key)
            target->KeyDown(key, shift);
        if (!target || !key)
            return;
        if (key == VK_APPS || (key == VK_F1 + 9 && shift == ssShift))
            for (TControl* control = target; control && !control->ContextMenu(TControl::kFromKeyboard);)
                control = control->Parent();
        else if (types)
            TypeInto(form, target, text);
    });
}

void FormInput::KeyReleased(TKey key, TShiftState shift)
{
    TForm& form = FormWithKeys(form_);
    if (!form.TakesInput())
        return;
    Deliver([&] {
        Ref<TWinControl> const target = &KeyTarget(form);
        if (form.KeyPreview && target != &form)
            form.KeyUp(key, shift);
        if (target && key)
            target->KeyUp(key, shift);
    });
}

void FormInput::TextEntered(std::string_view text)
{
    TForm& form = FormWithKeys(form_);
    if (form.TakesInput())
        Deliver([&] { TypeInto(form, &KeyTarget(form), text); });
}

void FormInput::TextComposed(std::string_view text)
{
    TForm& form = FormWithKeys(form_);
    if (form.TakesInput())
        Deliver([&] { KeyTarget(form).ComposeText(text); });
}

// Window.

void FormInput::Moved(const TRect& bounds)
{
    Deliver([&] {
        // The desktop takes the pointer to move a window; an open menu would stay behind.
        if (form_.Kind() != fkPopup && bounds.TopLeft() != form_.WindowBounds().TopLeft() && OpenPopup())
            Mouse::Main().CancelAll();
        form_.TakeWindowBounds(bounds);
        // The form may have refused the size, or taken another.
        if (form_.Window() && form_.WindowState() == wsNormal && form_.WindowBounds() != bounds)
            form_.Window()->SetBounds(form_.WindowBounds());
    });
}

void FormInput::Activated(bool active)
{
    Deliver([&] {
        if (active) {
            form_.Activate();
            Screen().ActivateNext(); // the dialog in front, if the form takes no input
        } else if (form_.Active()) {
            Screen().SetActiveForm(nullptr);
        }
    });
}

void FormInput::StateChanged(int window_state)
{
    Deliver([&] {
        form_.state_ = static_cast<TWindowState>(window_state);
        if (window_state == wsNormal)
            form_.restored_bounds_.reset();
        form_.Perform(WM_SIZE);
    });
}

void FormInput::CloseAsked()
{
    if (form_.TakesInput())
        Deliver([&] { form_.Close(); });
}

}
