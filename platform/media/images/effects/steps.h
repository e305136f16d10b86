#pragma once
// A text of effects becomes a row of steps, which work on numbered pictures: 0 is the one that is shown in the end.

#include "effect.h"

#include <map>
#include <memory>
#include <span>
#include <vector>

namespace images {

class Pictures {
public:
    explicit Pictures(std::span<const Frame> sources);
    Frame operator[](int32_t index) const;
    void Set(int32_t index, Frame picture) { pictures_[index] = std::move(picture); }

private:
    std::map<int32_t, Frame> pictures_;
};

// When a step acts, in milliseconds.
struct Span {
    double begin;
    double end;
    double fade_in = 0;
    double fade_out = 0;
    double completeness = 1;

    bool Contains(double ms) const { return ms >= begin && ms < end; }
    Strength At(double ms) const;
    // Always at full strength.
    bool IsSteady() const { return fade_in <= 0 && fade_out <= 0 && completeness == 1; }
};

class Step {
public:
    explicit Step(const Span& span) : span_(span) { }
    virtual ~Step() = default;
    const Span& When() const { return span_; }
    // Steps that only put pictures aside are no effects.
    virtual bool IsEffect() const { return true; }
    virtual void Run(Pictures& pictures, const Strength& strength) = 0;

private:
    Span span_;
};

using Steps = std::vector<std::unique_ptr<Step>>;

// False when the text is none of effects. Those that are not known are passed over.
bool ReadSteps(std::string_view xml, Steps& steps);

}
