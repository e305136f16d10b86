// The server library: its class table.

#include "titleseal/core/finalizer.h"

#include "platform/com/server.h"

namespace {

com::ServerModule& Module()
{
    static com::ServerModule module("Titleseal", "{EAB0F65A-DFC6-4A3F-A9FC-B03D2A836CBC}"_guid,
        {com::Serve<titleseal::CVideoTitlesetFinalizer>(CVideoTitlesetFinalizer::Clsid,
            "CVideoTitlesetFinalizer Object", "Titleseal.VideoTitlesetFinalize.1",
            "Titleseal.VideoTitlesetFinalizer")});
    return module;
}

}
