#include "disctorch/app/mymessagedlg.h"
#include "disctorch/app/write.h"
#include "platform/base/reason.h"
#include "platform/ui/host/qt/qt_host.h"

#include <algorithm>
#include <atomic>
#include <csignal>
#include <iostream>
#include <thread>

namespace {

constexpr char kUsage[] = R"(Usage: disctorch [dvd|bd] FILE|FOLDER... [nowait|DRIVE:nowait]

Opens a window that writes each file or folder to a disc of its own. A folder that holds VIDEO_TS becomes a DVD-Video
disc, one that holds BDMV a Blu-ray disc, and anything else a data disc.

  dvd, bd         single files that follow go to a DVD-Video or Blu-ray disc, too
  nowait          starts at once, and erases a used disc without a question
  DRIVE:nowait    the same on the drive with that letter, as in e:nowait; the window shows the letters

Without a burner, let a file stand for the disc: DISC_IMAGES=FILE.iso disctorch FOLDER
)";

void ShowException(const std::exception& error)
{
    disctorch::ShowMessageBox(ui::Application().Title, base::ReasonOf(error), disctorch::kErrorIcon, disctorch::kOk);
}

// Ctrl+C and the end of the session; not those that the person has asked to ignore, as "nohup" does.
sigset_t EndingSignals()
{
    sigset_t signals;
    sigemptyset(&signals);
    for (int const signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction now;
        if (sigaction(signal, nullptr, &now) == 0 && now.sa_handler != SIG_IGN)
            sigaddset(&signals, signal);
    }
    return signals;
}

std::atomic<int> ending_signal = 0;

// Lets the window end what it does, so that nothing unfinished stays. A second signal ends the program at once.
void EndOn(sigset_t signals, disctorch::TfrmWrite& window)
{
    int signal = 0;
    sigwait(&signals, &signal);
    ending_signal = signal;
    ui::Application().Post([&] { window.End(); });
    pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
    for (;;)
        pause();
}

}

int main(int count, char** arguments)
{
    std::vector<std::string> const words(arguments + 1, arguments + count);
    if (std::ranges::any_of(words, [](auto& word) { return word == "--help" || word == "-h"; })) {
        std::cout << kUsage;
        return 0;
    }
    // Threads that are made from here on leave them to the one that waits for them.
    sigset_t const signals = EndingSignals();
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    if (!ui::InstallQtHost()) {
        std::cerr << "There is no desktop to open a window on\n";
        return 1;
    }
    ui::Application().Title = "Disctorch Service";
    ui::Application().OnException = ShowException;
    ui::Application().Guard([&] {
        disctorch::TfrmWrite window(nullptr, disctorch::ParseCommandLine(words));
        std::thread(EndOn, signals, std::ref(window)).detach();
        ui::Application().SetMainForm(&window);
        window.Show();
        ui::Application().Run();
    });
    return ending_signal ? 128 + ending_signal : 0;
}
