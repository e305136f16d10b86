#pragma once
// How full a disc is.

#include "common/controls/skin_records.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

using namespace common;

// A share of a disc: with a skin a disc of which a sector is filled, else a bar.
class TKVZDiskInfoView : public TspSkinCustomControl {
public:
    explicit TKVZDiskInfoView(TComponent* owner) : TspSkinCustomControl(owner) { SetSkinDataName("KVZDiskInfoView"); }

    double Value() const { return value_; }
    void SetValue(double percent); // held between 0 and 100

protected:
    const TKVZDiskInfoViewSkinData* GetSkinData() const override { return Record<TKVZDiskInfoViewSkinData>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    double value_ = 0;
};

// A drive's used and free space as a bar, with a legend below. It looks at the drive again and again.
class TKVZDiskInfo : public TspSkinCustomControl {
public:
    explicit TKVZDiskInfo(TComponent* owner);

    Property<std::string> DiskLitter{this, "/", &TKVZDiskInfo::LookAtDrive}; // any path on the drive
    // What will be used besides.
    Property<bool> EnableRemaining{this, false};
    void SetRemainingSpace(double bytes);
    // Made-up shares of the drive, from 0 to 1, to try the bar with; they stay until the drive changes.
    void SetDbgUsedSpace(double share) { SetShare(used_share_, share); }
    void SetDbgRemainingSpace(double share) { SetShare(remaining_share_, share); }
    Property<std::string> CaptionUsed{this, "Used"};
    Property<std::string> CaptionFree{this, "Free"};
    Property<std::string> CaptionRemaining{this, "Remaining"};

    // "512.00 MB", "4.38 GB"; four digits are exact.
    static std::string SizeText(double bytes);

protected:
    const TKVZDiskInfoSkinData* GetSkinData() const override { return Record<TKVZDiskInfoSkinData>(); }
    void CalcSize(int&, int&) const override { }
    void CreateControlDefaultImage(TCanvas& canvas) override { PaintBar(canvas); }
    void CreateControlSkinImage(TCanvas& canvas) override { PaintBar(canvas); }

private:
    struct Segment;
    void LookAtDrive();
    void SetShare(double& share, double value);
    std::vector<Segment> Segments() const;
    void PaintBar(TCanvas& canvas);
    void PaintSegment(TCanvas& canvas, const Segment& segment);
    void PaintLegend(TCanvas& canvas, const Segment& segment, TPoint place);

    // Both 0 while the drive can't be read.
    double total_ = 0;
    double free_ = 0;
    double remaining_ = 0;
    double used_share_ = 1;
    double remaining_share_ = 0;
    TTimer timer_{nullptr};
};

}
