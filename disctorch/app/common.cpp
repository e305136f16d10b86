/*
 * Shortens paths for labels and gives finished forms their common icon, skin, shadow and language.
 */
#include "common.h"

#include "program_icon.h"

#include "common/controls/form_shadow.h"

namespace disctorch {

// Drops leading folders one at a time until the text fits: "/data/films/old/" becomes
// ".../films/old/", then ".../old/". The last name stays even if it is too wide.
std::string ShortPath(const std::string& path, const ui::TspSkinLabel& label, int width)
{
    std::string shown = path;
    // A folder's path may end with a delimiter of its own.
    for (size_t cut = path.find('/', 1); label.TextWidth(shown) > width && cut < path.size() - 1;
        cut = path.find('/', cut + 1))
        shown = "..." + path.substr(cut);
    return shown;
}

void Finish(ui::TForm* form, ui::TBorderIcons icons)
{
    form->Icon = ProgramIcon();
    auto* const frame = new ui::TspDynamicSkinForm(form);
    frame->BorderIcons = icons;
    frame->SetSkinData(&common::SuiteSkin());
    (new common::TKVZFormShadow(form))->SetSkinData(&common::SuiteSkin());

    auto* const siLang1 = new ui::TsiLang(form);
    siLang1->SetLangDispatcher(&Languages());
    siLang1->Loaded();
}

}
