#include "file_name_edit.h"

#include "pictoreel/utils/kivshell.h"
#include "platform/ui/control/application.h"

namespace pictoreel {
namespace {

constexpr std::string_view kDelimiters = "/\\";

std::string Trimmed(const std::string& text)
{
    size_t const begin = text.find_first_not_of(' ');
    return begin == text.npos ? "" : text.substr(begin, text.find_last_not_of(' ') - begin + 1);
}

}

TKVZFileNameEdit::TKVZFileNameEdit(TComponent* owner) : TspSkinCustomEdit(owner), tip_(new TspSkinHintWindow(this))
{
    SetSkinDataName("edit");
}

void TKVZFileNameEdit::SetWarningMessage(const std::string& message)
{
    if (!message.empty())
        warning_ = message;
}

// Names.

bool TKVZFileNameEdit::IsValidName(std::string_view name)
{
    return KIVUTILS::CheckFileName(name);
}

bool TKVZFileNameEdit::IsDiskName(std::string_view name)
{
    return name.size() == 2 && std::isalpha(static_cast<unsigned char>(name[0])) && name[1] == ':';
}

std::vector<std::string> TKVZFileNameEdit::ParseFileName(std::string_view path)
{
    std::vector<std::string> names;
    while (!path.empty()) {
        std::string_view const name = path.substr(0, path.find_first_of(kDelimiters));
        names.emplace_back(name);
        path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    return names;
}

// Two delimiters in a row may only begin the path of a server.
bool TKVZFileNameEdit::ValidFileNameString(std::string_view text) const
{
    if (FileNameType == fntFileNameOnly)
        return IsValidName(text);
    auto const is_delimiter = [](char c) { return kDelimiters.find(c) != kDelimiters.npos; };
    for (size_t i = 2; i < text.size(); i++)
        if (is_delimiter(text[i - 1]) && is_delimiter(text[i]))
            return false;
    auto const names = ParseFileName(text);
    return names.empty() ||
        ((IsValidName(names[0]) || IsDiskName(names[0])) && std::all_of(names.begin() + 1, names.end(), IsValidName));
}

bool TKVZFileNameEdit::AcceptsText(const std::string& text)
{
    HideToolTip();
    if (ValidFileNameString(text))
        return true;
    Notify();
    return false;
}

void TKVZFileNameEdit::Notify()
{
    if (Notifications.Beep)
        Application().GetHost().Beep();
    if (Notifications.ToolTip)
        ShowToolTip();
}

void TKVZFileNameEdit::ShowToolTip()
{
    tip_->SetSkinData(SkinData());
    tip_->ShowAt(ClientToScreen({Width() / 2, Height()}), warning_);
    warning_time_.SetEnabled(true);
}

bool TKVZFileNameEdit::Allowed(const TClipboardEvent& event, const std::string& text)
{
    bool accept = !text.empty();
    if (accept)
        event(this, text, accept);
    return accept;
}

void TKVZFileNameEdit::CutToClipboard()
{
    if (Allowed(OnBeforeCut, SelText()))
        TspSkinCustomEdit::CutToClipboard();
}

void TKVZFileNameEdit::PasteFromClipboard()
{
    if (Allowed(OnBeforePaste, Application().GetHost().ClipboardText()))
        TspSkinCustomEdit::PasteFromClipboard();
}

void TKVZFileNameEdit::HideToolTip()
{
    tip_->Hide();
    warning_time_.SetEnabled(false);
}

void TKVZFileNameEdit::KeyDown(TKey& key, TShiftState shift)
{
    HideToolTip();
    TspSkinCustomEdit::KeyDown(key, shift);
}

void TKVZFileNameEdit::DoEnter()
{
    entered_with_ = Text();
    TspSkinCustomEdit::DoEnter();
}

void TKVZFileNameEdit::DoExit()
{
    HideToolTip();
    SetText(FileNameType == fntFileNameOnly ? Trimmed(Text()) : Tidied());
    TspSkinCustomEdit::DoExit();
}

// Without blanks around its names, and with a delimiter at the end of a folder. A path with an empty name gives way to
// the one that was there before.
std::string TKVZFileNameEdit::Tidied() const
{
    bool const is_foreign = Text().find('/') == std::string::npos && Text().find('\\') != std::string::npos;
    std::string path;
    for (auto& name : ParseFileName(Text())) {
        bool const is_root = path.empty() && Text().find('/') != std::string::npos;
        if (Trimmed(name).empty() && !is_root)
            return entered_with_;
        path += Trimmed(name) + (is_foreign ? '\\' : '/');
    }
    if (FileNameType == fntFullName && path.size() > 1)
        path.pop_back();
    return path;
}

}
