#pragma once

#include "platform/media/files/ffmpeg/handles.h"

#include <vector>

namespace media::files {

// Old phones put several blocks of AMR sound into each packet, of which a decoder takes only the first. Gives each
// block as a packet of its own; nothing where the packet can be decoded as it is.
std::vector<PacketHandle> BlocksIn(const AVPacket& packet, const AVStream& stream);

}
