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
    Container(std::string_view file, const char* kinds) : rest_(file), file_(file)
    {
        constexpr int kBlock = 1 << 16;
        auto* const buffer = static_cast<uint8_t*>(av_malloc(kBlock));
        io_ = buffer ? avio_alloc_context(buffer, kBlock, 0, this, &Read, nullptr, &Seek) : nullptr;
        context_ = io_ ? avformat_alloc_context() : nullptr;
        if (!context_) {
            Free();
            throw std::bad_alloc();
        }
        context_->pb = io_;
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", kinds, 0);
        // The context is freed and null when opening fails.
        avformat_open_input(&context_, nullptr, av_find_input_format(kinds), &options);
        av_dict_free(&options);
    }
    Container(const Container&) = delete;
    ~Container() { Free(); }

    // Null when the file is none of the kinds.
    AVFormatContext* Get() const { return context_; }

private:
    void Free()
    {
        avformat_close_input(&context_);
        if (io_)
            av_freep(&io_->buffer);
        avio_context_free(&io_);
    }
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
    AVIOContext* io_ = nullptr;
    AVFormatContext* context_ = nullptr;
};

}
