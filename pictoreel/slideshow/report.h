#pragma once

#include "pictoreel/timeline/timeline.h"
#include "platform/media/video_file.h"
#include "vidoshift/api/files.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace slideshow {

// Watches, while the albums are rendered, what they lack of their photos, clips and music.
class Report {
public:
    // Throws when that can't be watched.
    Report();

    // Names all that the finished albums do not hold whole, and gives the worst loss.
    std::optional<media::Loss> Tell(const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums,
        const std::vector<std::string>& music) const;

private:
    ComPtr<IUnreadablePictures> photos_;
    ComPtr<IUnreadableMedia> const media_;
};

// Tells how to name the films of DVDs that were left out because the longest was taken.
void NameOtherFilms(const std::vector<std::unique_ptr<TimeLineEditing::TimeLine>>& albums);

}
