/*
 * Shows labels, shapes and images in three samples, each made of a name, a function that fills a
 * stage and a size. The functions share nothing; each places its controls by fixed coordinates
 * that have to stay within the size given at its end. Controls of one kind stand together with
 * different settings, so that their effects can be compared.
 */
#include "platform/ui/widgets/image.h"
#include "platform/ui/widgets/label.h"
#include "platform/ui/widgets/shape.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

Sample const label("ui.TLabel",
    [](Stage& stage) {
        // Right and bottom stay 0 because the label takes its size from its caption.
        stage.Add<TLabel>({10, 10, 0, 0})->Caption = "Disc &label:";
        auto* const large = stage.Add<TLabel>({10, 30, 0, 0});
        large->Font = TFont{.height = -20, .style = fsBold, .color = clHighlight};
        large->Caption = "Summer";
        // Top and bottom are both 60: only the width of 220 is set, and the wrapped lines give the
        // height.
        auto* const long_text = stage.Add<TLabel>({10, 60, 230, 60});
        long_text->WordWrap = true;
        long_text->Caption = "A text that is too long for one line goes on in the next, and the label grows with it.";
        auto* const disabled = stage.Add<TLabel>({10, 95, 0, 0});
        disabled->Caption = "Disabled";
        disabled->SetEnabled(false);
        auto* const coloured = stage.Add<TLabel>({10, 115, 230, 140});
        // With AutoSize on, the label would shrink to its text and leave no room in which to
        // centre it.
        coloured->AutoSize = false;
        coloured->Alignment = taCenter;
        coloured->Layout = taVerticalCenter;
        coloured->Color = clInfoBk;
        coloured->Caption = "In the middle";
    },
    {240, 150});

Sample const shape("ui.TShape",
    [](Stage& stage) {
        int left = 10;
        for (TShapeType type : {stRectangle, stRoundRect, stEllipse}) {
            auto* const shape = stage.Add<TShape>({left, 10, left + 80, 60});
            shape->Shape = type;
            shape->BrushColor = clInfoBk;
            // 80 for the shape and 10 for the gap: the three start at 10, 100 and 190, and the
            // last ends at 270 of 280.
            left += 90;
        }
    },
    {280, 70});

Sample const image("ui.TImage",
    [](Stage& stage) {
        TBitmap picture(60, 40);
        TCanvas canvas(picture);
        canvas.GradientDown(picture.Area(), Hex(0x6FA8DC), Hex(0xFFFFFF));
        // The picture is 40 high, so y = 39 puts the foot of the mountain on its last row.
        TPoint const mountain[] = {{5, 39}, {30, 8}, {55, 39}};
        canvas.Polygon(mountain, Hex(0x38761D), Hex(0x6AA84F));

        TRect const place{10, 10, 100, 100};
        // Each place is 90 by 90, larger than the picture of 60 by 40. Unstretched, the picture is
        // centred at its own size; stretched, it fills the square and is distorted; in proportion,
        // it grows by 1.5 to 90 by 60.
        auto add = [&](int column, bool stretch, bool proportional) {
            auto* const image = stage.Add<TImage>(place.Moved(column * 100, 0));
            image->Picture = picture;
            image->Center = true;
            image->Stretch = stretch;
            image->Proportional = proportional;
        };
        add(0, false, false);
        add(1, true, false);
        add(2, true, true);
    },
    {310, 110});

}
}
