#pragma once

#include "form.h"

namespace ui {

// The room of an fsMDIForm for its child forms, which lie over one another. The active one is the one in front that is
// not minimised. While it is maximised, whichever is activated takes its place in that size, and Ctrl+F6 goes to the
// next one: those behind it can't be clicked.
class MdiArea : public TWinControl {
public:
    explicit MdiArea(TForm& form);

    TForm* ActiveChild() const { return active_; }
    void Activate(TForm& child); // brings it to the front
    // One has come, gone, or has another state.
    void ChildrenChanged();
    // Gives maximised and minimised ones their places.
    void Arrange();

    TControl* Innermost(TPoint point, bool also_disabled) override;
    bool DialogKey(TKey key, TShiftState shift) override;

protected:
    void ChildRemoved(TControl*) override { ChildrenChanged(); }
    void Resize() override;
    void Paint() override;

private:
    std::vector<Ref<TForm>> Children() const; // the visible ones, in the order of their making
    TForm* Front() const;
    void PassSizeOn(Ref<TForm> before);
    void MoveFocusTo(TForm* child);
    bool WatchForm(TMessage& message);

    TForm& form_;
    Ref<TForm> active_;
    bool buttons_are_above_ = false; // those of a maximised child, shown by the form
    int arrangements_ = 0;
};

}
