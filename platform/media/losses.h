#pragma once
// What could not be shown of photos, clips, music and DVDs. Whoever plays them goes on all the same, and may not
// notice.

#include <algorithm>
#include <map>
#include <string>

namespace media {

// The worst comes last.
enum class Loss {
    Part, // it is damaged, or can't be read in places
    Whole, // it can be read, but nothing in it can be shown
    Unread, // it could not be opened or read when it was needed: its disk may have gone
};
// By path.
using Losses = std::map<std::string, Loss>;

inline void Note(Losses& losses, const std::string& path, Loss loss)
{
    Loss& worst = losses.try_emplace(path, loss).first->second;
    worst = std::max(worst, loss);
}

}
