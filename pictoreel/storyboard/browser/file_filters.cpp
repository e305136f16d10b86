/*
 * Cuts filter texts into names and extensions and finds the icon number for a file or folder.
 * FileIcons sorts the entries once, in its constructor: known names go to specials_ with their
 * position in the text, and entries with extensions stay in filters_. Folders are then looked up
 * by what their special name means, files by extension. Both give -1 when nothing fits.
 */
#include "file_filters.h"

#include "platform/base/text.h"
#include "platform/ui/shell/drives.h"

#include <algorithm>

namespace pictoreel {
namespace {

// Keeps empty parts, on which the pairing of names and patterns depends: "a||b" gives three parts,
// "a|" gives two and an empty text one.
std::vector<std::string> Split(const std::string& text, char separator)
{
    std::vector<std::string> parts;
    for (size_t begin = 0; begin <= text.size();) {
        size_t const end = std::min(text.find(separator, begin), text.size());
        parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

enum Meaning { mLevelUp, mFolder, mComputer, mKnownFolder, mDrive };

struct SpecialName {
    std::string_view name;
    Meaning meaning;
    int which = 0; // of the known folders or kinds of drives
};
constexpr SpecialName kSpecialNames[] = {
    {"Level Up", mLevelUp},
    {"Folder", mFolder},
    {"My Computer", mComputer},
    {"User Desktop", mKnownFolder, kfDesktop},
    {"User Profile", mKnownFolder, kfHome},
    {"My Documents", mKnownFolder, kfDocuments},
    {"My Documents icon", mKnownFolder, kfDocuments},
    {"My Music", mKnownFolder, kfMusic},
    {"My Pictures", mKnownFolder, kfPictures},
    {"My Videos", mKnownFolder, kfVideos},
    {"fixed disk", mDrive, dkFixed},
    {"removable disk", mDrive, dkRemovable},
    {"CD-ROM Drive", mDrive, dkCDROM},
    {"RAM Disk", mDrive, dkRAMDisk},
    {"network mapped drive", mDrive, dkRemote},
};
// Their icons have places in the lists too, but there is nothing here that they could stand for.
constexpr std::string_view kForeignNames[] = {"Desktop", "Internet Explorer", "Start Menu Programs", "Control Panel",
    "Printers", "Favorites", "Startup", "Recend", "SendTo", "Recycle Bin", "My Network Places", "nethood", "Fonts",
    "Start Menu", "All Users Programs", "All Users Startup", "All Users Desktop", "user Application Data",
    "user PrintHood", "user Applicaiton Data", "non localized startup", "non localized common startup",
    "Internet Cache", "Cookies", "History", "All Users Application Data", "Windows", "System", "Program Files",
    "x86 system directory on RISC", "x86 Program Files on RISC", "Program Files Common",
    "x86 Program FilesCommon on RISC", "All Users Templates", "All Users Documents", "All Users Administrative Tools",
    "Network Connections", "All Users My Music", "All Users My Pictures", "All Users My Video", "Resource Direcotry",
    "Localized Resource Direcotry", "Links to All Users OEM specific apps", "CD Burn Area",
    "registered item on the desktop", "unknown file", "unidentified item", "3.5 floppy", "5.25 floppy",
    "unidentified device", "network domain", "network server", "network share", "unidentified network resource",
    "shared documents folder"};

// Tells whether an entry of that name may stand for the folder. Names outside kSpecialNames stand
// for none.
bool IsMeant(const std::string& name, const ShellItem& folder)
{
    auto const special = std::ranges::find(kSpecialNames, name, &SpecialName::name);
    if (special == std::end(kSpecialNames))
        return false;
    std::string const path = folder.Path();
    switch (special->meaning) {
    case mFolder:
        // Fits whatever folder is asked for, so OfFolder never gets to the specials that come
        // after this one in the text.
        return true;
    case mComputer:
        return folder == ShellItem::Computer();
    case mKnownFolder:
        // Without the first test a folder that has no path would equal a known folder whose path
        // is empty.
        return !path.empty() && path == KnownFolder(static_cast<TKnownFolder>(special->which));
    case mDrive:
        return folder.IsDrive() && DriveTable().Of(path).kind == special->which;
    // Stands for no folder; OfLevelUp looks for this name itself.
    case mLevelUp:
        break;
    }
    return false;
}

}

bool TKVZFileFilter::Has(std::string_view extension) const
{
    return std::ranges::any_of(Extensions, [&](auto& own) { return base::EqualIgnoringCase(own, extension); });
}

std::vector<TKVZFileFilter> ParseFilters(const std::string& text)
{
    std::vector<TKVZFileFilter> filters;
    std::vector<std::string> const parts = Split(text, '|');
    // Takes the parts in pairs; a last name without patterns is dropped, so "Photos|*.jpg|Music"
    // gives one filter.
    for (size_t i = 0; i + 1 < parts.size(); i += 2) {
        TKVZFileFilter& filter = filters.emplace_back(TKVZFileFilter{parts[i], {}});
        // Only what follows from the last dot on is kept, so "*.tar.gz" gives ".gz". A pattern
        // without a dot adds nothing, which is how special names end up without extensions.
        for (const std::string& pattern : Split(parts[i + 1], ';'))
            if (size_t const dot = pattern.rfind('.'); dot != std::string::npos)
                filter.Extensions.push_back(pattern.substr(dot));
    }
    return filters;
}

FileIcons::FileIcons(const std::string& text) : filters_(ParseFilters(text))
{
    for (size_t i = 0; i < filters_.size(); i++) {
        const std::string& name = filters_[i].Name;
        if (std::ranges::find(kSpecialNames, name, &SpecialName::name) != std::end(kSpecialNames) ||
            std::ranges::find(kForeignNames, name) != std::end(kForeignNames))
            specials_.push_back({name, static_cast<int>(i)});
    }
    // Must come after the loop, which needs the positions in the whole text. OfFile counts the
    // remaining filters on from the number of specials, so the text must have the special names
    // first, without extensions, and no other entry without them.
    std::erase_if(filters_, [](const TKVZFileFilter& filter) { return filter.Extensions.empty(); });
}

int FileIcons::OfFile(std::string_view extension) const
{
    // Goes backwards, so the last of several filters with the same extension wins. With
    // "Folder||Photos|*.jpg" a ".jpg" gets 1 + 0 = 1.
    for (size_t i = filters_.size(); i-- > 0;)
        if (filters_[i].Has(extension))
            return static_cast<int>(specials_.size() + i);
    return -1;
}

int FileIcons::OfFolder(const ShellItem& folder) const
{
    auto const found = std::ranges::find_if(specials_, [&](auto& special) { return IsMeant(special.name, folder); });
    return found == specials_.end() ? -1 : found->icon;
}

int FileIcons::OfLevelUp() const
{
    // Whichever of the two names comes first in the text decides.
    auto const found = std::ranges::find_if(
        specials_, [](auto& special) { return special.name == "Level Up" || special.name == "Folder"; });
    return found == specials_.end() ? -1 : found->icon;
}

}
