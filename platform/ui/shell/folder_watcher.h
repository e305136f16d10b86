#pragma once

#include "platform/ui/core/component.h"

#include <memory>
#include <string>

namespace ui {

// Says when something changes in one folder, not below it, or when a drive comes or goes. What changes within a tenth
// of a second is told once.
class TFolderWatcher : public TComponent {
public:
    explicit TFolderWatcher(TComponent* owner);
    ~TFolderWatcher() override;

    // Empty: none. Folders on other computers can't be watched.
    void SetFolder(const std::string& path);
    // Each Suspend needs its Resume, which also tells of what has changed meanwhile.
    void Suspend() { suspended_++; }
    void Resume();

    TNotifyEvent OnChange;
    TNotifyEvent OnDrivesChange;

protected:
    void Leave() override;

private:
    class Watch;
    void FolderChanged();
    void DrivesChanged();

    std::shared_ptr<Watch> watch_;
    int suspended_ = 0;
    bool missed_ = false;
};

}
