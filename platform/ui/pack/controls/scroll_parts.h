#pragma once

#include "platform/ui/pack/controls/parts.h"
#include "platform/ui/widgets/scroll_bar.h"

namespace ui {

// Two arrows, and between them a thumb that shows where a position lies in its range. Each kind of scroll bar says how
// long the thumb is, and draws itself.
template <std::derived_from<TWinControl> Base>
class ScrollBarControl : public PartsControl<Base> {
public:
    explicit ScrollBarControl(TComponent* owner) : PartsControl<Base>(owner) { this->ControlStyle = csCaptureMouse; }

    Property<TScrollBarKind> Kind{this, sbHorizontal};
    Property<int> Min{this, 0, &ScrollBarControl::MinChanged};
    Property<int> Max{this, 100, &ScrollBarControl::Settle};
    Property<int> Position{this, 0, &ScrollBarControl::Settle};
    int SmallChange = 1;
    int LargeChange = 10;

    TNotifyEvent OnChange; // of the position, by whomever

    // How long the arrows at the ends are.
    virtual int ArrowLength() const = 0;

    void MouseMove(TShiftState shift, int x, int y) override
    {
        PartsControl<Base>::MouseMove(shift, x, y);
        if (this->PressedPart() != kThumb)
            return;
        auto const [from, to] = Track();
        auto const thumb = Thumb();
        int const room = to - from - (thumb.to - thumb.from);
        if (room > 0)
            Position = Min + MulDiv(std::clamp(Along({x, y}) - grip_ - from, 0, room), Range(), room);
    }

protected:
    enum Part { kArrowBack, kPageBack, kThumb, kPageOn, kArrowOn, kPartCount };
    struct Span {
        int from;
        int to;
    };

    // How far the position can go from Min.
    virtual int Range() const { return Limited(int64_t(Max) - Min, 0, INT32_MAX); }
    // There is no thumb when it would fill the track.
    virtual int ThumbLength(int track) const = 0;
    virtual Span Track() const { return {ArrowLength(), Length() - ArrowLength()}; }

    int Along(TPoint place) const { return Kind == sbVertical ? place.y : place.x; }
    int Length() const { return Along({this->Width(), this->Height()}); }
    // Where it lies; empty when there is no room for it.
    TRect PartRect(int part) const
    {
        auto const [thumb_from, thumb_to] = Thumb();
        int const arrow = ArrowLength();
        int const edges[] = {0, arrow, thumb_from, thumb_to, Length() - arrow, Length()};
        return Kind == sbVertical ? TRect{0, edges[part], this->Width(), edges[part + 1]}
                                  : TRect{edges[part], 0, edges[part + 1], this->Height()};
    }
    void ScrollBy(int64_t way) { Position = Limited(Position + way, Min, int64_t(Min) + Range()); }
    // A least position above the greatest one takes that along, unless a kind of bar says otherwise.
    virtual void MinChanged() { Settle(); }
    void Settle()
    {
        this->Invalidate();
        Max = std::max<int>(Min, Max);
        int const position = Limited(Position, Min, int64_t(Min) + Range());
        if (position != Position)
            Position = position;
        else if (std::exchange(told_, position) != position)
            OnChange(this);
    }

    TSkinState State(int part) const override
    {
        return part == kThumb && this->PressedPart() == kThumb ? skDown : PartsControl<Base>::State(part);
    }
    int PartAt(TPoint place) const override
    {
        // Where no thumb has room, there are no pages either.
        bool const has_pages = !PartRect(kThumb).Empty();
        for (int part = 0; part < kPartCount; part++)
            if (PartRect(part).Has(place) && (has_pages || part != kPageOn))
                return part;
        return this->kNoPart;
    }
    void PartPressed(int part) override
    {
        grip_ = Along(this->Pointer()) - Thumb().from;
        int64_t const ways[] = {-int64_t(SmallChange), -int64_t(LargeChange), 0, LargeChange, SmallChange};
        if (part != this->kNoPart)
            ScrollBy(ways[part]);
    }
    bool Repeats(int part) const override { return part != kThumb && part == this->HotPart(); }

private:
    static int Limited(int64_t value, int64_t least, int64_t most)
    {
        return static_cast<int>(std::clamp(value, least, most));
    }
    Span Thumb() const
    {
        auto const [from, to] = Track();
        int const length = ThumbLength(to - from);
        if (length >= to - from)
            return {from, from};
        int const start = from + (Range() > 0 ? MulDiv(to - from - length, Position - Min, Range()) : 0);
        return {start, start + length};
    }

    int told_ = 0; // the last position that OnChange came for
    int grip_ = 0; // from the thumb's start to where it was gripped
};

}
