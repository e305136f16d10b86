/*
 * Feeds 2000 damaged copies of a well-filled skin file to the libFuzzer entry point. RichSkin
 * writes the intact file once, and the test then changes bytes in a fresh copy each round. There
 * is nothing to compare: the test passes if every call returns.
 */
#include "skinned_desk.h"

#include <random>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size);

namespace disctorch {
namespace {

// An element for each control, with all that any of them may ask for.
std::string RichSkin()
{
    KvzSkinFile skin;
    for (const char* name :
        {"TKVZPanel", "TKVZBoundlessSlider", "TKVZHScrollBar", "TKVZVScrollBar", "TKVZButton", "TKVZCheckBox",
            "TKVZRadioButton", "TKVZSlider_tSlider", "TKVZLabel", "TKVZShape", "TKVZEdit", "TKVZMemo", "TKVZSpin",
            "TKVZSpinButton", "TKVZComboBox", "TKVZGroupBox", "TKVZToolPanel", "TKVZStatusBar", "TKVZAppPerfect"}) {
        KvzSkinRecord& record = skin.records.emplace_back();
        record.name = name;
        record.colors.assign(9, clRed);
        record.data.assign(8, 0);
        record.fonts.resize(1);
        record.links = {{"TKVZButton", "TKVZEdit"}};
        // The flag alternates from record to record, so the file holds pictures stored both ways.
        record.SetPictures(std::vector<TBitmap>(64, TBitmap(3, 3)), skin.records.size() % 2);
    }
    return skin.Write();
}

// Changes bytes, mostly to values that matter in counts and sizes, and cuts some files off.
TEST(DamagedSkins, HarmNobody)
{
    HeadlessHost::Install();
    // The fixed seed gives the same files in every run, so a failing round can be repeated.
    std::mt19937 random(1);
    std::string const whole = RichSkin();
    for (int round = 0; round < 2000; round++) {
        std::string file = whole;
        for (int change = random() % 16; change >= 0; change--) {
            size_t place = random() % file.size();
            // Zero bytes and the first 264 are mostly passed over, but one time in sixteen such a
            // place is taken after all.
            while ((file[place] == 0 || place < 264) && random() % 16 != 0)
                place = random() % file.size();
            file[place] = "\x00\x01\x7F\xFF"[random() % 4] ^ (random() % 4 == 0 ? random() : 0);
        }
        if (round % 5 == 0)
            file.resize(random() % file.size());
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(file.data()), file.size());
    }
}

}
}
