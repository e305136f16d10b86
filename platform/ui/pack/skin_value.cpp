/*
 * Loads and saves the values of a skin section as text. Each value enters itself in its section's
 * list when it is constructed, and LoadFromFile and SaveToFile walk that list, with a
 * ReadSkinValue and a SkinText for each type doing the conversion. Pieces, cuts, looks and fonts
 * are bundles whose members register one by one with the same section and are put together when
 * read.
 */
#include "skin_value.h"

#include "platform/base/numbers.h"

#include <algorithm>

namespace ui {
namespace {

struct StyleWord {
    const char* word;
    TFontStyle style;
};
constexpr StyleWord kStyleWords[] = {
    {"fsbold", fsBold}, {"fsitalic", fsItalic}, {"fsunderline", fsUnderline}, {"fsstrikeout", fsStrikeOut}};

constexpr int kFarthest = 0xFFF; // that a place in a picture may lie

// The digits of each part between commas make a number, whatever else stands there.
template <size_t kCount>
std::array<int, kCount> ReadNumbers(std::string_view text)
{
    // As a point, "x12,-5" gives 12 and 5, since only digits are kept, and 9000 is cut to 4095.
    // The limit also keeps later sums of places far from overflow.
    std::array<int, kCount> numbers{};
    for (int& number : numbers) {
        std::string_view const part = text.substr(0, text.find(','));
        // The last part has no comma after it, so the step must not go past the end of the text.
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        std::string digits;
        std::ranges::copy_if(part, std::back_inserter(digits), [](char c) { return c >= '0' && c <= '9'; });
        number = std::min(base::ReadInt(digits), kFarthest);
    }
    return numbers;
}

std::string Join(std::initializer_list<int> numbers)
{
    std::string text;
    for (int number : numbers)
        text += (text.empty() ? "" : ",") + base::ToText(int64_t{number});
    return text;
}

}

SkinValueBase::SkinValueBase(SkinSection* section, std::string key) : key(std::move(key))
{
    // The list keeps bare pointers, which hold because neither values nor sections can be copied.
    // It belongs to the base class of a record, so it exists before the record's own values are
    // constructed.
    section->values_.push_back(this);
}

void SkinSection::LoadFromFile(const TIniFile& skin)
{
    for (SkinValueBase* value : values_) {
        // Comes first so that nothing stays from a skin loaded earlier, and so that a number that
        // can't be parsed falls back to the default.
        value->Reset();
        if (auto const text = skin.Find(IDName, value->key))
            value->Read(*text);
    }
}

void SkinSection::SaveToFile(TIniFile& skin) const
{
    // Defaults are written out too.
    for (const SkinValueBase* value : values_)
        skin.Write(IDName, value->key, value->Text());
}

void detail::ReadSkinValue(const std::string& text, int32_t& value)
{
    // Keeps the present value when the text is no number; during a load that is the default.
    value = base::ParseInt(text).value_or(value);
}

void detail::ReadSkinValue(const std::string& text, bool& value)
{
    // Only a parsed 1 is true; any other number, or text that is no number, gives false.
    value = base::ParseInt(text) == 1;
}

void detail::ReadSkinValue(const std::string& text, std::string& value)
{
    value = text;
}

void detail::ReadSkinValue(const std::string& text, TPoint& value)
{
    auto const [x, y] = ReadNumbers<2>(text);
    value = {x, y};
}

void detail::ReadSkinValue(const std::string& text, TRect& value)
{
    auto const [left, top, right, bottom] = ReadNumbers<4>(text);
    value = {left, top, right, bottom};
}

void detail::ReadSkinValue(const std::string& text, TFontStyles& value)
{
    // Each style is put on or off, so one that the text does not name is cleared even if it was
    // set before. The words may stand anywhere, whatever separates them.
    for (auto [word, style] : kStyleWords)
        value.Put(style, text.find(word) != text.npos);
}

std::string detail::SkinText(int32_t value)
{
    return base::ToText(int64_t{value});
}

std::string detail::SkinText(bool value)
{
    return value ? "1" : "0";
}

std::string detail::SkinText(const std::string& value)
{
    return value;
}

std::string detail::SkinText(TPoint value)
{
    return Join({value.x, value.y});
}

std::string detail::SkinText(const TRect& value)
{
    return Join({value.left, value.top, value.right, value.bottom});
}

std::string detail::SkinText(TFontStyles value)
{
    std::string text;
    for (auto [word, style] : kStyleWords)
        if (value.Has(style))
            text += (text.empty() ? "" : ",") + std::string(word);
    return text;
}

SkinPieceValue::SkinPieceValue(SkinSection* section, std::string place, std::string client, std::string left_top,
    std::string right_top, std::string left_bottom, std::string right_bottom)
    : Place(section, std::move(place))
    , Client(section, std::move(client))
    , LeftTop(section, std::move(left_top))
    , RightTop(section, std::move(right_top))
    , LeftBottom(section, std::move(left_bottom))
    , RightBottom(section, std::move(right_bottom))
{
}

const SkinPiece& SkinPieceValue::operator=(const SkinPiece& piece)
{
    Place = piece.place;
    Client = piece.client;
    LeftTop = piece.left_top;
    RightTop = piece.right_top;
    LeftBottom = piece.left_bottom;
    RightBottom = piece.right_bottom;
    return piece;
}

SkinPieceValue::operator SkinPiece() const
{
    return {Place, Client, LeftTop, RightTop, LeftBottom, RightBottom};
}

SkinCutValue::SkinCutValue(SkinSection* section, std::string place, std::string left_top, std::string right_bottom)
    : Place(section, std::move(place))
    , LeftTop(section, std::move(left_top))
    , RightBottom(section, std::move(right_bottom))
{
}

// Keeps only the place and two corners. The middle and the other corners are worked out again by
// Cut, so a piece with bent corners does not come back the same.
const SkinPiece& SkinCutValue::operator=(const SkinPiece& piece)
{
    Place = piece.place;
    LeftTop = piece.left_top;
    RightBottom = piece.right_bottom;
    return piece;
}

// From the key "closerect" come "activecloserect", "downcloserect" and "disabledcloserect". The
// normal value is read here and referred to later, so it must be declared before the looks and
// live as long as they do.
SkinLooks::SkinLooks(SkinSection* section, const SkinValue<TRect>& normal)
    : Active(section, "active" + normal.key)
    , Down(section, "down" + normal.key)
    , Disabled(section, "disabled" + normal.key)
    , normal_(normal)
{
}

const TRect& SkinLooks::operator[](TSkinState state) const
{
    // In the order of TSkinState. The result refers to the stored value itself, so a later load
    // changes it.
    const SkinValue<TRect>* const places[] = {&normal_, &Active, &Down, &Disabled};
    const TRect& place = *places[state];
    return place.Empty() ? normal_ : place;
}

// The height is stored as given; only the conversion to TFont limits it, so 900 gives a font of
// 500 but is saved as 900.
SkinFontValue::SkinFontValue(SkinSection* section, const Keys& keys, int height, TColor color)
    : Name(section, keys.name, "Arial")
    , Height(section, keys.height, height)
    , Style(section, keys.style)
    , Color(section, keys.color, color)
{
}

const TFont& SkinFontValue::operator=(const TFont& font)
{
    Name = font.name;
    Height = font.height;
    Style = font.style;
    Color = font.color;
    return font;
}

}
