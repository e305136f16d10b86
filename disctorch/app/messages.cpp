/*
 * Finds the program's texts in the chosen language, with the English ones of the table as a
 * fallback. The first request loads the language file and the person's setting.
 */
#include "messages.h"

#include "common.h"

#include "platform/base/files.h"
#include "platform/base/kivregistry.h"

namespace disctorch {

ui::TsiLangDispatcher& Languages()
{
    static ui::TsiLangDispatcher& languages = *[] {
        auto* const made = new ui::TsiLangDispatcher(nullptr);
        made->LanguageNames = {"English", "Russian", "German", "French", "Spanish", "Italian"};
        // The link leads to the running program, so the current folder plays no part in finding
        // the language file.
        base::Path const program = std::filesystem::read_symlink("/proc/self/exe");
        if (made->SetFileName(base::Path(program).replace_extension("sil"))) {
            // The setting counts from 0 and the dispatcher from 1; a missing setting therefore
            // selects language 1.
            int const language = ReadOr(0, [] { return Settings().ReadInteger("CurLang", 0); });
            made->SetActiveLanguage(std::min<int>(language, made->LanguageNames.size()) + 1);
        }
        return made;
    }();
    return languages;
}

std::string GetLangText(const std::string& key, const std::string& english)
{
    std::string const text = Languages().Text(key);
    return text.empty() ? english : text;
}

std::string Text(MessageKey message)
{
    return GetLangText(std::string((*message).key), (*message).english);
}

}
