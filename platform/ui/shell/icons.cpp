/*
 * Turns items and file names into numbers in a shared list of icons. NameOf picks a best and a
 * plain icon name, and IndexOf looks the best one up among those already met. For a new one
 * Picture fetches or draws the bitmap and the list grows by it. Each size has its own list and its
 * own numbers, so a number must be used with the list of the same size.
 */
#include "icons.h"

#include "drawn_icons.h"
#include "drives.h"

#include <QGuiApplication>
#include <QIcon>
#include <QMimeDatabase>
#include <algorithm>
#include <map>

namespace ui {
namespace {

// The names under which desktops keep icons: the best one, and a plainer one that every desktop has.
struct IconName {
    std::string best;
    std::string plain;
};

IconName NameOf(const std::string& file_name)
{
    QMimeType const type = QMimeDatabase().mimeTypeForFile(file_name.c_str(), QMimeDatabase::MatchExtension);
    return {type.iconName().toStdString(), type.genericIconName().toStdString()};
}

std::string DriveIcon(const std::string& path)
{
    // In the order of TDriveKind, which serves as the index.
    constexpr const char* kNames[] = {
        "drive-harddisk", "drive-removable-media", "media-optical", "drive-harddisk", "folder-remote"};
    return kNames[DriveTable().Of(path).kind];
}

IconName NameOf(const ShellItem& item, bool open)
{
    constexpr std::pair<TKnownFolder, const char*> kKnown[] = {{kfHome, "user-home"}, {kfDesktop, "user-desktop"},
        {kfDocuments, "folder-documents"}, {kfMusic, "folder-music"}, {kfPictures, "folder-pictures"},
        {kfVideos, "folder-videos"}};
    std::string const path = item.Path();
    if (path.empty())
        return {item.IsDesktop() ? "user-desktop" : "computer", "computer"};
    if (!item.IsFolder())
        return NameOf(path);
    if (item.IsDrive())
        return {DriveIcon(path), "drive-harddisk"};
    // A missing known folder gives an empty path, which can't match here because empty paths were
    // dealt with above.
    for (auto [folder, name] : kKnown) {
        if (path == KnownFolder(folder))
            return {name, "folder"};
    }
    return {open ? "folder-open" : "folder", "folder"};
}

TBitmap ToBitmap(const QImage& picture)
{
    // The rows are copied as 32-bit words, so the picture must have that format first.
    QImage const pixels = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    TBitmap bitmap(pixels.width(), pixels.height());
    for (int y = 0; y < pixels.height(); y++)
        std::copy_n(reinterpret_cast<const uint32_t*>(pixels.constScanLine(y)), pixels.width(), bitmap.Row(y));
    return bitmap;
}

TBitmap ThemePicture(const std::string& name, int size)
{
    // Without a desktop the toolkit must not be asked.
    if (!qGuiApp)
        return {};
    return ToBitmap(QIcon::fromTheme(QString::fromStdString(name)).pixmap(QSize(size, size), 1).toImage());
}

TBitmap Picture(const IconName& name, int size)
{
    // The theme is asked for both names before drawing begins, so its plain icon goes before a
    // drawn best one.
    for (auto* draw : {&ThemePicture, &DrawIcon}) {
        for (const std::string& wanted : {name.best, name.plain}) {
            if (TBitmap picture = draw(wanted, size); !picture.Empty())
                return picture;
        }
    }
    return DrawIcon("unknown", size);
}

int IndexOf(const IconName& name, bool large)
{
    static std::map<std::string, int> indexes[2];
    // Two files with the same best name share one number; the plain name is no part of the key.
    auto const [known, is_new] = indexes[large].try_emplace(name.best);
    if (is_new)
        known->second = SystemIcons(large).Add(Picture(name, SystemIcons(large).Width()));
    return known->second;
}

}

TImageList& SystemIcons(bool large)
{
    // Never deleted, so references to the lists stay valid until the program ends.
    static auto* const small_icons = new TImageList(nullptr, 16, 16);
    static auto* const large_icons = new TImageList(nullptr, 32, 32);
    return large ? *large_icons : *small_icons;
}

int ImageIndex(const ShellItem& item, bool large, bool open)
{
    return IndexOf(NameOf(item, open), large);
}

int ImageIndex(const std::string& file_name, bool large)
{
    return IndexOf(NameOf(file_name), large);
}

}
