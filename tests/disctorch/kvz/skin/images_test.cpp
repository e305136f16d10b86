/*
 * Checks how pictures reach their place: a TKVZShareImage set or tiled in a rectangle, a list
 * image drawn disabled, and skin pictures handed to components. For the last, a skin is built in
 * memory, written to bytes and loaded into a container. The components are registered with the
 * links beforehand, so Load has to reach them through the links.
 */
#include "disctorch/kvz/skin/kvzshareimage.h"
#include "disctorch/kvz/skin/list_images.h"
#include "platform/ui/draw/image_list.h"
#include "platform/ui/widgets/label.h"
#include "platform/ui/widgets/shape.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace disctorch {
namespace {

// Red with a blue pixel at its top left.
TBitmap Picture()
{
    TBitmap picture(3, 2);
    TCanvas canvas(picture);
    canvas.FillRect(picture.Area(), clRed);
    canvas.SetPixel(0, 0, clBlue);
    return picture;
}

TEST(SharedImage, StandsWhereItShall)
{
    // The picture is 3 x 2 in an area of 7 x 3. Offsets count inwards from the aligned edge: right
    // with offset 1 gives x = 7 - 3 - 1 = 3. One that would push the picture past the left or top
    // is cut to 0, as with {9, 9}. Centring ignores offsets, and so does tiling. Tiles spread both
    // ways from the aligned position: at the right it is x = 4, so blue also shows at x = 1.
    struct {
        TKVZViewMode mode;
        TKVZPositionCaption across;
        TVerticalAlignment down;
        TPoint offset;
        Rows expected;
    } const cases[] = {
        {pvmTitle, pLeft, taAlignTop, {1, 0}, {".brr...", ".rrr...", "......."}},
        {pvmTitle, pRight, taAlignBottom, {1, 0}, {".......", "...brr.", "...rrr."}},
        {pvmTitle, pRight, taAlignBottom, {9, 9}, {"brr....", "rrr....", "......."}},
        {pvmTitle, pCenter, taVerticalCenter, {1, 1}, {"..brr..", "..rrr..", "......."}},
        {pvmMosaic, pLeft, taAlignTop, {1, 1}, {"brrbrrb", "rrrrrrr", "brrbrrb"}},
        {pvmMosaic, pRight, taAlignBottom, {}, {"rrrrrrr", "rbrrbrr", "rrrrrrr"}},
        {pvmMosaic, pCenter, taVerticalCenter, {}, {"rrbrrbr", "rrrrrrr", "rrbrrbr"}},
    };
    for (const auto& c : cases) {
        TKVZShareImage image(nullptr);
        image.Picture = Picture();
        image.ViewMode = c.mode;
        image.Alignmen = c.across;
        image.Layout = c.down;
        image.XOffset = c.offset.x;
        image.YOffset = c.offset.y;
        EXPECT_EQ(Drawn(7, 3, [&](TCanvas& canvas) { image.Draw(canvas, {0, 0, 7, 3}); }), c.expected);
    }
}

TEST(ListImages, AreGreyWhenTheyAreDisabled)
{
    TImageList images(nullptr, 2, 1), masks(nullptr, 2, 1);
    images.Add(Filled({2, 1}, clRed));
    TBitmap mask = Filled({2, 1}, clWhite);
    TCanvas(mask).SetPixel(0, 0, clBlack);
    masks.Add(mask);
    TBitmap picture = Filled({2, 1}, clBlue);
    TCanvas canvas(picture);
    DrawImage(canvas, {}, images, &masks, 0, clNone, false);
    // Black in the mask keeps the blue background. Where it is white, red turns into its
    // luminance: 0.299 * 255 is about 76, or 4C.
    EXPECT_EQ(picture.Pixel(0, 0), 0xFF0000FF);
    EXPECT_EQ(picture.Pixel(1, 0), 0xFF4C4C4C);
}

TEST(SkinLinks, DressWhatHasNoSkinOfItsOwn)
{
    KvzSkinFile skin;
    // A control is matched by class name and Tag, so the label needs Tag 3 and the shape keeps 0;
    // image lists and shared images are matched by their Name.
    for (const char* name : {"TKVZSkinLinks", "TLabel3", "TShape0", "pictures"}) {
        KvzSkinRecord& record = skin.records.emplace_back();
        record.name = name;
        record.colors = {clBlue, clRed};
        record.data = {0, 0, -1};
        record.SetPictures(std::vector{Picture(), Picture()}, false);
    }
    KvzSkinRecord& colorless = skin.records.emplace_back();
    colorless.name = "colorless";
    colorless.SetPictures(std::vector{TBitmap(2, 1)}, false);
    TKVZSkinContainer container(nullptr);
    TKVZSkinLinks links(nullptr);
    links.SetSkinContainer(&container);
    TLabel label(nullptr);
    label.Tag = 3;
    label.Transparent = true;
    TShape shape(nullptr);
    TImageList list(nullptr), colorless_list(nullptr);
    colorless_list.Name = "colorless";
    TKVZShareImage image(nullptr);
    list.Name = image.Name = "pictures";
    for (TComponent* component : std::initializer_list<TComponent*>{&label, &shape, &list, &colorless_list})
        EXPECT_TRUE(links.Register(component));
    image.SetSkinLinks(&links);
    EXPECT_EQ(image.SkinLinks(), &links);
    EXPECT_FALSE(links.Register(&container));
    {
        TLabel gone(nullptr);
        links.Register(&gone);
    }
    // Four registered above and the image, which joined through SetSkinLinks. The label that was
    // destroyed has left by itself, and the container was refused.
    EXPECT_EQ(links.GetRefreshingCount(), 5);

    container.Load(skin.Write());
    EXPECT_FALSE(*label.Transparent);
    EXPECT_EQ(*label.Color, clBlue);
    EXPECT_TRUE(*label.ParentFont);
    EXPECT_EQ(*shape.PenColor, clBlue);
    EXPECT_EQ(*shape.BrushColor, clRed);
    EXPECT_EQ(*image.Picture, Picture());
    ASSERT_EQ(list.Count(), 2);
    EXPECT_EQ(RowsOf(list[1]), (Rows{".rr", "rrr"})); // its colour is see-through
    // Without a colour in the record nothing is made see-through, and the clear picture arrives as
    // solid fuchsia.
    EXPECT_EQ(colorless_list[0], Filled({2, 1}, clFuchsia));
}

}
}
