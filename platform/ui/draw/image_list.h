#pragma once

#include "canvas.h"

#include "platform/ui/core/component.h"

namespace ui {

// Pictures of one size, by number.
class TImageList : public TComponent {
public:
    explicit TImageList(TComponent* owner, int width = 16, int height = 16)
        : TComponent(owner)
        , size_{width, height} { }
    ~TImageList() override;

    int Width() const { return size_.width; }
    int Height() const { return size_.height; }
    // Another size empties the list.
    void SetSize(int width, int height);

    int Count() const { return static_cast<int>(pictures_.size()); }
    // One picture, or a row of them from the left. Smaller ones are see-through around, larger ones are cut.
    int Add(const TBitmap& pictures);
    // The same, with every pixel of one colour see-through.
    int AddMasked(const TBitmap& pictures, TColor transparent);
    void Clear();
    // An empty bitmap for an index out of range.
    const TBitmap& operator[](int index) const;

    // Greyed when not enabled. An index out of range draws nothing.
    void Draw(TCanvas& canvas, int x, int y, int index, bool enabled = true) const;
    // Half the picture, half the colour: a selected item's.
    void DrawBlended(TCanvas& canvas, int x, int y, int index, TColor blend) const;

    // Told when pictures change, and when the list goes.
    Signal<> OnChange;

private:
    TSize size_;
    std::vector<TBitmap> pictures_;
};

}
