#include "source.h"

#include "library.h"
#include "pictoreel/timeline/data/fields.h"
#include "platform/com/server.h"
#include "platform/media/images.h"

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {

bool Source::SetParent(TimeLineObject* owner)
{
    if (owner_)
        return false;
    owner_ = owner;
    return true;
}

std::unique_ptr<Source> Source::Load(const XML::XMLNodeWrapper& node)
{
    std::string type;
    node.GetAttribute(tags::sourcetype, type);
    auto const load_color = [&] { return ColorSource::Create(XML::GetIntAttribute(node, tags::color, 0)); };
    if (type == kColorSource)
        return load_color();

    using New = std::unique_ptr<Source>;
    struct {
        const char* type;
        SourceKind kind;
        New (*load)(std::string path, const XML::XMLNodeWrapper& node);
    } constexpr kFiles[] = {
        {kVideoSource, SourceKind::Video,
            [](std::string path, auto& node) { return New(new VideoSource(path, node)); }},
        {kAudioSource, SourceKind::Audio,
            [](std::string path, auto& node) { return New(new AudioSource(path, node)); }},
        {kImageSource, SourceKind::Image,
            [](std::string path, auto& node) { return New(new ImageSource(path, node)); }},
    };
    for (auto& file : kFiles) {
        if (type != file.type)
            continue;
        std::string path = XML::GetStringAttribute(node, tags::filename, {});
        if (auto* const events = GetGlobalEventsDispatcher())
            events->Notify(&IGlobalEventsReceiver::ResolveSourceFile, path, file.kind);
        return path.empty() ? load_color() : file.load(path, node);
    }
    return nullptr;
}

void TimedSource::SetBegin(double time)
{
    begin_ = std::floor(time);
}

void TimedSource::SetEnd(double time)
{
    end_ = std::floor(time);
}

std::unique_ptr<ColorSource> ColorSource::Create(int32_t color)
{
    return std::unique_ptr<ColorSource>(new ColorSource(color));
}

std::unique_ptr<Source> ColorSource::Clone() const
{
    return Create(color_);
}

ComPtr<IKIVVideoFormat> ColorSource::CreateVideoFormat() const
{
    return com::Create<CKIVVideoFormat>();
}

ComPtr<IKIVAudioFormat> ColorSource::CreateAudioFormat() const
{
    return com::Create<CKIVAudioFormat>();
}

void ColorSource::Save(XML::XMLNodeWrapper node) const
{
    node.SetAttribute(tags::sourcetype, kColorSource);
    node.SetAttribute(tags::color, color_);
}

std::unique_ptr<ImageSource> ImageSource::CreateFromFile(const std::string& path, HRESULT& result)
{
    auto const file = com::Create<ImageFile3>();
    int32_t width = 0, height = 0;
    result = file && file->ReadSize(path, width, height) ? S_OK : E_FAIL;
    return result == S_OK ? Create(path, width, height) : nullptr;
}

std::unique_ptr<ImageSource> ImageSource::Create(const std::string& path, int32_t width, int32_t height)
{
    return std::unique_ptr<ImageSource>(new ImageSource(path, width, height));
}

ImageSource::ImageSource(std::string path, const XML::XMLNodeWrapper& node) : path_(std::move(path))
{
    Fields(*this, LoadField(node));
    RectFields(rect_, LoadField(node.GetChildByName(tags::Rect)));
    if (!(rect_.right > rect_.left && rect_.bottom > rect_.top))
        rect_ = {};
}

void ImageSource::SetBackColor(int32_t color)
{
    AnnounceChange([&] { back_color_ = color; });
}

void ImageSource::SetRect(const Structures::RECTD& rect)
{
    AnnounceChange([&] { rect_ = rect; });
}

std::unique_ptr<Source> ImageSource::Clone() const
{
    auto clone = Create(path_, width_, height_);
    clone->back_color_ = back_color_;
    clone->rect_ = rect_;
    return clone;
}

ComPtr<IKIVVideoFormat> ImageSource::CreateVideoFormat() const
{
    auto format = com::Create<CKIVVideoFormat>();
    if (format) {
        format->SetWidth(width_);
        format->SetHeight(height_);
    }
    return format;
}

ComPtr<IKIVAudioFormat> ImageSource::CreateAudioFormat() const
{
    return com::Create<CKIVAudioFormat>();
}

template <class Self, class Field>
void ImageSource::Fields(Self& self, Field field)
{
    field(tags::width, self.width_);
    field(tags::height, self.height_);
    field(tags::color, self.back_color_);
}

void ImageSource::Save(XML::XMLNodeWrapper node) const
{
    node.SetAttribute(tags::sourcetype, kImageSource);
    node.SetAttribute(tags::filename, path_);
    Fields(*this, SaveField(node));
    RectFields(rect_, SaveField(node.AddChild(tags::Rect)));
}

}
