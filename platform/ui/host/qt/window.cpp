/*
 * Joins a form to a desktop window, in both directions. The form's wishes go to the toolkit at
 * once, or to the X server, where there is one, for stacking, input shapes and the state of the
 * pointer. In return, event() turns what happens to the window into small functions that wait in
 * Reports until Tell() runs them on the form's FormInput. File drags are the exception, for the
 * desktop needs an answer immediately. The last picture stays in store_, so an uncovered window is
 * redrawn without the form.
 */
#include "window.h"

#include "keys.h"
#include "platform/base/free_by.h"
#include "platform/ui/control/application.h"
#include "values.h"

#include <QBitmap>
#include <QGuiApplication>
#include <QIcon>
#include <QMimeData>
#include <QPainter>
#include <algorithm>
#include <xcb/shape.h>

namespace ui {
namespace {

// The mask cuts at about half: a pixel with alpha 200 belongs to the region, one with 50 doesn't.
QRegion SolidPart(const TBitmap& picture)
{
    return QBitmap::fromImage(ToQt(picture).createAlphaMask(Qt::ThresholdDither | Qt::AvoidDither));
}

Qt::WindowFlags FlagsOf(const TForm& form)
{
    constexpr Qt::WindowFlags kFixed =
        Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    // A sizeable form keeps the bare type, for which the toolkit picks the usual frame and
    // buttons. Other framed forms get exactly the buttons in kFixed, and a minimize button unless
    // they are dialogs.
    bool const dialog = form.Kind() == fkDialog || form.BorderStyle == bsDialog;
    Qt::WindowFlags flags = dialog ? Qt::Dialog : Qt::Window;
    if (form.BorderStyle == bsNone || form.Frame())
        flags |= Qt::FramelessWindowHint;
    else if (form.BorderStyle != bsSizeable)
        flags |= dialog ? kFixed : kFixed | Qt::WindowMinimizeButtonHint;
    // The desktop manages no window of this kind, so it never becomes the active one.
    if (form.Kind() == fkPopup || form.Kind() == fkTip)
        flags = Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus;
    // These two come last because the case above starts the flags afresh.
    flags.setFlag(Qt::WindowTransparentForInput, form.Kind() == fkTip);
    flags.setFlag(Qt::WindowStaysOnTopHint, form.StayOnTop);
    return flags;
}

QCursor ToQt(TCursor number)
{
    constexpr std::pair<TCursor, Qt::CursorShape> kShapes[] = {{crIBeam, Qt::IBeamCursor},
        {crSizeNESW, Qt::SizeBDiagCursor}, {crSizeNS, Qt::SizeVerCursor}, {crSizeNWSE, Qt::SizeFDiagCursor},
        {crSizeWE, Qt::SizeHorCursor}, {crHourGlass, Qt::WaitCursor}, {crDrag, Qt::DragMoveCursor},
        {crNoDrop, Qt::ForbiddenCursor}, {crHSplit, Qt::SplitHCursor}, {crVSplit, Qt::SplitVCursor},
        {crHandPoint, Qt::PointingHandCursor}};
    // The program's own cursors are looked up first, so one registered under a number in kShapes
    // replaces the toolkit's. A number found in neither place gives the arrow.
    auto const& own = Screen().Cursors;
    if (auto const found = own.find(number); found != own.end())
        return QCursor(
            QPixmap::fromImage(ToQt(found->second.picture)), found->second.hot_spot.x, found->second.hot_spot.y);
    auto const shape = std::ranges::find(kShapes, number, &std::pair<TCursor, Qt::CursorShape>::first);
    return shape == std::end(kShapes) ? Qt::ArrowCursor : shape->second;
}

std::vector<std::string> FilesIn(const QMimeData& data)
{
    std::vector<std::string> paths;
    for (const QUrl& url : data.urls()) {
        // Dragged web addresses also come as URLs, but have no path to pass on.
        if (url.isLocalFile())
            paths.push_back(url.toLocalFile().toStdString());
    }
    return paths;
}

// Nothing where the desktop speaks another protocol.
xcb_connection_t* XServer()
{
    auto* const x = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x ? x->connection() : nullptr;
}

// The window manager puts windows into frames of its own, and only those lie beside each other.
xcb_window_t Outermost(xcb_connection_t* server, xcb_window_t window)
{
    // Climbs until the parent is the root: for a form inside a window manager's frame the result
    // is the frame, for an unmanaged one the window itself. A failed query ends the climb at the
    // last window known.
    while (auto* const family = xcb_query_tree_reply(server, xcb_query_tree(server, window), nullptr)) {
        xcb_window_t const parent = family->parent;
        bool const top = parent == family->root || parent == XCB_NONE;
        // The reply is the caller's to free, so what is needed from it has been copied out above.
        std::free(family);
        if (top)
            break;
        window = parent;
    }
    return window;
}

// The Latin letter of a key that now types another alphabet's: shortcuts go by it. 0 for none.
TKey LatinLetterOn(uint32_t key_code)
{
    xcb_connection_t* const server = XServer();
    // Key codes in X are a single byte, and 0 is no key.
    if (!server || key_code == 0 || key_code > 255)
        return 0;
    std::unique_ptr<xcb_get_keyboard_mapping_reply_t, base::FreeBy<std::free>> const key(
        xcb_get_keyboard_mapping_reply(server, xcb_get_keyboard_mapping(server, key_code, 1), nullptr));
    if (!key)
        return 0;
    const xcb_keysym_t* const letters = xcb_get_keyboard_mapping_keysyms(key.get());
    const xcb_keysym_t* const end = letters + xcb_get_keyboard_mapping_keysyms_length(key.get());
    // The list holds what the key types in its various layouts and shift levels. With a Cyrillic
    // layout first and a Latin one second, the search passes over the Cyrillic letters. A found
    // 'c' then becomes 'C', which is also its key number.
    auto const latin = std::find_if(letters, end, [](xcb_keysym_t letter) { return letter >= 'a' && letter <= 'z'; });
    return latin == end ? 0 : static_cast<TKey>(*latin - 'a' + 'A');
}

// Now, whatever the events that are still to come will tell.
bool IsLeftButtonDown(xcb_connection_t* server, xcb_window_t window)
{
    std::unique_ptr<xcb_query_pointer_reply_t, base::FreeBy<std::free>> const pointer(
        xcb_query_pointer_reply(server, xcb_query_pointer(server, window), nullptr));
    return pointer && pointer->mask & XCB_BUTTON_MASK_1;
}

// Whether see-through pixels show what lies behind a window.
bool DesktopMixesWindows()
{
    xcb_connection_t* const server = XServer();
    // Without X the desktop is taken to mix.
    if (!server)
        return true;
    // By convention a compositing manager owns this selection for screen 0 as long as it runs, so
    // an owner means that windows are mixed.
    constexpr std::string_view kMixer = "_NET_WM_CM_S0";
    std::unique_ptr<xcb_intern_atom_reply_t, base::FreeBy<std::free>> const name(
        xcb_intern_atom_reply(server, xcb_intern_atom(server, false, kMixer.size(), kMixer.data()), nullptr));
    // The name is null when the first request failed; the answer is then no.
    std::unique_ptr<xcb_get_selection_owner_reply_t, base::FreeBy<std::free>> const mixer(
        name ? xcb_get_selection_owner_reply(server, xcb_get_selection_owner(server, name->atom), nullptr) : nullptr);
    return mixer && mixer->owner != XCB_NONE;
}

}

void Reports::Tell()
{
    // Each report leaves the queue before it runs. One that opens a dialog comes back here through
    // ProcessEvents, and the inner call goes on with the next report instead of repeating this
    // one. A report whose form reference has become empty is dropped.
    while (!waiting_.empty()) {
        auto const [form, report] = std::move(waiting_.front());
        waiting_.pop_front();
        if (form)
            report(form->Input());
    }
}

QtWindow::QtWindow(TForm& form, Reports& reports) : form_(form), reports_(reports)
{
    QSurfaceFormat format;
    // The format has to be set before the native window exists; without alpha bits see-through
    // pixels could not be shown.
    format.setAlphaBufferSize(8);
    setFormat(format);
    setCursor(Qt::ArrowCursor);
}

// What the form wants.

void QtWindow::TakeFrame(const TForm& form)
{
    if (Qt::WindowFlags const wanted = FlagsOf(form); wanted != flags())
        setFlags(wanted);
    setTitle(QString::fromStdString(form.Caption));
    // fromImage makes a copy, which matters because ToQt only looks at the icon's pixels. An empty
    // icon leaves the earlier one in place.
    if (!form.Icon->Empty())
        setIcon(QPixmap::fromImage(ToQt(form.Icon)));
    // 255 gives 1.0, fully opaque, and 51 gives 0.2.
    setOpacity(form.AlphaBlendValue / 255.0);
    LimitSize();
}

void QtWindow::LimitSize()
{
    // The largest size the toolkit accepts for a window. It stands in where the form's maximum is
    // 0, which means no limit.
    constexpr int kAnySize = (1 << 24) - 1;
    TControl::Limits const limits = form_.SizeLimits();
    QSize least(limits.min_width, limits.min_height);
    QSize most(limits.max_width ? limits.max_width : kAnySize, limits.max_height ? limits.max_height : kAnySize);
    // A form that can't be resized is held by equal limits: at 400 by 300 both become 400 by 300.
    // A maximized one is exempt, or it could not fill the screen.
    if (form_.BorderStyle != bsSizeable && form_.WindowState() != wsMaximized)
        least = most = QSize(form_.WindowBounds().Width(), form_.WindowBounds().Height());
    setMinimumSize(least);
    setMaximumSize(most);
}

void QtWindow::SetBounds(const TRect& bounds)
{
    // Limits go first, since a fixed form's old ones would hold back the new size. They are read
    // from the form and not from the argument, so the form must already have its new bounds.
    LimitSize();
    if (ToQt(bounds) != geometry())
        setGeometry(ToQt(bounds));
}

void QtWindow::SetVisible(bool visible)
{
    // Dialogs, popups and other special windows are tied to the active form before they appear, so
    // that the window manager keeps them above it. A plain resizable window stays independent.
    if (const TForm* const active = Screen().ActiveForm();
        visible && active && active != &form_ && flags() != Qt::Window)
        setTransientParent(dynamic_cast<QtWindow*>(const_cast<TForm*>(active)->Window()));
    setVisible(visible);
    // The toolkit's own flag leaves such windows in the pointer's way.
    if (xcb_connection_t* const server = XServer(); server && visible && form_.Kind() == fkTip)
        xcb_shape_rectangles(server, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, 0, winId(), 0, 0, 0, nullptr);
}

void QtWindow::SetState(int window_state)
{
    // Lets go of a fixed form's size before it is maximized, and pins it again afterwards. This
    // relies on the form already having its new state.
    LimitSize();
    setWindowState(window_state == wsMinimized ? Qt::WindowMinimized
            : window_state == wsMaximized      ? Qt::WindowMaximized
                                               : Qt::WindowNoState);
}

void QtWindow::Activate()
{
    if (QGuiApplication::focusWindow() == this)
        return;
    raise();
    requestActivate();
}

void QtWindow::Present(const TBitmap& picture, const TRect& changed)
{
    QRect area = ToQt(changed);
    QSize const size(picture.Width(), picture.Height());
    // True for the first picture too, when the store is still empty. Only a change of size makes
    // the window take a new shape from its picture.
    if (store_.size() != size) {
        store_.resize(size);
        // Elsewhere what is see-through would be black.
        if (QRegion const solid = SolidPart(picture); solid != QRect({}, size) && !DesktopMixesWindows())
            TakeShape(solid);
    }
    // Enlarged pixels mix with their neighbours.
    if (devicePixelRatio() != 1)
        area = QRect(QPoint(), size);
    // From here on area serves as both source and target, as the picture and the window share
    // their coordinates. At a scale of 1.5 pixel edges no longer coincide, which is why the whole
    // picture is then drawn.
    store_.beginPaint(area);
    {
        // The block ends the painter before endPaint(), which must not find it still active.
        QPainter painter(store_.paintDevice());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        // Replaces the old pixels together with their alpha. Ordinary drawing would let the
        // earlier picture show through the see-through parts.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(area, ToQt(picture), area);
    }
    store_.endPaint();
    store_.flush(area);
}

void QtWindow::SetRegion(const std::optional<TRegion>& region)
{
    // No region means the whole window, which is what an empty mask does. A region that is there
    // but empty goes through TakeShape and hides everything.
    if (!region)
        return setMask({});
    QRegion shape;
    for (const TRect& rect : region->Rects())
        shape += ToQt(rect);
    TakeShape(shape);
}

// An empty shape is replaced by one pixel at -1, -1, which lies outside the window.
void QtWindow::TakeShape(const QRegion& shape)
{
    // No region at all would show everything.
    setMask(shape.isEmpty() ? QRegion(-1, -1, 1, 1) : shape);
}

void QtWindow::SetCursor(int number)
{
    setCursor(ToQt(number));
}

void QtWindow::SetTextCursor(const TRect& place)
{
    // Stored before the update, because the input method may ask at once, and Answer() reads it
    // from here.
    text_cursor_ = place;
    QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
}

void QtWindow::StackBelow(HostWindow& other)
{
    xcb_connection_t* const server = XServer();
    if (!server)
        return;
    // The server reads these values in the order of the mask's bits, the sibling before the mode.
    // It accepts only true siblings, hence the outermost windows on both sides.
    uint32_t const order[] = {Outermost(server, dynamic_cast<QtWindow&>(other).winId()), XCB_STACK_MODE_BELOW};
    xcb_configure_window(
        server, Outermost(server, winId()), XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE, order);
    // Requests wait in a buffer, and nothing here asks for a reply that would send them off.
    xcb_flush(server);
}

bool QtWindow::BeginMove()
{
    // The desktop would wait for a release that has been already, and the window would follow the pointer meanwhile.
    xcb_connection_t* const server = XServer();
    // Without X the button can't be asked about, so the toolkit decides alone. True means that the
    // desktop now moves the window.
    return (!server || IsLeftButtonDown(server, winId())) && startSystemMove();
}

// What happens to the window.

bool QtWindow::event(QEvent* event)
{
    // What is handled here doesn't reach QWindow's own handlers. An event lives only until this
    // returns, so the reports carry copies of its values.
    switch (event->type()) {
    case QEvent::Expose:
        // Before the first Present() the store is empty and there is nothing to show.
        if (isExposed() && !store_.size().isEmpty())
            store_.flush(QRect(QPoint(), store_.size()));
        return true;
    case QEvent::MouseMove: {
        auto const& mouse = static_cast<QMouseEvent&>(*event);
        Report([place = PlaceOf(mouse), shift = ShiftOf(mouse.modifiers(), mouse.buttons())](
                   FormInput& input) { input.PointerMoved(place, shift); });
        return true;
    }
    case QEvent::Leave:
        Report(&FormInput::PointerLeft);
        return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
        ReportButton(static_cast<QMouseEvent&>(*event));
        return true;
    case QEvent::Wheel: {
        auto const& wheel = static_cast<QWheelEvent&>(*event);
        // Only vertical turns count; a notch of an ordinary wheel gives 120, positive away from
        // the person.
        Report([delta = wheel.angleDelta().y(), place = PlaceOf(wheel), shift = ShiftOf(wheel.modifiers())](
                   FormInput& input) { input.Wheel(delta, place, shift); });
        return true;
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        ReportKey(static_cast<QKeyEvent&>(*event));
        return true;
    case QEvent::InputMethod:
        ReportText(static_cast<QInputMethodEvent&>(*event));
        return true;
    case QEvent::InputMethodQuery:
        Answer(static_cast<QInputMethodQueryEvent&>(*event));
        return true;
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
        ReportFiles(static_cast<QDropEvent&>(*event));
        return true;
    case QEvent::Move:
    case QEvent::Resize:
        ReportBounds();
        return true;
    case QEvent::FocusIn:
    case QEvent::FocusOut:
        Report([active = event->type() == QEvent::FocusIn](FormInput& input) { input.Activated(active); });
        return true;
    case QEvent::WindowStateChange:
        ReportState();
        return true;
    case QEvent::Close:
        // The window stays open: closing is only a request, which the form answers when the report
        // is told.
        event->ignore();
        Report(&FormInput::CloseAsked);
        return true;
    default:
        return QWindow::event(event);
    }
}

void QtWindow::ReportButton(const QMouseEvent& event)
{
    constexpr std::pair<Qt::MouseButton, TMouseButton> kButtons[] = {
        {Qt::LeftButton, mbLeft}, {Qt::RightButton, mbRight}, {Qt::MiddleButton, mbMiddle}};
    auto const button = std::ranges::find(kButtons, event.button(), &std::pair<Qt::MouseButton, TMouseButton>::first);
    // Further buttons, such as back and forward, are not reported.
    if (button == std::end(kButtons))
        return;
    auto const tell = event.type() == QEvent::MouseButtonPress ? &FormInput::Pressed : &FormInput::Released;
    Report([=, button = button->second, place = PlaceOf(event), shift = ShiftOf(event.modifiers(), event.buttons())](
               FormInput& input) { (input.*tell)(button, place, shift); });
}

void QtWindow::ReportKey(const QKeyEvent& event)
{
    TKey const known = KeyOf(event);
    // The scan code is the X key code here. On a Cyrillic layout the key that also carries the
    // Latin c gives 'C', so Ctrl+C still works.
    TKey const key = known ? known : LatinLetterOn(event.nativeScanCode());
    TShiftState const shift = ShiftOf(event.modifiers());
    // While a key is held, the toolkit may send a release before every repeated press. Those
    // releases are left out, so the form gets repeated presses and a single release. The text goes
    // along with the press even when the key is 0.
    if (event.type() == QEvent::KeyPress)
        Report([=, text = event.text().toStdString()](FormInput& input) { input.KeyPressed(key, shift, text); });
    else if (!event.isAutoRepeat())
        Report([=](FormInput& input) { input.KeyReleased(key, shift); });
}

void QtWindow::ReportText(const QInputMethodEvent& event)
{
    Report([composed = event.preeditString().toStdString(), entered = event.commitString().toStdString()](
               FormInput& input) {
        // Told even when empty, since that clears the composition; only then does the finished
        // text go in.
        input.TextComposed(composed);
        if (!entered.empty())
            input.TextEntered(entered);
    });
}

void QtWindow::ReportFiles(QDropEvent& event)
{
    auto const paths = FilesIn(*event.mimeData());
    // Asked directly and not through a report, as the desktop shows the person during the drag
    // whether a drop is possible.
    if (paths.empty() || !form_.Input().TakesFiles(PlaceOf(event))) {
        event.ignore();
        return;
    }
    // A copy is answered even if a move was offered, so the source has no reason to delete its
    // files.
    event.setDropAction(Qt::CopyAction);
    event.accept();
    // Entering and moving need only the answer above; the files are passed on once, with the drop.
    if (event.type() == QEvent::Drop)
        Report([=, place = PlaceOf(event)](FormInput& input) { input.FilesDropped(paths, place); });
}

void QtWindow::ReportBounds()
{
    // The place and size inside the desktop's frame, the same rectangle that SetBounds() sets. A
    // move and a resize both report all of it.
    QRect const now = geometry();
    Report([bounds = TRect::At({now.x(), now.y()}, {now.width(), now.height()})](
               FormInput& input) { input.Moved(bounds); });
}

void QtWindow::ReportState()
{
    // A window minimized while maximized can carry both flags and counts as minimized, so that one
    // is tested first.
    int const state = windowStates().testFlag(Qt::WindowMinimized) ? wsMinimized
        : windowStates().testFlag(Qt::WindowMaximized)             ? wsMaximized
                                                                   : wsNormal;
    Report([=](FormInput& input) { input.StateChanged(state); });
}

void QtWindow::Answer(QInputMethodQueryEvent& query) const
{
    // An empty text cursor turns the input method off, as there is no place to type at.
    if (query.queries().testFlag(Qt::ImEnabled))
        query.setValue(Qt::ImEnabled, !text_cursor_.Empty());
    if (query.queries().testFlag(Qt::ImCursorRectangle))
        query.setValue(Qt::ImCursorRectangle, ToQt(text_cursor_));
    query.accept();
}

}
