#pragma once

#include "pictoreel/timeline/xml/wrapper.h"
#include "platform/media/formats.h"

// A format as an element of that name, in a document of its own; nothing for no format.
XML::XMLNodeWrapper MediaFormatToXml(IVODUzuruFormat* format, const char* name);
ComPtr<IVODUzuruFormat> MediaFormatFromXml(const XML::XMLNodeWrapper& node);
