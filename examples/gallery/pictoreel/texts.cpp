#include "../ui/skinned.h"
#include "pictoreel/controls/folder_box.h"
#include "pictoreel/controls/rich_edit.h"

namespace gallery {
namespace {

using namespace pictoreel;

Sample const rich("pictoreel.TKVZRichEdit", [](Stage& stage) {
    TPoint place{10, 10};
    for (auto alignment : {altLeft, altRight, altCenter, altWidth}) {
        auto* const text = AddSkinned<TKVZRichEdit>(stage, TRect::At(place, {220, 140}), "label");
        text->AlignText = alignment;
        text->Text = "Your slideshow is <u>ready<~u>. <lnu>Show it to <l=https://example.org/friends>friends and "
                     "family<~l>, <c=3831302>burn it<c=0> to a disc, or <s>wait<~s> look at the "
                     "<l=mailto:help@example.org>help<~l> first.";
        text->OnLinkEnter = [](auto, auto& link, auto& label) { Stage::Print("OnLinkEnter " + link + ": " + label); };
        text->OnLinkClick = [](auto, auto& link, auto&, bool&) { Stage::Print("OnLinkClick " + link); };
        place = place.x == 10 ? TPoint{250, place.y} : TPoint{10, 160};
    }
});

Sample const folders("pictoreel.TKVZDirectoryComboBox",
    [](Stage& stage) {
        auto* const box = AddSkinned<TKVZDirectoryComboBox>(stage, {10, 10, 310, 33}, "combobox");
        box->Add("Holidays", "/tmp");
        box->ItemIndex = 0;
        box->OnItemClick = [box](TComponent*) { Stage::Print("OnItemClick " + box->DirectoryName()); };
    },
    {320, 60});

}
}
