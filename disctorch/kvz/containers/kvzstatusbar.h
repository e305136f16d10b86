#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"

#include "platform/ui/core/collection.h"

namespace disctorch {

enum TStatusPanelStyle { psText, psOwnerDraw };

class TKVZStatusPanel {
    TControl* const bar_;

public:
    explicit TKVZStatusPanel(TControl* bar) : bar_(bar) { }

    Property<std::string> Text{bar_, ""};
    Property<int> Width{bar_, 50}; // the last panel goes to the end of the bar
    Property<TAlignment> Alignment{bar_, taLeftJustify};
    TStatusPanelStyle Style = psText; // kept for forms that set it; the bar's events decide who draws
};

// Texts along the bottom of a form, side by side or just one. Its corner resizes the form that owns it.
class TKVZStatusBar : public Skinned<TCustomControl> {
public:
    explicit TKVZStatusBar(TComponent* owner);

    TCollection<TKVZStatusPanel> Panels;
    TKVZStatusPanel* AddPanel() { return Panels.Add(std::make_unique<TKVZStatusPanel>(this)); }
    void FlipChildren(); // the panels stand in the opposite order, and still fill the bar
    Property<bool> SimplePanel{this, false}; // one text; so without panels
    Property<std::string> SimpleText{this, ""}; // else that of the first panel
    // Shows the hint of what is under the pointer, or tells OnHint, which finds it in Application().Hint().
    bool AutoHint = false;
    TNotifyEvent OnHint;
    Property<bool> Sizeable{this, true}; // shows the corner and lets it resize
    bool SizeGrip = true; // kept for forms that set it; Sizeable decides
    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};

    // Draw a whole panel, or its text when the default is refused. The panel is nothing for the one text.
    Closure<void(TKVZStatusBar* bar, TKVZStatusPanel* panel, const TRect& rect)> OnDrawPanel;
    Closure<void(TKVZStatusBar* bar, TKVZStatusPanel* panel, const TRect& rect, bool& default_draw)> OnDrawText;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { sizing_.reset(); }

protected:
    std::string ElementName() const override { return "TKVZStatusBar"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    void Paint() override;

private:
    struct Sizing {
        TSize form;
        TPoint pointer; // on the screen
    };

    void DrawPanel(TKVZStatusPanel* panel, const TRect& rect);
    void PaintSkin(const SkinPictures& pictures, const TRect& rect);
    void PaintGrip();
    void HintChanged();
    bool ShowsOne() const { return SimplePanel || Panels.Count() == 0; }
    bool InGrip(TPoint place) const;

    std::optional<Sizing> sizing_;
};

}
