#include "sections.h"

namespace skin {
namespace {

// The normal look, pointed at, pressed and disabled.
using Looks = std::array<Box, 4>;

struct ButtonStyle {
    std::array<Box, 5> boxes; // the same, and what the focus adds
    TFont font;
};

void SetButton(TspDataSkinButtonControl& button, Sheet& sheet, const ButtonStyle& style)
{
    auto const [normal, active, down, disabled, focus] = sheet.AddAlike(style.boxes);
    button.SetPiece(normal);
    button.Looks.Active = active.place;
    button.Looks.Down = down.place;
    button.Looks.Disabled = disabled.place;
    button.FocusRect = focus.place;
    button.Font = style.font;
    button.ActiveFontColor = style.font.color;
    button.DownFontColor = style.font.color;
    button.DisabledFontColor = kDisabledText;
}

constexpr int kTickBox = 13;

// What a box shows: nothing, a tick, or a bar for "some".
enum Mark { kNoMark, kTick, kBar };

TRect AddTickBox(Sheet& sheet, const Box& box, Mark mark, TColor color)
{
    return sheet.Add({kTickBox, kTickBox}, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, kTickBox, kTickBox}, box);
        TSmoothCanvas drawing(canvas);
        if (mark == kTick)
            drawing.MoveTo({3, 6.5}).LineTo({5.5, 9.3}).LineTo({10, 3.8}).Stroke(color, 1.7);
        if (mark == kBar)
            drawing.MoveTo({3.5, 6.5}).LineTo({9.5, 6.5}).Stroke(color, 1.7);
    });
}

void SetTickBoxes(SkinValue<TRect>& normal, SkinLooks& looks, Sheet& sheet, const Looks& boxes, Mark mark)
{
    SkinValue<TRect>* const places[] = {&normal, &looks.Active, &looks.Down, &looks.Disabled};
    for (int look : {skNormal, skActive, skDown, skDisabled})
        *places[look] = AddTickBox(sheet, boxes[look], mark, kPaper);
}

// "v", as at the end of a box that opens a list.
TRect AddChevron(Sheet& sheet, TColor color)
{
    return sheet.Add({17, 9}, [&](TCanvas& canvas) {
        TSmoothCanvas(canvas).MoveTo({5, 2.8}).LineTo({8.5, 6.3}).LineTo({12, 2.8}).Stroke(color, 1.4);
    });
}

void AddCheckBox(TspSkinData& skin, Sheet& sheet)
{
    auto const small = [](TColor inside, TColor line) { return Box{inside, line, 1, 2}; };
    Looks const off{small(kPaper, kLine), small(kHot, kHotLine), small(kDown, kDownLine), small(kWindow, kLine)};
    Looks const on{small(kAccent, kAccent), small(kHotAccent, kHotAccent), small(kDownAccent, kDownAccent),
        small(kDisabledText, kLine)};
    auto& box = AddRecord<TspDataSkinCheckRadioControl>(skin, "checkbox");
    SetTickBoxes(box.UnCheckRect, box.UnCheckLooks, sheet, off, kNoMark);
    SetTickBoxes(box.CheckRect, box.CheckLooks, sheet, on, kTick);
    SetTickBoxes(box.GrayRect, box.GrayLooks, sheet, on, kBar);
    box.FocusRect = sheet.Add({kTickBox, kTickBox}, [](TCanvas& canvas) {
        TRect const area{0, 0, kTickBox, kTickBox};
        DrawBox(canvas, area, {clNone, kAccent, 1, 2});
        DrawBox(canvas, area, {clNone, kPaper, 1, 1, 1}); // on the colour of a box with a tick
    });
    box.Font = kFont;
    box.ActiveFontColor = box.DownFontColor = kText;
    box.DisabledFontColor = kDisabledText;
}

// The arrows of a field that counts, on faces that show only when they are used.
void AddUpDown(TspSkinData& skin, Sheet& sheet)
{
    auto const add = [&](double tip, double end, TColor color) {
        return sheet.Add({9, 6}, [&](TCanvas& canvas) {
            TSmoothCanvas(canvas).MoveTo({1.7, end}).LineTo({4.5, tip}).LineTo({7.3, end}).Stroke(color, 1.3);
        });
    };
    auto& arrows = AddRecord<TspDataSkinUpDownControl>(skin, "vupdown");
    arrows.UpRect = add(1.5, 4.3, kMutedText);
    arrows.UpLooks.Disabled = add(1.5, 4.3, kDisabledText);
    arrows.DownRect = add(4.5, 1.7, kMutedText);
    arrows.DownLooks.Disabled = add(4.5, 1.7, kDisabledText);
}

void AddComboBox(TspSkinData& skin, Sheet& sheet, const ButtonStyle& style)
{
    auto& box = AddRecord<TspDataSkinComboBoxControl>(skin, "combobox");
    SetButton(box, sheet, style);
    box.ArrowRect = AddChevron(sheet, kMutedText);
    box.ArrowLooks.Disabled = AddChevron(sheet, kDisabledText);
}

}

void AddButtons(TspSkinData& skin, Sheet& sheet)
{
    Box const disabled{kWindow, kLine};
    ButtonStyle const plain{
        {{{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine}, disabled, {clNone, kAccent, 2}}}, kFont};
    ButtonStyle const main{{{{kAccent, kAccent}, {kHotAccent, kHotAccent}, {kDownAccent, kDownAccent}, disabled,
                               {clNone, kPaper, 1, 2, 2}}},
        kFont.With(kPaper)};
    auto const face = [](TColor inside) { return Box{inside, clNone, 0, 2}; };
    ButtonStyle const flat{{{face(clNone), face(kHot), face(kDown), face(clNone), {clNone, kAccent, 1, 2}}}, kFont};
    for (auto* name : {"button", "timeline_button"})
        SetButton(AddRecord<TspDataSkinButtonControl>(skin, name), sheet, plain);
    SetButton(AddRecord<TspDataSkinButtonControl>(skin, "mainbutton"), sheet, main);
    SetButton(AddRecord<TspDataSkinButtonControl>(skin, "resizebutton"), sheet, flat);
    AddCheckBox(skin, sheet);
    AddUpDown(skin, sheet);
    AddComboBox(skin, sheet, plain);
}

}
