#include "parts.h"

#include "disctorch/kvz/skin/styles.h"

namespace skin::kvz {
namespace {

// A face whose corners are round on the side away from its page, in three pieces along the tab. For pages each is cut
// once more, below the round part.
void AppendTab(std::vector<TBitmap>& soft, int side, TColor face, TColor line, bool pages)
{
    constexpr int kPage = 6, kRound = 5, kSize = 17;
    TBitmap const whole = Draw({kSize + kPage, kSize + kPage}, {face, line, 1, 4});
    bool const across = side < 2; // the strip lies across
    // Leaves out the corners at the page.
    TPoint const from{side == 3 ? kPage : 0, side == 0 ? kPage : 0};
    TRect const tab = TRect::At(from, {across ? kSize + kPage : kSize, across ? kSize : kSize + kPage});
    auto const cut = [&](int near, int far) {
        int const length = across ? tab.Width() : tab.Height();
        for (auto [begin, end] : {std::pair{0, kPage}, {kPage, length - kPage}, {length - kPage, length}})
            soft.push_back(Part(whole,
                across ? TRect{tab.left + begin, tab.top + near, tab.left + end, tab.top + far}
                       : TRect{tab.left + near, tab.top + begin, tab.left + far, tab.top + end}));
    };
    if (!pages)
        return cut(0, kSize);
    int const middle = side == 1 || side == 2 ? kRound : kSize - kRound;
    cut(0, middle);
    cut(middle, kSize);
}

KvzSkinRecord TabSet(bool pages)
{
    std::vector<TBitmap> soft;
    for (int side : {0, 1, 2, 3})
        for (TColor face : {kWindow, kTrack, kPaper})
            AppendTab(soft, side, face, kLine, pages);
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    KvzSkinRecord record = Record(pages ? "TKVZTabSet_tssPages" : "TKVZTabSet_tssTabs", {kLine});
    record.fonts = {TFont().With(kText), TFont().With(kAccent)};
    record.SetPictures(pictures, true);
    return record;
}

KvzSkinRecord PageControl()
{
    std::vector<TBitmap> soft;
    for (TColor face : {kWindow, kPaper, kTrack, kPaper})
        AppendTab(soft, 1, face, kLine, true);
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    KvzSkinRecord record = Record("TKVZPageControl", {kPaper, kLine}, {0, 0, 0, 0});
    record.fonts = {TFont().With(kText)};
    record.SetPictures(pictures, true);
    return record;
}

KvzSkinRecord Menu(const std::string& name)
{
    KvzSkinRecord record = Record(name, {kAccent, kLine, kPaper, kTrack, kWindow}, {sFlatRect});
    record.fonts = {TFont().With(kText)};
    return record;
}

}

std::vector<KvzSkinRecord> SkinOfTabs()
{
    return {TabSet(false), TabSet(true), Record("TKVZTabControl", {kPaper}, {sFlatRect}), PageControl(),
        Menu("TKVZPopupMenu"), Menu("TKVZMainMenu")};
}

}
