#pragma once

#include "form.h"

namespace ui {

// Puts the pictures of a form's controls together. What is seen lies in a list from back to front; only the areas where
// that list or a picture in it has changed are put together anew.
class Composer {
public:
    // Paints what asked for it. Returns the area that changed.
    TRect Update(TForm& form);
    const TBitmap& Picture() const { return picture_; }

private:
    // A control as the form shows it.
    struct Layer {
        TControl* control;
        TPoint place;
        TRect seen; // what its parents and its own size leave of it
        std::optional<TRegion> shape; // narrower than that; mostly none
        bool opaque;

        bool operator==(const Layer&) const = default;
    };
    using Layers = std::vector<Layer>;

    static Layers Visible(TForm& form);
    static void AddForm(Layers& layers, TForm& form, const Layer& parent);
    static void Add(Layers& layers, TControl& control, const Layer& parent);
    void Arrange(TForm& form);
    bool Paint() const;
    void AddDamage(TRect area);
    void AddDifferences(const Layers& now);
    void Compose(const TRect& area);

    Layers layers_;
    int64_t arrangement_ = -1; // that they show
    TBitmap picture_;
    std::vector<TRect> damage_; // apart from each other
};

}
