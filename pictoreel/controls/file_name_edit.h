#pragma once

#include "platform/ui/core/clock.h"
#include "platform/ui/pack/controls/skin_edit.h"
#include "platform/ui/pack/controls/skin_hint.h"

namespace pictoreel {

using namespace ui;

enum TFileNameType { fntFullName, fntFileNameOnly, fntDirectoryName };

// Holds the name of a file or folder, or a path with "/" between its names; one from elsewhere keeps its "\". A change
// that would make it invalid is refused and told.
class TKVZFileNameEdit : public TspSkinCustomEdit {
public:
    explicit TKVZFileNameEdit(TComponent* owner);

    TFileNameType FileNameType = fntFullName;
    const std::string& WarningMessage() const { return warning_; }
    void SetWarningMessage(const std::string& message); // never empty
    struct TNotifications {
        bool Beep = true;
        bool ToolTip = true;
    } Notifications;

    bool ValidFileNameString(std::string_view text) const;
    static bool IsValidName(std::string_view name); // of one file or folder
    static bool IsDiskName(std::string_view name); // "C:"
    // A delimiter at the end begins no further name.
    static std::vector<std::string> ParseFileName(std::string_view path);

    // Says that a text can't be taken, as Notifications want it.
    void Notify();
    void ShowToolTip();

    // With the text that is pasted or cut. The handler may refuse.
    using TClipboardEvent = Closure<void(TComponent*, const std::string& text, bool& accept)>;
    TClipboardEvent OnBeforePaste, OnBeforeCut;
    void CutToClipboard() override;
    void PasteFromClipboard() override;

    void KeyDown(TKey& key, TShiftState shift) override;
    void DoEnter() override;
    void DoExit() override;

protected:
    bool AcceptsText(const std::string& text) override;

private:
    bool Allowed(const TClipboardEvent& event, const std::string& text);
    void HideToolTip();
    std::string Tidied() const;

    std::string warning_ = "A file name cannot contain any of the following characters: \\/:*?\"<>|";
    std::string entered_with_;
    TspSkinHintWindow* const tip_;
    TTimer warning_time_{5000, [this](TComponent*) { HideToolTip(); }};
};

}
