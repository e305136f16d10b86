#pragma once

#include "disctorch/kvz/lists/model/tab_list.h"
#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/draw/image_list.h"

namespace disctorch {

// The side on which the tabs stand, seen from their page.
enum TKVZTabSetDirection { tsdBottom, tsdTop, tsdLeft, tsdRight };
// Small slanted tabs, or such that take all the strip's depth.
enum TKVZTabSetStyle { tssTabs, tssPages };

// A strip of tabs of which one is selected. Tabs that find no room are reached with two buttons.
class TKVZTabSet : public Skinned<TCustomControl> {
public:
    explicit TKVZTabSet(TComponent* owner);

    TKVZTabList Tabs;
    void SetTabs(const TStringList& captions); // the first is selected
    // Between them nothing is laid out, and what was seen before stays.
    void BeginUpdate();
    void EndUpdate();
    int TabIndex() const { return Tabs.Selected(); } // -1: none
    void SetTabIndex(int index);

    Property<TKVZTabSetStyle> Style{this, tssTabs, &TKVZTabSet::SkinChanged};
    Property<TKVZTabSetDirection> Direction{this, tsdBottom, &TKVZTabSet::Rearrange};
    Property<int> StartMargin{this, 5, &TKVZTabSet::Rearrange};
    Property<int> TabHeight{this, 17, &TKVZTabSet::Rearrange}; // the least, and at least 17; the text may need more
    Property<int> SeparatorSize{this, 4, &TKVZTabSet::Rearrange}; // between image and caption
    // On the left and right: captions of upright letters below one another instead of turned ones.
    Property<bool> LettersOrientation{this, false, &TKVZTabSet::Rearrange};
    Property<bool> HotTrack{this, false}; // captions in HotFont; skins always do that
    Property<TFont> HotFont{this, {}};

    // Where the image of a tab lies beside its caption. -1 is no image.
    void SetImagePos(int tab, int image, TKVZPositionImage position);
    void SetImageList(TImageList* images);

    Property<TColor> BackgroundColor{this, clBtnFace};
    Property<TColor> SelectedColor{this, clBtnFace};
    Property<TColor> UnselectedColor{this, clWindow};
    Property<TColor> BorderColor{this, cl3DDkShadow};
    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};
    Property<bool> DitherBackground{this, true}; // lighter
    Property<bool> ParentBackground{this, false}; // Color instead of BackgroundColor
    Property<bool> Transparent{this, false};

    // Before another tab is selected; new_tab is its index.
    Closure<void(TComponent* sender, int new_tab, bool& allow)> OnChange;

    TRect ItemRect(int tab) const; // empty when there is none
    void ShowTab(int tab); // scrolls there

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void MouseLeave() override;

protected:
    void Paint() override;
    void Resize() override;
    void FontChanged() override { Rearrange(); }
    std::string ElementName() const override { return Style == tssTabs ? "TKVZTabSet_tssTabs" : "TKVZTabSet_tssPages"; }
    void SkinChanged() override;

private:
    enum State { kNormal, kHot, kSelected };
    enum Button { kNoButton = -1, kBack, kForward };
    // Along the strip.
    struct Span {
        int from;
        int to;
    };

    void ListChanged();
    void SelectionShifts(int index);

    static constexpr int kCaptionMargin = 6; // at both ends of a tab

    // Layout. Places count along the strip, and away from the page.
    void Rearrange();
    bool Horizontal() const { return Direction == tsdBottom || Direction == tsdTop; }
    int Length() const { return Horizontal() ? Width() : Height(); }
    TPoint At(int along, int away) const;
    TRect Area(Span along, Span away) const;
    int LetterStep() const { return canvas_.TextHeight("Q") / 2 + 3; }
    int CaptionDepth() const;
    int CaptionLength(const std::string& caption) const;
    bool HasImage(int tab) const { return images_ && Tabs.Data(tab) >= 0; }
    TKVZPositionImage ImagePosition(int tab) const;
    bool IsBeside(TKVZPositionImage position) const
    {
        return Horizontal() == (position == sLeft || position == sRight);
    }
    int FirstMargin() const { return Style == tssTabs ? std::max<int>(StartMargin, 0) : 0; }
    // One that came since BeginUpdate has none yet.
    bool HasPlace(int tab) const { return Tabs.Has(tab) && tab < static_cast<int>(spans_.size()); }
    Span SpanOf(int tab) const;
    bool Overflows() const { return last_first_ > 0; }
    TRect ButtonRect(int button) const;
    int ButtonAt(TPoint point) const;
    int TabAt(TPoint point) const;

    // Painting.
    State StateOf(int tab) const;
    void PaintTab(int tab);
    bool PaintSkinFace(Span span, State state);
    void PaintFlatFace(Span span, State state);
    void PaintContent(int tab, TRect room);
    void PaintCaption(const std::string& caption, const TRect& room);
    void PaintBaseLine();
    void PaintButton(int button);
    void PaintArrow(const TRect& rect, int button, bool enabled);
    TColor Light() const { return BorderStyle == sRect3D ? clBtnHighlight : BorderColor; }
    TColor Dark() const { return BorderStyle == sRect3D ? clBtnShadow : BorderColor; }
    bool OuterIsLight() const { return Direction == tsdTop || Direction == tsdLeft; }
    TColor Outer() const { return OuterIsLight() ? Light() : Dark(); }

    Ref<TImageList> images_;
    std::vector<Span> spans_; // before scrolling
    int depth_ = 17; // of the tabs
    int updates_ = 0;
    TBitmap seen_before_; // the updates
    int first_ = 0; // the first tab that is shown
    int last_first_ = 0; // when the last one has room
    int hot_ = -1;
    int pressed_ = kNoButton;
    bool held_ = false;
};

}
