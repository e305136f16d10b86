#pragma once
// A program's texts in several languages. One file holds them all, a section for each language by its number:
//
//     [3]
//     msgRefresh=Aktualisieren
//     frmWrite.btnClose.Caption=Beenden

#include "platform/ui/control/control.h"
#include "platform/ui/core/ini_file.h"

namespace ui {

// Knows the languages, numbered from 1, and which one is spoken now.
class TsiLangDispatcher : public TComponent {
public:
    explicit TsiLangDispatcher(TComponent* owner) : TComponent(owner) { }

    std::vector<std::string> LanguageNames;

    const std::string& FileName() const { return file_name_; }
    // False, and there are no texts, when the file cannot be read.
    bool SetFileName(const std::string& path);
    int ActiveLanguage() const { return active_language_; }
    // A number without a language means the first one.
    void SetActiveLanguage(int number);

    // The text in the language spoken now, or nothing.
    std::string Text(std::string_view key) const;

    Signal<> OnChange;

private:
    std::string file_name_;
    TIniFile texts_;
    int active_language_ = 1;
};

// Gives a form's controls their captions in the language spoken now. Its owner is the form; what a language lacks is
// shown as the form has it.
class TsiLang : public TComponent {
public:
    explicit TsiLang(TComponent* owner) : TComponent(owner) { }

    void SetLangDispatcher(TsiLangDispatcher* dispatcher);

    // Empty when the language has no such text.
    std::string GetTextOrDefault(std::string_view key) const;

    // The captions that the controls have now are those of the form itself.
    void Loaded() override;

private:
    struct Caption {
        Ref<TControl> control;
        std::string key;
        std::string own;
        std::string shown; // by this component; another one is the program's and stays
    };
    void Apply();

    Ref<TsiLangDispatcher> dispatcher_;
    std::vector<Caption> captions_;
};

}
