// The server of pictures and of all that changes them.

#include "platform/com/server.h"
#include "platform/media/images.h"
#include "platform/media/images/effects/image_transforms.h"
#include "platform/media/images/overlays/overlay_transform.h"
#include "platform/media/images/overlays/sub_picture_renderer.h"
#include "platform/media/images/pictures/image_file.h"
#include "platform/media/images/transitions/image_compose.h"

namespace {

com::ServerModule module("Images", "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F10}"_guid,
    {
        com::Serve<images::ImageFile>(ImageFile3::Clsid, "ImageFile3"),
        com::Serve<images::ImageCompose>(ImageCompose3::Clsid, "ImageCompose3"),
        com::Serve<images::ImageTransforms>(ImageTransforms::Clsid, "ImageTransforms"),
        com::Serve<images::OverlayTransform>(OverlayTransform::Clsid, "OverlayTransform"),
        com::Serve<images::SubPictureRenderer>(SubPictureRenderer::Clsid, "SubPictureRenderer"),
    });

}

COM_SERVER_ENTRY_POINTS(module)
