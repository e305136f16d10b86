#pragma once

#include "handles.h"

#include <atomic>
#include <cstdarg>
#include <mutex>
#include <new>

namespace media::files {

// The memory for a decoder's pictures. FFmpeg would clear each new piece first, while its other threads wait; here it
// comes clear from the system. Pieces are used again, but never for another clip: what a damaged picture lacks would
// show that one's.
class PictureMemory {
public:
    PictureMemory() = default;
    PictureMemory(const PictureMemory&) = delete;
    // Pictures may outlive it, the decoder may not.
    ~PictureMemory() { av_buffer_pool_uninit(&pool_); }

    // Before the decoder is opened.
    void ServeTo(AVCodecContext& decoder);
    // Throws when a picture got no memory. Decoders take that for damage of their file.
    void Check() const
    {
        if (ran_out_)
            throw std::bad_alloc();
    }
    // Whether the decoder made up some of a picture since the last call.
    bool TakeConcealed() { return has_concealed_.exchange(false); }
    // Recordings may stop amid their last picture. Whoever sends it to a decoder says so first, and it is told apart
    // from pictures that are damaged.
    static void Expect(AVCodecContext& decoder, bool may_be_unfinished);
    static bool MayBeUnfinished(const AVFrame& picture);
    // Whether the decoder made up some of such a picture.
    bool HasUnfinished() const { return has_unfinished_; }
    // For av_log_set_callback(): FFmpeg's messages tell of such pictures. It also marks them, but with several threads
    // sometimes only after it has handed them out.
    static void Listen(void* sender, int level, const char* message, va_list values);

private:
    // The decoder's threads take it along with each packet, and each picture has that of its packet.
    struct Expected {
        PictureMemory& memory;
        bool may_be_unfinished;
    };

    static const Expected& ExpectedBy(const AVCodecContext& decoder);
    static int Serve(AVCodecContext* decoder, AVFrame* picture, int flags);
    AVBufferRef* Take(size_t size);

    std::mutex mutex_; // a decoder's threads ask at the same time
    AVBufferPool* pool_ = nullptr;
    size_t size_ = 0; // of the pool's pieces
    std::atomic<bool> ran_out_ = false;
    std::atomic<bool> has_concealed_ = false;
    std::atomic<bool> has_unfinished_ = false;
    Expected const whole_{*this, false};
    Expected const unfinished_{*this, true};
};

}
