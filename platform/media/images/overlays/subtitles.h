#pragma once

#include "platform/media/frames.h"

#include <memory>
#include <string>
#include <string_view>

struct ass_image;
struct ass_library;
struct ass_renderer;
struct ass_track;

namespace images {

// How plain texts look. Files that say themselves how their texts look are shown as they say.
struct SubtitleLook {
    bool top = false;
    std::string font;
    // Points on a picture of 576 lines; 0 is a usual size.
    double size = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    // From 0, not seen, to 255.
    int32_t alpha = 255;
    // 0x00BBGGRR
    int32_t color = 0xFFFFFF;
};

// The texts of a subtitle file of any usual kind.
class Subtitles {
public:
    Subtitles(std::string_view file, const SubtitleLook& look);
    ~Subtitles();

    bool HasText() const;
    // Whether there is a text at that time on a screen of that size and shape.
    bool Show(double ms, int32_t width, int32_t height, double shape);
    // Draws what was shown last on a picture with premultiplied alpha.
    void Draw(const graphics::PixelTarget& target) const;

private:
    struct Free {
        void operator()(ass_library* library) const;
        void operator()(ass_renderer* renderer) const;
        void operator()(ass_track* track) const;
    };

    void Read(std::string_view file, const SubtitleLook& look);

    std::unique_ptr<ass_library, Free> library_;
    std::unique_ptr<ass_renderer, Free> renderer_;
    std::unique_ptr<ass_track, Free> track_;
    const ass_image* shown_ = nullptr;
};

}
