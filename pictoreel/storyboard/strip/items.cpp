/*
 * Fills a slide's picture from a media frame, or empties it.
 */
#include "items.h"

#include "common/windows/kivgraphics.h"

namespace pictoreel {

void SBFrame::SetImage(IUnknown* frame)
{
    Picture = frame ? FR3::VideoDataToBitmap(frame) : TBitmap();
}

}
