#pragma once
// How a skin's sections are described: each value says its key and its default where it is declared, and reading,
// writing and resetting follow from that.
//
//     struct TspDataSkinGauge : TspDataSkinCustomControl {
//         SkinValue<TRect> ProgressRect{this, "progressrect"};
//         SkinValue<TColor> FontColor{this, "fontcolor", clBlack};
//     };

#include "platform/ui/core/ini_file.h"
#include "platform/ui/draw/font.h"
#include "platform/ui/pack/skin_piece.h"

namespace ui {

class SkinSection;

class SkinValueBase {
public:
    SkinValueBase(SkinSection* section, std::string key);
    SkinValueBase(const SkinValueBase&) = delete;
    void operator=(const SkinValueBase&) = delete;

    std::string const key;

protected:
    friend SkinSection;
    ~SkinValueBase() = default;
    virtual void Reset() = 0;
    virtual void Read(const std::string& text) = 0;
    virtual std::string Text() const = 0;
};

// Values in order, under the name of their section.
class SkinSection {
public:
    explicit SkinSection(std::string name) : IDName(std::move(name)) { }
    virtual ~SkinSection() = default;
    SkinSection(const SkinSection&) = delete;
    void operator=(const SkinSection&) = delete;

    // What is missing gets its default.
    void LoadFromFile(const TIniFile& skin);
    void SaveToFile(TIniFile& skin) const;

    std::string const IDName;

private:
    friend SkinValueBase;
    std::vector<SkinValueBase*> values_;
};

namespace detail {

// Text without sense leaves the value as it is. Signs in places and areas are not read.
void ReadSkinValue(const std::string& text, int32_t& value);
void ReadSkinValue(const std::string& text, bool& value);
void ReadSkinValue(const std::string& text, std::string& value);
void ReadSkinValue(const std::string& text, TPoint& value);
void ReadSkinValue(const std::string& text, TRect& value);
void ReadSkinValue(const std::string& text, TFontStyles& value);

std::string SkinText(int32_t value);
std::string SkinText(bool value);
std::string SkinText(const std::string& value);
std::string SkinText(TPoint value);
std::string SkinText(const TRect& value);
std::string SkinText(TFontStyles value);

}

// Read and assigned like a member.
template <class T>
class SkinValue final : public SkinValueBase {
public:
    SkinValue(SkinSection* section, std::string key, T missing = T())
        : SkinValueBase(section, std::move(key))
        , missing_(std::move(missing))
        , value_(missing_)
    {
    }
    const T& operator=(T value) { return value_ = std::move(value); }
    operator const T&() const { return value_; }
    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }

private:
    void Reset() override { value_ = missing_; }
    void Read(const std::string& text) override { detail::ReadSkinValue(text, value_); }
    std::string Text() const override { return detail::SkinText(value_); }

    T const missing_;
    T value_;
};

// A piece with its middle and corners.
class SkinPieceValue {
public:
    SkinPieceValue(SkinSection* section, std::string place, std::string client, std::string left_top,
        std::string right_top, std::string left_bottom, std::string right_bottom);
    const SkinPiece& operator=(const SkinPiece& piece);
    operator SkinPiece() const;

    SkinValue<TRect> Place;
    SkinValue<TRect> Client;
    SkinValue<TPoint> LeftTop, RightTop, LeftBottom, RightBottom;
};

// A piece that is cut straight through two points.
class SkinCutValue {
public:
    SkinCutValue(SkinSection* section, std::string place, std::string left_top, std::string right_bottom);
    const SkinPiece& operator=(const SkinPiece& piece);
    operator SkinPiece() const { return SkinPiece::Cut(Place, LeftTop, RightBottom); }

    SkinValue<TRect> Place;
    SkinValue<TPoint> LeftTop, RightBottom;
};

enum TSkinState { skNormal, skActive, skDown, skDisabled }; // active: the pointer is on it

// Where a place of the picture has its like for the other states, under the same key with "active", "down" and
// "disabled" before it. One that is empty looks as in the normal state.
class SkinLooks {
public:
    SkinLooks(SkinSection* section, const SkinValue<TRect>& normal);
    const TRect& operator[](TSkinState state) const;

    SkinValue<TRect> Active, Down, Disabled;

private:
    const SkinValue<TRect>& normal_;
};

class SkinFontValue {
public:
    struct Keys {
        std::string name, height, style, color;
    };
    SkinFontValue(SkinSection* section, const Keys& keys, int height, TColor color = clBlack);
    const TFont& operator=(const TFont& font);
    operator TFont() const { return {Name, std::clamp<int>(Height, -kLargest, kLargest), Style, Color}; }

    static constexpr int kLargest = 500;
    SkinValue<std::string> Name;
    SkinValue<int> Height;
    SkinValue<TFontStyles> Style;
    SkinValue<TColor> Color;
};

}
