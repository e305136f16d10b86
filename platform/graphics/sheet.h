#pragma once
// Pictures as sheets of paper in space, seen by a camera in front of the middle of the screen. The screen is 1 high,
// its middle is (0, 0, 0), and z grows away from the viewer; what lies on the screen's plane keeps its size.

#include "pixels.h"

#include <cstdint>
#include <vector>

namespace graphics {

struct Vector {
    double x = 0;
    double y = 0;
    double z = 0;

    bool operator==(const Vector&) const = default;
    Vector operator+(Vector other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vector operator-(Vector other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vector operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
};

enum class Axis { X, Y, Z };

// Where a picture lies: its top left corner, and the ways along its top and its left side.
struct Sheet {
    Vector corner;
    Vector across;
    Vector down;

    bool operator==(const Sheet&) const = default;
    Sheet Moved(Vector way) const;
    Sheet Scaled(double factor, Vector center = {}) const;
    // By degrees, clockwise for the viewer about Z; about X the top comes nearer, about Y the left side.
    Sheet Turned(Axis axis, double degrees, Vector center = {}) const;
};

// A part of a picture, as shares of its sides.
struct Part {
    double left = 0;
    double top = 0;
    double right = 1;
    double bottom = 1;
};

// A picture with premultiplied alpha, to be drawn at any size. It keeps mipmaps of itself until its content changes.
class Texture {
public:
    // Without an id the content is new each time.
    void Set(const PixelView& picture, uint64_t content_id = 0);
    const PixelView& Whole() const { return whole_; }
    // A mipmap: each level is half as large as the one before, level 0 is the picture itself.
    PixelView Level(int level) const;

private:
    struct Mipmap {
        int32_t width;
        int32_t height;
        std::vector<uint8_t> pixels;
    };

    PixelView whole_{};
    uint64_t content_id_ = 0;
    mutable std::vector<Mipmap> mipmaps_;
};

struct Look {
    // 0 cannot be seen, 1 is as it is.
    double opacity = 1;
    // 0 is black.
    double light = 1;
};

inline constexpr uint32_t kOpaqueBlack = 0xFF000000;

// The screen; `shape` is its width to its height as it is seen, `ground` the pixel it is cleared with.
class Stage {
public:
    Stage(const PixelTarget& target, double shape, uint32_t ground = 0)
        : target_(target)
        , shape_(shape)
        , ground_(ground)
    {
    }

    const PixelTarget& Target() const { return target_; }
    double Shape() const { return shape_; }
    // The sheet that covers the screen exactly.
    Sheet Screen() const { return {{-shape_ / 2, -0.5, 0}, {shape_, 0, 0}, {0, 1, 0}}; }

    void Clear() const;
    void Draw(const Texture& picture, const Sheet& sheet, const Look& look = {}, const Part& part = {}) const;

private:
    PixelTarget target_;
    double shape_;
    uint32_t ground_;
};

// Pixels of a picture at places between them, given in 1/256 pixel from the middle of the first one; places beyond the
// edge count as the edge.
void SampleRow(const PixelView& picture, const int32_t* across, const int32_t* down, int32_t count, uint8_t* row);

}
