/*
 * Shows subtitle files over spans of a composition, either drawn onto its frames or handed out as
 * data of their own. Open makes one renderer for each setting and drops those that fail, so an
 * index counts the files that opened and not the settings. Draw and DataAt both turn composition
 * time into file time for the renderer, and what they give back carries composition time again.
 */
#include "sub_pictures.h"

#include "platform/com/server.h"

#include <cmath>

namespace vidoshift {
namespace {

// Nothing for a file that cannot be shown.
ComPtr<ISubPictureRenderer> MakeRenderer(const SubpictureSetting& setting, int32_t frame_width, int32_t frame_height)
{
    auto const renderer = com::Create<SubPictureRenderer>();
    if (!renderer || setting.end_time <= setting.start_time)
        return nullptr;
    renderer->SetFrameSize(frame_width, frame_height);
    if (auto& look = setting.look) {
        renderer->SetTop(look->top);
        renderer->SetFont(
            look->font, std::trunc(look->font_size), look->bold, look->italic, look->underline, look->strikeout);
        renderer->SetAlpha(look->alpha);
        renderer->SetColor(look->color);
    }
    return renderer->Open(setting.path) == S_OK ? renderer : nullptr;
}

}

void CSubpictureArray::Open(const std::vector<SubpictureSetting>& settings, int32_t frame_width, int32_t frame_height)
{
    items_.clear();
    for (const SubpictureSetting& setting : settings) {
        if (auto const renderer = MakeRenderer(setting, frame_width, frame_height))
            items_.push_back({renderer, setting.start_time, setting.end_time, setting.offset_in_file});
    }
}

void CSubpictureArray::Draw(IKIVUncompressedVideoFrame& frame) const
{
    double const time = frame.TimeStamp();
    for (const CSubpicture& item : items_) {
        if (!item.ShowsAt(time))
            continue;
        // Draw takes no time of its own, so the frame is stamped with the file's time meanwhile.
        // With a start of 5000 and an offset of 2000, a frame at 6000 is drawn as 3000. The caller
        // needs the old stamp back.
        frame.SetTimeStamp(item.FileTime(time));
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
    auto const data = item && item->ShowsAt(time) ? item->renderer->DataAt(item->FileTime(time)) : nullptr;
    if (data)
        data->SetTimeStamp(time);
    return data;
}

}
