/*
 * Lets the text of a document glide over a picture, driven by a timer. The bytes read from the
 * file are kept, so that a change of size or font can lay them out again. The scroll position is a
 * fractional row, of which the whole part is drawn. Running and being held are separate states,
 * and the timer ticks only while the text runs and is not held. Wheel and mouse act on the same
 * speed and position that the timer uses.
 */
#include "document_view.h"

#include "hand_cursor.h"
#include "platform/base/files.h"

namespace common {
namespace {

constexpr TCursor kOpenHand = 1;
constexpr TCursor kClosedHand = 2;

}

TKVZDocumentView::TKVZDocumentView(TComponent* owner) : TCustomControl(owner)
{
    Screen().Cursors.try_emplace(kOpenHand, HandCursor(false));
    Screen().Cursors.try_emplace(kClosedHand, HandCursor(true));
    Cursor = kOpenHand;
    Font = TFont{"Arial", -9, {}};
}

void TKVZDocumentView::SetMaxStep(int speed)
{
    if (speed > 0)
        max_step_ = speed;
}

void TKVZDocumentView::SetHideDelay(int delay)
{
    if (delay >= 0)
        hide_delay_ = delay;
}

// The document.

void TKVZDocumentView::LoadDocument()
{
    auto document = base::ReadFile(FileName);
    if (!document)
        return;
    document_ = std::move(*document);
    LayOut();
    position_ = -Height();
}

void TKVZDocumentView::LayOut()
{
    // Only the width matters for breaking lines, so one row of pixels is enough to measure on.
    TBitmap line(Width(), 1);
    TCanvas canvas(line);
    canvas.Font = Font;
    text_.Read(document_, canvas);
    Invalidate();
}

// What was seen stays in view.
void TKVZDocumentView::Resize()
{
    // Taken before LayOut replaces it: row 100 of 400 becomes row 150 when narrower lines make the
    // text 600 high. Without any text there is no ratio to use.
    int const height = text_.Height();
    LayOut();
    if (height > 0)
        position_ *= static_cast<double>(text_.Height()) / height;
    TCustomControl::Resize();
}

// Scrolling.

void TKVZDocumentView::Execute()
{
    if (ControlScrollSpeedOnExecute)
        SetFocus();
    if (running_)
        return;
    LoadDocument();
    Run(true);
}

void TKVZDocumentView::Stop()
{
    Run(false);
}

void TKVZDocumentView::Pause()
{
    Run(!running_);
}

void TKVZDocumentView::Run(bool running)
{
    running_ = running;
    timer_.SetEnabled(running_ && !held_);
}

void TKVZDocumentView::Hold(bool held)
{
    held_ = held;
    Cursor = held ? kClosedHand : kOpenHand;
    Run(running_);
}

void TKVZDocumentView::Move(TComponent*)
{
    // At speed 5 a tick of 25 ms adds 0.125, so only every eighth tick or so changes the row and
    // repaints.
    double position = position_ + ScrollSpeed * timer_.Interval() / 1000.0;
    // Out of sight, wherever it was dragged.
    if (position > text_.Height() || position <= -Height())
        position = ScrollSpeed < 0 ? text_.Height() : -Height();
    MoveTo(position);
}

void TKVZDocumentView::MoveTo(double position)
{
    int const before = Row();
    position_ = position;
    if (Row() != before)
        Invalidate();
}

void TKVZDocumentView::UpdateScrollSpeed(int step)
{
    // From 1, a step of -1 reaches 0 and sets the flag; the second step only clears the flag, and
    // the third gives -1.
    int const speed = ScrollSpeed + step;
    bool const turns = ScrollSpeed > 0 ? speed <= 0 : ScrollSpeed < 0 && speed >= 0;
    if (turns) {
        ScrollSpeed = 0;
        stopped_by_wheel_ = true;
    } else if (!std::exchange(stopped_by_wheel_, false))
        ScrollSpeed = std::clamp(speed, -max_step_, max_step_);
}

void TKVZDocumentView::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (ControlScrollSpeedOnClick)
        SetFocus();
    if (button == mbLeft) {
        // Pressed at y 50 with row 10 on top, the grip is 60. At y 40 row 20 belongs on top, so
        // the text follows the pointer upwards and keeps that direction afterwards.
        grip_ = y + Row();
        Hold(true);
    }
    TCustomControl::MouseDown(button, shift, x, y);
}

void TKVZDocumentView::MouseMove(TShiftState shift, int x, int y)
{
    if (int const row = grip_ - y; held_ && row != Row()) {
        ScrollSpeed = row > Row() ? std::abs(ScrollSpeed) : -std::abs(ScrollSpeed);
        MoveTo(row);
    }
    TCustomControl::MouseMove(shift, x, y);
}

void TKVZDocumentView::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft)
        Hold(false);
    TCustomControl::MouseUp(button, shift, x, y);
}

bool TKVZDocumentView::UpdateScrollSpeedOnMouseWheel(int delta)
{
    if (!timer_.Enabled() || delta == 0)
        return false;
    UpdateScrollSpeed(delta > 0 ? 1 : -1);
    return true;
}

bool TKVZDocumentView::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    return TCustomControl::MouseWheel(shift, delta, place) || UpdateScrollSpeedOnMouseWheel(delta);
}

void TKVZDocumentView::Paint()
{
    const TBitmap& back = PictureBack;
    canvas_.FillRect(ClientRect(), clWhite);
    if (PictureStretch)
        canvas_.SmoothDraw(ClientRect(), back, back.Area());
    else
        canvas_.Draw((Width() - back.Width()) / 2, (Height() - back.Height()) / 2, back);
    canvas_.Font = Font;
    text_.Draw(canvas_, Row());
}

}
