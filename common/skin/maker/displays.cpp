/*
 * Makes the records for panels, labels, a link, a hint, a bevel and a gauge. Records with a
 * picture put a box on the sheet and keep the piece it answers with; the others take just colours
 * and fonts from the palette.
 */
#include "sections.h"

namespace skin {
namespace {

void AddPanel(TspSkinData& skin, Sheet& sheet, const char* name, const Box& box)
{
    auto& panel = AddRecord<TspDataSkinPanelControl>(skin, name);
    panel.SetPiece(sheet.Add(box));
}

void AddLabel(TspSkinData& skin, const char* name, TColor color)
{
    auto& label = AddRecord<TspDataSkinLabelControl>(skin, name);
    label.Font = kFont.With(color);
    label.DisabledFontColor = kDisabledText;
}

}

void AddDisplays(TspSkinData& skin, Sheet& sheet)
{
    AddPanel(skin, sheet, "panel", {kPaper, kFaintLine});
    AddPanel(skin, sheet, "pressedpanel", {kSunken, kPanelLine});
    AddLabel(skin, "label", kText);
    AddLabel(skin, "stdlabel", kText);
    AddLabel(skin, "label", kText); // texts with links
    AddLabel(skin, "captionlabel", kMutedText); // names the field beside it

    auto& link = AddRecord<TspDataSkinButtonControl>(skin, "link");
    link.Font = kFont.With(kAccent).With(TFontStyles(fsUnderline));
    link.ActiveFontColor = kDownAccent;

    auto& hint = AddRecord<TspDataSkinButtonControl>(skin, "hint");
    // With a radius of 0 the corners are square, and the cut is 1 from each edge.
    hint.SetPiece(sheet.Add({kPaper, kHotLine, 1, 0}));
    hint.Font = kFont;

    auto& bevel = AddRecord<TspDataSkinBevel>(skin, "bevel");
    bevel.DarkColor = kFaintLine;
    bevel.LightColor = clNone;

    auto& gauge = AddRecord<TspDataSkinGaugeControl>(skin, "gauge");
    // Groove and progress have the same radius and no line, so both are cut 6 from each edge, 13
    // by 13 in all.
    gauge.SetPiece(sheet.Add({kTrack, clNone, 0, 6}));
    gauge.Progress = sheet.Add({kAccent, clNone, 0, 6});
}

}
