/*
 * Turns the bytes of a skin into a KvzSkinFile and back. Read checks the file's head, cuts off one
 * record after another by its stored size and hands it to ReadRecord with a Reader of its own, so
 * that a damaged record cannot shift the next. WriteRecord mirrors ReadRecord field by field: a
 * change of order or width in one needs the same change in the other. One budget of pixels runs
 * through the whole file. SetPictures and MaskOf work earlier, on the bitmap that a record is
 * later written with.
 */
#include "skin_file.h"

#include "platform/base/text.h"
#include "platform/graphics/files/files.h"
#include "platform/ui/draw/canvas.h"

namespace disctorch {
namespace {

constexpr std::string_view kMagic = "KVZSkinFile";
constexpr size_t kName = 256; // the length in a byte, then the text
// 256 for the name, 4 for the size, 4 that are skipped, 10 for five counts, 1 for the masks and 1
// more that is skipped.
constexpr size_t kHead = 276;
constexpr size_t kFaceName = 32;
constexpr int32_t kFont = 60;
constexpr int kNormalWeight = 400, kBoldWeight = 700;
constexpr uint8_t kDefaultCharset = 1;
constexpr int kTallestFont = 400;
// One bitmap of 8192 x 8192 uses it up and leaves nothing for the pictures on it.
constexpr int64_t kMostPixels = 1 << 26; // of all bitmaps, and of the pictures on them

// Beyond the end everything is 0, and the reader has failed.
class Reader {
public:
    explicit Reader(std::string_view bytes) : rest_(bytes) { }

    std::string_view Rest() const { return rest_; }
    bool Failed() const { return failed_; }

    // When too little is left it hands out what there is. The failure sticks, so callers can read
    // on and ask once at the end.
    std::string_view Take(size_t length)
    {
        failed_ |= length > rest_.size();
        std::string_view const taken = rest_.substr(0, length);
        rest_.remove_prefix(taken.size());
        return taken;
    }
    // The lowest byte comes first: 14 01 00 00 in hexadecimal gives 276. Missing bytes count as 0.
    // It gathers 32 bits, so Number must not be wider.
    template <class Number = int32_t>
    Number Get()
    {
        uint32_t number = 0;
        int shift = 0;
        for (char byte : Take(sizeof(Number))) {
            // A char may be signed. Without the cast to uint8_t a byte from 0x80 up would set the
            // higher bits as well.
            number |= uint32_t(static_cast<uint8_t>(byte)) << shift;
            shift += 8;
        }
        return static_cast<Number>(number);
    }
    std::string GetName()
    {
        // Takes the whole field however short the name is, so that the reader stands at the next
        // one. A length beyond the field ends with it.
        std::string_view const field = Take(kName);
        return std::string(field.empty() ? field : field.substr(1, static_cast<uint8_t>(field[0])));
    }

private:
    std::string_view rest_;
    bool failed_ = false;
};

class Writer {
public:
    template <class Number = int32_t>
    void Put(Number number)
    {
        for (size_t i = 0; i < sizeof(Number); i++)
            bytes += static_cast<char>(static_cast<uint32_t>(number) >> 8 * i);
    }
    // Adds exactly that many bytes: longer text is cut, shorter text is filled up with zeros.
    void PutPadded(std::string_view text, size_t length)
    {
        bytes += text.substr(0, length);
        bytes.append(length - std::min(length, text.size()), '\0');
    }
    void PutName(std::string_view name)
    {
        // A length of 256 would become 0 in its byte.
        name = name.substr(0, kName - 1);
        Put(static_cast<uint8_t>(name.size()));
        PutPadded(name, kName - 1);
    }

    std::string bytes;
};

TFont ReadFont(Reader& reader)
{
    TFont font;
    // Without this mark only these 4 bytes are used up, and the font stays as it is by default.
    if (reader.Get() != kFont)
        return font;
    font.color = reader.Get();
    font.height = std::clamp(reader.Get(), -kTallestFont, kTallestFont);
    reader.Take(12); // width and angles
    // The limit is 550, so a weight of 600 is bold and one of 500 is not.
    font.style.Put(fsBold, reader.Get() > (kNormalWeight + kBoldWeight) / 2);
    font.style.Put(fsItalic, reader.Get<uint8_t>());
    font.style.Put(fsUnderline, reader.Get<uint8_t>());
    font.style.Put(fsStrikeOut, reader.Get<uint8_t>());
    reader.Take(5); // the character set, and how to choose a face
    std::string_view const name = reader.Take(kFaceName);
    font.name = base::ToUtf8(base::ToUtf16(name.substr(0, name.find('\0'))));
    return font;
}

// Same fields and widths as in ReadFont. What follows the colour adds up to 60 bytes: 4, 12, 4, 3,
// 5 and 32.
void WriteFont(Writer& writer, const TFont& font)
{
    writer.Put(kFont);
    writer.Put(font.color);
    writer.Put(font.height);
    writer.PutPadded("", 12);
    writer.Put(font.style.Has(fsBold) ? kBoldWeight : kNormalWeight);
    for (TFontStyle style : {fsItalic, fsUnderline, fsStrikeOut})
        writer.Put<uint8_t>(font.style.Has(style));
    writer.Put(kDefaultCharset);
    writer.PutPadded("", 4);
    // Cut to 31 bytes, so that at least one zero ends the name.
    writer.PutPadded(font.name.substr(0, kFaceName - 1), kFaceName);
}

// Takes its pixels off those that the records may still have.
bool ReadBitmap(Reader& reader, TBitmap& bitmap, int64_t& most_pixels)
{
    int32_t const width = reader.Get(), height = reader.Get();
    // No image follows then. WriteRecord leaves it out likewise for an empty bitmap.
    if (width == 0 || height == 0)
        return true;
    auto const make = [&](graphics::Size size) -> graphics::PixelTarget {
        // Charges the size it is given, not the width and height read above, and does so before
        // SetSize takes any memory. In 32 bits 65536 x 65536 would overflow.
        most_pixels -= int64_t(size.width) * size.height;
        if (most_pixels < 0)
            return {};
        bitmap.SetSize(size.width, size.height);
        return bitmap.Target();
    };
    std::string_view const bmp = reader.Take(graphics::LengthOfBmp(reader.Rest()));
    return graphics::ReadBmp(bmp, make);
}

// The part that lies on the bitmap.
TRect ReadPlace(Reader& reader, const TBitmap& bitmap)
{
    TRect place;
    for (int* side : {&place.left, &place.top, &place.right, &place.bottom})
        *side = reader.Get();
    // Right and bottom first, as they limit left and top; so no width or height is negative. On a
    // bitmap 100 wide, 120 to 150 becomes 100 to 100, an empty place.
    place.right = std::clamp(place.right, 0, bitmap.Width());
    place.bottom = std::clamp(place.bottom, 0, bitmap.Height());
    place.left = std::clamp(place.left, 0, place.right);
    place.top = std::clamp(place.top, 0, place.bottom);
    return place;
}

// The reader is a copy that ends with the record. The budget may be changed even when nothing is
// returned, so the caller passes one that it can throw away.
std::optional<KvzSkinRecord> ReadRecord(Reader reader, int64_t& most_pixels)
{
    KvzSkinRecord record;
    record.name = reader.GetName();
    reader.Take(8); // the record's size, and a number of no meaning
    size_t const colors = reader.Get<uint16_t>(), pictures = reader.Get<uint16_t>(), names = reader.Get<uint16_t>();
    size_t const data = reader.Get<uint16_t>(), fonts = reader.Get<uint16_t>();
    record.has_masks = reader.Get<uint8_t>();
    reader.Take(1);
    // Checked before the vectors grow, so that a short record cannot ask for much memory. A font
    // counts as 4 bytes because one without its mark takes no more.
    if (colors * 4 + pictures * 16 + names * kName + data * 4 + fonts * 4 > reader.Rest().size())
        return std::nullopt;
    record.colors.resize(colors);
    record.places.resize(pictures);
    record.links.resize(names / 2);
    record.data.resize(data);
    record.fonts.resize(fonts);

    for (TColor& color : record.colors)
        color = reader.Get();
    if (!record.places.empty() && !ReadBitmap(reader, record.bitmap, most_pixels))
        return std::nullopt;
    for (TRect& place : record.places) {
        place = ReadPlace(reader, record.bitmap);
        // Places may overlap, and each becomes a picture of its own. A thousand places over the
        // same 1000 x 1000 bitmap would make a thousand million pixels.
        most_pixels -= int64_t(place.Width()) * place.Height();
    }
    // First the names of all links, then all their fallbacks, not in pairs.
    for (auto& link : record.links)
        link.name = reader.GetName();
    for (auto& link : record.links)
        link.fallback = reader.GetName();
    for (int32_t& number : record.data)
        number = reader.Get();
    for (TFont& font : record.fonts)
        font = ReadFont(reader);
    // One question is enough, since a reader that has failed stays so and gives zeros.
    if (reader.Failed() || most_pixels < 0)
        return std::nullopt;
    return record;
}

std::string WriteRecord(const KvzSkinRecord& record)
{
    // The body comes first because the head states its length.
    Writer body;
    for (TColor color : record.colors)
        body.Put(color);
    if (!record.places.empty()) {
        body.Put(record.bitmap.Width());
        body.Put(record.bitmap.Height());
        if (!record.bitmap.Empty())
            body.bytes += graphics::WriteBmp(record.bitmap.View());
    }
    for (const TRect& place : record.places)
        for (int side : {place.left, place.top, place.right, place.bottom})
            body.Put(side);
    for (const auto& link : record.links)
        body.PutName(link.name);
    for (const auto& link : record.links)
        body.PutName(link.fallback);
    for (int32_t number : record.data)
        body.Put(number);
    for (const TFont& font : record.fonts)
        WriteFont(body, font);

    Writer head;
    head.PutName(record.name);
    // The head counts too, so an empty record has 276, the least that Read accepts.
    head.Put(static_cast<int32_t>(kHead + body.bytes.size()));
    head.Put(0);
    // Each count has 16 bits. As a link counts twice, there is room for 32767 of them.
    for (size_t count :
        {record.colors.size(), record.places.size(), record.links.size() * 2, record.data.size(), record.fonts.size()})
        head.Put(static_cast<uint16_t>(count));
    head.Put<uint8_t>(record.has_masks);
    head.Put<uint8_t>(0);
    return head.bytes + body.bytes;
}

}

// Stacks the pictures at the left edge: 10 x 4 and 6 x 5 get the places 0, 0, 10, 4 and 0, 4, 6, 9
// on a bitmap of 10 x 9. It replaces earlier places and the earlier bitmap.
void KvzSkinRecord::SetPictures(std::span<const TBitmap> pictures, bool with_masks)
{
    has_masks = with_masks;
    places.clear();
    TSize size;
    for (const TBitmap& picture : pictures) {
        places.push_back(TRect::At({0, size.height}, picture.Size()));
        size = {std::max(size.width, picture.Width()), size.height + picture.Height()};
    }
    bitmap = TBitmap(size.width, size.height);
    TCanvas canvas(bitmap);
    for (size_t i = 0; i < pictures.size(); i++)
        canvas.Copy(0, places[i].top, pictures[i], pictures[i].Area());
    // The alpha is lost below and lives on in the masks only. The colours must be at full strength
    // by then, or the mask would weaken them a second time.
    if (has_masks)
        graphics::Unpremultiply(bitmap.Target());
    // Clear pixels become fuchsia, also those beside narrow pictures. The others become opaque:
    // 0x80102030 turns into 0xFF102030.
    for (int y = 0; y < size.height; y++)
        for (uint32_t *pixel = bitmap.Row(y), *end = pixel + size.width; pixel < end; pixel++)
            *pixel = *pixel >> 24 == 0 ? ToPixel(clFuchsia) : *pixel | 0xFF000000;
}

// Alpha as an opaque grey: 0x80 gives 0xFF808080. Being opaque, the black of a mask is not taken
// for a clear pixel in SetPictures.
TBitmap KvzSkinRecord::MaskOf(const TBitmap& picture)
{
    TBitmap mask = picture;
    for (int y = 0; y < mask.Height(); y++)
        for (uint32_t *pixel = mask.Row(y), *end = pixel + mask.Width(); pixel < end; pixel++)
            *pixel = 0xFF000000 | (*pixel >> 24) * 0x010101;
    return mask;
}

std::optional<KvzSkinFile> KvzSkinFile::Read(std::string_view file)
{
    Reader reader(file);
    KvzSkinFile skin;
    // The comparison waits until both numbers are read, so that one test covers a foreign file and
    // a short one.
    bool const ours = reader.GetName() == kMagic;
    skin.version = reader.Get();
    skin.product = reader.Get();
    if (!ours || reader.Failed())
        return std::nullopt;

    int64_t most_pixels = kMostPixels;
    while (reader.Rest().size() >= kHead) {
        // A second reader looks at the size behind the name while the first stays at the start of
        // the record.
        Reader size(reader.Rest().substr(kName));
        // Unsigned, so a negative size is huge and ends the loop. One below kHead ends it too;
        // with 0 the loop would never move on.
        auto const record_size = static_cast<uint32_t>(size.Get());
        if (record_size < kHead || record_size > reader.Rest().size())
            break;
        // A copy, so that a record that is left out costs the later ones nothing.
        int64_t left = most_pixels;
        if (auto record = ReadRecord(Reader(reader.Take(record_size)), left)) {
            skin.records.push_back(std::move(*record));
            most_pixels = left;
        }
    }
    return skin;
}

// No number of records is stored; Read goes on as long as another head fits.
std::string KvzSkinFile::Write() const
{
    Writer writer;
    writer.PutName(kMagic);
    writer.Put(version);
    writer.Put(product);
    for (const KvzSkinRecord& record : records)
        writer.bytes += WriteRecord(record);
    return writer.bytes;
}

}
