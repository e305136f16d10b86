#include "discs.h"

#include "messages.h"

#include "platform/base/numbers.h"
#include "platform/disc/api/data_writer.h"

#include <algorithm>
#include <cmath>

namespace disctorch {
namespace {

struct Family {
    const char* unit;
    double speed; // KB/s at 1x
    int decimals;
};
constexpr Family kCd{"(CD 1x = 176.4 Kb/sec)", 176.4, 0};
constexpr Family kDvd{"(DVD 1x = 1350 Kb/sec)", 1350, 1};
constexpr Family kBd{"(BD 1x = 36 Mb/sec)", 4495, 0};

enum Writing { kNever, kOnce, kAgain };

constexpr int32_t kSectorsPerMb = 512;

struct Kind {
    int32_t type;
    const char* name;
    const Family& family;
    Writing writing;
    double capacity; // in MB, where the drive does not tell it
};
constexpr Kind kKinds[] = {
    {disc::kCdRom, "CD-ROM", kCd, kNever, 0},
    {disc::kCdR, "CD-R", kCd, kOnce, 702},
    {disc::kCdRw, "CD-RW", kCd, kAgain, 702},
    {disc::kDvdRom, "DVD-ROM", kDvd, kNever, 0},
    {disc::kDvdRam, "DVD-RAM", kDvd, kAgain, 4362.24},
    {disc::kDvdPlusR, "DVD+R", kDvd, kOnce, 4362.24},
    {disc::kDvdPlusRw, "DVD+RW", kDvd, kAgain, 4362.24},
    {disc::kDvdR, "DVD-R", kDvd, kOnce, 4362.24},
    {disc::kDvdRw, "DVD-RW", kDvd, kAgain, 4362.24},
    {disc::kDvdPlusRDouble, "DVD+R Double Layer", kDvd, kOnce, 8140},
    {disc::kDvdPlusRwDouble, "DVD+RW Double Layer", kDvd, kAgain, 8140},
    {disc::kDvdRDouble, "DVD-R Double Layer", kDvd, kOnce, 8140},
    {disc::kBdRom, "BD-ROM", kBd, kNever, 0},
    {disc::kBdR, "BD-R", kBd, kOnce, 23866},
    {disc::kBdRe, "BD-RE", kBd, kAgain, 23866},
    {disc::kBdRDouble, "BD DoubleLayer-R", kBd, kOnce, 47732},
    {disc::kBdReDouble, "BD DoubleLayer-RE", kBd, kAgain, 47732},
};

const Kind* KindOf(const Disc& disc)
{
    auto const kind = std::ranges::find(kKinds, disc.type, &Kind::type);
    return kind == std::end(kKinds) ? nullptr : kind;
}

const Family& FamilyOf(const Disc& disc)
{
    const Kind* const kind = KindOf(disc);
    return kind ? kind->family : kCd;
}

}

DiscUse UseOf(const Disc& disc)
{
    if (disc.type == disc::kNoDisc)
        return kNoDiscInside;
    const Kind* const kind = KindOf(disc);
    Writing const writing = kind ? kind->writing : kNever;
    switch (disc.state) {
    case disc::kDiscEmpty:
        return writing == kNever ? kNotWritable : kWritable;
    case disc::kDiscFormattable:
        return writing == kAgain ? kWritable : kNotWritable;
    case disc::kDiscOpen:
    case disc::kDiscClosed:
        return writing == kAgain ? kWritableOnceErased : kNotWritable;
    default:
        return kNotWritable;
    }
}

std::string TypeText(const Disc& disc)
{
    if (disc.type == disc::kNoDisc)
        return Text("msgNoDisc");
    if (disc.type == disc::kUnknownDisc)
        return Text("msgUnknown");
    const Kind* const kind = KindOf(disc);
    return kind ? kind->name : Text("msgRefreshNeeded") + "...";
}

std::string StateText(const Disc& disc)
{
    switch (disc.state) {
    case disc::kDiscEmpty:
        return Text("msgDiscEmpty");
    case disc::kDiscOpen:
        return Text("msgDiscOpen");
    case disc::kDiscClosed:
        return Text("msgDiscClosed");
    case disc::kDiscFormattable:
        return "DVDBD " + Text("msgFormattable");
    case disc::kDiscStateUnknown:
        return Text("msgDiscUnknown");
    default:
        return Text("msgUnrecognized");
    }
}

int32_t CapacityOf(const Disc& disc)
{
    const Kind* const kind = KindOf(disc);
    return disc.capacity > 0 || !kind ? disc.capacity : static_cast<int32_t>(kind->capacity * kSectorsPerMb);
}

std::string SpeedText(const Disc& disc, int32_t speed)
{
    const Family& family = FamilyOf(disc);
    double const times = speed / family.speed;
    return base::ToFixed(family.decimals ? times : std::round(times), family.decimals) + " x";
}

std::string SpeedUnitText(const Disc& disc)
{
    return KindOf(disc) ? FamilyOf(disc).unit : "";
}

}
