/*
 * Converts media formats to XML and back by way of text; a node that yields no text gives a null
 * format.
 */
#include "media_formats.h"

XML::XMLNodeWrapper MediaFormatToXml(IVODUzuruFormat* format, const char* name)
{
    XML::XMLDocumentWrapper document;
    if (format)
        document.LoadXml(media::FormatToXml(format, name));
    return document.GetRoot();
}

ComPtr<IVODUzuruFormat> MediaFormatFromXml(const XML::XMLNodeWrapper& node)
{
    std::string text;
    return node.GetXml(text) ? media::FormatFromXml(text) : nullptr;
}
