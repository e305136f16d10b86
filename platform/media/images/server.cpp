// The server of pictures and of all that changes them.

#include "platform/com/server.h"
#include "platform/media/images.h"
#include "platform/media/images/effects/image_transforms.h"
#include "platform/media/images/overlays/overlay_transform.h"
#include "platform/media/images/overlays/sub_picture_renderer.h"
#include "platform/media/images/pictures/image_file.h"
#include "platform/media/images/transitions/image_compose.h"

namespace {

// Ties each class id to the class that serves it; a new class needs an entry here to be offered.
com::ServerModule& Module()
{
    // Made on the first call and the same one afterwards, so both exported functions deal with a
    // single module.
    static com::ServerModule module("Images", GUID(),
        {
            com::Serve<images::ImageFile>(ImageFile3::Clsid, "ImageFile3"),
            com::Serve<images::ImageCompose>(ImageCompose3::Clsid, "ImageCompose3"),
            com::Serve<images::ImageTransforms>(ImageTransforms::Clsid, "ImageTransforms"),
            com::Serve<images::OverlayTransform>(OverlayTransform::Clsid, "OverlayTransform"),
            com::Serve<images::SubPictureRenderer>(SubPictureRenderer::Clsid, "SubPictureRenderer"),
        });
    return module;
}

}

// COM calls this for a factory when one of the classes above is wanted.
extern "C" HRESULT DllGetClassObject(const GUID& clsid, const GUID& iid, void** factory)
{
    return Module().GetClassObject(clsid, iid, factory);
}

// COM asks here before it unloads the library; the answer comes from the module that also hands
// out the factories.
extern "C" HRESULT DllCanUnloadNow()
{
    return Module().CanUnloadNow();
}
