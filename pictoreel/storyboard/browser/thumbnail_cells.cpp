// How the browser's cells are laid out and painted.

#include "thumbnail_browser.h"

#include "platform/base/numbers.h"
#include "platform/ui/shell/icons.h"

#include <ctime>

namespace pictoreel {
namespace {

// With four digits: "813b", "12.35 Kb", "4096 Mb".
std::string SizeText(int64_t size)
{
    constexpr int64_t kKilo = 1 << 10, kMega = 1 << 20;
    if (size < kKilo)
        return std::to_string(size) + "b";
    // The units are binary: 12646 bytes are 12646 / 1024 = 12.35 Kb, and 153600 bytes are 150.0 Kb
    // with one decimal less. Nothing is larger than Mb, so 4 GB come out as 4096 Mb.
    double const number = static_cast<double>(size) / (size < kMega ? kKilo : kMega);
    return base::ToFixed(number, number < 100 ? 2 : number < 1000 ? 1 : 0) + (size < kMega ? " Kb" : " Mb");
}

// As the person's country writes it.
std::string TimeText(const std::optional<FileDetails::Time>& time)
{
    if (!time)
        return "";
    std::time_t const seconds = std::chrono::system_clock::to_time_t(*time);
    std::tm parts;
    char text[100];
    // strftime returns how many characters it wrote, which becomes the string's length. It returns
    // 0 when they do not fit, and the text is then empty.
    return {text, std::strftime(text, sizeof text, "%x %X", localtime_r(&seconds, &parts))};
}

TRect Centred(TSize size, const TRect& room)
{
    return TRect::At({room.left + (room.Width() - size.width) / 2, room.top + (room.Height() - size.height) / 2}, size);
}

void DrawScaled(TCanvas& canvas, const TRect& place, const TBitmap& picture)
{
    // A thumbnail made for the present box already has the right size and is copied as it is; one
    // made for another box is scaled until its successor arrives.
    if (picture.Size() == place.Size())
        canvas.Draw(place.left, place.top, picture);
    else
        canvas.SmoothDraw(place, picture, picture.Area());
}

}

// Layout.

CellLook TKVZThumbnailBrowser::Look(CellState state) const
{
    return LookOf(Record<common::TKVZThumbnailBrowserData>(), TextPlaceOf(ViewStyle), state, Font);
}

TSize TKVZThumbnailBrowser::AroundThumbnail() const
{
    // Measured with the normal look whatever the state of a cell, so that selecting a cell or
    // pointing at it does not change the layout.
    CellLook const look = Look(csNormal);
    TSize around = FrameOf(look.picture);
    TSize const text = FrameOf(look.text);
    if (TextPlaceOf(ViewStyle) == tpBelow)
        around.height += text.height + LineHeight(look.name_font);
    if (TextPlaceOf(ViewStyle) == tpRight)
        around.width += text.width + CaptionWidth;
    return around;
}

TSize TKVZThumbnailBrowser::CellSize(TSize view) const
{
    TSize const around = AroundThumbnail();
    if (Orientation == Horizontal)
        return {ThumbnailWidth + around.width, view.height - 2 * VerticalInterval};
    TSize box{ThumbnailWidth, ThumbnailHeight};
    if (AutoSizeThumbnail) {
        int const gap = HorizontalInterval;
        // Takes as many columns as fit at the least width, then stretches them to fill the row.
        // With a view of 400, a gap of 4, 10 around and MinThWidth 20, there are 396 / 34 = 11
        // columns, each 396 / 11 - 4 - 10 = 22 wide.
        int const columns = std::max((view.width - gap) / std::max(around.width + MinThWidth + gap, 1), 1);
        // One column remains even in a narrow view, so the width can fall below MinThWidth. The
        // inner max keeps the upper bound from dropping below the lower one, which std::clamp does
        // not allow.
        box.width = std::clamp<int>((view.width - gap) / columns - gap - around.width, 1, std::max<int>(MaxThWidth, 1));
        if (ThumbnailWidth > 0)
            box.height = MulDiv(box.width, ThumbnailHeight, ThumbnailWidth);
    }
    return {std::max(box.width, 1) + around.width, std::max(box.height, 1) + around.height};
}

void TKVZThumbnailBrowser::SetThumbnailLayout(
    int width, int height, int caption_width, int vertical_interval, int horizontal_interval)
{
    // With automatic size CellSize takes the ratio of the sides from these two, so they are left
    // alone.
    if (!AutoSizeThumbnail) {
        ThumbnailWidth = width;
        ThumbnailHeight = height;
    }
    CaptionWidth = caption_width;
    VerticalInterval = vertical_interval;
    HorizontalInterval = horizontal_interval;
}

TSize TKVZThumbnailBrowser::ThumbnailBox() const
{
    // Works back from the real cell and not from ThumbnailWidth, because automatic size and
    // horizontal lists make cells of other sizes. A cell 32 wide with 10 around leaves 22.
    TSize const around = AroundThumbnail();
    return {std::max(ItemWidth() - around.width, 1), std::max(ItemHeight() - around.height, 1)};
}

void TKVZThumbnailBrowser::FontChanged()
{
    TKVZListViewer::FontChanged();
    // With the text below, the height of the name's line is part of the cell.
    Arrange();
}

// Thumbnails.

void TKVZThumbnailBrowser::Paint()
{
    TKVZListViewer::Paint();
    has_folder_ |= IsInSight();
    LoadThumbnails();
}

// Those in sight, then those of the next and of the previous screen.
void TKVZThumbnailBrowser::LoadThumbnails()
{
    // With cells 20 to 29 in sight, this asks for 20 to 29, then 30 to 39, then 10 to 19. The list
    // goes to the loader even when it is empty, which drops what was wanted for an earlier place.
    std::vector<Photo> photos;
    auto const [first, end] = VisibleCells();
    int const screen = end - first;
    AddMissing(photos, first, end);
    AddMissing(photos, end, end + screen);
    AddMissing(photos, first - screen, first);
    loader_.Load(std::move(photos), ThumbnailBox());
}

void TKVZThumbnailBrowser::AddMissing(std::vector<Photo>& photos, int from, int end)
{
    if (!ShowsThumbnails())
        return;
    TSize const box = ThumbnailBox();
    // The range may reach beyond the list at either end, as it does for the screens around the
    // first and the last cells.
    for (int i = std::max(from, 0); i < std::min(end, Count()); i++) {
        if (Entry(i)->IsFolder)
            continue;
        Photo photo = Entry(i)->AsPhoto();
        const Thumbnail* const thumbnail = loader_.Find(photo);
        // A file that is no picture also gets a thumbnail, with an empty picture and the box that
        // was tried, so it is not asked for again at the next paint. After a change of the box,
        // thumbnails for the old one count as missing.
        if (!thumbnail || thumbnail->box != box)
            photos.push_back(std::move(photo));
    }
}

bool TKVZThumbnailBrowser::HasThumbnailsInSight()
{
    std::vector<Photo> photos;
    AddMissing(photos, VisibleCells().first, VisibleCells().end);
    return photos.empty();
}

// Painting.

void TKVZThumbnailBrowser::DrawItem(TCanvas& canvas, TKVZListItem& item, const TRect& rect)
{
    auto const& entry = static_cast<const TKVZTBItem&>(item);
    CellLook const look = Look(item.Selected() ? csSelected : &item == HotItem() ? csActive : csNormal);
    TSize const box = ThumbnailBox(), frame = FrameOf(look.picture);
    TextPlace const text_place = TextPlaceOf(ViewStyle);
    TRect picture = rect, text = rect;
    if (text_place == tpBelow)
        picture.bottom = text.top = rect.top + frame.height + box.height;
    if (text_place == tpRight)
        picture.right = text.left = rect.left + frame.width + box.width;

    if (auto* const record = Record<common::TKVZThumbnailBrowserData>()) {
        const TBitmap& skin = SkinData()->Picture(*record);
        DrawSkinRect(canvas, picture, skin, look.picture);
        DrawSkinRect(canvas, text, skin, look.text);
    } else {
        canvas.FillRect(rect, item.Selected() ? ColorChannelsChange(clWindow, -40) : clWindow);
        canvas.FrameRect(rect, clBtnFace);
    }
    DrawPicture(canvas, entry, look.picture.ClientIn(picture));
    if (text_place == tpBelow)
        DrawName(canvas, entry, look.text.ClientIn(text), look);
    if (text_place == tpRight)
        DrawDetails(canvas, entry, look.text.ClientIn(text), look);
}

void TKVZThumbnailBrowser::DrawPicture(TCanvas& canvas, const TKVZTBItem& entry, const TRect& box)
{
    if (ShowsThumbnails() && !entry.IsFolder) {
        const Thumbnail* const thumbnail = loader_.Find(entry.AsPhoto());
        if (thumbnail && !thumbnail->picture.Empty()) {
            DrawScaled(canvas, Centred(FitIn(thumbnail->photo_size, box.Size()), box), thumbnail->picture);
            return;
        }
    }
    const TBitmap& icon =
        entry.OwnIcon >= 0 && *ItemIcons ? (**ItemIcons)[entry.OwnIcon] : SystemIcons(true)[entry.SystemIcon];
    // Icons are made smaller but not larger. One of 32x32 in a box of 80x60 would fit at 60x60 and
    // stays 32x32; in a box of 20x20 it shrinks to 20x20.
    TSize const fitting = FitIn(icon.Size(), box.Size());
    DrawScaled(canvas, Centred(fitting.width < icon.Width() ? fitting : icon.Size(), box), icon);
}

void TKVZThumbnailBrowser::DrawName(
    TCanvas& canvas, const TKVZTBItem& entry, const TRect& rect, const CellLook& look) const
{
    canvas.Font = look.name_font;
    canvas.TextRect(rect, NameOf(entry), {.horizontal = taCenter, .ellipsis = true});
}

void TKVZThumbnailBrowser::DrawDetails(
    TCanvas& canvas, const TKVZTBItem& entry, const TRect& rect, const CellLook& look)
{
    TRect room = rect;
    auto const write = [&](const std::string& text) {
        int const line = LineHeight(canvas.Font);
        // A line that does not fit whole gets an empty rectangle, and so do those after it. In a
        // room 40 high with lines of 13, three are written; the fourth would end at 52.
        if (room.top + line > room.bottom)
            room.top = room.bottom;
        canvas.TextRect(room, text, {.ellipsis = true});
        room.top += line;
    };
    const TStringList& captions = ItemCaptions;
    canvas.Font = look.name_font;
    write(NameOf(entry));
    canvas.Font = look.details_font;
    room.top += look.space_below_name;
    if (entry.IsLevelUp)
        return;
    if (!entry.IsFolder) {
        write(captions[1] + SizeText(entry.Details.size));
        // The size in pixels is known only from a loaded thumbnail; without one the line is left
        // out and the times move up.
        const Thumbnail* const thumbnail = loader_.Find(entry.AsPhoto());
        if (thumbnail && !thumbnail->picture.Empty())
            write(captions[2] + std::to_string(thumbnail->photo_size.width) + "x" +
                std::to_string(thumbnail->photo_size.height));
        room.top += look.space_below_size;
    }
    write(captions[3] + TimeText(entry.Details.created));
    write(captions[4] + TimeText(entry.Details.modified));
}

std::string TKVZThumbnailBrowser::NameOf(const TKVZTBItem& entry) const
{
    return entry.IsLevelUp ? (*ItemCaptions)[5] : (*ItemCaptions)[0] + entry.Name;
}

}
