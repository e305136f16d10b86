#pragma once

#include "platform/ui/widgets/image.h"
#include "rtf_parser.h"

#include <cmath>

namespace common {

// Shows the text of an RTF document over a picture. It moves up like credits and comes again from below, without an
// end. The text can be held and dragged; the wheel changes its speed.
class TKVZDocumentView : public TCustomControl {
public:
    explicit TKVZDocumentView(TComponent* owner);

    std::string FileName = "License Agreement.rtf";
    Property<TBitmap> PictureBack{this, {}};
    void SetPicture(const TImage& image) { PictureBack = *image.Picture; }
    Property<bool> PictureStretch{this, true}; // else it stands in the middle
    int ScrollSpeed = 5; // pixels a second; downwards when negative
    int MaxStep() const { return max_step_; } // the speed that the wheel can reach
    void SetMaxStep(int speed);
    int HideDelay() const { return hide_delay_; } // kept for forms that set it; nothing is hidden
    void SetHideDelay(int delay);
    // Faster upwards by so many pixels a second. It first stands still where the direction would change, and for one
    // step more.
    void UpdateScrollSpeed(int step);
    // By one step, as a turn of the wheel does; false while the text stands still.
    bool UpdateScrollSpeedOnMouseWheel(int delta);
    // Take the focus with a click, and when it begins.
    bool ControlScrollSpeedOnClick = false;
    bool ControlScrollSpeedOnExecute = false;

    void Execute(); // reads the file and begins
    void Stop();
    void Pause(); // and goes on
    // A file that is missing changes nothing, a damaged one has no text.
    void LoadDocument();

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { Hold(false); }
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    void Paint() override;
    void Resize() override;
    void FontChanged() override { LayOut(); }

private:
    void LayOut();
    void Hold(bool held);
    void Run(bool running);
    void Move(TComponent*);
    int Row() const { return static_cast<int>(std::floor(position_)); }
    void MoveTo(double position);

    std::string document_;
    RFTParser text_;
    double position_ = 0; // the row of the text at the top edge
    int max_step_ = 30;
    int hide_delay_ = 0;
    bool running_ = false;
    bool held_ = false;
    int grip_ = 0; // the row of the text that is held
    bool stopped_by_wheel_ = false;
    TTimer timer_{25, {this, &TKVZDocumentView::Move}};
};

}
