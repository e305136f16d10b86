#pragma once

#include "control.h"

namespace ui {

using TKeyEvent = Closure<void(TComponent* sender, TKey& key, TShiftState shift)>; // 0 ends the key's way
using TKeyPressEvent = Closure<void(TComponent* sender, std::string& letter)>; // empty ends its way

// A control that can have children and the focus.
class TWinControl : public TControl {
public:
    explicit TWinControl(TComponent* owner);
    ~TWinControl() override;

    // From the back to the front.
    const std::vector<TControl*>& Controls() const { return controls_; }
    bool Contains(const TControl* control) const; // itself, or anything below it
    TControl* ControlAt(TPoint point, bool also_disabled = false) const; // a direct child; nothing where none is
    virtual TControl* Innermost(TPoint point, bool also_disabled = false); // of all below; itself where none is
    void DisableAlign() { align_locks_++; }
    void EnableAlign();
    void Realign();

    // Focus.
    bool Focused() const;
    bool ContainsFocus() const;
    bool CanFocus() const; // it and its parents are visible and enabled
    virtual void SetFocus(); // does nothing when it can't
    bool TabStop = false;
    int TabOrder = -1; // -1: in the order of making
    // Of all below, in the order of the Tab key; with one more that is no stop.
    std::vector<TWinControl*> TabStops(const TWinControl* more = nullptr) const;

    // Kept for forms that set them; nothing acts on them.
    bool DockSite = false;
    bool UseDockManager = false;

    TNotifyEvent OnEnter, OnExit;
    TKeyEvent OnKeyDown, OnKeyUp;
    TKeyPressEvent OnKeyPress;

    // Keys, to the focused control. WantKey comes first, before shortcuts, Tab and the form's default button: true
    // keeps the key from these. Then KeyDown, then KeyPress with the letter that was typed, as UTF-8.
    virtual bool WantKey(TKey, TShiftState) { return false; }
    virtual void KeyDown(TKey& key, TShiftState shift);
    virtual void KeyUp(TKey& key, TShiftState shift);
    virtual void KeyPress(std::string& letter);
    // A key that the focused control did not want, such as Enter for the default button, and Alt with a letter: both
    // are offered to the whole form until one takes it.
    virtual bool DialogKey(TKey, TShiftState) { return false; }
    virtual bool DialogChar(std::string_view) { return false; }

    // The focus comes to the control or into it, and leaves it.
    virtual void DoEnter();
    virtual void DoExit();

    // Where text is being entered, for input methods; an empty rectangle when none is.
    virtual TRect TextCursor() const { return {}; }
    // Text that an input method is still composing; empty when it ends.
    virtual void ComposeText(std::string_view) { }

    // Scrolls so that this area of it is seen, where the control can.
    virtual void ScrollIntoView(const TRect&) { }

protected:
    // The area that children with Align share.
    virtual TRect AlignRect() const { return ClientRect(); }
    // Runs once, when the control is first on a form.
    virtual void CreateWnd() { }
    virtual void ChildAdded(TControl*) { }
    virtual void ChildRemoved(TControl*) { }
    void Leave() override;

private:
    friend class TControl;
    friend class TForm;
    friend class Composer;
    void Insert(TControl* control); // in front of its kind
    void LayOut();
    std::vector<TControl*> AlignedTo(TAlign side) const;
    void CreateTree();
    TWinControl* Windowed() override { return this; }

    std::vector<TControl*> controls_;
    int const made_; // grows from control to control
    int align_locks_ = 0;
    bool aligning_ = false;
    bool align_wanted_ = false;
    bool created_ = false;
};

// The base of controls that paint themselves.
using TCustomControl = TWinControl;

}
