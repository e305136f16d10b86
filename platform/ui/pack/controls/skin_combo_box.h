#pragma once

#include "platform/ui/core/strings.h"
#include "platform/ui/pack/controls/skin_list_view.h"

namespace ui {

using TDrawItemEvent = Closure<void(TCanvas& canvas, int index, const TRect& rect, TItemStates state)>;

// Shows one text of a list that drops down.
class TspSkinCustomComboBox : public TspSkinPartsControl {
public:
    explicit TspSkinCustomComboBox(TComponent* owner);

    TStringList Items;
    Property<int> ItemIndex{this, -1, &TspSkinCustomComboBox::IndexSet};
    int DropDownCount = 8; // more items are scrolled to

    bool DroppedDown() const;
    void SetDroppedDown(bool open);

    // Another item is chosen, by whomever. OnClick comes as well, and when a person chooses the same again.
    TNotifyEvent OnChange;
    TNotifyEvent OnDropDown; // before the list opens; may change the items
    TNotifyEvent OnCloseUp;
    // Draw an item in the list and in the closed box, whose canvas has the font and colour of a text there.
    TDrawItemEvent OnListBoxDrawItem, OnComboBoxDrawItem;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyPress(std::string& letter) override;

protected:
    const TspDataSkinComboBoxControl* GetSkinData() const override { return Record<TspDataSkinComboBoxControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

    // An item that does something when it is chosen: keys and the wheel pass over it while the list is closed.
    virtual bool IsCommand(int) const { return false; }
    // The chosen item has another place now, which is nobody's choice.
    void FollowItem(int index);

private:
    class List;

    void IndexSet();
    void ItemsChanged();
    void Choose(int index);
    void StepTo(int index, int way);
    void DrawItem(TCanvas& canvas, const TRect& rect);

    Ref<List> list_;
    bool quiet_ = false;
};

class TspSkinComboBox : public TspSkinCustomComboBox {
public:
    using TspSkinCustomComboBox::TspSkinCustomComboBox;
};

}
