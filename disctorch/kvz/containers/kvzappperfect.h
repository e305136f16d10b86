#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/control/application.h"
#include "platform/ui/pack/controls/form_frame.h"

namespace disctorch {

enum TKVZAppPerfectStyle { asRect, asRoundRect, asRect3D };

// Gives the form that owns it a frame: a caption with buttons, and borders that resize it when it is bsSizeable. An
// fsMDIForm with a menu also shows the buttons of a maximised child there.
class TKVZAppPerfect : public FormFrame<SkinnedControl> {
public:
    explicit TKVZAppPerfect(TForm* owner);
    ~TKVZAppPerfect() override;

    // Where one of maximise and minimise is shown, the other stands beside it in grey. The button that puts the form
    // into the tray takes the place of maximise; setting that, even to false, takes it away. The button to close stays
    // while there is one of these three, and without it no other can be added.
    Property<bool> ShowCloseButton{this, true, &TKVZAppPerfect::CloseChanged};
    bool ShowMaximizeButton() const { return show_maximize_; }
    void SetShowMaximizeButton(bool show);
    Property<bool> ShowMinToTrayButton{this, false, &TKVZAppPerfect::ButtonsChanged};
    Property<bool> ShowMinimizeButton{this, false, &TKVZAppPerfect::ButtonsChanged};
    Property<bool> ShowChangeSkinButton{this, false, &TKVZAppPerfect::ChangeSkinChanged};
    Property<bool> ShowIcon{this, false};

    Property<TKVZAppPerfectStyle> Style{this, asRect, &TKVZAppPerfect::LookChanged};
    Property<TFont> FontInactive{this, {}};
    Property<TColor> ColorCaptionStart{this, clBtnHighlight}; // at the top
    Property<TColor> ColorCaptionFinish{this, clBtnShadow};
    Property<TColor> ColorBorder{this, clBtnShadow};

    TNotifyEvent OnFormResize, OnFormMove, OnChangeSkinClick;

    // Hides the form behind an icon, whose click brings it back. Without a tray the form is minimised.
    void PlaceToTrayWindow();
    void RestoreWindow();
    Property<std::string> IconToolTip{this, "", &TKVZAppPerfect::ToolTipChanged}; // else the form's caption

    bool ContextMenu(TPoint) override { return true; } // PopupMenu is that of the icon
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;

protected:
    std::string ElementName() const override { return "TKVZAppPerfect"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    void FontChanged() override;
    int PartAt(TPoint place) const override;
    void PartClicked(int part) override;
    void Paint() override;
    void Leave() override;

private:
    enum Part { kClose = kCaption + 1, kMaximize, kMinimize, kToTray, kChangeSkin, kEdge };
    enum Sign { sgClose, sgMaximize, sgRestore, sgMinimize, sgToTray, sgChangeSkin }; // as skins hold them
    class ChildButtons;
    struct Edges {
        bool left, top, right, bottom;
    };

    void CloseChanged();
    void ButtonsChanged();
    void ChangeSkinChanged();
    bool FormChanged(TMessage& message);
    void SetFrame();
    bool ShowChildButtons();
    void ChildButtonsChanged();
    void LookChanged();
    const std::string& ToolTip() const { return IconToolTip->empty() ? Framed().Caption : IconToolTip; }
    void ToolTipChanged();
    void TrayClicked(TMouseButton button, TPoint screen);

    int Border() const { return Framed().BorderStyle == bsSizeable ? kFrameWidth : kDialogFrameWidth; }
    TRect CaptionRect() const;
    Edges EdgesAt(TPoint place) const;
    bool Shown(int button) const;
    bool Works(int button) const;
    TRect ButtonRect(int button) const;
    TRect ButtonRect(const TRect& row, int place) const; // counted from the right
    Sign SignOf(int button) const;

    void PaintSkin(const TKVZSkinElement& element);
    void PaintPlain();
    void PaintButton(int button);
    // One that works is grey only as long as the form is not active.
    void DrawButton(TCanvas& canvas, const TRect& rect, Sign sign, TSkinState state, bool works) const;
    void DrawSign(TCanvas& canvas, const TRect& rect, Sign sign, TColor color) const;
    void PaintCaption();

    std::unique_ptr<TrayIcon> icon_;
    Ref<ChildButtons> child_buttons_;
    bool show_maximize_ = false;
    int border_ = -1; // of the frame as it is now
    Edges edges_{};
    TRect resized_from_;
    TPoint resized_at_; // on the screen
};

}
