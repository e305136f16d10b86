#include "clip.h"

#include "look.h"
#include "rows.h"
#include "timeline.h"

namespace pictoreel {

static bool FadesFit(double first, double second, double length)
{
    constexpr double kRounding = 0.0001;
    return first >= 0 && second >= 0 && first + second <= length + kRounding;
}

TKIVSelection3::TKIVSelection3(TKIVTimeLine3& timeline) : TKIVDrawItem3(timeline)
{
    SetSkinName("KIVSelection");
}

void TKIVSelection3::Leave()
{
    line_ = nullptr;
    TKIVDrawItem3::Leave();
}

TKIVDrawItem3* TKIVSelection3::OwnerItem() const
{
    return line_;
}

const TFont* TKIVSelection3::OwnFont() const
{
    TFont const* const own = TKIVDrawItem3::OwnFont();
    return own || !line_ ? own : line_->OwnFont();
}

int TKIVSelection3::Index() const
{
    return line_ ? line_->IndexOf(this) : -1;
}

// Times.

void TKIVSelection3::SetPos(double start, double end)
{
    if (start == start_ && end == end_)
        return;
    double const shortest = fade_in_ + fade_out_;
    if (end - start < shortest) {
        if (start != start_)
            start = end - shortest;
        else
            end = start + shortest;
    }
    // A clip that moves as a whole takes its curves with it.
    if (curves_begin_ && end - start != Length())
        *curves_begin_ += start - start_;
    bool const reorder = std::exchange(start_, start) != start;
    end_ = end;
    if (reorder && line_)
        line_->IndexSelectionList();
    RedrawMe();
}

void TKIVSelection3::SetFadeIn(double length)
{
    double const other = LinkedFades ? length : fade_out_;
    if (!FadesFit(length, other, Length()))
        return;
    fade_out_ = other;
    Set(fade_in_, length);
}

void TKIVSelection3::SetFadeOut(double length)
{
    double const other = LinkedFades ? length : fade_in_;
    if (!FadesFit(length, other, Length()))
        return;
    fade_in_ = other;
    Set(fade_out_, length);
}

TKIVSelection3::Times TKIVSelection3::Propose(TKIVTLSelChanging kind, Times times)
{
    if (line_)
        TimeLine().OnSelectionChangeing(
            &TimeLine(), kind, line_, this, times.start, times.end, times.fade_in, times.fade_out);
    return times;
}

void TKIVSelection3::SetTimes(const Times& times)
{
    if (times == GetTimes())
        return;
    double fade_in = times.fade_in, fade_out = times.fade_out;
    if (LinkedFades && fade_in != fade_in_)
        fade_out = fade_in;
    else if (LinkedFades && fade_out != fade_out_)
        fade_in = fade_out;
    if (FadesFit(fade_in, fade_out, times.end - times.start)) {
        fade_in_ = fade_in;
        fade_out_ = fade_out;
    }
    SetPos(times.start, times.end);
    RedrawMe();
}

void TKIVSelection3::TellChange(TKIVTLSelChanging kind)
{
    if (line_)
        TimeLine().OnSelectionChange(&TimeLine(), kind, line_, this, start_, end_, fade_in_, fade_out_);
}

// Curves.

TKIVEnvelope3* TKIVSelection3::AddEnvelope(TKIVTLEnvelopeType type, double start_value, double end_value)
{
    auto* const envelope = envelopes_.emplace_back(std::make_unique<TKIVEnvelope3>(*this, type)).get();
    envelope->AddPoint(0, start_value);
    envelope->AddPoint(Length(), end_value);
    SetActiveEnvelope(envelope);
    return envelope;
}

TKIVEnvelope3* TKIVSelection3::GetEnvelope(int index) const
{
    return index >= 0 && index < GetEnvelopeCount() ? envelopes_[index].get() : nullptr;
}

TKIVEnvelope3* TKIVSelection3::GetEnvelopeByCoordinate(int x, int y, int& first, int& second) const
{
    first = second = -1;
    for (auto& envelope : envelopes_)
        if (auto const hit = envelope->HitTest({x, y}, TRect::At({}, DrawRect().Size()))) {
            second = std::max(hit.point, hit.segment);
            first = hit.point >= 0 ? second : second - 1;
            return envelope.get();
        }
    return nullptr;
}

void TKIVSelection3::DeleteEnvelope(int index)
{
    if (!GetEnvelope(index))
        return;
    envelopes_.erase(envelopes_.begin() + index);
    if (!active_envelope_)
        active_envelope_ = GetEnvelope(std::min(index, GetEnvelopeCount() - 1));
    RedrawMe();
}

void TKIVSelection3::ClearEnvelope()
{
    envelopes_.clear();
    RedrawMe();
}

void TKIVSelection3::SetActiveEnvelope(TKIVEnvelope3* envelope)
{
    active_envelope_ = envelope;
    RedrawMe();
}

void TKIVSelection3::MoveEdges(const Times& times)
{
    if (times.start != start_ || times.end != end_)
        curves_begin_ = curves_begin_.value_or(0);
    SetTimes(times);
}

void TKIVSelection3::TrimCurves()
{
    auto const begin = std::exchange(curves_begin_, std::nullopt);
    for (int i = 0; begin && i < GetEnvelopeCount(); i++)
        GetEnvelope(i)->Trim(*begin, *begin + Length());
}

void TKIVSelection3::AnnounceFinish()
{
    Announce(scFinish);
    TrimCurves();
}

// Place and look.

TRect TKIVSelection3::DrawRect() const
{
    TRect const track = line_ && Visible() ? line_->DrawRect() : TRect();
    return track.Empty() ? track : RectOn(track);
}

TRect TKIVSelection3::PaintRect() const
{
    TRect rect = TKIVDrawItem3::PaintRect();
    rect.left = std::max<int>(rect.left, TimeLine().HeadWidth);
    return rect;
}

TRect TKIVSelection3::RectOn(const TRect& track) const
{
    if (!line_)
        return {};
    TRect const band = line_->ClipBand(track);
    return {TimeLine().PixelOf(start_), band.top, TimeLine().PixelOf(end_), band.bottom};
}

int TKIVSelection3::FadeInPixels() const
{
    return TimeLine().PixelsOf(fade_in_);
}

int TKIVSelection3::FadeOutPixels() const
{
    return TimeLine().PixelsOf(fade_out_);
}

void TKIVSelection3::Paint(TCanvas& canvas, const TRect& rect, const TRect& view)
{
    look::PaintClip(canvas, *this, rect, view);
    TColor const fades = look::FadeColor(*this);
    if (fade_enabled_ && fade_in_ > 0)
        DrawDotVertLineRect(canvas, rect.left + FadeInPixels(), 0, view.bottom, 0, fades);
    if (fade_enabled_ && fade_out_ > 0)
        DrawDotVertLineRect(canvas, rect.right - FadeOutPixels() - 1, 0, view.bottom, 0, fades);
    TRect text = view.Inset(4, 2);
    if (line_) // unless a handler has just taken it away
        text.left = std::max(text.left, rect.left + TimeLine().PixelsOf(line_->CoveredUntil(*this) - start_) + 4);
    look::PaintText(canvas, *this, text, TimeLine().TLTextAlign);
}

void TKIVSelection3::PaintAfter(TCanvas& canvas, const TRect& rect, const TRect& view)
{
    TRect times = rect;
    times.left -= TimeLine().PixelsOf(curves_begin_.value_or(0));
    for (auto& envelope : envelopes_)
        envelope->Draw(canvas, times, view);
}

}
