#include "common.h"

#include "common/controls/form_shadow.h"

namespace disctorch {

void Finish(ui::TForm* form, ui::TBorderIcons icons)
{
    auto* const frame = new ui::TspDynamicSkinForm(form);
    frame->BorderIcons = icons;
    frame->SetSkinData(&common::SuiteSkin());
    (new common::TKVZFormShadow(form))->SetSkinData(&common::SuiteSkin());

    auto* const siLang1 = new ui::TsiLang(form);
    siLang1->SetLangDispatcher(&Languages());
    siLang1->Loaded();
}

}
