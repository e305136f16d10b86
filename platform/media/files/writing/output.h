#pragma once
// Where the bytes of a file go while it is written.

#include "platform/base/descriptor.h"
#include "platform/base/files.h"
#include "platform/com/unknown.h"

#include <cstdint>

namespace media::files {

// Destroyed without a Commit that succeeded, it leaves no trace.
class Output {
public:
    virtual ~Output() = default;

    virtual HRESULT Write(const uint8_t* bytes, int count) = 0;
    // The new place, or a negative errno. What cannot seek takes everything in order.
    virtual int64_t Seek(int64_t offset, int whence) = 0;
    // All is written: puts it into its place.
    virtual HRESULT Commit() = 0;
    // From another thread: whoever waits for the output soon gets a failure.
    virtual void Abort() { }
};

// Grows in a private folder beside its place, so that a file of that name stays whole until the new one is.
class FileOutput final : public Output {
public:
    explicit FileOutput(const base::Path& path);

    HRESULT Open();
    HRESULT Write(const uint8_t* bytes, int count) override;
    int64_t Seek(int64_t offset, int whence) override;
    HRESULT Commit() override;

private:
    base::Path const path_;
    base::TempFolder const folder_;
    base::Descriptor file_;
};

}
