#pragma once

#include "platform/base/files.h"

#include <string>
#include <vector>

namespace slideshow {

// A DVD folder in the making. It is made inside the folder that the user named and takes its place there when it is
// whole; until then a disc that lay there stays as it was.
class Disc {
public:
    // Throws when the folder cannot be written to.
    explicit Disc(const std::string& folder);

    // Throws when the new disc would take the place of a file that it is made from.
    void CheckSource(const std::string& path) const;
    // Where to render to.
    std::string WorkFolder() const { return work_.Location().string() + "/"; }
    void PutInPlace();

private:
    base::Path const folder_;
    base::TempFolder const work_;
};

}
