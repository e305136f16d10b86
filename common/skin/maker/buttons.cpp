#include "sections.h"

namespace skin {
namespace {

struct ButtonStyle {
    Box looks[4]; // normal, pointed at, pressed, disabled
    Box focus;
    TFont font;
};

void AddButton(TspSkinData& skin, Sheet& sheet, const char* name, const ButtonStyle& style)
{
    auto& button = AddRecord<TspDataSkinButtonControl>(skin, name);
    button.SetPiece(sheet.Add(style.looks[skNormal]));
    button.Looks.Active = sheet.Add(style.looks[skActive]).place;
    button.Looks.Down = sheet.Add(style.looks[skDown]).place;
    button.Looks.Disabled = sheet.Add(style.looks[skDisabled]).place;
    button.FocusRect = sheet.Add(style.focus).place;
    button.Font = style.font;
    button.ActiveFontColor = style.font.color;
    button.DownFontColor = style.font.color;
    button.DisabledFontColor = kDisabledText;
}

}

void AddButtons(TspSkinData& skin, Sheet& sheet)
{
    Box const disabled{kWindow, kLine};
    AddButton(skin, sheet, "button",
        {{{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine}, disabled}, {clNone, kAccent, 2}, kFont});
    AddButton(skin, sheet, "mainbutton",
        {{{kAccent, kAccent}, {kHotAccent, kHotAccent}, {kDownAccent, kDownAccent}, disabled},
            {clNone, kPaper, 1, 2, 2}, kFont.With(kPaper)});
}

}
