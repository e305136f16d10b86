#pragma once

#include "coding.h"

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <span>

namespace media::files {

using Pictures = std::vector<Picture>;

// Shorter stretches of one picture are not worth a group of their own.
inline constexpr size_t kShortestStill = 8;
// From 1 to 31, the smaller the better. What is better than this can't be seen.
inline constexpr int kBestQuantizer = 2;
// All have the same content.
bool IsStill(const Pictures& pictures);

// Encodes closed groups of MPEG pictures, each for itself, so that several threads may work on one stream. The quality
// is even throughout: it gives way only where a group would cost more than it may, or than a player's buffer takes.
class GroupEncoder {
public:
    // Once `abandoned` is set, from whichever thread, nobody needs what is under way: it soon ends with E_ABORT.
    GroupEncoder(const VideoCoding& coding, const std::atomic<bool>& abandoned) : coding_(coding), abandoned_(abandoned)
    {
    }

    const VideoCoding& Coding() const { return coding_; }
    // What a group may cost in the long run, and what it may cost for once.
    int64_t UsualBits(size_t frames) const;
    int64_t MostBits(size_t frames) const;

    struct Limits {
        int64_t most_bits;
        // What is likely to keep within them, to save attempts.
        int quantizer = kBestQuantizer;
    };
    // The quantizer comes back as the next group should try it.
    HRESULT Encode(const Pictures& pictures, Limits& limits, EncodedRun& run);

private:
    // A picture that stands still is encoded once, whichever thread comes first, and used again by all its groups.
    struct Still {
        explicit Still(const Picture& picture) : picture(picture) { }
        Picture const picture;
        std::once_flag once;
        HRESULT result = S_OK;
        EncodedRun run;
    };

    using Attempt = std::function<HRESULT(int quantizer, EncodedRun& run)>;

    HRESULT EncodeStill(const Pictures& pictures, EncodedRun& run);
    std::shared_ptr<Still> FindStill(const Picture& picture);
    HRESULT EncodeWithin(Limits& limits, const Attempt& attempt, EncodedRun& run) const;
    HRESULT EncodeOnce(std::span<const Picture> pictures, int quantizer, EncodedRun& run) const;
    bool FitsBuffer(const EncodedRun& run) const;

    VideoCoding const coding_;
    const std::atomic<bool>& abandoned_;
    std::mutex mutex_;
    std::deque<std::shared_ptr<Still>> stills_;
};

// What the groups of a stream have saved so far may be spent by those that need more, so that the whole keeps its
// bitrate. Groups are planned in order, and each knows only those that were finished well before, whatever the number
// of threads: the same frames always give the same file.
class BitBudget {
public:
    explicit BitBudget(const GroupEncoder& encoder) : encoder_(encoder) { }

    GroupEncoder::Limits Plan(size_t frames);
    // In the order of the planning.
    void Finished(int64_t bits, int quantizer);

private:
    const GroupEncoder& encoder_;
    std::deque<int64_t> planned_;
    int64_t saved_ = 0;
    int quantizer_ = kBestQuantizer;
};

// Divides frames into groups. Long stills get groups of their own, so that they are cheap and do not change while they
// stand; the rest is divided evenly.
class GroupPlanner {
public:
    explicit GroupPlanner(size_t longest) : longest_(longest) { }

    // The groups that are complete now.
    std::vector<Pictures> Add(Picture picture);
    // The next frame begins a group.
    std::vector<Pictures> Cut();

private:
    void Take(size_t count, std::vector<Pictures>& groups);

    size_t const longest_;
    Pictures waiting_;
    size_t equal_ = 0; // how many frames at the end show the same
};

}
