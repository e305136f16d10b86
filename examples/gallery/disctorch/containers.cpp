/*
 * Registers the samples of controls that hold others, of the status bar, and of the window frame,
 * alone and with pages inside. Fill puts check boxes into a container so that there is something
 * to scroll or to frame. In the frame sample the skin container belongs to the form and can be
 * loaded anew while the window is open; the others take theirs from KvzSkin. OpenPage builds a
 * complete child window, both for the first pages and later from the menu.
 */
#include "common/skin/palette/palette.h"
#include "disctorch/kvz/containers/kvzappperfect.h"
#include "disctorch/kvz/containers/kvzgroupbox.h"
#include "disctorch/kvz/containers/kvzstatusbar.h"
#include "disctorch/kvz/containers/kvztoolpanel.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/lists/menus/kvzmenus.h"
#include "icons.h"
#include "kvz_skin/skin.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr TKVZBorderStyle kStyles[] = {sRect3D, sFlatRect, sFlatRoundRect};

// Boxes to tick, one below the other.
void Fill(Stage& stage, TWinControl* parent, int top, int count, int width)
{
    for (int i = 0; i < count; i++) {
        // Made without a place, as its bounds count from the corner of the parent that it gets
        // next. With a top of 30 the second box is at 52.
        auto* const box = stage.Add<TKVZCheckBox>({});
        box->SetParent(parent);
        box->SetBounds(8, top + i * 22, width, 20);
        box->Caption = "Chapter " + std::to_string(i + 1);
        box->SetSkinContainer(KvzSkin(stage));
    }
}

Sample const group_box("disctorch.TKVZGroupBox", [](Stage& stage) {
    int top = 10;
    for (auto style : kStyles) {
        int left = 10;
        for (auto position : {pLeft, pCenter, pRight}) {
            auto* const group = stage.Add<TKVZGroupBox>(TRect::At({left, top}, {145, 90}));
            group->Caption = "After burning";
            group->Style = style;
            group->PositionCaption = position;
            // The middle column has the gradient, and the right one is disabled.
            group->Gradient = position == pCenter;
            group->EndHeadColor = clBtnShadow;
            group->ActiveHeadColor = clHighlight;
            group->ActiveTextColor = clHighlightText;
            group->TabStop = true;
            group->SetEnabled(position != pRight);
            group->SetSkinContainer(KvzSkin(stage));
            Fill(stage, group, 30, 2, 120);
            stage.Log("OnClick", group->OnClick);
            left += 155;
        }
        top += 100;
    }
});

Sample const scroll_box("disctorch.TKVZScrollBox", [](Stage& stage) {
    int left = 10;
    for (auto set : {sbsBottomRight, sbsBottomLeft, sbsRight}) {
        for (auto style : {sbsScrolls, sbsButtons}) {
            // The style chooses the row, at 10 or 165, and the set of scroll bars the column.
            auto* const box = stage.Add<TKVZScrollBox>(TRect::At({left, style == sbsScrolls ? 10 : 165}, {145, 145}));
            box->Color = clWindow;
            box->Style = style;
            box->ScrollsSet = set;
            box->SetSkinContainer(KvzSkin(stage));
            // Twelve boxes reach down to 4 + 11 * 22 + 20 = 266, more than the 145 of the control.
            // A width of 200 is too much for it as well; 100 fits where there is a bar on the
            // right only.
            Fill(stage, box, 4, 12, set == sbsRight ? 100 : 200);
            // After Fill, when there is something to move, and before the log, which so begins
            // with what the user does.
            box->ScrollTo({0, 10});
            stage.Log("OnScroll", box->OnScroll);
        }
        left += 155;
    }
});

Sample const tool_panel("disctorch.TKVZToolPanel", [](Stage& stage) {
    int left = 10;
    for (auto style : {sRect3D, sFlatRect, sFlatRoundRect}) {
        auto* const panel = stage.Add<TKVZToolPanel>(TRect::At({left, 10}, {145, 180}));
        panel->Caption = "Chapters";
        panel->Style = style;
        panel->SetEnabled(style != sFlatRoundRect);
        panel->SetSkinContainer(KvzSkin(stage));
        // The last of nine boxes ends at 36 + 8 * 22 + 20 = 232, below the panel's height of 180.
        Fill(stage, panel, 36, 9, 100);
        stage.Log("OnClick", panel->OnClick);
        left += 155;
    }
});

Sample const status_bar("disctorch.TKVZStatusBar", [](Stage& stage) {
    for (auto style : kStyles)
        for (bool simple : {false, true}) {
            auto* const bar = new TKVZStatusBar(&stage.Form());
            bar->SetParent(&stage.Form());
            bar->BorderStyle = style;
            bar->Sizeable = style != sFlatRoundRect;
            // The panels must exist before the two lines below reach them by index.
            for (const char* text : {"DVD-R 4.7 GB", "empty", "Ready"})
                bar->AddPanel()->Text = text;
            bar->Panels[0]->Width = 120;
            bar->Panels[1]->Alignment = taCenter;
            // Both bars of a pair have the same three panels, so the difference comes from this
            // alone.
            bar->SimplePanel = simple;
            bar->SetSkinContainer(KvzSkin(stage));
        }
});

// The window itself has the flat frame, or that of the skin.
Sample const frame("disctorch.TKVZAppPerfect", [](Stage& stage) {
    TForm& form = stage.Form();
    form.Caption = "Summer in the mountains";
    form.Icon = Icon(16, kPicture);
    auto* const frame = new TKVZAppPerfect(&form);
    frame->SetShowMaximizeButton(true);
    frame->ShowChangeSkinButton = true;
    auto* const skin = new TKVZSkinContainer(&form);
    skin->GrayscaleChanging = true;
    // Kept by the handler below after this function has ended. The skin is copied as a pointer,
    // and form refers to the window itself, not to a local variable.
    auto const put_on = [=, &form](bool on) {
        form.Color = on ? ::skin::kWindow : clBtnFace;
        skin->Load(on ? ::skin::kvz::DrawSkin() : "");
    };
    put_on(stage.Skinned());
    frame->SetSkinContainer(skin);
    // Asks the container whether it has a skin instead of keeping a flag, so the two cannot
    // disagree.
    frame->OnChangeSkinClick = [=](TComponent*) { put_on(!skin->GetValid()); };
    stage.Log("OnChangeSkinClick", frame->OnChangeSkinClick);
    auto const add = [&](TRect place, const char* caption, auto change) {
        auto* const box = stage.Add<TKVZCheckBox>(place);
        box->Caption = caption;
        box->SetSkinContainer(skin);
        // The Ref lets the box notice that the frame is gone; a plain pointer would not tell.
        box->OnClick = [=, frame = Ref(frame)](TComponent*) {
            if (frame)
                change(*frame, box->Checked());
        };
    };
    add({10, 10, 200, 30}, "3D", [](auto& frame, bool on) { frame.Style = on ? asRect3D : asRect; });
    add({10, 34, 200, 54}, "Icon", [](auto& frame, bool on) { frame.ShowIcon = on; });
    add({10, 58, 200, 78}, "Into the tray", [](auto& frame, bool on) { frame.ShowMinToTrayButton = on; });
    // The only one that changes the window and not the frame, hence the capture.
    add({10, 82, 200, 102}, "No border", [&form](auto&, bool on) { form.BorderStyle = on ? bsNone : bsSizeable; });
});

// A window inside another one.
void OpenPage(Stage& stage, const std::string& caption, const TRect& place, const std::string& text)
{
    // Owned by the main window, while the page owns its frame and memo, so they go when it goes.
    auto* const page = new TForm(&stage.Form());
    page->FormStyle = fsMDIChild;
    page->Caption = caption;
    page->Color = stage.Form().Color;
    page->SetBounds(place);
    auto* const frame = new TKVZAppPerfect(page);
    frame->SetShowMaximizeButton(true);
    frame->ShowMinimizeButton = true;
    frame->FontInactive = TFont().With(Hex(0x606060));
    frame->SetSkinContainer(KvzSkin(stage));
    auto* const memo = new TKVZMemo(page);
    memo->SetParent(page);
    memo->Align = alClient;
    memo->SetText(text);
    memo->SetSkinContainer(KvzSkin(stage));
    // Attached before Show, so that the first activation is logged too.
    stage.Log("OnActivate " + caption, page->OnActivate);
    page->Show();
}

Sample const pages("disctorch.TKVZAppPerfect.MDI",
    [](Stage& stage) {
        TForm& form = stage.Form();
        // Set before the first OpenPage, as child windows need a parent of this style.
        form.FormStyle = fsMDIForm;
        form.Caption = "Summer in the mountains";
        auto* const menu = new TKVZMainMenu(&form);
        auto* const frame = new TKVZAppPerfect(&form);
        frame->SetShowMaximizeButton(true);
        frame->SetSkinContainer(KvzSkin(stage));
        OpenPage(stage, "Titles", {30, 50, 250, 170}, "Eleven days of rain\nOne of sun");
        OpenPage(stage, "Chapters", {150, 110, 400, 240}, "The way up\nThe hut\nThe summit\nThe way down");
        // The handler outlives this function, so it has its own copy of the stage, and the count
        // lives in it between clicks.
        menu->Items.Add("&New page", [stage, count = 0](TComponent*) mutable {
            // Pages step down and right from 20, 40 to 145, 165; the seventh starts over. The
            // count goes up only in the next line, so Page 1 is at the first place.
            TPoint const place{20 + 25 * (count % 6), 40 + 25 * (count % 6)};
            OpenPage(stage, "Page " + std::to_string(++count), TRect::At(place, {220, 110}), "");
        });
        menu->SetSkinContainer(KvzSkin(stage));
    },
    {560, 360});

}
}
