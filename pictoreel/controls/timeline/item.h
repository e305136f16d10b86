#pragma once

#include "kinds.h"

namespace pictoreel {

// What lies on a timeline: a row, or a clip on a track. It belongs to its timeline for good and is deleted by it.
class TKIVDrawItem3 : public TComponent {
public:
    explicit TKIVDrawItem3(TKIVTimeLine3& timeline) : TComponent(nullptr), timeline_(timeline) { }
    TKIVTimeLine3& TimeLine() const { return timeline_; }
    // The track of a clip, the group of a track.
    virtual TKIVDrawItem3* OwnerItem() const { return nullptr; }

    const std::string& Caption() const { return caption_; }
    void SetCaption(std::string caption) { Set(caption_, std::move(caption)); }
    // The timeline's, unless it or, for a clip, its track has one of its own.
    const TFont& Font() const;
    virtual const TFont* OwnFont() const { return font_ ? &*font_ : nullptr; }
    void SetFont(const TFont& font) { Set(font_, std::optional(font)); }
    bool Visible() const { return visible_; }
    void SetVisible(bool visible);
    // False also while its owner is not.
    bool Enabled() const;
    void SetEnabled(bool enabled);
    bool Selected() const;
    // Refused while it is not enabled.
    void SetSelected(bool selected);
    // The section of the skin that it is drawn from.
    const std::string& SkinName() const { return skin_name_; }
    void SetSkinName(std::string name) { Set(skin_name_, std::move(name)); }
    // Of its text; without one of its own it is the timeline's, or the left in headers.
    const std::optional<TKVZAlignStyle>& TLTextAlign() const { return alignment_; }
    void SetTLTextAlign(TKVZAlignStyle alignment) { Set(alignment_, std::optional(alignment)); }
    std::string Hint;
    bool ShowHint = true;

    // In the track area; empty while it does not show. Parts of it may lie out of view.
    virtual TRect DrawRect() const = 0;
    // The part of it that is in view.
    virtual TRect PaintRect() const;
    bool IsVisible() const { return !PaintRect().Empty(); }
    // The same in the timeline.
    TRect GetItemRect(bool full = true) const;
    // `rect` is the whole item, `view` what may be drawn on. Whoever listens draws on all of its height, and of a long
    // clip on what is seen.
    void Draw(TCanvas& canvas, const TRect& rect, const TRect& view);
    void RedrawMe();

protected:
    virtual void EnabledChanged() { RedrawMe(); }
    virtual void Paint(TCanvas& canvas, const TRect& rect, const TRect& view) = 0;
    // Over everything, also when somebody else has drawn the item.
    virtual void PaintAfter(TCanvas&, const TRect& /*rect*/, const TRect& /*view*/) { }

    template <class T>
    void Set(T& field, T value)
    {
        if (field == value)
            return;
        field = std::move(value);
        RedrawMe();
    }

private:
    TKIVTimeLine3& timeline_;
    std::string caption_;
    std::optional<TFont> font_;
    std::optional<TKVZAlignStyle> alignment_;
    std::string skin_name_;
    bool visible_ = true;
    bool enabled_ = true;
};

}
