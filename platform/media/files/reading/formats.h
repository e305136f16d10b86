#pragma once

#include "input.h"

#include "platform/media/formats.h"

namespace media::files {

// What the tracks are, as format settings.
ComPtr<IKIVVideoFormat> VideoFormatOf(AVFormatContext& context, int stream);
ComPtr<IKIVAudioFormat> AudioFormatOf(AVFormatContext& context, int stream);
// Two letters, the first in the high byte; 0 for none.
uint16_t LanguageOf(const AVStream& stream);
// The writer's number for the kind of file, 0 where it has none.
int32_t FileTypeOf(const AVFormatContext& context);

}
