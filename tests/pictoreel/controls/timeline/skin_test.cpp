/*
 * Checks that a timeline and its ruler take their looks from a skin, by asking which square of one
 * picture a pixel of the window comes from. Add makes a record that points to a square, a test
 * gives the skin to the timeline, the ruler or both, and Seen composes the window and turns a
 * pixel back into the square's number. Records are changed through the references that Add
 * returns, after which the rows are asked to redraw.
 */
#include "common/controls/skin_records.h"
#include "desk.h"

namespace pictoreel {
namespace {

// A skin whose picture is a row of squares, each of one colour, and a timeline that wears it.
class Skin : public TimelineDesk {
protected:
    Skin()
    {
        TBitmap squares(kSquare * kColors, kSquare);
        for (int i = 0; i < kColors; i++)
            TCanvas(squares).FillRect(Square(i), ColorOf(i));
        skin.Pictures.push_back(std::move(squares));
    }

    template <class Record>
    Record& Add(const char* name, int square)
    {
        auto& record = skin.Add<Record>(name);
        record.PictureIndex = 0;
        // The cut leaves a border of 2 pixels around a middle of 6 by 6.
        record.SetPiece(SkinPiece::Cut(Square(square), {2, 2}, {kSquare - 2, kSquare - 2}));
        return record;
    }

    static TRect Square(int index) { return {index * kSquare, 0, (index + 1) * kSquare, kSquare}; }
    static TColor ColorOf(int index) { return Rgb(10 + index * 20, 0, 0); }
    // Which square a place of the window comes from.
    int Seen(TPoint place)
    {
        int const red = static_cast<int>(form->Compose().Pixel(place.x, place.y) >> 16 & 255);
        return red % 20 == 10 ? (red - 10) / 20 : -1;
    }

    static constexpr int kSquare = 10, kColors = 10;
    TspSkinData skin{nullptr};
};

TEST_F(Skin, DressesEveryPart)
{
    Add<TKIVSelectionSkinData>("KIVSelection", 0).ActivedRect = Square(1);
    auto& line = Add<TKIVLineSkinData>("KIVLine", 2);
    line.Header = SkinPiece::Cut(Square(3), {2, 2}, {8, 8});
    line.TopSelectionOffset = 10;
    Add<TKIVGroupLineSkinData>("KIVGroupLine", 4).OpenHeaderRect = Square(5);
    auto& scale = Add<TKIVScaleSliderSkinData3>("KIVScaleSlider3", 6);
    scale.CursorRect = Square(7);
    Add<TKIVTimelineSkinData>("KIVTimeline", 8).CursorColor = ColorOf(9);

    TKIVLineGroup3* const group = timeline->AddGroup();
    TKIVLine3* const track = timeline->AddLine(group);
    TKIVSelection3* const clip = AddClip(track, 1000, 3000);
    AddClip(track, 4000, 5000);
    ruler->CursorStyle = 0;
    ruler->SetSelectPos(6000);
    timeline->SetSkinData(&skin);
    EXPECT_EQ(Seen({At(3000).x, 22}), -1) << "the ruler has its own";
    ruler->SetSkinData(&skin);
    timeline->Select(clip);

    // Half way into the 10 pixels that the skin keeps free above the clips. DrawRect counts from
    // the top of the rows' area, so that is added for a place in the window.
    int const edge = track->DrawRect().top + timeline->Area().Top() + 5;
    struct {
        const char* what;
        TPoint place;
        int square;
    } const parts[] = {
        {"a selected clip", At(2000, track), 1},
        {"a clip", At(4500, track), 0},
        {"a track", At(3500, track), 2},
        {"its header", {50, At(0, track).y}, 3},
        {"the margin that the skin wants", {At(2000).x, edge}, 2},
        {"a group", {200, At(0, group).y}, 4},
        {"its button", {9, At(0, group).y}, 5},
        {"the ruler", {At(3000).x, 22}, 6},
        {"its cursor", At(6000), 7},
        {"the space below", {500, 300}, 8},
        {"the cursor's line", {At(6000).x, 300}, 9},
    };
    for (auto& part : parts)
        EXPECT_EQ(Seen(part.place), part.square) << part.what;

    skin.Clear();
    // The places were worked out while the skin was on, and the same pixels are asked again.
    for (auto& part : parts)
        EXPECT_EQ(Seen(part.place), -1) << part.what << " without a skin";
}

TEST_F(Skin, RowsMayCoverTheLineAboveTheNext)
{
    // Paints the square's upper border in another colour. The second track's top pixel shows it at
    // first, and with a DrawOffset of 2 shows the square's own colour instead.
    TCanvas(skin.Pictures[0]).FillRect({0, 0, kSquare, 2}, ColorOf(9));
    auto& record = Add<TKIVLineSkinData>("KIVLine", 0);
    timeline->SetSkinData(&skin);
    timeline->AddLine();
    TKIVLine3* const track = timeline->AddLine();
    TPoint const top = track->GetItemRect().TopLeft() + TPoint{500, 0};
    EXPECT_EQ(Seen(top), 9);
    record.DrawOffset = 2;
    timeline->FullRedrawLines();
    EXPECT_EQ(Seen(top), 0);
}

TEST_F(Skin, TracksEndWhereTheCursorMust)
{
    auto& record = Add<TKIVLineSkinData>("KIVLine", 0);
    record.LeftLine = record.RightLine = SkinPiece::Cut(Square(1), {2, 2}, {8, 8});
    timeline->SetSkinData(&skin);
    TKIVLine3* const track = timeline->AddLine();
    // Draws everything once, so that setting the limits has to bring a new picture by itself.
    form->Compose();
    ruler->SetMinCursorPos(1000);
    EXPECT_EQ(Seen(At(500, track)), 1);
    ruler->SetMaxCursorPos(8000);
    EXPECT_EQ(Seen(At(8500, track)), 1);
    EXPECT_EQ(Seen(At(4000, track)), 0);
    record.RightLine = SkinPiece();
    timeline->FullRedrawLines();
    EXPECT_EQ(Seen(At(8500, track)), 0) << "unless the skin has nothing for it";
}

TEST_F(Skin, ColouredAreasLieInTheRulersFrame)
{
    auto& scale = Add<TKIVScaleSliderSkinData3>("KIVScaleSlider3", 0);
    scale.SelectArea = SkinPiece::Cut(Square(1), {2, 2}, {8, 8});
    ruler->SetSkinData(&skin);
    ruler->SetViewRange(1000, 5000);
    ruler->SetSelectPos(3000);
    // Larger than the view of 4000 units, so the coloured area fills the ruler from side to side.
    ruler->SetSmallAreaSize(9000);
    TRect const frame = ruler->Bounds();
    // One pixel inwards still belongs to the frame, square 0, and two are in the area, square 1,
    // which is what inwards / 2 gives. Right and bottom lie just outside the rectangle, hence the
    // further 1 there.
    for (int inwards : {1, 2}) {
        EXPECT_EQ(Seen({frame.left + inwards, frame.bottom - 5}), inwards / 2);
        EXPECT_EQ(Seen({frame.right - 1 - inwards, frame.bottom - 5}), inwards / 2);
        EXPECT_EQ(Seen({frame.left + 20, frame.bottom - 1 - inwards}), inwards / 2);
    }
}

TEST_F(Skin, TheCursorIsTakenAnywhereOnTheRuler)
{
    auto& scale = Add<TKIVScaleSliderSkinData3>("KIVScaleSlider3", 0);
    scale.CursorRect = scale.SmallCursorRect = Square(1);
    scale.YForSmallCursor = 5;
    ruler->SetSkinData(&skin);
    // The last pixel row of a ruler 25 high. The small cursor, 10 pixels high and placed by the 5
    // above, does not reach down to it.
    TPoint const low{ruler->PosToPixel(ruler->SelectPos()), 24};
    EXPECT_EQ(ruler->HitTest(low).what, TKIVScaleSlider3::hThumb);
    ruler->ThumbType = ttTop;
    EXPECT_EQ(ruler->HitTest(low).what, TKIVScaleSlider3::hNothing) << "only a small one lets the rest free";
}

}
}
