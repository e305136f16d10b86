#pragma once

#include "platform/ui/control/host.h"

#include <QFileDialog>

namespace ui {

// The toolkit's own dialog, whose button works only for folders that may be chosen.
class FolderDialog : public QFileDialog {
public:
    FolderDialog(const std::string& caption, const std::string& start, Host::MayChoose may_choose);

    std::string Choice() const;

protected:
    void accept() override;

private:
    void FollowChoice();

    Host::MayChoose const may_choose_;
};

}
