#pragma once

#include "platform/ui/control/form.h"
#include "values.h"

#include <QBackingStore>
#include <QInputMethodEvent>
#include <QWindow>
#include <deque>
#include <functional>

namespace ui {

// What windows report waits here until the toolkit has finished, so that forms may be deleted, loops be nested and
// exceptions thrown while it is told.
class Reports {
public:
    void Add(TForm& form, std::function<void(FormInput&)> report) { waiting_.emplace_back(&form, std::move(report)); }
    void Tell();
    bool Empty() const { return waiting_.empty(); }

private:
    std::deque<std::pair<Ref<TForm>, std::function<void(FormInput&)>>> waiting_;
};

// A form's window on the desktop. It keeps the form's last picture, so the desktop may ask for it at any time.
class QtWindow : public QWindow, public HostWindow {
public:
    QtWindow(TForm& form, Reports& reports);

    void TakeFrame(const TForm& form) override;
    void SetBounds(const TRect& bounds) override;
    void SetVisible(bool visible) override;
    void SetState(int window_state) override;
    void Activate() override;
    void Present(const TBitmap& picture, const TRect& changed) override;
    void SetRegion(const std::optional<TRegion>& region) override;
    void SetCursor(int number) override;
    void SetTextCursor(const TRect& place) override;
    void StackBelow(HostWindow& other) override;
    bool BeginMove() override;

protected:
    bool event(QEvent* event) override;

private:
    void LimitSize();
    void TakeShape(const QRegion& shape);
    // In the form's client area.
    TPoint PlaceOf(const auto& event) const
    {
        return FromQt(event.position()) + form_.WindowBounds().TopLeft() - form_.Bounds().TopLeft();
    }
    void Report(std::function<void(FormInput&)> report) { reports_.Add(form_, std::move(report)); }
    void ReportButton(const QMouseEvent& event);
    void ReportKey(const QKeyEvent& event);
    void ReportText(const QInputMethodEvent& event);
    void ReportFiles(QDropEvent& event);
    void ReportBounds();
    void ReportState();
    void Answer(QInputMethodQueryEvent& query) const;

    TForm& form_;
    Reports& reports_;
    QBackingStore store_{this};
    TRect text_cursor_;
};

}
