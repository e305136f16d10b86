/*
 * Finds what lies under a place of the track area and which cursor belongs there. SpotAt takes the
 * first placed row that has the place, then tries the row's lower edge, the edge of the headers
 * and at last what is inside the row. Within a track ClipFinder looks through the clips that are
 * visible and enabled, first for handles and then for bodies. The handle in the result stays empty
 * where nothing can be dragged, and CursorFor turns it into a cursor.
 */
#include "spot.h"

#include "cursors.h"
#include "look.h"
#include "timeline.h"

namespace pictoreel {
namespace {

constexpr int kRowEdge = 4;
constexpr int kInside = 3; // how far a clip's edge reaches into the clip,
constexpr int kOutside = 6; // and out of it where no other clip lies
constexpr int kFadeHandle = 6;

class ClipFinder {
public:
    ClipFinder(const TKIVLine3& track, const TRect& rect, TPoint place)
        : clips_(track.Selections())
        , track_(rect)
        , place_(place)
    {
        // Clips dropped here can't be found, nor do they keep a neighbour's edge from reaching out
        // over them in AtEdge.
        std::erase_if(clips_, [](auto* clip) { return !clip->Visible() || !clip->Enabled(); });
        // True sorts before false, so selected clips come first, and the stable sort leaves the
        // others in the track's order.
        std::ranges::stable_sort(clips_, std::greater(), &TKIVSelection3::Selected);
    }

    // What can be changed comes before what can only be moved, and the selected clip before others.
    void Find(Spot& spot) const
    {
        for (TKIVSelection3* clip : clips_)
            if (FindHandle(*clip, spot)) {
                spot.clip = clip;
                return;
            }
        for (TKIVSelection3* clip : clips_)
            if (clip->RectOn(track_).Has(place_)) {
                spot.clip = clip;
                spot.handle = tccSelMove;
                return;
            }
    }

private:
    bool FindHandle(TKIVSelection3& clip, Spot& spot) const
    {
        // Only the height is tested here, because an edge can be taken from a little outside the
        // clip. Envelopes come before edges, and edges before fades.
        TRect const rect = clip.RectOn(track_);
        if (place_.y < rect.top || place_.y >= rect.bottom)
            return false;
        for (int i = 0; i < clip.GetEnvelopeCount(); i++)
            if (auto const hit = clip.GetEnvelope(i)->HitTest(place_, rect)) {
                spot.envelope = clip.GetEnvelope(i);
                spot.on_envelope = hit;
                spot.handle = hit.point >= 0 ? tccEnvelopePoint : tccEnvelopeLine;
                return true;
            }
        // Both distances grow towards the inside of the clip and are negative outside it, so one
        // test serves both ends. A fade's handle starts where the fade ends: for a clip from 100
        // with a fade of 20 pixels it covers 120 to 125. Without a fade the edge takes the first
        // three pixels and leaves 103 to 105.
        int const from_left = place_.x - rect.left, from_right = rect.right - place_.x;
        if (AtEdge(from_left, clip))
            spot.handle = tccSelStart;
        else if (AtEdge(from_right, clip))
            spot.handle = tccSelEnd;
        else if (Holds(from_left - clip.FadeInPixels(), clip))
            spot.handle = tccFadeIn;
        else if (Holds(from_right - clip.FadeOutPixels(), clip))
            spot.handle = tccFadeOut;
        return spot.handle.has_value();
    }

    bool AtEdge(int inwards, const TKIVSelection3& clip) const
    {
        // Inside, distances 0 to 2 count as the edge. Outside, -1 to -5 do, unless another clip
        // has the place.
        if (inwards >= 0)
            return inwards < kInside;
        return inwards > -kOutside && std::ranges::none_of(clips_, [&](auto* other) {
            return other != &clip && other->RectOn(track_).Has(place_);
        });
    }
    bool Holds(int inwards, const TKIVSelection3& clip) const
    {
        return clip.FadeEnabled() && inwards >= 0 && inwards < kFadeHandle && clip.RectOn(track_).Has(place_);
    }

    std::vector<TKIVSelection3*> clips_;
    TRect const track_;
    TPoint const place_;
};

}

Spot SpotAt(const TKIVTimeLine3& timeline, TPoint place)
{
    Spot spot;
    TRect rect;
    for (auto const& placed : timeline.PlacedRows())
        if (placed.rect.Has(place)) {
            spot.row = placed.row;
            rect = placed.rect;
            break; // rows that don't scroll come first
        }
    if (!spot.row)
        return spot;

    auto* const track = dynamic_cast<TKIVLine3*>(spot.row);
    int const head = timeline.HeadWidth;
    // With headers 200 wide, x from 193 to 203 takes hold of their width.
    int const edge = std::min(head, rect.right); // in reach also when the window has become narrower
    spot.on_header = track && place.x < head;
    // This comes first, so at the bottom of a row its height wins over the header width and over
    // clips.
    if (timeline.ResizeLine && place.y >= rect.bottom - kRowEdge + 1)
        spot.handle = track ? tccLineHeight : tccGroupHeight;
    else if (track && (timeline.HeadStyle & lhtMouse) && place.x > edge - 8 && place.x < edge + 4)
        spot.handle = tccHeadWidth;
    else if (track && !spot.on_header)
        ClipFinder(*track, rect, place).Find(spot);
    else if (auto* const group = dynamic_cast<TKIVLineGroup3*>(spot.row))
        spot.on_button = group->ExpandButton().Moved(rect.TopLeft()).Has(place);
    return spot;
}

TCursor CursorFor(const Spot& spot)
{
    // SpotAt sets a handle only once it has a row, so Item() isn't null when it is asked here.
    if (!spot.handle || !spot.Item()->Enabled())
        return crDefault;
    switch (*spot.handle) {
    case tccHeadWidth:
        return crHorizontal;
    case tccLineHeight:
    case tccGroupHeight:
    case tccEnvelopeLine:
        return crVertical;
    case tccSelStart:
        return crLeftEdge;
    case tccSelEnd:
        return crRightEdge;
    case tccFadeIn:
        return crFadeIn;
    case tccFadeOut:
        return crFadeOut;
    case tccEnvelopePoint:
        return crAnywhere;
    case tccSelMove:
        return crOpenHand;
    }
    return crDefault;
}

}
