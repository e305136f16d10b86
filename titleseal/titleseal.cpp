/*
 * Serves the finalizer as a COM class from one static module object, which the entry points at the
 * end work on.
 */
#include "platform/com/server.h"
#include "titleseal/core/finalizer.h"

static com::ServerModule module("Titleseal", "{EAB0F65A-DFC6-4A3F-A9FC-B03D2A836CBC}"_guid,
    {com::Serve<titleseal::CVideoTitlesetFinalizer>(CVideoTitlesetFinalizer::Clsid, "CVideoTitlesetFinalizer",
        "Titleseal.VideoTitlesetFinalize.1", "Titleseal.VideoTitlesetFinalizer")});

COM_SERVER_ENTRY_POINTS(module)
