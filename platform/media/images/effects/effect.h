#pragma once
// An effect is a function from a picture to a picture, made from its settings.

#include "platform/media/images/drawing/layer.h"
#include "platform/xml/document.h"

#include <functional>
#include <string>
#include <string_view>

namespace images {

// How much of an effect shows at a moment, from 0 to 1: what its beginning and its end let through.
struct Strength {
    double in = 1;
    double out = 1;
    // The moment itself, for effects that move; 0 for all others, so that they work once for a still picture.
    double ms = 0;

    double Now() const { return in < out ? in : out; }
    bool operator==(const Strength&) const = default;
};

// Never writes to the picture it is given, and may hand it back when nothing changes. It belongs to one thread.
using Effect = std::function<Frame(const Frame& picture, const Strength& strength)>;

// The attributes of an effect's element.
class Settings {
public:
    // A steady effect is always at full strength.
    Settings(xml::Node element, bool steady) : element_(std::move(element)), steady_(steady) { }

    double Number(std::string_view name, double otherwise = 0) const;
    int32_t Int(std::string_view name, int32_t otherwise = 0) const;
    bool Bool(std::string_view name, bool otherwise = false) const { return Int(name, otherwise) != 0; }
    std::string Text(std::string_view name) const { return element_.Attribute(name).value_or(""); }
    // "value" in percent as a share, from -1 to 1 or only from 0 on.
    double Share(double least, double otherwise = 0) const;
    // "rect-left", "rect-top", "rect-right" and "rect-bottom", within the picture and never empty.
    Part Area() const;
    bool IsSteady() const { return steady_; }

private:
    xml::Node element_;
    bool steady_;
};

// An effect that changes the whole picture at once; while it comes and goes, both are mixed.
Effect Mixed(std::function<Frame(const Frame&)> change);

struct EffectKind {
    std::string_view element;
    // Null for effects that albums may name but that change nothing yet.
    Effect (*make)(const Settings& settings);
    bool moves = false;
};

// The kind whose elements have that name, or null.
const EffectKind* FindEffect(std::string_view element);

}
