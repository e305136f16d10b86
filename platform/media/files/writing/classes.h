/*
 * Names the COM classes for writing that the server module offers.
 */
#pragma once

#include "platform/com/server.h"

namespace media::files {

com::ServedClass WriterClass();
com::ServedClass EncoderClass();

}
