#include "disctorch/app/mymessagedlg.h"
#include "disctorch/app/write.h"
#include "platform/ui/host/qt/qt_host.h"

#include <iostream>

namespace {

void ShowException(const std::exception& error)
{
    disctorch::ShowMessageBox(ui::Application().Title, error.what(), disctorch::kErrorIcon, disctorch::kOk);
}

}

int main(int count, char** arguments)
{
    if (!ui::InstallQtHost()) {
        std::cerr << "disctorch needs a desktop to show its window.\n";
        return 1;
    }
    ui::Application().Title = "Disctorch Service";
    ui::Application().OnException = ShowException;
    ui::Application().Guard([&] {
        disctorch::TfrmWrite window(nullptr, disctorch::ParseCommandLine({arguments + 1, arguments + count}));
        ui::Application().SetMainForm(&window);
        window.Show();
        ui::Application().Run();
    });
}
