/*
 * Paints two gauges of disc space: a small one for a percentage, and a bar with a legend for a
 * drive. The bar's timer looks at the drive every three seconds and, if the figures have changed,
 * stores them with the shares derived from them and asks for a repaint. Painting starts from
 * Segments, which gives each part its extent, texts, colour and skin pieces, so that bar and
 * legend agree.
 */
#include "disk_info.h"

#include "platform/base/numbers.h"
#include "platform/ui/draw/picture_effects.h"
#include "platform/ui/draw/smooth.h"

#include <cmath>
#include <filesystem>

namespace pictoreel {
namespace {

constexpr TColor kGreen = Rgb(0, 128, 0);
constexpr TColor kSkyBlue = Rgb(166, 202, 240);
constexpr TColor kMoneyGreen = Rgb(192, 220, 192);
constexpr TColor kMaroon = Rgb(128, 0, 0);
// Margin of the legend and, without a skin, also the side of its square sign.
constexpr int kGap = 10;

}

// The small gauge.

void TKVZDiskInfoView::SetValue(double percent)
{
    percent = std::clamp(percent, 0.0, 100.0);
    // exchange stores the new value and gives back the old one, so an unchanged value causes no
    // repaint.
    if (std::exchange(value_, percent) != percent)
        Invalidate();
}

void TKVZDiskInfoView::CreateControlDefaultImage(TCanvas& canvas)
{
    // Fractions of a percent are dropped: 33.9 at a width of 200 fills 66 pixels.
    int const filled = MulDiv(Width(), static_cast<int>(value_), 100);
    canvas.FillRect({0, 0, filled, Height()}, kGreen);
    canvas.FillRect({filled, 0, Width(), Height()}, clRed);
}

// The picture of a full disc shows in a sector that grows clockwise from the left.
void TKVZDiskInfoView::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    auto* const skin = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*skin);
    canvas.Draw(0, 0, picture, skin->FreeRect);
    TSize const size = skin->UsedRect->Size();
    TBitmap used(size.width, size.height), sector(size.width, size.height);
    TCanvas(used).Copy(0, 0, picture, skin->UsedRect);
    TCanvas mask(sector);
    mask.FillRect(sector.Area(), clBlack);
    // The radius is larger than the picture, so the sector reaches into the corners. A quarter, 25
    // percent, spans 180 to 270 degrees.
    TSmoothCanvas(mask)
        .Pie({size.width / 2.0, size.height / 2.0}, size.width + size.height, 180, 180 + value_ * 3.6)
        .Fill(clWhite);
    canvas.Draw(0, 0, WithMask(used, sector));
}

// The bar with a legend.

struct TKVZDiskInfo::Segment {
    std::string caption;
    std::string size;
    // As shares of the drive.
    double from;
    double to;
    int column; // of the legend
    TColor color;
    // Pointers to members, so that one painting routine can pick each segment's pieces out of
    // whichever skin is in use.
    SkinValue<TRect> TKVZDiskInfoSkinData::* left;
    SkinValue<TRect> TKVZDiskInfoSkinData::* middle;
    SkinValue<TRect> TKVZDiskInfoSkinData::* right;
    SkinValue<TRect> TKVZDiskInfoSkinData::* sign;
};

TKVZDiskInfo::TKVZDiskInfo(TComponent* owner) : TspSkinCustomControl(owner)
{
    SetSkinDataName("KVZDiscInfo");
    timer_.SetInterval(3000);
    timer_.OnTimer = [this](TComponent*) { LookAtDrive(); };
    LookAtDrive();
}

void TKVZDiskInfo::LookAtDrive()
{
    if (DiskLitter->empty())
        return;
    std::error_code error;
    auto const space = std::filesystem::space(*DiskLitter, error);
    // A drive that cannot be read counts as having no space at all, which Segments takes as
    // unknown.
    double const total = error ? 0 : space.capacity, free = error ? 0 : space.available;
    if (total == total_ && free == free_)
        return;
    total_ = total;
    free_ = free;
    // The remaining share depends on the total, so it is worked out again once total_ is stored.
    SetRemainingSpace(remaining_);
    // 200 free of 500 gives 0.6. Without a capacity the whole bar counts as used.
    SetShare(used_share_, total > 0 ? (total - free) / total : 1);
}

void TKVZDiskInfo::SetRemainingSpace(double bytes)
{
    remaining_ = bytes;
    // The lower limit prevents a division by zero while no drive is known.
    SetShare(remaining_share_, bytes / std::max(total_, 1.0));
}

void TKVZDiskInfo::SetShare(double& share, double value)
{
    share = value;
    Invalidate();
}

std::string TKVZDiskInfo::SizeText(double bytes)
{
    double size = bytes / 1024 / 1024;
    // Exactly 1024 MB is still given in MB.
    bool const large = size > 1024;
    if (large)
        size /= 1024;
    // Larger numbers keep fewer decimals: 123.456 is rounded to 123.5, 12.345 to two decimals and
    // 1000 or more to whole units.
    double const steps = size >= 1000 ? 1 : size >= 100 ? 10 : 100;
    return base::ToFixed(std::round(size * steps) / steps, 2) + (large ? " GB" : " MB");
}

std::vector<TKVZDiskInfo::Segment> TKVZDiskInfo::Segments() const
{
    using Skin = TKVZDiskInfoSkinData;
    bool const known = total_ > 0;
    auto const size = [&](double bytes) { return known ? SizeText(bytes) : "0.0 MB"; };
    std::vector<Segment> segments{{CaptionUsed, size(total_ - free_), 0, used_share_, 0, kSkyBlue, &Skin::UsedLRect,
                                      &Skin::UsedMRect, &Skin::UsedRRect, &Skin::LegendUsedRect},
        {CaptionFree, size(free_), used_share_, 1, EnableRemaining ? 2 : 1, kMoneyGreen, &Skin::FreeLRect,
            &Skin::FreeMRect, &Skin::FreeRRect, &Skin::LegendFreeRect}};
    // This part starts where the used one ends and lies over the free one, so it must be painted
    // last. In the legend it takes the middle column, and the free part moves to the third.
    if (EnableRemaining)
        segments.push_back({CaptionRemaining, SizeText(remaining_), used_share_, used_share_ + remaining_share_, 1,
            kMaroon, &Skin::RemainingLRect, &Skin::RemainingMRect, &Skin::RemainingRRect, &Skin::LegendRemainingRect});
    return segments;
}

void TKVZDiskInfo::PaintBar(TCanvas& canvas)
{
    auto* const skin = GetSkinData();
    int const bar_height = skin ? skin->SkinRect->Height() : Height() * 55 / 100;
    auto const segments = Segments();
    for (auto& segment : segments) {
        PaintSegment(canvas, segment);
        // With three segments at a width of 300, the columns start at 0, 100 and 200.
        int const column = Width() * segment.column / static_cast<int>(segments.size());
        PaintLegend(canvas, segment, {column + kGap, bar_height + kGap});
    }
}

// With a skin each segment is a part of a whole bar, so that only the outer ones have ends.
void TKVZDiskInfo::PaintSegment(TCanvas& canvas, const Segment& segment)
{
    int const from = static_cast<int>(Width() * segment.from);
    // The end is limited to the bar, since more may be remaining than the drive can hold.
    int const to = static_cast<int>(Width() * std::min(segment.to, 1.0));
    auto* const skin = GetSkinData();
    if (!skin) {
        canvas.FillRect({from, 0, to, Height() * 55 / 100}, segment.color);
        return;
    }
    const TBitmap& picture = SkinData()->Picture(*skin);
    const TRect &left = skin->*segment.left, &middle = skin->*segment.middle, &right = skin->*segment.right;
    TCanvasPart const part(canvas, {from, 0, to, Height()});
    // The canvas part starts at from, so subtracting it puts the pieces where they lie in the
    // whole bar; what falls outside the segment is cut off.
    canvas.StretchDraw({left.Width() - from, 0, Width() - right.Width() - from, middle.Height()}, picture, middle);
    canvas.Draw(-from, 0, picture, left);
    canvas.Draw(Width() - right.Width() - from, 0, picture, right);
}

void TKVZDiskInfo::PaintLegend(TCanvas& canvas, const Segment& segment, TPoint place)
{
    TSize sign{kGap, kGap};
    canvas.Font = Font;
    if (auto* const skin = GetSkinData()) {
        const TRect& picture = skin->*segment.sign;
        // The skin's sign sets its own size, which moves the text to the right accordingly.
        sign = picture.Size();
        canvas.Draw(place.x, place.y, SkinData()->Picture(*skin), picture);
        canvas.Font = skin->Font;
    } else
        canvas.FillRect(TRect::At(place, sign), segment.color);
    canvas.TextRect({place.x + sign.width + kGap, place.y, Width(), Height()}, segment.caption + "\n" + segment.size);
}

}
