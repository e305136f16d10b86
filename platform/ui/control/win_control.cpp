/*
 * Keeps the children of a control and works out from them what is hit, how they are laid out and
 * where Tab goes. controls_ runs from back to front, and Insert keeps windowless children behind
 * windowed ones. Layout requests go through Realign, which gathers them while it is locked or
 * already running. The active control belongs to the form; the methods here ask for it and pass
 * focus and key events on to handlers.
 */
#include "win_control.h"

#include "application.h"

namespace ui {

// Numbers controls as they are constructed, which settles equal TabOrder values in TabStops.
static int made = 0;

TWinControl::TWinControl(TComponent* owner) : TControl(owner), made_(made++) { }

TWinControl::~TWinControl()
{
    ForgetReferences();
    TWinControl::Leave();
}

void TWinControl::Leave()
{
    DeletionScope const deleting;
    Ref<TForm> const form = Depart();
    // Goes from front to back. Each pass must take the child out of controls_, or the loop would
    // not end.
    while (!controls_.empty()) {
        TControl* const child = controls_.back();
        child->LeaveParent();
        Dismiss(child);
    }
    // Whoever hears of it finds no child of this one that could be saved.
    if (form)
        form->SettleFocus();
    TControl::Leave();
}

void TWinControl::CreateTree()
{
    // CreateWnd runs once, but the children are visited on each call, so those added later get
    // their turn. The copy is taken after CreateWnd and so includes what it adds.
    if (!std::exchange(created_, true))
        CreateWnd();
    auto const children = controls_;
    for (TControl* child : children)
        if (TWinControl* const windowed = child->Windowed())
            windowed->CreateTree();
}

// Children.

void TWinControl::Insert(TControl* control)
{
    arrangement_++;
    // With a label and a button in the list, another label goes between them and another button
    // goes to the end.
    auto const place = control->Windowed()
        ? controls_.end()
        : std::ranges::find_if(controls_, [](TControl* child) { return child->Windowed(); });
    controls_.insert(place, control);
}

bool TWinControl::Contains(const TControl* control) const
{
    return Within(control, this);
}

TControl* TWinControl::ControlAt(TPoint point, bool also_disabled) const
{
    // The frontmost visible child at the point decides. If it is disabled, the answer is null and
    // not the sibling behind it, so Innermost then returns the parent.
    for (auto child = controls_.rbegin(); child != controls_.rend(); ++child)
        if ((*child)->Visible() && (*child)->Has(point - (*child)->Bounds().TopLeft()))
            return (*child)->Enabled() || also_disabled ? *child : nullptr;
    return nullptr;
}

TControl* TWinControl::Innermost(TPoint point, bool also_disabled)
{
    TControl* const child = ControlAt(point, also_disabled);
    if (!child)
        return this;
    TWinControl* const windowed = child->Windowed();
    return windowed ? windowed->Innermost(point - child->Bounds().TopLeft(), also_disabled) : child;
}

// Layout.

void TWinControl::EnableAlign()
{
    // Locks nest; only the last unlock lays out, and only if Realign was called meanwhile.
    if (--align_locks_ == 0 && align_wanted_)
        Realign();
}

void TWinControl::Realign()
{
    align_wanted_ = true;
    if (align_locks_ > 0 || aligning_)
        return;
    aligning_ = true;
    // Children may show, hide or resize others in answer; those that never agree end here.
    for (int rounds = 4; align_wanted_ && rounds > 0; rounds--) {
        // Cleared before the pass, so a Realign called during LayOut sets it again and asks for
        // another round.
        align_wanted_ = false;
        LayOut();
    }
    aligning_ = false;
}

void TWinControl::LayOut()
{
    // One room goes through all calls, so the order of sides matters: top and bottom are served
    // before left and right, and alClient comes last.
    TRect room = AlignRect();
    for (TAlign side : {alTop, alBottom, alLeft, alRight, alClient})
        for (TControl* child : AlignedTo(side))
            child->AlignIn(room);

    auto const children = controls_;
    // Placing a child can change controls_, hence the copy; the check of Parent skips those that
    // have left since.
    for (TControl* child : children)
        if (child->Align == alNone && child->Parent() == this)
            child->PlaceByParent(child->AnchoredBounds());
}

// The one nearest to the edge first.
std::vector<TControl*> TWinControl::AlignedTo(TAlign side) const
{
    std::vector<TControl*> aligned;
    std::ranges::copy_if(controls_, std::back_inserter(aligned),
        [&](const TControl* child) { return child->Align == side && child->Visible(); });
    // Far edges are negated: bottoms of 300 and 280 become -300 and -280, so 300 comes first.
    // Equal ones keep their order in controls_.
    std::ranges::stable_sort(aligned, {}, [&](const TControl* child) {
        switch (side) {
        case alTop:
            return child->Top();
        case alBottom:
            return -child->Bounds().bottom;
        case alLeft:
            return child->Left();
        case alRight:
            return -child->Bounds().right;
        default:
            return 0;
        }
    });
    return aligned;
}

// Focus.

bool TWinControl::Focused() const
{
    const TForm* const form = Form();
    return form && form->HasKeys() && form->ActiveControl() == this;
}

bool TWinControl::ContainsFocus() const
{
    const TForm* const form = Form();
    return form && form->HasKeys() && Contains(form->ActiveControl());
}

bool TWinControl::CanFocus() const
{
    const TControl* control = this;
    while (control->TakesFocus() && control->Parent())
        control = control->Parent();
    // The climb stops at the first control that refuses or at the root, which must itself be a
    // form.
    return control->TakesFocus() && control->Form() == control;
}

void TWinControl::SetFocus()
{
    if (CanFocus())
        Form()->SetActiveControl(this);
}

std::vector<TWinControl*> TWinControl::TabStops(const TWinControl* more) const
{
    std::vector<TWinControl*> children;
    // A form in this one has its own.
    for (TControl* child : controls_)
        if (child->Windowed() && child->Visible() && child->Enabled() && !child->AsForm())
            children.push_back(child->Windowed());
    // -1, which has no place of its own, counts as the last.
    std::ranges::sort(children, {},
        [](const TWinControl* child) { return std::pair(static_cast<unsigned>(child->TabOrder), child->made_); });

    std::vector<TWinControl*> stops;
    for (TWinControl* child : children) {
        if (child->TabStop || child == more)
            stops.push_back(child);
        // Children of a control that is no stop still count, while a hidden or disabled one leaves
        // out all below it.
        std::ranges::copy(child->TabStops(more), std::back_inserter(stops));
    }
    return stops;
}

// What a handler throws does not keep controls from showing where the focus is.
void TWinControl::DoEnter()
{
    Application().Guard([this] { OnEnter(this); });
}

void TWinControl::DoExit()
{
    Application().Guard([this] { OnExit(this); });
}

void TWinControl::KeyDown(TKey& key, TShiftState shift)
{
    OnKeyDown(this, key, shift);
}

void TWinControl::KeyUp(TKey& key, TShiftState shift)
{
    OnKeyUp(this, key, shift);
}

void TWinControl::KeyPress(std::string& letter)
{
    OnKeyPress(this, letter);
}

}
