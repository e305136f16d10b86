/*
 * Draws icons by name at any size, without picture files. DrawIcon looks the name up in a table,
 * scales a field of 16 by 16 to the wanted size, and lets the row's shape draw first and its mark
 * on top, both in the row's colour. The functions share the canvas's current path: filling and
 * stroking leave it in place, so NewPath has to come before the next figure.
 */
#include "drawn_icons.h"

#include "platform/ui/draw/smooth.h"

#include <algorithm>

namespace ui {
namespace {

constexpr TColor kBlue = Hex(0x2563EB);
constexpr TColor kGreen = Hex(0x16A34A);
constexpr TColor kViolet = Hex(0x7C3AED);
constexpr TColor kGrey = Hex(0x6B7280);
constexpr TColor kSilver = Hex(0xE9ECF1);
constexpr TColor kBrown = Hex(0xB7791F);

// Shapes are drawn on a field of 16 by 16.
using Shape = void (*)(TSmoothCanvas&, TColor);

// The colour has no name because it is not used; it is there to fit Shape. Outlines run along
// halves so that, at size 16, a line of width 1 fills one row or column of pixels instead of half
// of two.
void Sheet(TSmoothCanvas& canvas, TColor)
{
    canvas.MoveTo({2.5, 0.5}).LineTo({10, 0.5}).LineTo({13.5, 4}).LineTo({13.5, 15.5}).LineTo({2.5, 15.5}).Close();
    canvas.Fill(clWhite).Stroke(Hex(0xA3AAB5), 1).NewPath();
    // The fold uses the three points around the corner that the sheet's outline cuts off.
    canvas.MoveTo({10, 0.5}).LineTo({10, 4}).LineTo({13.5, 4}).Close().Fill(kSilver).Stroke(Hex(0xA3AAB5), 1);
}

// Ends with NewPath, so both folders can start their front at once.
void FolderBack(TSmoothCanvas& canvas)
{
    canvas.MoveTo({0.5, 13.5}).LineTo({0.5, 2.5}).LineTo({6, 2.5}).LineTo({7.5, 4.5}).LineTo({15.5, 4.5});
    canvas.LineTo({15.5, 13.5}).Close().Fill(Hex(0xE3A23C)).Stroke(Hex(0xC98524), 1).NewPath();
}

void Folder(TSmoothCanvas& canvas, TColor)
{
    FolderBack(canvas);
    canvas.RoundRect({0.5, 5.5, 15.5, 13.5}, 1).Fill(Hex(0xFBCB73)).Stroke(Hex(0xC98524), 1);
}

void OpenFolder(TSmoothCanvas& canvas, TColor)
{
    FolderBack(canvas);
    // The front starts at the back's lower left corner and leans to the right, which leaves part
    // of the back in sight.
    canvas.MoveTo({0.5, 13.5}).LineTo({3, 7}).LineTo({15.9, 7}).LineTo({13.5, 13.5}).Close();
    canvas.Fill(Hex(0xFBCB73)).Stroke(Hex(0xC98524), 1);
}

void Screen(TSmoothCanvas& canvas, TColor color)
{
    // The stand comes first: it reaches up to 11, and the screen, whose edge is at 11.5, covers
    // its top.
    canvas.RoundRect({6, 11, 10, 14}, 0).Fill(kGrey).NewPath();
    canvas.RoundRect({4, 13.5, 12, 15}, 0.5).Fill(kGrey).NewPath();
    canvas.RoundRect({0.5, 1.5, 15.5, 11.5}, 1).Fill(color).Stroke(kGrey, 1);
}

void Disk(TSmoothCanvas& canvas, TColor color)
{
    canvas.RoundRect({0.5, 4.5, 15.5, 11.5}, 1.5).Fill(kSilver).Stroke(kGrey, 1).NewPath();
    // Only this small light takes the icon's colour.
    canvas.Ellipse({11, 7, 13, 9}).Fill(color).NewPath();
    canvas.RoundRect({2.5, 7.5, 8, 8.5}, 0).Fill(Hex(0xA3AAB5));
}

void Disc(TSmoothCanvas& canvas, TColor)
{
    canvas.Ellipse({0.5, 0.5, 15.5, 15.5}).Fill(kSilver).Stroke(kGrey, 1).NewPath();
    // The angles of the two wedges differ by 180, so they lie opposite each other. Their tips meet
    // in the centre, which the last circle covers.
    canvas.Pie({8, 8}, 7, 200, 250).Fill(clWhite).NewPath();
    canvas.Pie({8, 8}, 7, 20, 70).Fill(clWhite).NewPath();
    canvas.Ellipse({5.5, 5.5, 10.5, 10.5}).Fill(clWhite).Stroke(kGrey, 1);
}

// What lies on a sheet or folder, around (8, 9.5).

void Mountains(TSmoothCanvas& canvas, TColor color)
{
    canvas.MoveTo({4, 12.5}).LineTo({7, 7.5}).LineTo({8.7, 10}).LineTo({9.8, 8.7}).LineTo({12, 12.5}).Close();
    canvas.Fill(color).NewPath();
    canvas.Ellipse({9.5, 5.8, 11.3, 7.6}).Fill(color);
}

void Note(TSmoothCanvas& canvas, TColor color)
{
    canvas.Ellipse({4.5, 10.4, 7.4, 12.8}).Fill(color).NewPath();
    canvas.Ellipse({8.6, 9.6, 11.5, 12}).Fill(color).NewPath();
    // Left open and only stroked: up from one head, across, and down to the other.
    canvas.MoveTo({7, 11.5}).LineTo({7, 7}).LineTo({11.1, 6.2}).LineTo({11.1, 10.8}).Stroke(color, 1);
}

void Film(TSmoothCanvas& canvas, TColor color)
{
    canvas.MoveTo({5.5, 6.5}).LineTo({11.5, 9.7}).LineTo({5.5, 12.9}).Close().Fill(color);
}

void Lines(TSmoothCanvas& canvas, TColor color)
{
    // The last line ends at 9 instead of 11, like the end of a paragraph. NewPath in each round
    // keeps the earlier lines from being stroked again.
    for (double y : {6.5, 8.5, 10.5, 12.5})
        canvas.MoveTo({5, y}).LineTo({y > 12 ? 9.0 : 11.0, y}).Stroke(color, 1).NewPath();
}

void House(TSmoothCanvas& canvas, TColor color)
{
    canvas.MoveTo({4, 10}).LineTo({8, 6.3}).LineTo({12, 10}).LineTo({11, 10}).LineTo({11, 12.7}).LineTo({5, 12.7});
    canvas.LineTo({5, 10}).Close().Fill(color);
}

// Rows are filled by position, so one with a colour but no mark needs the nullptr between. On
// folders, which ignore the colour, the default brown shows only in the mark.
constexpr struct Icon {
    std::string_view name;
    Shape shape;
    Shape mark = nullptr;
    TColor color = kBrown;
} kIcons[] = {
    {"folder", Folder},
    {"folder-open", OpenFolder},
    {"folder-documents", Folder, Lines},
    {"folder-music", Folder, Note},
    {"folder-pictures", Folder, Mountains},
    {"folder-videos", Folder, Film},
    {"user-home", Folder, House},
    {"user-desktop", Screen, nullptr, Hex(0x93B4F5)},
    {"computer", Screen, nullptr, kBlue},
    {"drive-harddisk", Disk, nullptr, kGreen},
    {"drive-removable-media", Disk, nullptr, kBlue},
    {"folder-remote", Disk, nullptr, kViolet},
    {"media-optical", Disc},
    {"image-x-generic", Sheet, Mountains, kBlue},
    {"audio-x-generic", Sheet, Note, kGreen},
    {"video-x-generic", Sheet, Film, kViolet},
    {"text-x-generic", Sheet, Lines, Hex(0xA3AAB5)},
    {"x-office-document", Sheet, Lines, Hex(0xA3AAB5)},
    {"unknown", Sheet},
};

}

TBitmap DrawIcon(const std::string& name, int size)
{
    auto const icon = std::ranges::find(kIcons, name, &Icon::name);
    // A name that is not in the table gives an empty bitmap; the "unknown" icon is drawn only when
    // asked for by that name.
    if (icon == std::end(kIcons))
        return {};
    TBitmap picture(size, size);
    TCanvas canvas(picture);
    // The division must not be one of integers: size 24 gives a scale of 1.5, not 1.
    TSmoothCanvas smooth(canvas, size / 16.0);
    icon->shape(smooth, icon->color);
    // Shapes may leave their last figure in the path, and the mark's first fill would paint over
    // it.
    smooth.NewPath();
    if (icon->mark)
        icon->mark(smooth, icon->color);
    return picture;
}

}
