#pragma once
// What every control has: its place in the tree, a picture of itself, and input as virtual functions.
//
// A control draws on its own picture, whose pixels are see-through until something is drawn on them; the form puts the
// pictures together. So a control may draw at any time, never cares what lies behind it, and what it leaves out shows
// its parent. Invalidate asks for Paint once, before the next picture of the form.

#include "keys.h"
#include "messages.h"

#include "platform/ui/core/clock.h"
#include "platform/ui/draw/canvas.h"
#include "platform/ui/draw/region.h"
#include "property.h"

#include <optional>

namespace ui {

class TForm;
class TWinControl;

enum TAlign { alNone, alTop, alBottom, alLeft, alRight, alClient };
enum TAnchor { akLeft, akTop, akRight, akBottom };
using TAnchors = Set<TAnchor>;

enum TControlFlag {
    csClickEvents, // the library calls Click and DblClick; without it the control does, where it means one
    csDoubleClicks, // the second press of a double click comes as DblClick and then as MouseDown with ssDouble
    csCaptureMouse, // a press keeps the pointer until the release
    csOpaque, // the control covers its whole area: nothing behind it needs to be put together
};
using TControlStyle = Set<TControlFlag>;

// Numbers of Screen().Cursors; programs add their own from 1 on.
using TCursor = int;
inline constexpr TCursor crDefault = 0;
inline constexpr TCursor crArrow = -2;
inline constexpr TCursor crIBeam = -4;
inline constexpr TCursor crSizeNESW = -6;
inline constexpr TCursor crSizeNS = -7;
inline constexpr TCursor crSizeNWSE = -8;
inline constexpr TCursor crSizeWE = -9;
inline constexpr TCursor crHourGlass = -11;
inline constexpr TCursor crDrag = -12;
inline constexpr TCursor crNoDrop = -13;
inline constexpr TCursor crHSplit = -14;
inline constexpr TCursor crVSplit = -15;
inline constexpr TCursor crHandPoint = -21;

enum TDragState { dsDragEnter, dsDragLeave, dsDragMove };
enum TDragMode { dmManual, dmAutomatic };
enum TDragKind { dkDrag, dkDock };
enum TBiDiMode { bdLeftToRight, bdRightToLeft, bdRightToLeftNoAlign, bdRightToLeftReadingOnly };

using TMouseEvent = Closure<void(TComponent* sender, TMouseButton button, TShiftState shift, int x, int y)>;
using TMouseMoveEvent = Closure<void(TComponent* sender, TShiftState shift, int x, int y)>;
using TMouseWheelEvent = Closure<void(TComponent* sender, TShiftState shift, int delta, TPoint place, bool& handled)>;
using TWheelNotchEvent = Closure<void(TComponent* sender, TShiftState shift, TPoint place, bool& handled)>;
using TContextPopupEvent = Closure<void(TComponent* sender, TPoint place, bool& handled)>;
using TDragOverEvent =
    Closure<void(TComponent* sender, TComponent* source, int x, int y, TDragState state, bool& accept)>;
using TDragDropEvent = Closure<void(TComponent* sender, TComponent* source, int x, int y)>;
using TDropFilesEvent = Closure<void(const std::vector<std::string>& paths, TPoint place)>;
using TEndDragEvent = Closure<void(TComponent* sender, TComponent* target, int x, int y)>; // target: none if refused

// What a right click or the menu key opens; the menus themselves are widgets.
class TContextMenu : public TComponent {
public:
    using TComponent::TComponent;
    // At a place on the screen. Returns at once; the menu stays open.
    virtual void Popup(int x, int y) = 0;
    virtual bool IsOpen() const = 0;
    Signal<> OnClose; // comes before the OnClick of a chosen item
    // The key may choose an item while the menu is closed and the focus in its control.
    virtual bool ClickShortCut(TKey, TShiftState) { return false; }

    bool AutoPopup = true;
    Ref<TComponent> PopupComponent; // the control that it was opened for
};

class TControl : public TComponent {
public:
    explicit TControl(TComponent* owner);
    ~TControl() override;

    // Tree. A parent deletes its children.
    TWinControl* Parent() const { return parent_; }
    virtual void SetParent(TWinControl* parent);
    TForm* Form() const; // nothing while it is on no form
    TForm* InnerForm() const; // the nearest around it, which may be the child of another
    void BringToFront();

    // Place, in the parent's client area. Negative sizes count as 0.
    int Left() const { return bounds_.left; }
    int Top() const { return bounds_.top; }
    int Width() const { return bounds_.Width(); }
    int Height() const { return bounds_.Height(); }
    const TRect& Bounds() const { return bounds_; }
    virtual void SetBounds(int left, int top, int width, int height);
    void SetBounds(const TRect& bounds) { SetBounds(bounds.left, bounds.top, bounds.Width(), bounds.Height()); }
    void SetLeft(int left) { SetBounds(left, Top(), Width(), Height()); }
    void SetTop(int top) { SetBounds(Left(), top, Width(), Height()); }
    void SetWidth(int width) { SetBounds(Left(), Top(), width, Height()); }
    void SetHeight(int height) { SetBounds(Left(), Top(), Width(), height); }
    virtual TRect ClientRect() const { return {0, 0, Width(), Height()}; }
    TPoint ClientToScreen(TPoint point) const;
    TPoint ScreenToClient(TPoint point) const;
    Property<TAlign> Align{this, alNone, &TControl::LayoutChanged};
    Property<TAnchors> Anchors{this, {akLeft, akTop}, &TControl::LayoutChanged};
    // 0 is no limit.
    struct Limits {
        int min_width = 0, min_height = 0, max_width = 0, max_height = 0;
        bool operator==(const Limits&) const = default;
    };
    Property<Limits> Constraints{this, {}, &TControl::LayoutChanged};
    Limits SizeLimits(); // Constraints, as OnConstrainedResize changes them

    // State.
    bool Visible() const { return visible_; }
    virtual void SetVisible(bool visible);
    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    bool Showing() const; // visible, and so are all its parents
    bool Enabled() const { return enabled_; }
    virtual void SetEnabled(bool enabled);

    // Look. A value that is set ends the following of the parent's.
    Property<std::string> Caption{this, "", &TControl::CaptionChanged};
    Property<TFont> Font{this, {}, &TControl::OwnFontSet};
    Property<bool> ParentFont{this, true, &TControl::FollowParent};
    Property<TColor> Color{this, clBtnFace, &TControl::OwnColorSet};
    Property<bool> ParentColor{this, true, &TControl::FollowParent};
    Property<TCursor> Cursor{this, crDefault, &TControl::CursorChanged};
    std::string Hint; // "short|long"; the short text is shown
    bool ShowHint = false;
    bool ParentShowHint = true;
    Ref<TContextMenu> PopupMenu;

    // Kept for forms that set them; nothing acts on them.
    Ref<TComponent> Action;
    TBiDiMode BiDiMode = bdLeftToRight;
    bool ParentBiDiMode = true;
    TDragKind DragKind = dkDrag;

    // Picture.
    void Invalidate(); // paint before the form is shown next
    void Update(); // do it now, if it was asked for
    void Repaint() { Invalidate(), Update(); }
    // A control of more than kWholePicture pixels a side keeps only the part around what is seen; canvas_ knows where.
    static constexpr int kWholePicture = 4096;
    TBitmap& Picture() { return picture_; }
    // What shows and is hit; without a region all of it.
    void SetRegion(std::optional<TRegion> region);
    const std::optional<TRegion>& Region() const { return region_; }
    virtual bool Has(TPoint point) const;

    // Pointer.
    bool MouseCapture() const;
    void SetMouseCapture(bool capture);
    bool MouseInside() const; // the pointer is over it or over a child

    // Drag and drop inside the program. Immediate starts at once, else when the pointer has moved by the threshold.
    Property<TDragMode> DragMode{this, dmManual, &TControl::Nothing};
    TCursor DragCursor = crDrag;
    void BeginDrag(bool immediate, int threshold = -1);
    bool Dragging() const;

    // Messages by number. Hooks see one first, the last added before the others, and may end its way by answering true.
    intptr_t Perform(uint32_t message, intptr_t wparam = 0, intptr_t lparam = 0);
    using Hook = Closure<bool(TMessage&)>;
    void AddHook(Hook hook) { hooks_.push_back(std::move(hook)); }
    void RemoveHook(const Hook& hook) { std::erase(hooks_, hook); }

    // Before another size is set: may change or refuse it. A refused control stays where it is, unless its parent is
    // laying out its children: then it moves and keeps its size.
    Closure<void(TComponent* sender, TSize& size, bool& accept)> OnCanResize;
    Closure<void(TComponent* sender, Limits& limits)> OnConstrainedResize; // may change the limits of any size
    TNotifyEvent OnClick, OnDblClick, OnResize, OnMouseEnter, OnMouseLeave;
    TMouseEvent OnMouseDown, OnMouseUp;
    TMouseMoveEvent OnMouseMove;
    TMouseWheelEvent OnMouseWheel;
    TWheelNotchEvent OnMouseWheelUp, OnMouseWheelDown; // for each notch that OnMouseWheel left unhandled
    TContextPopupEvent OnContextPopup;
    TDragOverEvent OnDragOver;
    TDragDropEvent OnDragDrop;
    TEndDragEvent OnEndDrag;
    TNotifyEvent OnStartDrag;
    TDropFilesEvent OnDropFiles; // files from outside; the innermost control that listens gets them

    // Input, as the form delivers it. The inherited functions raise the events of the same name.
    virtual void MouseDown(TMouseButton button, TShiftState shift, int x, int y);
    virtual void MouseMove(TShiftState shift, int x, int y);
    virtual void MouseUp(TMouseButton button, TShiftState shift, int x, int y);
    virtual void MouseEnter(); // also told to each parent that the pointer was not in before
    virtual void MouseLeave();
    // A press ends without a release: a dialog opened, the control was disabled or hidden, the window lost the pointer.
    virtual void MouseCancel() { }
    virtual void Click();
    virtual void DblClick();
    // 120 is one notch up. To the control under the pointer; an unhandled one goes to the parent. A field whose value
    // it changes handles it only with the focus, so that scrolling past changes nothing.
    virtual bool MouseWheel(TShiftState shift, int delta, TPoint place);
    // The place is in the control. The inherited one opens PopupMenu.
    static constexpr TPoint kFromKeyboard{-1, -1};
    virtual bool ContextMenu(TPoint place);
    // The text to show for this place; with hint windows the form asks while the pointer rests.
    struct HintRequest {
        std::string text;
        TPoint place; // where the window appears, on the screen
        TRect area; // of the control; the hint stays while the pointer is in it
        TPoint pointer; // in the control
        intptr_t data = 0;
        // For a text that is cut off in the control: the hint's lies exactly over it when the place is that of the
        // text.
        bool over_text = false;
        TFont font = TFont().With(clInfoText);
        Milliseconds time = 0; // to stay; 0: as long as all
    };
    virtual bool HintShow(HintRequest& request);
    virtual void DragOver(TComponent* source, int x, int y, TDragState state, bool& accept);
    virtual void DragDrop(TComponent* source, int x, int y);
    virtual void DoEndDrag(TComponent* target, int x, int y);

protected:
    // Draws the control on canvas_, whose picture is see-through when it comes, or filled with Color if csOpaque is
    // set.
    virtual void Paint() { }
    virtual void Dispatch(TMessage&) { }
    // After another size is set; the inherited one raises OnResize.
    virtual void Resize();
    virtual void CaptionChanged() { Invalidate(); }
    virtual void FontChanged() { Invalidate(); }
    virtual void ColorChanged() { Invalidate(); }
    virtual void EnabledChanged() { Invalidate(); }
    virtual void VisibleChanged() { }
    virtual void ParentChanged() { }
    void Leave() override;
    void Nothing() { }

    TCanvas canvas_{picture_};
    TControlStyle ControlStyle{csClickEvents, csDoubleClicks, csCaptureMouse};

private:
    friend class TWinControl;
    friend class TForm;
    friend class Mouse;
    friend class Composer;
    // Itself, when it can have children.
    virtual TWinControl* Windowed() { return nullptr; }
    virtual TForm* AsForm() { return nullptr; }
    TForm* Depart();
    TForm* LeaveForm();
    void LeaveParent();
    void LoseInput();
    bool TakesFocus() const { return visible_ && enabled_ && !moving_; }
    void KeepInPicture(const TRect& seen);
    bool IsLarge() const { return Width() > kWholePicture || Height() > kWholePicture; }
    void TellBounds(const TRect& old);
    bool CanResize(TSize& size);
    TSize Limited(TSize size);
    void PlaceByParent(const TRect& bounds);
    void AlignIn(TRect& room);
    TRect AnchoredBounds() const;
    void KeepAnchors();
    void LayoutChanged();
    void OwnFontSet();
    void OwnColorSet();
    void FollowParent();
    void TellChildren();
    void CursorChanged();

    static inline int64_t arrangement_ = 0; // counts what changes the place, shape or order of any control

    TWinControl* parent_ = nullptr;
    TRect bounds_;
    // Where the control was put, and how large its parent was then; its anchors count from there.
    TRect placed_;
    TSize placed_in_;
    bool placed_by_parent_ = false; // just now
    bool visible_ = true;
    bool enabled_ = true;
    bool wants_paint_ = true;
    bool following_ = false; // takes its parent's font and colour just now
    bool moving_ = false; // to another parent: whoever hears of it can't give the focus back
    bool departed_ = false;
    TBitmap picture_;
    TRect shown_part_; // what the picture of a large control shows
    std::optional<TRegion> region_;
    std::vector<Hook> hooks_;
};

// A control that takes neither the focus nor children: a label, a line, a picture. It lies below its windowed siblings.
class TGraphicControl : public TControl {
public:
    using TControl::TControl;
};

}
