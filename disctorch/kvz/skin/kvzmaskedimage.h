#pragma once

#include "kvzskinlinks.h"

#include "platform/ui/widgets/image.h"

namespace disctorch {

using namespace ui;

enum TProgressStage { psStarting, psRunning, psEnding };
// The area is the part of the picture that may have changed.
using TProgressEvent = Closure<void(
    TComponent* sender, TProgressStage stage, int percent, bool redraw, const TRect& area, const std::string& message)>;

// A picture with soft edges from a grey mask of the same size: white shows all. With one it always has its own size and
// stands at the top left. Other controls may stand on it, and any button of the mouse clicks it.
class TKVZMaskedImage : public SkinLinked<PictureControl<TCustomControl>> {
public:
    explicit TKVZMaskedImage(TComponent* owner);

    Property<TBitmap> MaskPicture{this, {}};
    Property<bool> AutoSiz{this, true, &TKVZMaskedImage::PictureChanged}; // as large as the picture

    // False when the file gives no picture; then the old one stays.
    bool LoadFromFile(const std::string& path);
    // Shows what has come of the picture while it is loaded: for slow discs, since that takes time of its own.
    bool IncrementalDisplay = false;
    TProgressEvent OnProgress;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;

protected:
    void PictureChanged() override;
    void Resize() override;
    void Paint() override;

private:
    void Progress(TProgressStage stage, int percent);
};

}
