/*
 * Picks reduced sizes for pictures and shares out one budget of memory among the threads that read
 * them.
 */
#include "room.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

namespace images {
namespace {

constexpr int64_t kAllRoom = int64_t(1) << 30;

std::mutex mutex;
std::condition_variable freed;
int64_t taken = 0;

}

graphics::Size SizeToKeep(graphics::Size whole, graphics::Size wanted)
{
    if (wanted.width <= 0 || wanted.height <= 0)
        return whole;
    // 6000 x 4000 for a wanted 1000 x 800 gives min(6, 5) = 5, so 1200 x 800 is kept.
    int32_t const times = std::max(std::min(whole.width / wanted.width, whole.height / wanted.height), 1);
    return {whole.width / times, whole.height / times};
}

Room::Room(int64_t bytes) : bytes_(std::min(bytes, kAllRoom))
{
    std::unique_lock lock(mutex);
    // A request that was cut to kAllRoom passes only when taken is 0.
    freed.wait(lock, [this] { return taken + bytes_ <= kAllRoom; });
    taken += bytes_;
}

Room::~Room()
{
    {
        std::lock_guard lock(mutex);
        taken -= bytes_;
    }
    freed.notify_all();
}

}
