#pragma once

#include "recipe.h"

#include "platform/media/images/drawing/layer.h"

#include <memory>
#include <vector>

namespace images {

// All transitions, in the order in which they are shown to people.
const std::vector<const Recipe*>& AllTransitions();

// Plays one transition, for one thread.
class Transition {
public:
    // Ids up to 0 stand for no transition, which is a cut in the middle. One that is not known is a crossfade.
    explicit Transition(int32_t id);

    // Completeness may be any number; from 0 downwards the result is the old picture, from 1 upwards the new one. It
    // has the size, row order and time of the old one. Nothing only when there is no room for it.
    Frame Mix(const Frame& from, const Frame& to, double completeness);

    // The same for pictures of the target's size with premultiplied alpha.
    void Draw(const Texture& from, const Texture& to, double completeness, const Stage& stage);

private:
    enum class Way { Old, Between, New };
    Way WayAt(double completeness) const;
    void DrawWipe(const Wipe& wipe, const Texture& from, const Texture& to, double completeness, const Stage& stage);

    const Recipe* recipe_ = nullptr;
    Layer from_;
    Layer to_;

    // When each pixel of a wipe changes, for screens of one size.
    std::vector<uint16_t> order_;
    int32_t order_width_ = 0;
    int32_t order_height_ = 0;
    double order_shape_ = 0;
};

}
