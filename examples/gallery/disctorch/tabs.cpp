#include "disctorch/kvz/lists/tabs/kvzpagecontrol.h"
#include "disctorch/kvz/lists/tabs/kvztabcontrol.h"
#include "icons.h"
#include "platform/ui/widgets/edit.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr const char* kCaptions[] = {"Pictures", "Music", "Disc"};
constexpr TKVZTabSetDirection kDirections[] = {tsdBottom, tsdTop, tsdLeft, tsdRight};

TImageList* Icons(TForm& form)
{
    auto* const images = new TImageList(&form);
    for (Kind kind : {kPicture, kFile, kFolder})
        images->Add(Icon(16, kind));
    return images;
}

// What a page might hold.
void FillPage(TWinControl* page, const std::string& text)
{
    auto* const edit = new TEdit(page);
    edit->SetParent(page);
    edit->SetBounds(10, 10, 100, 22);
    edit->SetText(text);
}

Sample const tab_set("disctorch.TKVZTabSet",
    [](Stage& stage) {
        TImageList* const images = Icons(stage.Form());
        TRect const places[] = {{10, 10, 250, 40}, {10, 50, 250, 80}, {270, 10, 300, 230}, {310, 10, 340, 230}};
        auto const add = [&](const TRect& place, TKVZTabSetDirection direction) {
            auto* const tabs = stage.Add<TKVZTabSet>(place);
            tabs->Direction = direction;
            for (const char* caption : kCaptions)
                tabs->Tabs.Add(caption);
            tabs->SetTabIndex(1);
            tabs->SetSkinContainer(KvzSkin(stage));
            tabs->Transparent = stage.Skinned();
            tabs->OnChange = [](auto, int tab, auto&) { Stage::Print("OnChange " + std::to_string(tab)); };
            return tabs;
        };
        for (TKVZTabSetDirection direction : kDirections)
            add(places[direction], direction);
        TKVZTabSet* const many = add({10, 90, 250, 120}, tsdTop);
        many->BorderStyle = sFlatRect;
        for (const char* caption : {"Menus", "Chapters", "Titles"})
            many->Tabs.Add(caption);
        TKVZTabSet* const pictures = add({10, 130, 250, 160}, tsdBottom);
        pictures->SetImageList(images);
        pictures->SetImagePos(0, 0, sLeft);
        pictures->SetImagePos(2, 2, sRight);
        TKVZTabSet* const letters = add({350, 10, 380, 230}, tsdRight);
        letters->LettersOrientation = true;
    },
    {390, 240});

Sample const tab_control("disctorch.TKVZTabControl",
    [](Stage& stage) {
        TImageList* const images = Icons(stage.Form());
        for (TKVZTabSetDirection direction : kDirections) {
            TRect const place = TRect::At({10 + direction % 2 * 250, 10 + direction / 2 * 230}, {240, 220});
            auto* const control = stage.Add<TKVZTabControl>(place);
            control->Direction = direction;
            control->SetImageList(images);
            if (direction == tsdBottom || direction == tsdLeft)
                control->BorderStyle = sFlatRect;
            for (int i = 0; i < 3; i++) {
                auto* const page = new TKVZPage(control);
                page->Caption = kCaptions[i];
                page->ImageIndex = i;
                page->ImagePosition = direction == tsdLeft ? sBottom : direction == tsdRight ? sTop : sLeft;
                page->SetParent(control);
                FillPage(page, kCaptions[i]);
            }
            control->SetSkinContainer(KvzSkin(stage));
            control->SetActivePageIndex(1);
            stage.Log("OnChange", control->OnChange);
        }
        stage.GrowWithWindow();
    },
    {510, 470});

Sample const page_control("disctorch.TKVZPageControl",
    [](Stage& stage) {
        auto const add = [&](const TRect& place, TKVZBorderStyle style, TTabPosition position) {
            auto* const control = stage.Add<TKVZPageControl>(place);
            control->BorderStyle = style;
            control->TabPosition = position;
            control->Images = Icons(stage.Form());
            for (int i = 0; i < 3; i++) {
                auto* const page = new TTabSheet(control);
                page->Caption = kCaptions[i];
                page->ImageIndex = i;
                page->SetParent(control);
                FillPage(page, kCaptions[i]);
            }
            control->SetSkinContainer(KvzSkin(stage));
            control->SetActivePage(control->Pages()[1]);
            stage.Log("OnChange", control->OnChange);
            return control;
        };
        int top = 10;
        for (TTabPosition position : {tpTop, tpBottom, tpLeft, tpRight}) {
            for (TKVZBorderStyle style : {sRect3D, sFlatRect})
                add(TRect{10, top, 250, top + 100}.Moved(style * 250, 0), style, position);
            top += 110;
        }
        for (TKVZBorderStyle style : {sRect3D, sFlatRect})
            add(TRect{10, top, 190, top + 120}.Moved(style * 250, 0), style, tpTop)->MultiLine = style == sFlatRect;
    },
    {510, 580});

}
}
