#pragma once

#include "kvzskinlinks.h"
#include "styles.h"

namespace disctorch {

enum TKVZViewMode { pvmTitle, pvmStretch, pvmMosaic }; // once, stretched, in tiles

// One picture that several controls show on their faces.
class TKVZShareImage : public SkinLinked<TComponent> {
public:
    using SkinLinked::SkinLinked;
    ~TKVZShareImage() override { UpdateImage(); }

    Property<TBitmap> Picture{this, {}, &TKVZShareImage::UpdateImage};
    Property<TBitmap> MaskPicture{this, {}, &TKVZShareImage::UpdateImage}; // grey, of the same size: white shows all
    Property<TKVZViewMode> ViewMode{this, pvmTitle, &TKVZShareImage::UpdateImage};
    // Where the picture stands, or the tiles begin.
    Property<TKVZPositionCaption> Alignmen{this, pLeft, &TKVZShareImage::UpdateImage};
    Property<TVerticalAlignment> Layout{this, taAlignTop, &TKVZShareImage::UpdateImage};
    // From the side where a single picture stands.
    Property<int> XOffset{this, 0, &TKVZShareImage::UpdateImage};
    Property<int> YOffset{this, 0, &TKVZShareImage::UpdateImage};

    void Draw(TCanvas& canvas, const TRect& rect) const;

    // Told to the controls that show it, also when it goes.
    Signal<> OnChange;
    void UpdateImage() { OnChange(); }
};

}
