#pragma once
// The sections of the skin. Each function adds those of a group of controls.

#include "common/controls/skin_records.h"
#include "common/skin/palette/palette.h"
#include "common/skin/sheet/sheet.h"

namespace skin {

// Adds a record whose places are in the sheet's picture.
template <class Record>
Record& AddRecord(TspSkinData& skin, const char* name)
{
    auto& record = skin.Add<Record>(name);
    record.PictureIndex = 0;
    return record;
}

void AddForms(TspSkinData& skin, Sheet& sheet);
void AddButtons(TspSkinData& skin, Sheet& sheet);
void AddDisplays(TspSkinData& skin, Sheet& sheet); // what only shows
void AddLists(TspSkinData& skin, Sheet& sheet);
void AddFields(TspSkinData& skin, Sheet& sheet); // for text
void AddTimeline(TspSkinData& skin, Sheet& sheet);
void AddStoryboard(TspSkinData& skin, Sheet& sheet);
void AddBars(TspSkinData& skin, Sheet& sheet); // of positions, progress and disc space
void AddScrollBars(TspSkinData& skin, Sheet& sheet);
// Answers with the picture of its colour, the second one of the skin.
TBitmap AddFormShadow(TspSkinData& skin, Sheet& sheet);

}
