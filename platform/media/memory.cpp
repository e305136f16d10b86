#include "memory.h"

#include <algorithm>
#include <deque>
#include <malloc.h>
#include <mutex>
#include <new>
#include <sys/mman.h>

namespace media {
namespace {

constexpr std::align_val_t kAlignment{64};
// Smaller pieces are left to the heap.
constexpr size_t kLarge = 256 << 10;
constexpr size_t kMostKept = 64 << 20;

// Large pieces that were returned and wait to be used again, the last one first. What waits longest goes back to the
// system.
class Pool {
public:
    static Pool& Instance()
    {
        // Never destroyed: frames may live until the process ends.
        static auto* const pool = new Pool;
        return *pool;
    }

    uint8_t* Take(size_t size)
    {
        {
            std::lock_guard lock(mutex_);
            auto const piece = std::find_if(pieces_.rbegin(), pieces_.rend(), [&](auto& p) { return p.size == size; });
            if (piece != pieces_.rend()) {
                uint8_t* const memory = piece->memory;
                pieces_.erase(std::next(piece).base());
                kept_ -= size;
                return memory;
            }
        }
        return MapMemory(size);
    }

    void Return(uint8_t* memory, size_t size)
    {
        std::lock_guard lock(mutex_);
        pieces_.push_back({memory, size});
        for (kept_ += size; kept_ > kMostKept; pieces_.pop_front()) {
            UnmapMemory(pieces_.front().memory, pieces_.front().size);
            kept_ -= pieces_.front().size;
        }
    }

private:
    struct Piece {
        uint8_t* memory;
        size_t size;
    };

    std::mutex mutex_;
    std::deque<Piece> pieces_;
    size_t kept_ = 0;
};

// Decoders and encoders take their large pieces from the heap, again and again, and the system gives each page anew.
// Only what is larger than a picture goes back to it at once. One heap serves all threads, so that none keeps a share
// of its own; a thread that had one already would go on with it, so this comes before all others.
[[maybe_unused]] bool const heap_is_set = mallopt(M_MMAP_THRESHOLD, 8 << 20) && mallopt(M_ARENA_MAX, 1);

}

uint8_t* AllocateMemory(size_t size)
{
    return size < kLarge ? static_cast<uint8_t*>(::operator new(size, kAlignment)) : Pool::Instance().Take(size);
}

void FreeMemory(uint8_t* memory, size_t size)
{
    if (size < kLarge)
        ::operator delete(memory, kAlignment);
    else
        Pool::Instance().Return(memory, size);
}

uint8_t* MapMemory(size_t size)
{
    void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED)
        throw std::bad_alloc();
    madvise(memory, size, MADV_HUGEPAGE);
    return static_cast<uint8_t*>(memory);
}

void UnmapMemory(uint8_t* memory, size_t size)
{
    munmap(memory, size);
}

}
