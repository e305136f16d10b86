/*
 * Draws the whole skin in memory and writes it to the file named on the command line. The sections
 * share one skin and one sheet, and each adds its records and drawings to them. The exit code is 2
 * for a wrong number of arguments, 1 if writing fails and 0 otherwise.
 */
#include "sections.h"

#include "platform/base/files.h"

#include <iostream>

namespace skin {
namespace {

std::string Draw()
{
    TspSkinData skin(nullptr);
    Sheet sheet;
    AddForms(skin, sheet);
    AddButtons(skin, sheet);
    AddDisplays(skin, sheet);
    AddLists(skin, sheet);
    AddFields(skin, sheet);
    AddTimeline(skin, sheet);
    AddStoryboard(skin, sheet);
    AddBars(skin, sheet);
    AddScrollBars(skin, sheet);
    TBitmap const shadow = AddFormShadow(skin, sheet);
    // Taken after the last section, when the sheet is full. Records refer to pictures by index:
    // the sheet has to be 0, the shadow's colour 1.
    skin.Pictures = {sheet.Picture(), shadow};
    skin.SkinColors.cWindow = kPaper;
    skin.SkinColors.cWindowText = kText;
    skin.SkinColors.cBtnFace = kWindow;
    skin.SkinColors.cBtnText = kText;
    skin.SkinColors.cBtnHighLight = kPaper;
    skin.SkinColors.cBtnShadow = kAccent; // only busy bars take it
    skin.SkinColors.cHighLight = kSelection;
    skin.SkinColors.cHighLightText = kText;
    skin.SkinColors.cGrayText = kDisabledText;
    return skin.Save();
}

}
}

int main(int count, char** arguments)
{
    if (count != 2) {
        std::cerr << "Usage: make_suite_skin FILE\n";
        return 2;
    }
    // The skin is finished before ReplaceFile is called, since arguments are worked out first.
    if (!base::ReplaceFile(arguments[1], skin::Draw())) {
        std::cerr << "'" << arguments[1] << "' cannot be written\n";
        return 1;
    }
}
