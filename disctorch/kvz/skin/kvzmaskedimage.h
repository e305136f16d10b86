#pragma once

#include "kvzskinlinks.h"

#include "platform/ui/widgets/image.h"

namespace disctorch {

using namespace ui;

// A picture with soft edges from a grey mask of the same size: white shows all. With one it always has its own size and
// stands at the top left. Other controls may stand on it, and any button of the mouse clicks it.
class TKVZMaskedImage : public SkinLinked<PictureControl<TCustomControl>> {
public:
    explicit TKVZMaskedImage(TComponent* owner);

    Property<TBitmap> MaskPicture{this, {}};
    Property<bool> AutoSiz{this, true, &TKVZMaskedImage::PictureChanged}; // as large as the picture

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;

protected:
    void PictureChanged() override;
    void Resize() override;
    void Paint() override;
};

}
