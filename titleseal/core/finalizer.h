#pragma once

#include "titleseal/api/titleseal.h"
#include "titleset.h"

#include "platform/com/events.h"

#include <functional>

const com::DispatchTable& MembersOf(const IVideoTitlesetFinalizer*);

namespace titleseal {

// Reads a snapshot of the folder, rebuilds the title sets from it in memory, and then replaces the folder's files
// together. Every call tells its outcome in bSuccess; when it is false the disc plays as before, or "Last Reason" names
// the files that have the old content.
class CVideoTitlesetFinalizer : public com::Object<com::Dual<IVideoTitlesetFinalizer>, com::ClassInfo> {
public:
    HRESULT Initialize(BSTR folder, int32_t new_chapters_used, VARIANT_BOOL* success) override;
    HRESULT ReBuildIFOs(BSTR folder, VARIANT_BOOL back_up, VARIANT_BOOL* success) override;
    HRESULT CorrectMainIFO(BSTR folder, VARIANT_BOOL* success) override;
    HRESULT SetAdditionalParam(BSTR name, VARIANT value) override;
    HRESULT GetAdditionalParam(BSTR name, VARIANT* value) override;

    // Late-bound arguments count by their places only, and the outcome is always the call's result.
    HRESULT Invoke(DISPID id, const GUID& reserved, uint32_t locale, uint16_t flags, DISPPARAMS* arguments,
        VARIANT* result, void* exception, uint32_t* bad_argument) override;

private:
    struct Snapshot {
        base::Path folder;
        dvd::Manager manager;
        std::vector<CTitlesetRecord> titlesets;
    };

    HRESULT ReportSuccess(VARIANT_BOOL* success, const std::function<bool()>& work);
    bool TakeSnapshot(const base::Path& folder, bool record_chapters);
    bool ReBuild(const base::Path& folder, bool back_up);

    // From a successful Initialize until the rebuild has been saved.
    std::optional<Snapshot> snapshot_;
    // Its main file gets no backup either.
    base::Path rebuilt_without_backup_;
    std::string reason_;
};

}
