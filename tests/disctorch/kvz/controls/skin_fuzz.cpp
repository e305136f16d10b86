// Takes bytes for a skin: no content of a file may crash the reader or the controls that wear it, and what is accepted
// must survive being written. The tests call this with damaged files. For a longer search let clang drive it, from the
// root folder and after a release build:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -I. $(pkg-config --cflags pangocairo)
//         -o skin_fuzz tests/disctorch/kvz/controls/skin_fuzz.cpp disctorch/kvz/{skin,controls,fields,containers}/*.cpp
//         platform/graphics/files/bmp.cpp -Lbuild/release/lib -Wl,-rpath,build/release/lib
//         -lcommon_controls -lplatform_ui_{pack_controls,pack,widgets,control,draw,core} -lplatform_{base,graphics}
//     ./skin_fuzz FOLDER_WITH_SKINS

#include "disctorch/kvz/containers/kvzappperfect.h"
#include "disctorch/kvz/containers/kvzgroupbox.h"
#include "disctorch/kvz/containers/kvzstatusbar.h"
#include "disctorch/kvz/containers/kvztoolpanel.h"
#include "disctorch/kvz/controls/kvzboundlessslider.h"
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzlabel.h"
#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/fields/kvzspin.h"

#include <cstdlib>

using namespace disctorch;

namespace {

template <class... Controls>
void Wear(TKVZSkinContainer& skin)
{
    auto const wear = [&](auto control) {
        control->SetBounds(0, 0, 60, 20);
        control->Caption = "Text";
        control->SetSkinContainer(&skin);
        control->Update();
        control->SetEnabled(false);
        control->Update();
    };
    (wear(std::make_unique<Controls>(nullptr)), ...);
}

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size)
{
    std::string_view const file(reinterpret_cast<const char*>(bytes), size);
    auto const read = KvzSkinFile::Read(file);
    if (!read)
        return 0;
    std::string const written = read->Write();
    auto const again = KvzSkinFile::Read(written);
    if (!again || again->records.size() != read->records.size() || again->Write() != written)
        std::abort();

    TKVZSkinContainer skin(nullptr);
    skin.Load(file);
    Wear<TKVZPanel, TKVZBoundlessSlider, TKVZHScrollBar, TKVZVScrollBar, TKVZButton, TKVZCheckBox, TKVZRadioButton,
        TKVZSlider, TKVZLabel, TKVZShape, TKVZEdit, TKVZMemo, TKVZSpin, TKVZSpinButton, TKVZComboBox, TKVZGroupBox,
        TKVZScrollBox, TKVZToolPanel, TKVZStatusBar>(skin);
    TForm form(nullptr);
    auto* const frame = new TKVZAppPerfect(&form);
    frame->SetSkinContainer(&skin);
    frame->Update();
    return 0;
}
