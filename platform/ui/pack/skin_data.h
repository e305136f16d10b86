#pragma once

#include "platform/ui/core/component.h"
#include "platform/ui/pack/skin_records.h"

#include <functional>
#include <memory>

namespace ui {

// Colours for what has no record of its own. Without a skin they are the system's.
struct TspSkinColors : SkinSection {
    TspSkinColors() : SkinSection("SKINCOLORS") { }

    SkinValue<TColor> cWindow{this, "cWindow", clWindow};
    SkinValue<TColor> cWindowText{this, "cWindowText", clWindowText};
    SkinValue<TColor> cBtnFace{this, "cBtnFace", clBtnFace};
    SkinValue<TColor> cBtnText{this, "cBtnText", clBtnText};
    SkinValue<TColor> cBtnHighLight{this, "cBtnHighLight", clBtnHighlight};
    SkinValue<TColor> cBtnShadow{this, "cBtnShadow", clBtnShadow};
    SkinValue<TColor> cHighLight{this, "cHighLight", clHighlight};
    SkinValue<TColor> cHighLightText{this, "cHighLightText", clHighlightText};
    SkinValue<TColor> cGrayText{this, "cGrayText", clGrayText};

    TSelectionColors Selection() const { return {cHighLightText, cHighLight}; }
};

// A skin: one record for each kind of control, the pictures in which these have their places, and colours. Controls
// hold on to the store and look their record up by name whenever they need it. An empty store means the built-in look.
class TspSkinData : public TComponent {
public:
    using TComponent::TComponent;
    ~TspSkinData() override;

    // The skin that was there goes in any case. False, and the store stays empty, when the file is damaged.
    bool Load(std::string_view file);
    bool LoadFromFile(const std::string& path);
    // All of a skin in one piece; what was read from it gives it back byte for byte.
    std::string Save() const;
    void Clear();

    bool Empty() const { return ControlList.empty(); }
    // -1 when there is none. Case counts; of two with one name it is the first.
    int GetControlIndex(std::string_view name) const;
    // Nothing when the record is of another kind, or does not fit its picture.
    template <class Record>
    const Record* Find(std::string_view name) const
    {
        int const index = GetControlIndex(name);
        return index >= 0 && Fits(*ControlList[index]) ? dynamic_cast<const Record*>(ControlList[index].get())
                                                       : nullptr;
    }
    // The picture that the record's places lie in; an empty one for an index out of range.
    const TBitmap& Picture(const TspDataSkinControl& record) const { return Picture(record.PictureIndex); }
    const TBitmap& Picture(int index) const;

    std::vector<std::unique_ptr<TspDataSkinControl>> ControlList;
    std::vector<TBitmap> Pictures;
    TspSkinColors SkinColors;

    // After another skin has come, and when this one goes.
    Signal<> OnChange;

    // The list of controls, with all their sections.
    void ReadCtrls(const TIniFile& skin);
    void WriteCtrls(TIniFile& skin) const;

    template <class Record>
    Record& Add(std::string name)
    {
        auto record = std::make_unique<Record>(std::move(name));
        record->Type = Record::kType;
        ControlList.push_back(std::move(record));
        return static_cast<Record&>(*ControlList.back());
    }

    // Makes the record classes known under their type names, so that skins may list them.
    template <class... Records>
    static bool AddKinds()
    {
        (AddKind(Records::kType, [](std::string name) { return std::make_unique<Records>(std::move(name)); }), ...);
        return true;
    }

protected:
    void Leave() override;

private:
    using MakeRecord = std::function<std::unique_ptr<TspDataSkinControl>(std::string name)>;
    static void AddKind(std::string type, MakeRecord make);
    void Drop();
    bool Fits(const TspDataSkinControl& record) const;
};

}
