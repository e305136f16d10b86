// The media objects are classes of every process that uses this library.

#include "platform/com/server.h"

namespace media {

std::vector<com::ServedClass> DataClasses();
std::vector<com::ServedClass> FormatClasses();
std::vector<com::ServedClass> TransformClasses();

namespace {

struct Registration {
    Registration()
    {
        auto classes = DataClasses();
        for (auto&& more : {FormatClasses(), TransformClasses()})
            classes.insert(classes.end(), more.begin(), more.end());
        // Never destroyed: objects may live until the process ends.
        com::AddBuiltinClasses(*new com::ServerModule("Media", GUID(), std::move(classes)));
    }
} const registration;

}

}
