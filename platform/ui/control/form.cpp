/*
 * Ties a tree of controls to a host window: frame and bounds, showing, activation, focus, closing,
 * the modal loop and the picture. SetVisible makes the tree and the window, settles the focus and
 * activates the form; Present later sends the window what has changed. active_control_ is the wish
 * for the focus and focused_ the path of controls that were told of it; SettleFocus brings the two
 * together. A form with a parent leaves focus to the form around it and activation to its MdiArea,
 * if it is in one. Handlers may hide or delete the form, so its state is read again after they
 * run.
 */
#include "form.h"

#include "application.h"
#include "composer.h"
#include "mdi_area.h"
#include "mouse.h"

#include <algorithm>
#include <iterator>

namespace ui {

// The casts to members of TControl hold because focused_ is only moved to active_control_ or to
// the form itself, and whatever is a parent of those is a TWinControl too.
TForm::TForm(TComponent* owner, TFormKind kind)
    : TWinControl(owner)
    , kind_(kind)
    , focused_(static_cast<void (TControl::*)()>(&TWinControl::DoEnter),
          static_cast<void (TControl::*)()>(&TWinControl::DoExit))
    , input_(std::make_unique<FormInput>(*this))
    , composer_(std::make_unique<Composer>())
{
    // Written directly: SetVisible would raise OnHide and go to Screen() before the form is listed
    // there.
    visible_ = false;
    ControlStyle.Put(csOpaque, true);
    Screen().forms_.push_back(this);
}

TForm::~TForm()
{
    ForgetReferences();
    TForm::Leave();
}

void TForm::Leave()
{
    DeletionScope const deleting;
    if (!departed_)
        OnDestroy(this);
    // It is no child, and may live longer.
    LetFrameGo();
    TWinControl::Leave();
    Screen().Forget(*this);
    window_.reset();
}

// Forms in forms.

void TForm::StyleChanged()
{
    if (FormStyle != fsMDIForm || mdi_area_)
        return;
    mdi_area_ = new MdiArea(*this);
    mdi_area_->SetParent(this);
}

TForm* TForm::ActiveMDIChild() const
{
    return mdi_area_ ? mdi_area_->ActiveChild() : nullptr;
}

MdiArea* TForm::Area() const
{
    return dynamic_cast<MdiArea*>(Parent());
}

void TForm::JoinParent()
{
    auto* const owner = dynamic_cast<TForm*>(Owner());
    if (Parent() || !owner || !owner->mdi_area_)
        return;
    // As a child the form has no focus of its own, since ActiveControl then asks the outer form.
    // The old choice is kept in last_focus_.
    last_focus_ = std::exchange(active_control_, nullptr);
    ParentColor = false;
    Screen().Forget(*this);
    SetParent(owner->mdi_area_);
}

// Window.

void TForm::FrameChanged()
{
    if (frame_)
        frame_->Invalidate();
    if (window_)
        window_->TakeFrame(*this);
}

// A frame of its own may come or go first.
void TForm::BorderStyleChanged()
{
    Perform(WM_STYLECHANGED);
    FrameChanged();
}

void TForm::InvalidateAll()
{
    // The list grows while it is walked, so the loop goes by index; an iterator would dangle once
    // the elements move.
    std::vector<TControl*> all{this};
    for (size_t i = 0; i < all.size(); i++) {
        all[i]->Invalidate();
        if (TWinControl* const parent = all[i]->Windowed())
            std::ranges::copy(parent->controls_, std::back_inserter(all));
    }
}

void TForm::SetBounds(int left, int top, int width, int height)
{
    TakeBounds(TRect::At({left, top}, {width, height}));
    if (window_)
        window_->SetBounds(WindowBounds());
}

// Sets the client area and the frame without telling the window. SetBounds adds that step;
// SetFrame leaves it out for a maximised form, whose window keeps its outer size.
void TForm::TakeBounds(const TRect& bounds)
{
    TWinControl::SetBounds(bounds.left, bounds.top, bounds.Width(), bounds.Height());
    PlaceFrame();
}

// True when the focus was in it and is to be settled.
bool TForm::LetFrameGo()
{
    TWinControl* const frame = frame_;
    // Cleared before the frame leaves, so that a ChildRemoved on the way doesn't take it for the
    // current frame and call SetFrame again.
    frame_ = nullptr;
    return frame && frame->LeaveForm();
}

void TForm::SetFrame(TWinControl* frame, const TRect& room)
{
    // The outer bounds under the old room. A maximised form keeps them and its client area gives
    // way; otherwise the client area stays and the window changes around it.
    TRect const window = WindowBounds();
    if (frame != frame_) {
        if (LetFrameGo())
            SettleFocus();
        if (frame)
            frame->LeaveParent();
    }
    frame_ = frame;
    frame_room_ = frame ? room : TRect();
    arrangement_++;
    // Only parent_ is set and the frame doesn't join controls_: it reaches beyond the client area,
    // and PlaceFrame puts it in place.
    if (frame)
        frame->parent_ = this;
    FrameChanged();
    if (MdiArea* const area = Area(); area && state_ != wsNormal)
        return area->Arrange();
    if (state_ == wsMaximized)
        return TakeWindowBounds(window);
    PlaceFrame();
    if (window_)
        window_->SetBounds(WindowBounds());
}

// A frame that is put elsewhere is none any longer.
void TForm::ChildRemoved(TControl* child)
{
    if (child == frame_)
        SetFrame(nullptr);
}

// frame_room_ holds four thicknesses, not a place. A client area from 100, 100 to 300, 250 with a
// room of 4, 30, 4, 4 gives a window from 96, 70 to 304, 254.
TRect TForm::WindowBounds() const
{
    return {Left() - frame_room_.left, Top() - frame_room_.top, Bounds().right + frame_room_.right,
        Bounds().bottom + frame_room_.bottom};
}

void TForm::TakeWindowBounds(const TRect& bounds)
{
    TakeBounds({bounds.left + frame_room_.left, bounds.top + frame_room_.top, bounds.right - frame_room_.right,
        bounds.bottom - frame_room_.bottom});
}

void TForm::PlaceFrame()
{
    // The frame counts from the corner of the client area, so with a room of 4 on the left and 30
    // on top it starts at -4, -30.
    if (frame_)
        frame_->SetBounds(WindowBounds().Moved(TPoint() - Bounds().TopLeft()));
}

TControl* TForm::ControlUnder(TPoint place, bool also_disabled) const
{
    if (Has(place))
        return const_cast<TForm*>(this)->Innermost(place, also_disabled);
    if (!frame_ || !frame_->Has(place - frame_->Bounds().TopLeft()))
        return nullptr;
    return frame_->Innermost(place - frame_->Bounds().TopLeft(), also_disabled);
}

void TForm::OpenWindow()
{
    if (window_)
        return;
    const TForm* const main = Application().MainForm();
    if (Position != poDesigned) {
        bool const beside_main = main && main != this && main->Visible();
        TRect const screen = beside_main ? Screen().WorkArea(main->Bounds().Centre()) : Screen().WorkArea();
        TRect const around = Position == poMainFormCenter && beside_main ? main->Bounds() : screen;
        // A form of 2000 by 1200 centred on a work area of 1920 by 1040 at 0, 0 would start at
        // -40, -80; the limits below make that 0 and kCaptionHeight.
        TPoint const place = around.Centre() - TPoint{Width() / 2, Height() / 2};
        // The caption of a form that is too large stays in reach.
        SetBounds(TRect::At(
            {std::max(place.x, screen.left), std::max(place.y, screen.top + kCaptionHeight)}, Bounds().Size()));
    }
    window_ = Application().GetHost().MakeWindow(*this);
    window_->TakeFrame(*this);
    window_->SetBounds(WindowBounds());
    window_->SetState(state_);
}

void TForm::SetVisible(bool visible)
{
    if (visible == Visible())
        return;
    if (FormStyle == fsMDIChild)
        JoinParent();
    if (MdiArea* const area = Area()) {
        TWinControl::SetVisible(visible);
        TellVisible();
        if (departed_)
            return;
        return Visible() ? Activate() : area->ChildrenChanged();
    }
    if (visible) {
        // The tree and the window come before OnShow, so that its handler finds both.
        CreateTree();
        OpenWindow();
        Screen().BringToFront(*this);
    }
    TWinControl::SetVisible(visible);
    TellVisible();
    if (departed_)
        return;
    // Visible() and not the parameter, because OnShow or OnHide may have reversed it.
    if (window_)
        window_->SetVisible(Visible());
    if (Visible()) {
        // With no control chosen before, the first tab stop gets the focus; a popup is left
        // without one.
        if (!active_control_ && kind_ != fkPopup)
            SelectNext(true);
        SettleFocus();
        Activate();
    } else {
        Screen().Deactivate(*this);
    }
}

// What a handler throws leaves no window that is half open.
void TForm::TellVisible()
{
    Application().Guard([this] { (Visible() ? OnShow : OnHide)(this); });
}

void TForm::SetWindowState(TWindowState state)
{
    if (state == state_)
        return;
    // It is no longer moved or resized by its frame.
    if (frame_)
        Mouse::Main().Cancel(*frame_);
    // Only the first bounds are kept: going from maximised to minimised and then to normal must
    // end at the size before maximising, not at the maximised one.
    if ((state == wsMaximized || FormStyle == fsMDIChild) && !restored_bounds_)
        restored_bounds_ = Bounds();
    state_ = state;
    if (window_)
        window_->SetState(state);
    // Some desktops only remember the size that the window had while it was maximised.
    if (auto const bounds = restored_bounds_; bounds && state == wsNormal) {
        restored_bounds_.reset();
        SetBounds(*bounds);
    }
    if (MdiArea* const area = Area())
        area->ChildrenChanged();
}

// Activation.

bool TForm::Active() const
{
    if (const MdiArea* const area = Area())
        return area->ActiveChild() == this && Form()->Active();
    return Screen().ActiveForm() == this;
}

void TForm::Activate()
{
    if (MdiArea* const area = Area())
        return area->Activate(*this);
    // blocked_ is above 0 while a dialog is open over this form.
    if (Active() || !Visible() || blocked_ > 0 || kind_ == fkPopup || kind_ == fkTip)
        return;
    Screen().BringToFront(*this);
    Screen().SetActiveForm(this);
    // Asked again, because the activation may have gone elsewhere in the meantime; then this
    // window must not come forward.
    if (window_ && Active())
        window_->Activate();
}

void TForm::TellActive(bool active)
{
    if (frame_)
        frame_->Invalidate();
    // Controls show whether they have the focus.
    for (TWinControl* control = active_control_; control && control != this; control = control->Parent())
        control->Invalidate();
    // The activation goes on to the next form also when a handler throws.
    Application().Guard([&] {
        Perform(WM_ACTIVATE, active);
        (active ? OnActivate : OnDeactivate)(this);
    });
}

// Focus.

bool TForm::HasKeys() const
{
    return Active() || (kind_ == fkPopup && Visible());
}

TWinControl* TForm::ActiveControl() const
{
    if (!Parent())
        return active_control_;
    TWinControl* const focus = Form() ? Form()->active_control_ : nullptr;
    return Within(focus, this) ? focus : nullptr;
}

void TForm::SetActiveControl(TWinControl* control)
{
    if (Parent()) {
        if (Form())
            Form()->SetActiveControl(control);
        return;
    }
    if (departed_)
        return;
    // While the form is hidden, a control inside it is accepted even if it can't take the focus
    // yet, so the choice can be made ahead of showing.
    if (control && (control == this || !Contains(control) || (Visible() && !control->CanFocus())))
        return;
    // Controls show whether they have the focus; those around it hear nothing when it moves inside them.
    for (TWinControl* shown : {active_control_, control})
        if (shown && active_control_ != control)
            shown->Invalidate();
    // Set first, since SettleFocus moves the path to it. Enter and exit handlers may set it again,
    // which is why the lines below read the member and not the parameter.
    active_control_ = control;
    SettleFocus();
    // A child form comes to the front with its focus.
    if (TForm* const form = active_control_ ? active_control_->InnerForm() : nullptr; form && form != this)
        form->Activate();
}

void TForm::SettleFocus()
{
    if (Parent() && Form())
        return Form()->SettleFocus();
    // A hidden form only keeps the wish, and SetVisible settles it later. Without an active
    // control the path ends at the form itself.
    if (Visible() && !departed_)
        focused_.MoveTo(active_control_ ? active_control_ : this);
}

// The focus goes to the nearest control above that takes it: from an editor to its list.
TWinControl* TForm::FocusAbove(const TControl& control) const
{
    TWinControl* above = control.Parent();
    while (above && !(above->TabStop && above->CanFocus()))
        above = above->Parent();
    return above;
}

void TForm::MoveFocusOutOf(const TControl& control)
{
    if (&control != this && Within(active_control_, &control))
        SetActiveControl(FocusAbove(control));
    // It may be on its way out already.
    SettleFocus();
}

bool TForm::Forget(const TControl& going)
{
    // Only pointers are mended here and no enter or exit handler runs. True tells the caller that
    // the focus was in there and has still to be settled.
    focused_.Forget(going);
    if (!Within(active_control_, &going))
        return false;
    active_control_ = FocusAbove(going);
    if (active_control_)
        active_control_->Invalidate();
    return &going != this;
}

void TForm::SelectNext(bool forward)
{
    // The focus may be inside a control that is one stop as a whole, or in one that the key passes by.
    const TWinControl* from = active_control_;
    while (from && !from->TabStop)
        from = from->Parent();
    if (!from)
        from = active_control_;
    // Inside one form.
    const TForm* const form = from ? from->InnerForm() : ActiveMDIChild() ? ActiveMDIChild() : this;
    std::vector<TWinControl*> const stops = form->TabStops(from);
    if (stops.empty())
        return;
    // With stops A, B and C, forward from C wraps to A and backward from A wraps to C. A start
    // that is not among them gives A forward and C backward.
    auto current = std::ranges::find(stops, from);
    if (forward)
        current = current == stops.end() || std::next(current) == stops.end() ? stops.begin() : std::next(current);
    else
        current = std::prev(current == stops.begin() ? stops.end() : current);
    (*current)->SetFocus();
    ScrollToFocus();
}

void TForm::ScrollToFocus()
{
    Ref<TWinControl> const focus = active_control_;
    // Goes from the inside out and works out the place anew at each level, because scrolling an
    // inner control may have moved the focused one.
    for (TWinControl* around = focus; focus && around; around = around->Parent())
        around->ScrollIntoView(TRect::At(around->ScreenToClient(focus->ClientToScreen({})), focus->Bounds().Size()));
}

// Closing.

bool TForm::MayClose()
{
    bool can_close = true;
    OnCloseQuery(this, can_close);
    if (!can_close)
        return false;
    // Hiding is the answer unless OnClose picks another. caMinimize acts here but counts as a
    // refusal, so Close doesn't hide the form and a modal loop goes on.
    TCloseAction action = caHide;
    OnClose(this, action);
    if (action == caMinimize)
        SetWindowState(wsMinimized);
    if (action == caFree)
        Release();
    return action == caHide || action == caFree;
}

void TForm::Close()
{
    if (modal_) {
        // The loop in ShowModal sees this result and calls MayClose itself; asking here as well
        // would raise the events twice.
        ModalResult = mrCancel;
        return;
    }
    if (!MayClose())
        return;
    Hide();
    if (Application().MainForm() == this)
        Application().Terminate();
}

void TForm::Release()
{
    // Deleted later from the queue, so that a handler of the form can call this and still return
    // into it. If the form is gone by then, the Ref is empty and delete does nothing.
    Application().Post([form = Ref<TForm>(this)] { delete static_cast<TForm*>(form); });
}

TModalResult TForm::ShowModal()
{
    if (FormStyle == fsMDIChild)
        JoinParent();
    if (Parent())
        throw std::logic_error("A form inside another one can't be a dialog: nothing around it would take input");
    // The other open forms take no input as long as this lives.
    struct Blocked {
        explicit Blocked(TForm* dialog)
        {
            for (TForm* form : Screen().Forms())
                if (form != dialog && form->Visible()) {
                    // A count and not a flag, for dialogs that open dialogs: when A opens B and B
                    // opens C, A stands at 2 and B at 1. Closing C leaves A at 1, still blocked by
                    // B.
                    form->blocked_++;
                    forms.emplace_back(form);
                }
        }
        ~Blocked()
        {
            for (TForm* form : forms)
                if (form)
                    form->blocked_--;
        }
        std::vector<Ref<TForm>> forms;
    };

    HandlerScope const running; // the form may be deleted while it is open
    Ref<TForm> const self = this;
    Ref<TForm> const last_active = Screen().ActiveForm();
    TModalResult result = ModalResult = mrNone;
    {
        Mouse::Main().CancelAll();
        Mouse::Main().MoveAway();
        // Ends with this block, before last_active is activated below: Activate turns down a form
        // whose blocked_ is above 0.
        Blocked const blocked(this);
        modal_ = true;
        Show();
        Activate();
        while (result == mrNone && self && Visible() && !Application().Terminated()) {
            Application().ProcessMessages(true);
            if (!self || ModalResult == mrNone)
                continue;
            // If a handler refuses or throws, result stays mrNone and the dialog remains open for
            // another try.
            Application().Guard([&] { result = MayClose() ? ModalResult : mrNone; });
            ModalResult = result;
        }
    }
    if (self) {
        modal_ = false;
        Hide();
    }
    if (last_active)
        last_active->Activate();
    // A dialog that was hidden or deleted without a result, or cut short by the end of the
    // program, counts as cancelled.
    return result == mrNone ? mrCancel : result;
}

// Picture.

const TBitmap& TForm::Compose()
{
    ComposeChanges();
    return composer_->Picture();
}

TRect TForm::ComposeChanges()
{
    CreateTree();
    return composer_->Update(*this);
}

const TBitmap& TForm::ShownPicture() const
{
    return composer_->Picture();
}

void TForm::Cover(const TBitmap* picture)
{
    // Present does nothing as long as this is set. A null picture lifts the cover, and the whole
    // form is shown again rather than only its changes.
    covered_ = picture;
    const TBitmap& shown = picture ? *picture : Compose();
    if (window_ && Visible())
        window_->Present(shown, shown.Area());
}

void TForm::Present()
{
    if (!window_ || !Visible() || covered_)
        return;
    TRect const changed = ComposeChanges();
    // What is made or painted on the way may close the form.
    if (!window_ || !Visible())
        return;
    if (!changed.Empty())
        window_->Present(composer_->Picture(), changed);
    // A frame of its own gives the window its shape.
    if (!frame_ && shown_region_ != Region())
        window_->SetRegion(shown_region_ = Region());

    TRect text_cursor;
    if (active_control_ && HasKeys())
        text_cursor = active_control_->TextCursor();
    // From the control's coordinates to those of the window, which count from the outer corner of
    // the frame and not from the client area.
    if (!text_cursor.Empty())
        text_cursor = text_cursor.Moved(active_control_->ClientToScreen({}) - WindowBounds().TopLeft());
    // The window hears of it only when it changes, which includes the change to an empty one when
    // the focus or the keys are lost.
    if (std::exchange(shown_text_cursor_, text_cursor) != text_cursor)
        window_->SetTextCursor(text_cursor);
}

}
