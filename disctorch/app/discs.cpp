/*
 * Turns the type, state, capacity and speeds that a disc writer reports into texts and into a
 * decision on what can be done with the disc. The functions keep no state; they look the type up
 * among the known kinds of disc and fall back where it is not found. Speeds depend on the disc's
 * family, whose entry also selects the way of rounding.
 */
#include "discs.h"

#include "messages.h"

#include "platform/base/numbers.h"
#include "platform/disc/api/data_writer.h"

#include <cmath>

namespace disctorch {
namespace {

constexpr double kDvdSpeed = 1350, kDvdSpeedOfDrives = 1385;

struct Family {
    const char* unit;
    double speed; // KB/s at 1x
    int decimals;
};
// Indexed by the value of disc::DiscFamily, so the order must follow that enum. Decimals other
// than 0 send a speed through TimesOnDvd.
constexpr Family kFamilies[] = {
    {"(CD 1x = 176.4 Kb/sec)", 176.4, 0},
    {"(DVD 1x = 1350 Kb/sec)", kDvdSpeed, 1},
    {"(BD 1x = 36 Mb/sec)", 4495, 0},
};

// Sectors of 2048 bytes.
constexpr int32_t kSectorsPerMb = 512;

const Family& FamilyOf(const Disc& disc)
{
    const disc::DiscKind* const kind = disc::FindDiscKind(disc.type);
    return kFamilies[static_cast<int>(kind ? kind->family : disc::DiscFamily::Cd)];
}

// DVD-RAMs and BD-REs have to be formatted before.
bool IsFormattedByWriting(int32_t type)
{
    return disc::WritableOf(type) == disc::Writable::Again && type != disc::kDvdRam && type != disc::kBdRe &&
        type != disc::kBdReDouble;
}

// 1350 KB of 1024 bytes are some 1385 of 1000, as most drives count. The roundest number that fits both is meant.
double TimesOnDvd(int32_t speed)
{
    // Whole numbers are tried first, then tenths. A speed of 3240 gives 2, but 2 x 1385 = 2770 is
    // too low; in tenths it gives 2.4, and 2.4 x 1385 = 3324 covers it. When neither fits, the
    // plain quotient is returned.
    for (double const parts : {1, 10}) {
        double const times = std::floor(speed * parts / kDvdSpeed) / parts;
        if (speed <= times * kDvdSpeedOfDrives)
            return times;
    }
    return speed / kDvdSpeed;
}

}

DiscUse UseOf(const Disc& disc)
{
    // Comes before the state, which says nothing useful without a disc.
    if (disc.type == disc::kNoDisc)
        return kNoDiscInside;
    disc::Writable const writable = disc::WritableOf(disc.type);
    switch (disc.state) {
    case disc::kDiscEmpty:
        return writable == disc::Writable::Never ? kNotWritable : kWritable;
    case disc::kDiscFormattable:
        // Types that need formatting beforehand are refused in this state, though they can be
        // rewritten.
        return IsFormattedByWriting(disc.type) ? kWritable : kNotWritable;
    case disc::kDiscOpen:
    case disc::kDiscClosed:
        // A disc that can be written once is refused even while it is open; nothing is appended to
        // it.
        return writable == disc::Writable::Again ? kWritableOnceErased : kNotWritable;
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
    const disc::DiscKind* const kind = disc::FindDiscKind(disc.type);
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
    const disc::DiscKind* const kind = disc::FindDiscKind(disc.type);
    // A reported capacity wins over the nominal one of the kind. A nominal 700 MB gives 700 x 512
    // = 358400 sectors.
    return disc.capacity > 0 || !kind ? disc.capacity : static_cast<int32_t>(kind->capacity * kSectorsPerMb);
}

std::string SpeedText(const Disc& disc, int32_t speed)
{
    const Family& family = FamilyOf(disc);
    // For a CD, 8467 / 176.4 is just under 48 and is shown as "48 x".
    double const times = family.decimals ? TimesOnDvd(speed) : std::round(speed / family.speed);
    return base::ToFixed(times, family.decimals) + " x";
}

std::string SpeedUnitText(const Disc& disc)
{
    // Asks for the kind itself, because FamilyOf would answer with the CD unit for an unknown
    // type.
    return disc::FindDiscKind(disc.type) ? FamilyOf(disc).unit : "";
}

}
