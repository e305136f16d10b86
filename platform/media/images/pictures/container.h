#pragma once

#include "platform/media/files/ffmpeg/handles.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <string_view>

namespace images {

// Lets FFmpeg read a file that lies in memory, and nothing else. `kinds` are the formats that it may be; a single one
// is taken as given.
class Container {
public:
    Container(std::string_view file, const char* kinds)
        : rest_(file)
        , file_(file)
        , bytes_(media::files::NewBytes(kBlock, this, &Read, nullptr, &Seek))
        , context_(avformat_alloc_context())
    {
        if (!context_)
            throw std::bad_alloc();
        context_->pb = bytes_.get();
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", kinds, 0);
        // The context is freed and null when opening fails.
        avformat_open_input(&context_, nullptr, av_find_input_format(kinds), &options);
        av_dict_free(&options);
    }
    Container(const Container&) = delete;
    ~Container() { avformat_close_input(&context_); }

    // Null when the file is none of the kinds.
    AVFormatContext* Get() const { return context_; }

private:
    static constexpr int kBlock = 1 << 16;

    static int Read(void* opaque, uint8_t* buffer, int size)
    {
        auto& rest = static_cast<Container*>(opaque)->rest_;
        auto const taken = rest.substr(0, size);
        if (taken.empty())
            return AVERROR_EOF;
        std::memcpy(buffer, taken.data(), taken.size());
        rest.remove_prefix(taken.size());
        return static_cast<int>(taken.size());
    }
    static int64_t Seek(void* opaque, int64_t offset, int whence)
    {
        auto* const self = static_cast<Container*>(opaque);
        auto const size = static_cast<int64_t>(self->file_.size());
        if (whence == AVSEEK_SIZE)
            return size;
        int64_t const from = whence == SEEK_CUR ? size - int64_t(self->rest_.size()) : whence == SEEK_END ? size : 0;
        int64_t const position = std::clamp<int64_t>(from + offset, 0, size);
        self->rest_ = self->file_.substr(position);
        return position;
    }

    std::string_view rest_;
    std::string_view file_;
    media::files::BytesHandle const bytes_;
    AVFormatContext* context_;
};

}
