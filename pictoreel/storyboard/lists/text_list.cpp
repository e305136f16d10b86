/*
 * Keeps text presets by category, shows them as rows with rendered sample pictures, and lets the
 * user rename them in place. Load reads the categories and Fill turns them into rows. A row holds
 * copies of its preset's name and settings, so adding, deleting and renaming work on both sides.
 * Find and RowOf translate between numbers in the list and places in the categories, and must
 * count in the same order. For a picture, the item hands its settings to the view, which describes
 * them in XML and runs the transforms on the sample picture.
 */
#include "text_list.h"

#include "common/windows/kivgraphics.h"
#include "pictoreel/timeline/xml/wrapper.h"
#include "platform/com/server.h"

#include <cmath>

namespace pictoreel {

using namespace TextListView;

namespace {

// With the default fades of 0.3 and 0.7 the text is fully there at this progress.
constexpr double kStill = 0.5;
// Ways to resize: before the text is drawn, and back with smooth edges.
constexpr int32_t kResize = 1;
constexpr int32_t kResizeBack = 257;

}

TTextListItem::TTextListItem(TspSkinCustomListView* list_view) : TDynamicListItem(list_view)
{
    SetStartProgress(0);
    SetDefaultProgress(kStill);
}

TBitmap TTextListItem::Render(double progress)
{
    return static_cast<TTextListView*>(ListView())->Render(Settings, progress);
}

TTextListView::TTextListView(TComponent* owner) : EditsItems(owner), transforms_(com::Create<ImageTransforms>()) { }

bool TTextListView::Load()
{
    if (LoadPresetPath.empty())
        return false;
    // The rows go first because LoadTextPresets empties the categories even when it then fails.
    // With an empty path neither is touched.
    Items.Clear();
    return LoadTextPresets(LoadPresetPath, TextViewStyle, categories_);
}

bool TTextListView::Save() const
{
    return SaveTextPresets(SavePresetPath, TextViewStyle, categories_);
}

// The presets.

std::string TTextListView::GetCategoryName(int category) const
{
    if (category < 0)
        return "All";
    return category < GetCategoriesCount() ? categories_[category].Name : "";
}

bool TTextListView::IsCustomCategory(int category) const
{
    return category < 0 || (category < GetCategoriesCount() && categories_[category].Type != 0);
}

// Find relies on the -1 behind the last category: even index 0 is too large for it.
int TTextListView::GetEffectsCount(int category) const
{
    if (category >= GetCategoriesCount())
        return -1;
    if (category >= 0)
        return static_cast<int>(categories_[category].Presets.size());
    int count = 0;
    for (int i = 0; i < GetCategoriesCount(); i++)
        count += GetEffectsCount(i);
    return count;
}

// Takes off the size of each category that the index lies behind. With 3 and 2 presets, index 4 of
// all becomes category 1, index 1. Index 5 runs past both to category 2, whose count of -1 rejects
// it.
std::optional<TTextListView::Place> TTextListView::Find(int category, int index) const
{
    if (category < 0)
        for (category = 0; category < GetCategoriesCount() && index >= GetEffectsCount(category); category++)
            index -= GetEffectsCount(category);
    if (index < 0 || index >= GetEffectsCount(category))
        return {};
    return Place{category, index};
}

std::string TTextListView::GetEffectName(int category, int index) const
{
    auto const place = Find(category, index);
    return place ? At(*place).Name : "";
}

Text::Settings TTextListView::GetEffectInfo(int category, int index) const
{
    auto const place = Find(category, index);
    return place ? At(*place).Settings : Text::Settings();
}

// The list.

void TTextListView::Fill(int category)
{
    // Set before the rows are added, because AddRow asks RowOf, which depends on it. A number
    // behind the last category leaves the list empty.
    shown_category_ = std::max(category, -1);
    Items.BeginUpdate();
    Items.Clear();
    for (int i = 0; i < GetEffectsCount(shown_category_); i++)
        AddRow(*Find(shown_category_, i));
    Items.EndUpdate();
}

// The way back from Find. With 3 and 2 presets, category 1, index 1 is row 4 while all are shown,
// and row 1 while category 1 is.
int TTextListView::RowOf(Place place) const
{
    if (shown_category_ >= 0)
        return shown_category_ == place.category ? place.index : -1;
    int row = place.index;
    for (int i = 0; i < place.category; i++)
        row += GetEffectsCount(i);
    return row;
}

TTextListItem* TTextListView::InsertItem(int row, const TextPreset& preset)
{
    auto* const item = static_cast<TTextListItem*>(Items.Insert(row));
    item->Caption = preset.Name;
    item->Settings = preset.Settings;
    return item;
}

TTextListItem* TTextListView::AddRow(Place place)
{
    TTextListItem* const item = InsertItem(RowOf(place), At(place));
    item->CategoryIndex = place.category;
    return item;
}

bool TTextListView::AddPreset(int category, const TextPreset& preset)
{
    if (category < 0) {
        auto const own = std::ranges::find_if(categories_, [](const Category& c) { return c.Type != 0; });
        // Taken before emplace_back, which invalidates the iterator. When no category fits, this
        // is already the number of the one added next.
        category = static_cast<int>(own - categories_.begin());
        if (own == categories_.end())
            categories_.emplace_back().Type = 1;
    }
    if (category >= GetCategoriesCount())
        return false;
    // The count before the push is the index of the new preset. While all are shown, its row may
    // land in the middle of the list, behind the others of its category.
    Place const place{category, GetEffectsCount(category)};
    categories_[category].Presets.push_back(preset);
    if (RowOf(place) >= 0) {
        TListItem* const item = AddRow(place);
        item->MakeVisible();
        item->SetSelected(true);
    }
    return true;
}

bool TTextListView::DeletePreset(int category, int index)
{
    auto const place = Find(category, index);
    if (!place)
        return false;
    int const row = RowOf(*place);
    auto& presets = categories_[place->category].Presets;
    presets.erase(presets.begin() + place->index);
    Items.Delete(row);
    return true;
}

bool TTextListView::RenamePreset(int category, int index, const std::string& name)
{
    auto const place = Find(category, index);
    if (!place || name.empty())
        return false;
    // The caption is a copy, so it is changed separately, and only if the list shows this preset.
    categories_[place->category].Presets[place->index].Name = name;
    if (TListItem* const item = Items[RowOf(*place)])
        item->Caption = name;
    return true;
}

// Names that are changed in the list.

void TTextListView::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    TListItem* const item = GetItemAt(x, y);
    // Must be read before the base class handles the press, which may select the item. A click
    // that first selects the item or brings the focus therefore doesn't lead to editing.
    was_selected_ = button == mbLeft && Focused() && item && item->Selected() && !shift.Has(ssDouble);
    before_edit_.SetEnabled(false);
    EditsItems::MouseDown(button, shift, x, y);
}

// Unless it is the first click of two.
void TTextListView::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    TListItem* const item = GetItemAt(x, y);
    // The editor waits for the double-click time; a second press within it stops the timer in
    // MouseDown.
    before_edit_.SetEnabled(was_selected_ && item && item->Selected() && item->DisplayRect(drLabel).Has({x, y}));
    EditsItems::MouseUp(button, shift, x, y);
}

void TTextListView::KeyDown(TKey& key, TShiftState shift)
{
    constexpr TKey kF2 = VK_F1 + 1;
    before_edit_.SetEnabled(false);
    EditsItems::KeyDown(key, shift);
    // The base class gets the key by reference, so it is compared as the base class left it.
    if (key == kF2)
        EditName(nullptr);
}

void TTextListView::DoExit()
{
    before_edit_.SetEnabled(false);
    EditsItems::DoExit();
}

void TTextListView::EditName(TComponent*)
{
    // Makes the timer fire once; F2 comes here directly.
    before_edit_.SetEnabled(false);
    Ref<TTextListItem> const item = static_cast<TTextListItem*>(Selected());
    bool allow = item && !IsEditing();
    if (allow)
        OnEditStart(this, item, allow);
    // The handler of OnEditStart can refuse, and it may also remove the item, so the reference is
    // checked again.
    if (!allow || !item)
        return;
    item->MakeVisible();
    BeginEditing(*item, ViewStyle == vsIcon);
}

void TTextListView::SetEditedText(TTextListItem& item, const std::string& name)
{
    // The row number serves as index because the list and Find count alike, for one category or
    // for all. Rows from AddItem stand behind the presets, where Find has nothing, so just their
    // caption changes. An empty name leaves the old one.
    if (!name.empty() && !RenamePreset(shown_category_, item.Index(), name))
        item.Caption = name; // it is in the list only
}

void TTextListView::Delete(TListItem* item)
{
    // The editor belongs to this item and has to close while the item still exists.
    if (IsEdited(static_cast<TTextListItem&>(*item)))
        EndEditing(false);
    EditsItems::Delete(item);
}

void TTextListView::Paint()
{
    PlaceEditor(); // the items may have moved
    EditsItems::Paint();
}

// Pictures.

void TTextListView::ImagesChanged()
{
    const TImageList* const images = *LargeImages;
    source_ = images ? FR3::BitmapToVideoData((*images)[0], true, false) : nullptr;
    EditsItems::ImagesChanged();
}

TBitmap TTextListView::Render(const Text::Settings& settings, double progress) const
{
    // The source is checked before Document is called, which reads its size. The empty picture
    // makes the item ask again later.
    if (!transforms_ || !source_ || !transforms_->SetXml(Document(settings)))
        return {};
    // Progress becomes a time on the timeline of 0 to 100 that Document writes. Without animation
    // each progress gives the same picture, at 50.
    double const time = 100 * (TextViewStyle == viewDrawOnly ? kStill : progress);
    return FR3::VideoDataToBitmap(transforms_->Transform(time, {&source_, 1}).Get());
}

// The text comes and goes within 100 milliseconds.
std::string TTextListView::Document(const Text::Settings& settings) const
{
    XML::XMLDocumentWrapper document;
    XML::XMLNodeWrapper root = document.CreateRoot("transforms");
    auto const resize = [&](double scale, int32_t type) {
        // Tests ScaleSource and not the scale passed in, so that both resizes are written or
        // neither is. The one back has scale 1 and would otherwise always be left out.
        if (std::abs(ScaleSource - 1) <= 0.001)
            return;
        XML::XMLNodeWrapper node = root.AddChild("ImageTransform-TransformResize");
        node.SetAttribute("width", source_->Width() * scale);
        node.SetAttribute("height", source_->Height() * scale);
        node.SetAttribute("type", type);
    };
    resize(ScaleSource, kResize);

    XML::XMLNodeWrapper text = root.AddChild("ImagePaint-DrawAnimatedText");
    // Attributes are named by part and field, such as "shadow-alpha". The font size of the preset
    // is among them, and the sample's own size is set under the same name below.
    Text::Settings::DrawingParts(settings, [&](const std::string& name, auto& part) {
        part.Fields(part, [&](const std::string& field, auto& value) { text.SetAttribute(name + "-" + field, value); });
    });
    for (auto const& [name, value] : {std::pair("metric", 3.0), {"rect-left", 0.01}, {"rect-top", 0.01},
             {"rect-right", 0.99}, {"rect-bottom", 0.99}, {"font-size", ShowTextSize},
             {"font-stringalignmentvertical", 1}, {"font-stringalignmenthorizontal", 1}, {"animation-state", 3}})
        text.SetAttribute(name, value);
    text.SetAttribute("text", ShowText);
    text.SetAttribute("animation-fadein", settings.animation.start_effect);
    text.SetAttribute("animation-fadeout", settings.animation.end_effect);

    XML::XMLNodeWrapper timeline = text.AddChild("timeline");
    timeline.SetAttribute("begin", 0);
    timeline.SetAttribute("end", 100);
    timeline.SetAttribute("fadein", std::trunc(settings.animation.fade_in * 100));
    // The preset keeps the point where the text begins to go, but the timeline takes a length: 0.7
    // becomes 30, as long as a fade-in of 0.3.
    timeline.SetAttribute("fadeout", std::trunc((1 - settings.animation.fade_out) * 100));
    // Comes after the text node, so that the text is drawn at the scaled size and the result then
    // returns to the size of the source.
    resize(1, kResizeBack);

    std::string xml;
    document.GetXml(xml);
    return xml;
}

}
