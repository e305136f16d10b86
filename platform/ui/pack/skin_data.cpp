#include "skin_data.h"

#include "platform/base/files.h"
#include "platform/ui/pack/skin_file.h"

#include <map>

namespace ui {
namespace {

constexpr char kList[] = "SKINCONTROLS";

using Kinds = std::map<std::string, std::function<std::unique_ptr<TspDataSkinControl>(std::string name)>, std::less<>>;

Kinds& AllKinds()
{
    static Kinds kinds;
    return kinds;
}

// Kinds without values of their own.
bool AddPlainKinds()
{
    for (const char* type : {"slider", "expanel", "menubutton", "splitter", "label", "bitlabel", "frameregulator",
             "framegauge", "animate", "switch", "grid", "tab", "mainmenubar", "controlbar", "memo", "checklistbox",
             "listbox", "spinedit", "scrollbox", "richedit"})
        AllKinds().emplace(
            type, [](std::string name) { return std::make_unique<TspDataSkinCustomControl>(std::move(name)); });
    return true;
}

bool const added = AddPlainKinds() &&
    TspSkinData::AddKinds<TspDataSkinButtonControl, TspDataSkinCheckRadioControl, TspDataSkinComboBoxControl,
        TspDataSkinPanelControl, TspDataSkinLabelControl, TspDataSkinBevel, TspDataSkinGaugeControl, TspDataSkinForm,
        TspDataSkinListControl, TspDataSkinScrollBarControl, TspDataSkinUpDownControl, TspDataSkinTrackBarControl,
        TspDataSkinEditControl, TspDataSkinTreeView>();

}

void TspSkinData::AddKind(std::string type, MakeRecord make)
{
    AllKinds()[std::move(type)] = std::move(make);
}

TspSkinData::~TspSkinData()
{
    TspSkinData::Leave();
}

void TspSkinData::Leave()
{
    Clear();
    TComponent::Leave();
}

void TspSkinData::Drop()
{
    ControlList.clear();
    Pictures.clear();
    SkinColors.LoadFromFile({});
}

void TspSkinData::Clear()
{
    if (Empty())
        return;
    Drop();
    OnChange();
}

bool TspSkinData::LoadFromFile(const std::string& path)
{
    auto const file = base::ReadFile(path);
    return Load(file.value_or(""));
}

bool TspSkinData::Load(std::string_view file)
{
    Drop();
    auto skin = SkinFile::Read(file);
    if (skin) {
        Pictures = std::move(skin->pictures);
        SkinColors.LoadFromFile(skin->sections);
        ReadCtrls(skin->sections);
    }
    OnChange();
    return skin.has_value();
}

std::string TspSkinData::Save() const
{
    TIniFile sections;
    SkinColors.SaveToFile(sections);
    WriteCtrls(sections);
    return SkinFile::Write(sections, Pictures);
}

void TspSkinData::ReadCtrls(const TIniFile& skin)
{
    // Never more than there are keys, whatever a file claims.
    int const count = std::min<int>(skin.ReadInteger(kList, "count", 0), skin.Section(kList).size());
    for (int i = 0; i < count; i++) {
        std::string const entry = skin.Read(kList, std::to_string(i));
        size_t const colon = entry.find(':');
        auto const kind = AllKinds().find(colon == entry.npos ? "" : entry.substr(colon + 1));
        if (kind == AllKinds().end())
            continue;
        auto record = kind->second(entry.substr(0, colon));
        record->Type = kind->first;
        record->LoadFromFile(skin);
        ControlList.push_back(std::move(record));
    }
}

void TspSkinData::WriteCtrls(TIniFile& skin) const
{
    skin.EraseSection(kList);
    skin.WriteInteger(kList, "count", static_cast<int>(ControlList.size()));
    for (size_t i = 0; i < ControlList.size(); i++) {
        const TspDataSkinControl& record = *ControlList[i];
        skin.Write(kList, std::to_string(i), record.IDName + ':' + record.Type);
        record.SaveToFile(skin);
    }
}

int TspSkinData::GetControlIndex(std::string_view name) const
{
    auto const found = std::ranges::find_if(ControlList, [&](const auto& record) { return record->IDName == name; });
    return found == ControlList.end() ? -1 : static_cast<int>(found - ControlList.begin());
}

const TBitmap& TspSkinData::Picture(int index) const
{
    static TBitmap const none;
    return index >= 0 && index < static_cast<int>(Pictures.size()) ? Pictures[index] : none;
}

bool TspSkinData::Fits(const TspDataSkinControl& record) const
{
    const TRect& place = record.SkinRect;
    return place == TRect() || (!place.Empty() && (place & Picture(record).Area()) == place);
}

}
