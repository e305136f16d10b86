// What a form with 500 controls costs, and a long text. A picture of the screen has 16 ms.

#include "platform/ui/host/headless/headless.h"
#include "platform/ui/widgets/memo.h"

#include <benchmark/benchmark.h>

namespace {

using namespace ui;

// A control that changes its colour under the pointer. Light() sets the colour and Paint() fills
// with it, so going from one cell to another gives two cells to redraw.
class Cell : public TWinControl {
public:
    using TWinControl::TWinControl;

    void MouseEnter() override { Light(clHighlight); }
    void MouseLeave() override { Light(clBtnFace); }

protected:
    void Paint() override
    {
        // The background has to come first, as it would cover the frame and the text.
        canvas_.FillRect(ClientRect(), Color);
        canvas_.FrameRect(ClientRect(), clBtnShadow);
        canvas_.TextOut(4, 4, Name);
    }

private:
    void Light(TColor color) { Color = color; }
};

class Grid {
public:
    Grid()
    {
        HeadlessHost::Install();
        form.SetBounds(0, 0, 1000, 800);
        for (int i = 0; i < 500; i++) {
            auto* cell = new Cell(&form);
            cell->Name = "Cell";
            cell->SetParent(&form);
            // 20 cells in a row, 50 by 32 pixels apart, with gaps of 2. The last, number 499, is
            // at 950, 768 and ends at 998, 798, just inside the form.
            cell->SetBounds(i % 20 * 50, i / 20 * 32, 48, 30);
            cells.push_back(cell);
        }
        form.Show();
        Application().ProcessMessages();
    }

    TForm form{nullptr};
    std::vector<Cell*> cells;
};

void PointerMove(benchmark::State& state)
{
    Grid grid;
    int x = 0;
    for (auto _ : state) {
        x = (x + 1) % 40;
        // The pointer moves between 502 and 541. The cell there goes from 500 to 548, and its row
        // from 384 to 414, so it stays on one cell and no colour changes.
        grid.form.Input().PointerMoved({502 + x, 402}, {});
        Application().ProcessMessages();
    }
}
BENCHMARK(PointerMove);

void PointerOntoAnotherControl(benchmark::State& state)
{
    Grid grid;
    int x = 0;
    for (auto _ : state) {
        // One column further each time, 10 pixels into the cell and never in a gap. Each round
        // leaves one cell and enters another, and after 20 it starts over.
        x = (x + 50) % 1000;
        grid.form.Input().PointerMoved({x + 10, 402}, {});
        Application().ProcessMessages();
    }
}
BENCHMARK(PointerOntoAnotherControl);

void RedrawAll(benchmark::State& state)
{
    Grid grid;
    for (auto _ : state) {
        // All 500 cells are marked first and then drawn in one go, as when a whole window has to
        // appear.
        for (Cell* cell : grid.cells)
            cell->Invalidate();
        Application().ProcessMessages();
    }
}
BENCHMARK(RedrawAll)->Unit(benchmark::kMillisecond);

void TypeInLongMemo(benchmark::State& state)
{
    HeadlessHost::Install();
    TForm form{nullptr};
    form.SetBounds(0, 0, 600, 400);
    // Declared after the form that owns it, so it is destroyed first, while the form is still
    // there.
    TMemo memo{&form};
    memo.SetParent(&form);
    memo.SetBounds(0, 0, 600, 400);
    memo.ScrollBars = ssVertical;
    constexpr int kLines = 10000;
    std::string text;
    for (int i = 0; i < kLines; i++)
        text += "Eleven days of rain, and day " + std::to_string(i) + "\n";
    memo.SetText(text);
    form.Show();
    memo.SetFocus();
    // The caret goes to the middle, so about 5000 lines lie behind each letter that is typed.
    memo.SetSelStart(static_cast<int>(text.size()) / 2);
    Application().ProcessMessages();
    for (auto _ : state) {
        // The letters stay in the text, so the line with the caret grows by one letter a round.
        form.Input().TextEntered("a");
        Application().ProcessMessages();
    }
}
BENCHMARK(TypeInLongMemo)->Unit(benchmark::kMillisecond);

}
