#pragma once

#include "platform/ui/core/component.h"

#include <memory>
#include <set>
#include <string>

namespace ui {

struct FolderChanges {
    std::set<std::string> names; // of what has come, gone or changed in the folder
    bool all = false; // anything may have changed

    bool Any() const { return all || !names.empty(); }
};

// Says when something changes in one folder, not below it, or when a drive comes or goes. What changes before a notice
// is served, or in the tenth of a second after it, is told together in the next one.
class TFolderWatcher : public TComponent {
public:
    explicit TFolderWatcher(TComponent* owner);
    ~TFolderWatcher() override;

    // Empty: none. Folders on other computers can't be watched.
    void SetFolder(const std::string& path);
    // Each Suspend needs its Resume, which also tells of what has changed meanwhile. One Resume too many does nothing.
    void Suspend() { suspended_++; }
    void Resume();

    Closure<void(TComponent*, const FolderChanges&)> OnChange;
    TNotifyEvent OnDrivesChange;

protected:
    void Leave() override;

private:
    class Watch;
    void FolderChanged(const FolderChanges& changes);

    std::shared_ptr<Watch> watch_;
    int suspended_ = 0;
    FolderChanges missed_;
};

}
