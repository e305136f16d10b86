#pragma once

#include "kinds.h"
#include "platform/ui/core/collection.h"

namespace pictoreel {

// A named point in time on the ruler.
class TKIVMarker3 {
public:
    explicit TKIVMarker3(double value) : value_(value) { }

    double Value() const { return value_; }
    void SetValue(double value) { Set(value_, value); }
    const std::string& Caption() const { return caption_; }
    void SetCaption(std::string caption) { Set(caption_, std::move(caption)); }
    bool Visible() const { return visible_; }
    void SetVisible(bool visible) { Set(visible_, visible); }
    // Its line goes down across all tracks.
    bool FullDraw() const { return full_draw_; }
    void SetFullDraw(bool full) { Set(full_draw_, full); }

    std::string Hint;
    bool Fixed = false; // cannot be dragged; a click on it takes the cursor there

    Closure<void(TKIVMarker3*)> OnChange;

private:
    template <class T>
    void Set(T& field, T value)
    {
        if (field == value)
            return;
        field = std::move(value);
        OnChange(this);
    }

    double value_;
    std::string caption_;
    bool visible_ = true;
    bool full_draw_ = false;
};

// The markers in the order in which they were put, one of them active. OnChange names the marker that came or changed,
// or none when others went or another one is active; their order is nobody's news.
class TKIVMarkers3 : public TCollection<TKIVMarker3> {
public:
    TKIVMarker3* AddMarker(double value) { return InsertMarker(-1, value); }
    // Only in front of a marker that is not the last; else the new one becomes the last.
    TKIVMarker3* InsertMarker(int index, double value)
    {
        auto marker = std::make_unique<TKIVMarker3>(value);
        marker->OnChange = [this](TKIVMarker3* changed) { Changed(changed); };
        TKIVMarker3* const added = marker.get();
        Quietly([&] { Insert(index < 0 || index >= Count() - 1 ? Count() : index, std::move(marker)); });
        Changed(added);
        return added;
    }
    void Move(int from, int to)
    {
        Quietly([&] { TCollection::Move(from, to); });
    }

    int ActivedMarker() const { return active_; }
    void SetActivedMarker(int index)
    {
        if (std::exchange(active_, index) != index)
            Changed(nullptr);
    }

private:
    template <class Change>
    void Quietly(const Change& change)
    {
        auto const listener = std::exchange(OnChange, nullptr);
        change();
        OnChange = listener;
    }

    int active_ = -1;
};

}
