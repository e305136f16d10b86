/*
 * Shows four controls for text: rich text with links, a file name, times and a choice of folders.
 * Each sample sets its control up with a value and prints or logs the events that come from the
 * user.
 */
#include "../ui/skinned.h"
#include "pictoreel/controls/file_name_edit.h"
#include "pictoreel/controls/folder_box.h"
#include "pictoreel/controls/rich_edit.h"
#include "pictoreel/controls/time_spin.h"

namespace gallery {
namespace {

using namespace pictoreel;

Sample const rich("pictoreel.TKVZRichEdit", [](Stage& stage) {
    TPoint place{10, 10};
    for (auto alignment : {altLeft, altRight, altCenter, altWidth}) {
        auto* const text = AddSkinned<TKVZRichEdit>(stage, TRect::At(place, {220, 140}));
        text->SkinDataNameLink = "link";
        text->AlignText = alignment;
        text->Text = "Your slideshow is <u>ready<~u>. <lnu>Show it to <l=https://example.org/friends>friends and "
                     "family<~l>, <c=3831302>burn it<c=0> to a disc, or <s>wait<~s> look at the "
                     "<l=mailto:help@example.org>help<~l> first.";
        text->OnLinkEnter = [](auto, auto& link, auto& label) { Stage::Print("OnLinkEnter " + link + ": " + label); };
        text->OnLinkClick = [](auto, auto& link, auto&, bool&) { Stage::Print("OnLinkClick " + link); };
        // Goes through a grid of two by two: (10, 10), (250, 10), (10, 160), (250, 160).
        place = place.x == 10 ? TPoint{250, place.y} : TPoint{10, 160};
    }
});

Sample const file_name("pictoreel.TKVZFileNameEdit",
    [](Stage& stage) {
        auto* const name = AddSkinned<TKVZFileNameEdit>(stage, {10, 10, 310, 31});
        name->SetText("/home/anna/Holidays/Summer in the mountains");
        name->ButtonMode = true;
        // Connected after SetText, so that the first text is not logged as a change.
        stage.Log("OnChange", name->OnChange);
        stage.Log("OnButtonClick", name->OnButtonClick);
    },
    {320, 60});

Sample const times("pictoreel.TKVZMaskSpin",
    [](Stage& stage) {
        int top = 10;
        for (auto format : {hhmmsszzz, hhmmssz, hhmm, mmss}) {
            auto* const time = AddSkinned<TKVZMaskSpin>(stage, {10, top, 130, top + 21});
            // In milliseconds this is 1 hour, 2 minutes, 3 seconds and 4 milliseconds, so every
            // part of the longest format has a digit of its own to show.
            time->SetValue(3'723'004);
            time->SetFormat(format);
            // Only the last of the four is disabled.
            time->SetEnabled(format != mmss);
            // Takes the pointer by value, as the variable ends with each turn of the loop while
            // the handler stays.
            time->OnChange = [time](TComponent*) { Stage::Print("OnChange " + time->GetTimeString(time->Value())); };
            top += 31;
        }
    },
    {140, 134});

Sample const folders("pictoreel.TKVZDirectoryComboBox",
    [](Stage& stage) {
        auto* const box = AddSkinned<TKVZDirectoryComboBox>(stage, {10, 10, 310, 33}, "combobox");
        box->Add("Holidays", "/tmp");
        // Item 0 exists only after Add.
        box->ItemIndex = 0;
        box->OnItemClick = [box](TComponent*) { Stage::Print("OnItemClick " + box->DirectoryName()); };
    },
    {320, 60});

}
}
