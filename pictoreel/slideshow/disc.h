#pragma once

#include "replacement.h"

#include "platform/base/files.h"

#include <string>
#include <vector>

namespace slideshow {

// A DVD folder in the making. It is made inside the folder that the user named, and takes its place there when it is
// whole; until then a slideshow that lay there stays as it was. Nothing else in the folder is touched.
class Disc {
public:
    // Throws when the folder cannot take the slideshow: it cannot be written to, holds a DVD that is none of ours, or
    // another slideshow is being made there.
    explicit Disc(const std::string& folder);

    // Throws when the new disc would take the place of a file that it is made from.
    void CheckSource(const std::string& path) const;
    // Where to render to.
    std::string WorkFolder() const { return work_.Location().string() + "/"; }
    base::Path const& Location() const { return folder_.path; }
    // Whether one lies there, whose place the new one will take.
    bool HasOldSlideshow() const;
    // Lets the disc play on from album to album.
    void PlayOn();
    // Signs the disc and waits until it is safely stored, which may take minutes. The old one is still in its place.
    void Finish();
    void PutInPlace();

private:
    // Made when it is missing, and goes away again when nothing came into it.
    class Folder {
    public:
        explicit Folder(const base::Path& path);
        ~Folder();
        void Keep() { is_new_ = false; }

        base::Path const path;

    private:
        bool is_new_;
    };

    void CheckThatFilesCanComeIn() const;
    void CheckThatOldDiscIsOurs() const;
    void Sign() const;
    // Only the first line of the reason is told: others name files that go with the unfinished slideshow.
    [[noreturn]] void ThrowUnfinished(const std::string& reason) const;
    [[noreturn]] void ThrowNotReplaced(std::error_code reason) const;

    Folder folder_;
    base::Descriptor const lock_;
    Replacement const replacement_;
    Folder videos_;
    Folder sounds_; // stays empty, but players look for it
    base::TempFolder const work_;
};

}
