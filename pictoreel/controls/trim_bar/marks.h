#pragma once
// What a trim bar shows on its range.

#include "platform/ui/core/collection.h"

#include <stdexcept>

namespace pictoreel {

// A part of the range. A fade leads from SPos to FIN, another one from FOUT to EPos; without fades FIN stays at SPos
// and FOUT at EPos.
class TKVZMTSelection {
public:
    int SPos() const { return at_.start; }
    int EPos() const { return at_.end; }
    int FIN() const { return at_.fade_in; }
    int FOUT() const { return at_.fade_out; }
    bool UseFade() const { return use_fade_; }

    // What would pass the next position is refused.
    void SetSPos(int position);
    void SetEPos(int position);
    void SetFIN(int position);
    void SetFOUT(int position);
    void SetPositions(int start, int end, int fade_out, int fade_in);

    // What the mouse can't drag.
    bool LockStart = false;
    bool LockEnd = false;
    bool LockFade = false;

    ui::Closure<void()> OnChange;

private:
    friend class TKVZMTSelections;
    struct Positions {
        int start, fade_in, fade_out, end;
        bool operator==(const Positions&) const = default;
    };
    void Set(const Positions& positions);

    Positions at_{};
    bool use_fade_ = false;
};

// A point on the range.
class TKVZMTMarker {
public:
    int Value() const { return value_; }
    void SetValue(int value);
    // Can't be dragged; a click on it takes the thumb there.
    bool Fixed() const { return fixed_; }
    void SetFixed(bool fixed);

    ui::Closure<void()> OnChange;

private:
    int value_ = 0;
    bool fixed_ = false;
};

template <class Mark>
class TrimMarks : public ui::TCollection<Mark> {
public:
    // An index behind the end is an error.
    Mark* Insert(int index, std::unique_ptr<Mark> mark = std::make_unique<Mark>())
    {
        if (index < 0 || index > this->Count())
            throw std::out_of_range("There is no place " + std::to_string(index) + " in the list");
        mark->OnChange = [this, changed = mark.get()] { this->Changed(changed); };
        return ui::TCollection<Mark>::Insert(index, std::move(mark));
    }
};

using TKVZMTMarkers = TrimMarks<TKVZMTMarker>;

// In the order of their times.
class TKVZMTSelections : public TrimMarks<TKVZMTSelection> {
public:
    bool UseFade() const { return use_fade_; }
    void SetUseFade(bool use); // for all of them

    TKVZMTSelection* Insert(int index);
    // In two at a position inside; false when it is not.
    bool Split(int index, int position);

private:
    bool use_fade_ = false;
};

}
