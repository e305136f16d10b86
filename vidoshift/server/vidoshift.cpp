// The conversion server's library: the classes it serves, in the order in which they are registered.

#include "vidoshift/converter/universal_converter.h"
#include "vidoshift/file_setting.h"
#include "vidoshift/image_files_cache.h"
#include "vidoshift/sources/multi_source.h"
#include "vidoshift/sources/single_source.h"
#include "vidoshift/video_files_cache.h"

#include "platform/com/server.h"

namespace vidoshift {
namespace {

// An entry ties a class to its CLSID, its name, a ProgID with a version and one without. The order
// of the entries is part of their meaning: the file setting and the video files cache share both
// ProgIDs, so the cache has to stay behind the setting for those names to lead to it. The setting
// keeps its own CLSID.
com::ServerModule module("Vidoshift", "{98108E40-8EF9-4E17-B525-BE615A19F77F}"_guid,
    {
        com::Serve<CKIVVideoFileSetting>(CKIVVideoFileSettingClass::Clsid, "CKIVVideoFileSetting",
            "Vidoshift.KIVVideoFi.1", "Vidoshift.KIVVideoFile"),
        // The names are those of the file setting; being registered later, they lead here.
        com::Serve<CKIVVideoFilesCache>(
            CKIVVideoFilesCacheClass::Clsid, "CKIVVideoFilesCache", "Vidoshift.KIVVideoFi.1", "Vidoshift.KIVVideoFile"),
        com::Serve<CKIVImageFilesCache>(
            CKIVImageFilesCacheClass::Clsid, "CKIVImageFilesCache", "Vidoshift.ImageFile.1", "Vidoshift.ImageFile"),
        com::Serve<CKIVXMLSingleVideoSource>(CKIVXMLSingleVideoSourceClass::Clsid, "CKIVXMLSingleVideoSource",
            "KIVUniversalConverter.KIVXMLSingle.1", "KIVUniversalConverter.KIVXMLSingle"),
        com::Serve<CKIVXMLMultiVideoSource>(CKIVXMLMultiVideoSourceClass::Clsid, "CKIVXMLMultiVideoSource",
            "KIVUniversalConverter.KIVXMLMulti.1", "KIVUniversalConverter.KIVXMLMulti"),
        com::Serve<CKIVUniversalConverter>(CKIVUniversalConverterClass::Clsid, "CKIVUniversalConverter",
            "KIVUniversalConverter.KIVUniversal.1", "KIVUniversalConverter.KIVUniversal"),
    });

}

// Has to stay in this source file, below the table, because the module object lies in an unnamed
// namespace and cannot be named from elsewhere.
COM_SERVER_ENTRY_POINTS(module)

}
