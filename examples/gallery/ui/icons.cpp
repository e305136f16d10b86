/*
 * Paints small and large system icons beside their names, first for the children of the default
 * ShellItem, then for that item itself and "/", and last for six bare file names.
 */
#include "platform/ui/shell/icons.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

class Icons : public TGraphicControl {
public:
    using TGraphicControl::TGraphicControl;

private:
    void Paint() override
    {
        canvas_.FillRect(ClientRect(), clWindow);
        canvas_.Font = Font;
        TPoint place{10, 10};
        std::vector<ShellItem> items = ShellItem().Children().value();
        items.push_back(ShellItem());
        items.push_back(ShellItem::Parse("/").value());
        for (const ShellItem& item : items)
            Draw(place, item.DisplayName(), ImageIndex(item, false), ImageIndex(item, true));
        for (std::string name : {"photo.jpg", "tune.ogg", "clip.mp4", "notes.txt", "letter.pdf", "rest.bin"})
            Draw(place, name, ImageIndex(name, false), ImageIndex(name, true));
    }
    // Draws one entry and moves place on, so the caller can go straight to the next.
    void Draw(TPoint& place, const std::string& name, int small_icon, int large_icon)
    {
        SystemIcons(false).Draw(canvas_, place.x, place.y + 8, small_icon);
        SystemIcons(true).Draw(canvas_, place.x + 24, place.y, large_icon);
        canvas_.TextOut(place.x + 64, place.y + 10, name);
        // Goes 40 down while another entry fits, else to the top of the next column. With a height
        // of 320 the last row is at 250, since 250 + 80 is more than 320.
        place = place.y + 80 < Height() ? TPoint{place.x, place.y + 40} : TPoint{place.x + 160, 10};
    }
};

Sample const icons("ui.SystemIcons", [](Stage& stage) { stage.Add<Icons>(stage.Form().ClientRect()); });

}
}
