#pragma once

#include "list_views.h"
#include "platform/media/images.h"
#include "platform/ui/control/application.h"
#include "platform/ui/lists/edits_items.h"
#include "text_presets.h"

namespace pictoreel {

class TTextListItem : public TDynamicListItem {
public:
    explicit TTextListItem(TspSkinCustomListView* list_view);

    Text::Settings Settings;
    int CategoryIndex = -1;

protected:
    TBitmap Render(double progress) override;
    Loop Played() const override { return {-0.2, 1.2}; }
};

// Text styles by category. Each is shown as a sample text on the first picture of LargeImages.
//
// Categories and presets have numbers; with a negative category the presets of all categories count in a row. A preset
// is renamed where its name stands: by F2, or by a click on it once it is selected.
class TTextListView : public EditsItems<TTextListItem, TDynamicListView> {
public:
    explicit TTextListView(TComponent* owner);

    std::string ShowText = "Text";
    double ShowTextSize = 0.35; // of the picture's height
    double ScaleSource = 1; // of the picture while the text is drawn
    std::string LoadPresetPath, SavePresetPath;
    ViewType TextViewStyle = viewGeneral;

    // Fill shows what is loaded.
    bool Load();
    bool Save() const;

    int GetCategoriesCount() const { return static_cast<int>(categories_.size()); }
    std::string GetCategoryName(int category) const; // "All" for a negative one
    bool IsCustomCategory(int category) const; // for the user's own presets
    int GetEffectsCount(int category) const; // -1 behind the last category
    std::string GetEffectName(int category, int index) const;
    Text::Settings GetEffectInfo(int category, int index) const;

    void Fill(int category);
    int CurrentCategory() const { return shown_category_; }
    // Behind those that are listed; the categories don't get it.
    TTextListItem* AddItem(const TextListView::TextPreset& preset) { return InsertItem(Items.Count(), preset); }

    // These also change the list where it shows the category. False when there is no such preset or category.
    bool AddPreset(int category, const TextListView::TextPreset& preset); // negative: the first one of the user's own
    bool DeletePreset(int category, int index);
    bool RenamePreset(int category, int index, const std::string& name);

    TBitmap Render(const Text::Settings& settings, double progress) const;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void DoExit() override;

protected:
    std::unique_ptr<TListItem> CreateListItem() override { return std::make_unique<TTextListItem>(this); }
    void ImagesChanged() override;
    void Delete(TListItem* item) override;
    void Paint() override;
    std::string EditedText(const TTextListItem& item) const override { return item.Caption; }
    void SetEditedText(TTextListItem& item, const std::string& name) override;
    TRect EditorPlace(TTextListItem& item, const std::string&) override { return item.DisplayRect(drLabel); }

private:
    struct Place {
        int category;
        int index;
    };
    std::optional<Place> Find(int category, int index) const;
    const TextListView::TextPreset& At(Place place) const { return categories_[place.category].Presets[place.index]; }
    int RowOf(Place place) const; // -1 when the list shows another category
    TTextListItem* InsertItem(int row, const TextListView::TextPreset& preset);
    TTextListItem* AddRow(Place place);
    std::string Document(const Text::Settings& settings) const;
    void EditName(TComponent*);

    TextCategories categories_;
    int shown_category_ = -1;
    ComPtr<IImageTransforms> const transforms_;
    ComPtr<IKIVUncompressedVideoFrame> source_;
    bool was_selected_ = false; // when it was pressed
    TTimer before_edit_{kDoubleClickTime, {this, &TTextListView::EditName}};
};

}
