/*
 * Turns an XML text into steps and runs them on numbered pictures. ReadSteps picks the kind of
 * text by its root, ReadSpan gives an element its time and ReadStep makes the step for it. When a
 * step runs, it takes its pictures by number, makes a new one and sets it in place, so later steps
 * work on what earlier ones left, and their order matters. The steps that make pictures keep their
 * last result and use it again while their inputs are the same.
 */
#include "steps.h"

#include "mask.h"

#include "platform/media/frames.h"
#include "platform/media/images/transitions/transition.h"

#include <algorithm>
#include <limits>

namespace images {
namespace {

// Bounds the time handed to effects, so that they can turn it into whole numbers without overflow.
constexpr double kLatest = 1e9;
constexpr double kForever = std::numeric_limits<double>::infinity();

// Keeps the last result for as long as the key stays the same.
template <class Key>
class CachedFrame {
public:
    // Holds a single result, so a changed key drops the one before. A null result never counts as
    // kept: make is tried again at the next call, even with the same key.
    template <class Make>
    Frame GetOrMake(const Key& key, const Make& make)
    {
        if (!result_ || !(key == key_)) {
            result_ = make();
            key_ = key;
        }
        return result_;
    }

private:
    Key key_{};
    Frame result_;
};

class EffectStep : public Step {
public:
    EffectStep(const Span& span, Effect effect, bool moves) : Step(span), effect_(std::move(effect)), moves_(moves) { }

    void Run(Pictures& pictures, const Strength& now) override
    {
        // An effect that does not move gets time 0. Otherwise the time in the key would differ
        // with each frame and the kept result would never fit.
        Strength const strength{now.in, now.out, moves_ ? now.ms : 0};
        Frame const picture = pictures[0];
        if (strength.Now() <= 0)
            return;
        Frame const changed =
            cache_.GetOrMake({picture->ContentId(), strength}, [&] { return effect_(picture, strength); });
        // One that fails, for want of memory or of a file, leaves the picture as it was.
        if (changed)
            pictures.Set(0, changed);
    }

private:
    struct Key {
        uint64_t picture;
        Strength strength;
        bool operator==(const Key&) const = default;
    };
    Effect effect_;
    bool const moves_;
    CachedFrame<Key> cache_;
};

// Picture 1 leaves and picture 2 comes.
class TransitionStep : public Step {
public:
    TransitionStep(const Span& span, int32_t id) : Step(span), transition_(id) { }

    void Run(Pictures& pictures, const Strength& strength) override
    {
        Frame const from = pictures[1], to = pictures[2];
        if (!from || !to)
            return;
        // Only the completeness goes into the key, not the time, so a transition that stands still
        // is mixed once.
        Key const key{from->ContentId(), to->ContentId(), strength.Now()};
        if (Frame const mixed = cache_.GetOrMake(key, [&] { return transition_.Mix(from, to, strength.Now()); }))
            pictures.Set(0, mixed);
    }

private:
    struct Key {
        uint64_t from;
        uint64_t to;
        double completeness;
        bool operator==(const Key&) const = default;
    };
    Transition transition_;
    CachedFrame<Key> cache_;
};

class CopyStep : public Step {
public:
    CopyStep(const Span& span, const Settings& settings)
        : Step(span)
        , from_(settings.Int("index-from"))
        , to_(settings.Int("index-to"))
        , mask_(settings.Int("mask-type"), settings.Text("mask-points"))
    {
    }

    bool IsEffect() const override { return false; }

    void Run(Pictures& pictures, const Strength&) override
    {
        // A missing source leaves the target as it was. Without a shape, or without a target to
        // keep a part of, the source simply takes the target's number.
        Frame const from = pictures[from_], to = pictures[to_];
        if (!from)
            return;
        if (!mask_.HasShape() || !to) {
            pictures.Set(to_, from);
            return;
        }
        // What lies inside the shape stays; the copy goes around it.
        Key const key{from->ContentId(), to->ContentId()};
        // When joining fails, the target stays unchanged.
        if (Frame const joined = cache_.GetOrMake(key, [&] { return mask_.Join(to, from); }))
            pictures.Set(to_, joined);
    }

private:
    struct Key {
        uint64_t from;
        uint64_t to;
        bool operator==(const Key&) const = default;
    };
    int32_t from_;
    int32_t to_;
    Mask mask_;
    CachedFrame<Key> cache_;
};

class ClearStep : public Step {
public:
    ClearStep(const Span& span, int32_t index) : Step(span), index_(index) { }
    bool IsEffect() const override { return false; }
    void Run(Pictures& pictures, const Strength&) override
    {
        // Picture 0 is the one shown in the end, so it is never cleared.
        if (index_ != 0)
            pictures.Set(index_, nullptr);
    }

private:
    int32_t index_;
};

Span ReadSpan(const xml::Node& step)
{
    xml::Node const timeline = step.Child("timeline");
    // A step without a timeline acts at all times and, with no fades, at full strength.
    if (!timeline)
        return {-kForever, kForever};
    Settings const settings(timeline, true);
    return {settings.Number("begin"), settings.Number("end"), settings.Number("fadein"), settings.Number("fadeout"),
        std::clamp(settings.Number("completeness", 1), 0.0, 1.0)};
}

std::unique_ptr<Step> ReadStep(const xml::Node& element, const Span& span)
{
    std::string const name = element.Name();
    Settings const settings(element, span.IsSteady());
    if (name == "ImageCopy")
        return std::make_unique<CopyStep>(span, settings);
    if (name == "ImageClear")
        return std::make_unique<ClearStep>(span, settings.Int("index"));
    if (name == "ImageCompose-Render")
        return std::make_unique<TransitionStep>(span, settings.Int("effectid"));
    const EffectKind* const kind = FindEffect(name);
    // Null makes ReadSteps pass over the element and go on with the next one.
    if (!kind || !kind->make)
        return nullptr;
    return std::make_unique<EffectStep>(span, kind->make(settings), kind->moves);
}

}

Pictures::Pictures(std::span<const Frame> sources)
{
    // The size is read before the entry is added, so numbers start at 0. A source without pixels
    // still takes its number, as null, and those after it keep theirs.
    for (const Frame& source : sources)
        pictures_[static_cast<int32_t>(pictures_.size())] = media::HasPixels(source.Get()) ? source : nullptr;
}

Frame Pictures::operator[](int32_t index) const
{
    // Looks up with find, so asking for a number that is not there gives null and adds no entry.
    auto const found = pictures_.find(index);
    return found != pictures_.end() ? found->second : nullptr;
}

Strength Span::At(double ms) const
{
    // A fade of length 0 is complete at once, which also avoids dividing by 0. With begin 1000 and
    // fade_in 500, time 1250 gives 0.5, which completeness then scales.
    auto const ramp = [](double way, double length) { return length > 0 ? std::clamp(way / length, 0.0, 1.0) : 1.0; };
    return {ramp(ms - begin, fade_in) * completeness, ramp(end - ms, fade_out) * completeness,
        std::clamp(ms, -kLatest, kLatest)};
}

bool ReadSteps(std::string_view xml, Steps& steps)
{
    // Emptied first, so a text that is refused leaves no steps of an earlier one.
    steps.clear();
    xml::Document document;
    if (!document.Load(xml))
        return false;
    xml::Node const root = document.Root();
    std::string const name = root.Name();
    if (name == "VideoCompose") {
        Settings const settings(root, false);
        // The whole text is one transition, with its Time as the fade-in: with 2000, the fade-in
        // stands at 0.25 after 500 milliseconds.
        steps.push_back(
            std::make_unique<TransitionStep>(Span{0, kForever, settings.Number("Time")}, settings.Int("effectid")));
        return true;
    }
    bool const once = name == "InitialVideoTransforms";
    if (!once && name != "VideoTransforms" && name != "transforms")
        return false;
    for (const xml::Node& element : root.Children()) {
        // What is done once to a loaded picture knows no time.
        Span const span = once ? Span{-kForever, kForever} : ReadSpan(element);
        if (auto step = ReadStep(element, span))
            steps.push_back(std::move(step));
    }
    return true;
}

}
