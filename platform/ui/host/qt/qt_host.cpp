/*
 * Runs the library's program on a Qt desktop. InstallQtHost first lets a child process try the
 * connection, and only then builds the QtHost, which owns the toolkit's application. From then on
 * ProcessEvents drives everything: it lets the toolkit handle its events, moves the library's
 * clock, and tells the forms what their windows have queued in reports_ meanwhile.
 */
#include "qt_host.h"

#include "folder_dialog.h"
#include "platform/base/descriptor.h"
#include "platform/ui/control/application.h"
#include "values.h"
#include "window.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QClipboard>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QInputMethod>
#include <QScreen>
#include <QSystemTrayIcon>
#include <QTimer>
#include <QUrl>
#include <algorithm>
#include <cerrno>
#include <clocale>
#include <cstdlib>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace ui {
namespace {

class QtTrayIcon : public TrayIcon {
public:
    QtTrayIcon(const TBitmap& picture, const std::string& hint, Host::TrayClick clicked)
        : icon_(QPixmap::fromImage(ToQt(picture)))
    {
        QtTrayIcon::SetHint(hint);
        // Reasons other than the two named, a double click among them, count as the left button.
        // The pointer's place is read at once, for it may have moved when the posted answer runs.
        QObject::connect(&icon_, &QSystemTrayIcon::activated, [=](QSystemTrayIcon::ActivationReason reason) {
            TMouseButton const button = reason == QSystemTrayIcon::Context ? mbRight
                : reason == QSystemTrayIcon::MiddleClick                   ? mbMiddle
                                                                           : mbLeft;
            // The answer may be that the icon goes.
            Application().Post([=, place = FromQt(QCursor::pos())] { clicked(button, place); });
        });
        icon_.show();
    }
    void SetHint(const std::string& hint) override { icon_.setToolTip(QString::fromStdString(hint)); }

private:
    QSystemTrayIcon icon_;
};

class QtHost : public Host {
public:
    QtHost() : clock_start_(Clock::Main().Now())
    {
        // The toolkit takes over the person's locale; numbers in files keep their decimal point.
        std::setlocale(LC_NUMERIC, "C");
        // Otherwise the toolkit would quit by itself when the last window closes.
        QApplication::setQuitOnLastWindowClosed(false);
        alarm_.setSingleShot(true);
        alarm_.setTimerType(Qt::PreciseTimer);
        running_.start();
    }

    std::unique_ptr<HostWindow> MakeWindow(TForm& form) override { return std::make_unique<QtWindow>(form, reports_); }

    void ProcessEvents(bool wait) override
    {
        // A dialog opened by one report must not wait for the others.
        wait = wait && reports_.Empty();
        auto const due = Clock::Main().NextDue();
        // The alarm has nothing connected to it; its going off is enough to end the wait below.
        // With the clock at 1200 and a timer due at 1500 it is set to 300, and for an overdue
        // timer to 0.
        if (wait && due)
            alarm_.start(std::max<Milliseconds>(*due - Now(), 0));
        QCoreApplication::processEvents(wait ? QEventLoop::WaitForMoreEvents : QEventLoop::AllEvents);
        // Another event may have ended the wait first, and a leftover alarm would disturb a later
        // one.
        alarm_.stop();
        // The clock catches up before the reports are told, so what they set off sees the present
        // time.
        Clock::Main().MoveTo(Now());
        reports_.Tell();
    }

    void Wake() override { dispatcher_->wakeUp(); }

    // The session decides, not the toolkit's platform: forms shown through X in a Wayland session
    // get no shadows either.
    bool AllowsShadows() override { return qEnvironmentVariable("XDG_SESSION_TYPE") != "wayland"; }
    TRect WorkArea(std::optional<TPoint> place) override
    {
        // Steps across plus steps down from a place to a screen, 0 inside it. For a screen 1920
        // wide and 1080 high at the origin, the place 2000, 500 is 2000 - 1919 = 81 away. So a
        // place off all screens still gets the nearest.
        auto const away = [&](const QScreen* screen) {
            QRect const area = screen->geometry();
            return std::max({area.left() - place->x, place->x - area.right(), 0}) +
                std::max({area.top() - place->y, place->y - area.bottom(), 0});
        };
        auto const screens = QGuiApplication::screens();
        const QScreen* const screen =
            place ? *std::ranges::min_element(screens, {}, away) : QGuiApplication::primaryScreen();
        QRect const area = screen->availableGeometry();
        // QRect's right() and bottom() are one less than the edges wanted here, 1919 for a width
        // of 1920, so the edges are added up.
        return {area.left(), area.top(), area.left() + area.width(), area.top() + area.height()};
    }
    std::string ClipboardText() override { return QGuiApplication::clipboard()->text().toStdString(); }
    void SetClipboardText(const std::string& text) override
    {
        QGuiApplication::clipboard()->setText(QString::fromStdString(text));
    }
    void EndComposing() override { QGuiApplication::inputMethod()->reset(); }
    void Beep() override { QApplication::beep(); }
    void Open(const std::string& target) override
    {
        QDesktopServices::openUrl(QUrl::fromUserInput(QString::fromStdString(target)));
    }

    std::optional<std::string> ChooseFolder(
        const std::string& caption, const std::string& start, const MayChoose& may_choose) override
    {
        FolderDialog dialog(caption, start, may_choose);
        dialog.open();
        // The library's own loop runs while the dialog is open, not the toolkit's. It also ends
        // when the program does; the dialog is then not accepted and there is no folder.
        while (dialog.isVisible() && !Application().Terminated())
            Application().ProcessMessages(true);
        if (dialog.result() != QDialog::Accepted)
            return std::nullopt;
        return dialog.Choice();
    }

    std::unique_ptr<TrayIcon> ShowTrayIcon(const TBitmap& picture, const std::string& hint, TrayClick clicked) override
    {
        if (!QSystemTrayIcon::isSystemTrayAvailable())
            return nullptr;
        return std::make_unique<QtTrayIcon>(picture, hint, std::move(clicked));
    }

private:
    Milliseconds Now() const { return clock_start_ + running_.elapsed(); }

    // The toolkit looks at these as long as it lives.
    char* arguments_[2] = {program_invocation_short_name, nullptr};
    int count_ = 1;
    // Members are built in the order they stand: the application needs the two above, and the
    // dispatcher and the alarm need the application.
    QApplication application_{count_, arguments_};
    Reports reports_;
    // instance() answers for the calling thread, so the pointer is kept from the one that builds
    // the host. Wake() can then be called from other threads.
    QAbstractEventDispatcher* const dispatcher_ = QAbstractEventDispatcher::instance();
    QTimer alarm_;
    QElapsedTimer running_;
    Milliseconds const clock_start_;
};

// The toolkit ends a program whose desktop it cannot reach, so another process tries first. It stays connected until
// the program is, for a display starts anew when its last client leaves, and then refuses the next one for a moment.
class DesktopTrial {
public:
    DesktopTrial()
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            return;
        line_ = base::Descriptor(ends[0]);
        // The program's copy of this end closes with the constructor. If the child dies, or fork
        // fails, Answered() then reads an end of file and doesn't wait forever.
        base::Descriptor const other_end(ends[1]);
        process_ = fork();
        if (process_ == 0) {
            // With its own copy of this end open, the child would never notice the program closing
            // the line.
            line_.Close();
            Try(other_end.Number());
        }
    }
    ~DesktopTrial()
    {
        // Closing comes first, because it ends the child's last read; waiting before that would
        // never finish. A process_ of -1 must not reach waitpid, which would take it for any
        // child.
        line_.Close();
        while (process_ > 0 && waitpid(process_, nullptr, 0) < 0 && errno == EINTR) { }
    }
    DesktopTrial(const DesktopTrial&) = delete;

    bool Answered() const
    {
        // Waits for the child's byte. Its value means nothing: one byte read is a yes, an end of
        // file a no.
        char sign;
        ssize_t got;
        do
            got = read(line_.Number(), &sign, 1);
        while (got < 0 && errno == EINTR);
        return got == 1;
    }

private:
    [[noreturn]] static void Try(int line)
    {
        // Messages are swallowed, and a fatal one ends the child before the toolkit can abort.
        // _exit leaves out the exit handlers and unwritten output that the fork copied from the
        // program.
        qInstallMessageHandler([](QtMsgType type, const QMessageLogContext&, const QString&) {
            if (type == QtFatalMsg)
                _exit(1);
        });
        int count = 1;
        char* arguments[] = {program_invocation_short_name, nullptr};
        QGuiApplication const application(count, arguments);
        char sign = 0;
        if (write(line, &sign, 1) == 1)
            while (read(line, &sign, 1) < 0 && errno == EINTR) { }
        _exit(0);
    }

    base::Descriptor line_;
    pid_t process_ = -1;
};

}

// The toolkit's platform is settled first, so that trial and host use the same one. An unset
// QT_QPA_PLATFORM becomes xcb and one that starts with wayland is replaced, while another, such as
// offscreen, stays.
bool InstallQtHost()
{
    // Other desktops don't let a program place its windows, which lists, hints and shadows need; all of them serve X
    // too, also to people who want Wayland for all programs.
    if (std::getenv("DISPLAY"))
        setenv("QT_QPA_PLATFORM", "xcb", qEnvironmentVariable("QT_QPA_PLATFORM").startsWith("wayland"));
    // Lives until the function returns, so the child is still connected while QtHost makes its own
    // connection.
    DesktopTrial const trial;
    if (!trial.Answered())
        return false;
    Application().SetHost(std::make_unique<QtHost>());
    return true;
}

}
