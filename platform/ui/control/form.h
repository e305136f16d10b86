#pragma once

#include "control_path.h"
#include "host.h"
#include "win_control.h"

#include <memory>

namespace ui {

class MdiArea;

enum TBorderStyle { bsNone, bsSingle, bsSizeable, bsDialog };
enum TWindowState { wsNormal, wsMinimized, wsMaximized };
// A form with children inside it, and such a child.
enum TFormStyle { fsNormal, fsMDIForm, fsMDIChild };
enum TModalResult { mrNone, mrOk, mrCancel, mrAbort, mrRetry, mrIgnore, mrYes, mrNo, mrAll };
enum TCloseAction { caNone, caHide, caFree, caMinimize };
enum TFormPosition { poDesigned, poScreenCenter, poMainFormCenter };

// What a form is to the desktop. Popups and tips never take the activation from the form they belong to; an open popup
// takes the keys once a control in it has been given the focus.
enum TFormKind { fkWindow, fkDialog, fkPopup, fkTip };

using TCloseEvent = Closure<void(TComponent* sender, TCloseAction& action)>;
using TCloseQueryEvent = Closure<void(TComponent* sender, bool& can_close)>;
using TShortCutEvent = Closure<void(TKey key, TShiftState shift, bool& handled)>;

// A window. Its bounds are those of the client area on the screen; the host adds a frame unless BorderStyle is bsNone
// or the form has a frame of its own.
class TForm : public TWinControl {
public:
    explicit TForm(TComponent* owner, TFormKind kind = fkWindow);
    ~TForm() override;

    TFormKind Kind() const { return kind_; }
    Property<TBorderStyle> BorderStyle{this, bsSizeable, &TForm::BorderStyleChanged};
    Property<bool> StayOnTop{this, false, &TForm::FrameChanged};
    Property<int> AlphaBlendValue{this, 255, &TForm::FrameChanged}; // 0 is invisible
    Property<TBitmap> Icon{this, {}, &TForm::FrameChanged};
    TFormPosition Position = poDesigned;
    // Set once, before the form is shown. An fsMDIChild lies in what aligned controls leave of the fsMDIForm that owns
    // it, and its bounds count there. It has no frame but its own, and its focus is that of the form around it.
    Property<TFormStyle> FormStyle{this, fsNormal, &TForm::StyleChanged};
    TForm* ActiveMDIChild() const;
    Property<TSelectionColors> SelectionColors{
        this, {}, &TForm::InvalidateAll}; // in fields without colours of their own
    bool KeyPreview = false; // the form's key events come before those of the focused control

    // Draws the window's frame and takes the pointer there. It lies behind the client area, and reaches beyond it by so
    // much on each side. The client area keeps its place, but where the form is maximised the window does.
    void SetFrame(TWinControl* frame, const TRect& room = {});
    TWinControl* Frame() const { return frame_; }
    TRect WindowBounds() const; // on the screen, with such a frame

    using TControl::SetBounds;
    void SetBounds(int left, int top, int width, int height) override;
    void SetVisible(bool visible) override;
    void SetFocus() override { Activate(); }
    bool Active() const;
    void Activate();
    TWindowState WindowState() const { return state_; }
    void SetWindowState(TWindowState state);

    TWinControl* ActiveControl() const;
    void SetActiveControl(TWinControl* control);
    void SelectNext(bool forward);

    // Waits until ModalResult is set or the form is closed; the other forms take no input meanwhile.
    TModalResult ShowModal();
    TModalResult ModalResult = mrNone;
    void Close(); // asks OnCloseQuery, then OnClose what to do
    void Release(); // deleted in the next turn of the loop

    TNotifyEvent OnShow, OnHide, OnActivate, OnDeactivate, OnCreate, OnDestroy;
    TCloseEvent OnClose;
    TCloseQueryEvent OnCloseQuery;
    TShortCutEvent OnShortCut;

    // The form as it is seen now: every control painted that asked for it, all pictures put together.
    const TBitmap& Compose();
    // Only what has changed since the last call; the host shows that part.
    TRect ComposeChanges();

    // Shows what has changed, which the program's loop does otherwise.
    void Present();
    // What Compose gave last.
    const TBitmap& ShownPicture() const;
    // Shows another picture at once, and nothing else until it is called with none.
    void Cover(const TBitmap* picture);

    // What happens to the window, told by its host.
    FormInput& Input() { return *input_; }
    HostWindow* Window() { return window_.get(); }

    bool HasKeys() const; // it is active, or an open popup
    bool TakesInput() const { return blocked_ == 0; } // no dialog is in front of it

protected:
    void CaptionChanged() override { FrameChanged(); }
    void CreateWnd() override { OnCreate(this); }
    void Leave() override;
    void ChildRemoved(TControl* child) override;

private:
    friend class Composer;
    friend class FormInput;
    friend class MdiArea;
    friend class Mouse;
    friend class TApplication;
    friend class TControl;
    friend class TScreen;
    friend class TWinControl;

    TForm* AsForm() override { return this; }
    void StyleChanged();
    void JoinParent();
    MdiArea* Area() const; // that an MDI child lies in
    TControl* ControlUnder(TPoint place, bool also_disabled) const; // nothing outside of the window
    void FrameChanged();
    void BorderStyleChanged();
    void InvalidateAll();
    void OpenWindow();
    void TakeBounds(const TRect& bounds);
    void TakeWindowBounds(const TRect& bounds);
    bool LetFrameGo();
    void PlaceFrame();
    void TellActive(bool active);
    void TellVisible();
    bool MayClose();
    void SettleFocus();
    void ScrollToFocus();
    TWinControl* FocusAbove(const TControl& control) const;
    void MoveFocusOutOf(const TControl& control);
    bool Forget(const TControl& going); // true when the focus was in it

    TFormKind const kind_;
    TWindowState state_ = wsNormal;
    std::optional<TRect> restored_bounds_; // once it is no longer maximised
    bool modal_ = false;
    int blocked_ = 0; // by so many dialogs
    TWinControl* active_control_ = nullptr;
    ControlPath focused_;
    Ref<MdiArea> mdi_area_; // of an fsMDIForm
    Ref<TWinControl> last_focus_; // of an MDI child while another is active
    std::unique_ptr<FormInput> input_;
    std::unique_ptr<class Composer> composer_;
    std::unique_ptr<HostWindow> window_;
    Ref<TWinControl> frame_;
    TRect frame_room_;
    bool covered_ = false;
    // What the window knows.
    std::optional<TRegion> shown_region_;
    TRect shown_text_cursor_;
};

}
