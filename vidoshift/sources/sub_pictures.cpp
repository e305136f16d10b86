#include "sub_pictures.h"

#include "vidoshift/xml_reader.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"

bool CSubpictureArray::ReadSubpicturesXml(std::string_view xml, int32_t frame_width, int32_t frame_height)
{
    Clear();
    CXMLReader list;
    if (!list.LoadXml(xml) || !list.SelectNodes("Subpicture"))
        return false;
    xml_ = xml;
    for (int i = 0; i < list.GetNodesCount(); i++) {
        CSubpicture item;
        if (ReadSubpictureXml(list.GetNodeXml(i, ""), frame_width, frame_height, item))
            items_.push_back(item);
    }
    return true;
}

bool CSubpictureArray::ReadSubpictureXml(
    std::string_view xml_text, int32_t frame_width, int32_t frame_height, CSubpicture& item)
{
    CXMLReader xml;
    item.renderer = com::Create<SubPictureRenderer>();
    if (!item.renderer || !xml.LoadXml(xml_text))
        return false;
    std::string const path = xml.GetAttribute("FilePath", "");
    item.start_time = base::ReadDouble(xml.GetAttribute("StartTime", ""));
    item.end_time = base::ReadDouble(xml.GetAttribute("EndTime", ""));
    item.offset_in_file = base::ReadDouble(xml.GetAttribute("OffsetInFile", ""));
    if (item.end_time <= item.start_time)
        return false;

    item.renderer->SetFrameSize(frame_width, frame_height);
    if (xml.SelectNode("Setting")) {
        auto const number = [&](std::string_view name) { return base::ReadInt(xml.GetAttribute(name, "")); };
        item.renderer->SetTop(number("Top") != 0);
        item.renderer->SetFont(xml.GetAttribute("FontName", ""), number("FontSize"), number("FontBold") != 0,
            number("FontItalic") != 0, number("FontUnderline") != 0, number("FontStrikeout") != 0);
        item.renderer->SetAlpha(number("Alpha"));
        item.renderer->SetColor(number("Color"));
    }
    return item.renderer->Open(path) == S_OK;
}

void CSubpictureArray::Clear()
{
    xml_.clear();
    items_.clear();
}

void CSubpictureArray::Draw(IKIVUncompressedVideoFrame& frame) const
{
    double const time = frame.TimeStamp();
    for (const CSubpicture& item : items_) {
        if (time < item.start_time || time > item.end_time)
            continue;
        frame.SetTimeStamp(time - item.start_time + item.offset_in_file);
        item.renderer->Draw(&frame);
        frame.SetTimeStamp(time);
    }
}

const CSubpictureArray::CSubpicture* CSubpictureArray::ItemAt(int32_t index) const
{
    return index >= 0 && index < GetCount() ? &items_[index] : nullptr;
}

ComPtr<IUnknown> CSubpictureArray::DataFormat(int32_t index) const
{
    const CSubpicture* const item = ItemAt(index);
    return item ? item->renderer->DataFormat() : nullptr;
}

ComPtr<IVODUzuruData> CSubpictureArray::DataAt(int32_t index, double time) const
{
    const CSubpicture* const item = ItemAt(index);
    return item ? item->renderer->DataAt(time) : nullptr;
}
