#pragma once

#include "envelope.h"
#include "item.h"

#include <memory>

namespace pictoreel {

// What the built-in look tells clips apart by.
enum TKIVClipLook { clPictures, clTexts, clSound };

// One object on a track: the time from its start to its end, in the ruler's unit. Its fades lie inside and never
// overlap; curves may lie on it.
class TKIVSelection3 : public TKIVDrawItem3 {
public:
    explicit TKIVSelection3(TKIVTimeLine3& timeline);
    TKIVLine3* Line() const { return line_; }
    TKIVDrawItem3* OwnerItem() const override;
    const TFont* OwnFont() const override;
    int Index() const; // on its track

    double StartPos() const { return start_; }
    double EndPos() const { return end_; }
    double Length() const { return end_ - start_; }
    // A clip is never shorter than its fades: the edge that moved gives way.
    void SetPos(double start, double end);
    void SetStartPos(double start) { SetPos(start, end_); }
    void SetEndPos(double end) { SetPos(start_, end); }
    void Move(double start) { SetPos(start, start + Length()); }

    double FadeIn() const { return fade_in_; }
    double FadeOut() const { return fade_out_; }
    // Refused when it does not fit beside the other fade. With LinkedFades both are set.
    void SetFadeIn(double length);
    void SetFadeOut(double length);
    bool LinkedFades = false;
    // Whether the fades show and can be dragged.
    bool FadeEnabled() const { return fade_enabled_; }
    void SetFadeEnabled(bool enabled) { Set(fade_enabled_, enabled); }

    // A clip with a negative SnapIndex is never snapped. One whose AlignGroup is not 0 attracts only clips with this
    // SnapIndex.
    int SnapIndex = 0;
    int AlignGroup = 0;

    TKIVClipLook Look() const { return look_; }
    void SetLook(TKIVClipLook look) { Set(look_, look); }

    // Curves. One is active: it is changed first where several lie.
    TKIVEnvelope3* AddEnvelope(TKIVTLEnvelopeType type, double start_value, double end_value);
    int GetEnvelopeCount() const { return static_cast<int>(envelopes_.size()); }
    TKIVEnvelope3* GetEnvelope(int index) const;
    // The one at a place in the clip, with its points around there: twice the same when it is one.
    TKIVEnvelope3* GetEnvelopeByCoordinate(int x, int y, int& first, int& second) const;
    void DeleteEnvelope(int index);
    void ClearEnvelope();
    TKIVEnvelope3* ActiveEnvelope() const { return active_envelope_; }
    void SetActiveEnvelope(TKIVEnvelope3* envelope);

    TRect DrawRect() const override;
    TRect PaintRect() const override;
    int GetWidth() const { return DrawRect().Width(); }
    // On a track that lies there.
    TRect RectOn(const TRect& track) const;
    // From the clip's edges, in pixels.
    int FadeInPixels() const;
    int FadeOutPixels() const;

    // A change that the mouse makes goes to OnSelectionChangeing first, which may correct it. A clip off its track
    // tells nobody.
    struct Times {
        double start, end, fade_in, fade_out;
        bool operator==(const Times&) const = default;
    };
    Times GetTimes() const { return {start_, end_, fade_in_, fade_out_}; }
    Times Propose(TKIVTLSelChanging kind, Times times);
    // The same for a step that brings no change of its own: corrections are applied.
    void Announce(TKIVTLSelChanging kind) { MoveEdges(Propose(kind, GetTimes())); }
    // All at once. Fades that don't fit into the new length are refused.
    void SetTimes(const Times& times);
    // While an edge moves, curves stay where they are; then they are cut or held to the clip's length.
    void MoveEdges(const Times& times);
    void TrimCurves();
    // The last step of a change: curves follow what it corrects.
    void AnnounceFinish();
    void TellChange(TKIVTLSelChanging kind);

protected:
    void Leave() override;
    void Paint(TCanvas& canvas, const TRect& rect, const TRect& view) override;
    void PaintAfter(TCanvas& canvas, const TRect& rect, const TRect& view) override;

private:
    friend TKIVLine3;

    TKIVLine3* line_ = nullptr;
    double start_ = 0;
    double end_ = 0;
    double fade_in_ = 0;
    double fade_out_ = 0;
    bool fade_enabled_ = true;
    TKIVClipLook look_ = clPictures;
    std::vector<std::unique_ptr<TKIVEnvelope3>> envelopes_;
    Ref<TKIVEnvelope3> active_envelope_;
    std::optional<double> curves_begin_; // the time of the curves at which the clip starts, until they are trimmed
};

}
