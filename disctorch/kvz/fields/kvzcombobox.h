#pragma once

#include "field.h"

#include "platform/ui/core/strings.h"

namespace disctorch {

enum TKVZCBStyle { sDrobDown, sDrobDownList };

// A text that is typed or chosen from a list, or with sDrobDownList only chosen. The item "-" is a line between others.
class TKVZComboBox : public Field<TEdit> {
public:
    explicit TKVZComboBox(TComponent* owner);

    Property<TKVZCBStyle> Style{this, sDrobDown, &TKVZComboBox::StyleChanged};
    TStringList Items;
    int ItemIndex() const { return index_; }
    void SetItemIndex(int index);
    // Where nothing is typed, the text is always that of the chosen item.
    void SetText(std::string_view text) override;
    // What is typed is completed. AutoFill chooses the item at once, and minds capitals only when it is told to.
    bool AutoFill = false;
    bool UpperCaseSensitive = false;

    int DropDownCount = 8; // more items are scrolled to
    int ItemHeight = 15; // as much as the font needs, and no less than 15
    int DropDownWidth = 0; // 0: that of the box; less: of the widest item
    bool DroppedDown() const;
    void DropDown();

    Property<TKVZBorderStyle>& BorderStyle = Field::Style;
    Property<TColor>& ActBorderColor = ActiveBorderColor;
    Property<TColor>& ActFaceColor = ActiveFaceColor;
    Property<bool> Gradient{this, false};
    Property<TColor> BtnFaceColor{this, clBtnFace};
    Property<TColor> BtnFaceColorEnd{this, clBtnShadow};
    Property<TColor> ActBtnFaceColor{this, clBtnFace};
    Property<TColor> ActBtnFaceColorEnd{this, clBtnShadow};
    Property<TColor> DownBtnFaceColor{this, clBtnShadow}; // on the button only with Gradient
    Property<TColor> DownBtnFaceColorEnd{this, clBtnFace};

    // OnClick comes when the user has chosen an item, OnSelect when one is pointed to in the list.
    TNotifyEvent OnDropDown, OnCloseUp, OnSelect;
    TKVZShortCutEvent OnShortCut; // where nothing is typed
    Closure<void(TCanvas& canvas, int index, const TRect& rect, bool selected)> OnDrawItem;

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyPress(std::string& letter) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    void DoExit() override;
    TRect TextCursor() const override { return Typed() ? Field::TextCursor() : TRect(); }

protected:
    std::string ElementName() const override { return "TKVZComboBox"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    int LeastHeight() const override;
    void LookChanged() override;
    TRect Inside() const override;
    bool IsSquare() const override { return true; }
    TColor TextColor() const override;
    void EnabledChanged() override { CloseList(); }
    void FontChanged() override { Field::FontChanged(), CloseList(); }
    void Paint() override;

private:
    class List;

    bool Typed() const { return Style == sDrobDown; }
    void StyleChanged();
    void CloseList();
    void Complete();
    void Choose(int index);
    // The item that a key or a step leads to.
    int Next(int from, int direction) const;
    std::optional<int> IndexFor(TKey key, int from) const;

    TRect ButtonRect() const;
    void PaintButton();
    void PaintItem(TCanvas& canvas, const TRect& rect, int index, bool selected);

    int index_ = -1;
    Ref<List> list_;
};

}
