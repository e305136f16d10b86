/*
 * Shapes texts with Pango and draws them with cairo. Shape looks a wish up in a store and builds a
 * ShapedText if there is none; the constructor picks a context and font, lays out the text and
 * works out line height, size and bars. Draw then places the lines itself, by line_height_ rather
 * than Pango's spacing. Bars for underlines, strike-outs and mnemonics are kept as byte ranges of
 * the laid out text, so they survive line breaks.
 */
#include "text.h"

#include <cmath>
#include <numeric>
#include <unordered_map>

namespace ui {
namespace {

using Font = std::unique_ptr<PangoFontDescription, base::FreeBy<pango_font_description_free>>;
using Metrics = std::unique_ptr<PangoFontMetrics, base::FreeBy<pango_font_metrics_unref>>;
using Attributes = std::unique_ptr<PangoAttrList, base::FreeBy<pango_attr_list_unref>>;

constexpr const char* kJapanese = "Sawarabi Gothic";

// Pango tries the families of a comma list from left to right, so letters missing in the first are
// sought in the Japanese font. "Arial" becomes "Liberation Sans,Sawarabi Gothic".
std::string FamilyOf(const std::string& name)
{
    if (name == "MS Sans Serif" || name == "Tahoma")
        return std::string("Roboto,") + kJapanese;
    return (name == "Arial" ? "Liberation Sans" : name) + "," + kJapanese;
}

// One for letters with soft edges, one for plain ones.
PangoContext* ContextFor(bool smooth)
{
    auto const make = [](bool smooth) {
        std::unique_ptr<PangoContext, base::FreeBy<g_object_unref>> context(
            pango_font_map_create_context(pango_cairo_font_map_get_default()));
        std::unique_ptr<cairo_font_options_t, base::FreeBy<cairo_font_options_destroy>> const options(
            cairo_font_options_create());
        cairo_font_options_set_antialias(options.get(), smooth ? CAIRO_ANTIALIAS_GRAY : CAIRO_ANTIALIAS_NONE);
        // Letters begin on whole pixels, so the widths of texts add up.
        cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_ON);
        cairo_font_options_set_hint_style(options.get(), smooth ? CAIRO_HINT_STYLE_SLIGHT : CAIRO_HINT_STYLE_FULL);
        pango_cairo_context_set_font_options(context.get(), options.get());
        return context;
    };
    // Made on a thread's first call and kept until it ends. The caller gets a borrowed pointer and
    // must not release it.
    thread_local auto const soft = make(true);
    thread_local auto const plain = make(false);
    return (smooth ? soft : plain).get();
}

struct LineMetrics {
    int ascent;
    int height;
};

// Ascent and descent are rounded up one by one, so the baseline and the line height are whole
// pixels: 10.2 and 2.5 give 11 and 14.
LineMetrics MetricsOf(PangoContext* context, const PangoFontDescription* font)
{
    std::unique_ptr<PangoFont, base::FreeBy<g_object_unref>> const loaded(pango_context_load_font(context, font));
    Metrics const metrics(pango_font_get_metrics(loaded.get(), nullptr));
    int const ascent = PANGO_PIXELS_CEIL(pango_font_metrics_get_ascent(metrics.get()));
    return {ascent, ascent + PANGO_PIXELS_CEIL(pango_font_metrics_get_descent(metrics.get()))};
}

void SetLetterHeight(PangoFontDescription* description, double pixels)
{
    pango_font_description_set_absolute_size(description, std::max(pixels, 1.0) * PANGO_SCALE);
}

// A negative height is the size of the letters, a positive one the height of the whole line, and 0
// means the default of TFont. So -13 asks for letters of 13 pixels without measuring.
Font Describe(PangoContext* context, const TFont& font)
{
    Font description(pango_font_description_new());
    pango_font_description_set_family(description.get(), FamilyOf(font.name).c_str());
    pango_font_description_set_weight(
        description.get(), font.style.Has(fsBold) ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_font_description_set_style(
        description.get(), font.style.Has(fsItalic) ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    if (font.height <= 0) {
        SetLetterHeight(description.get(), -(font.height == 0 ? TFont().height : font.height));
        return description;
    }
    // The font is measured at a large size, where rounding to pixels matters little, and scaled
    // down. If 1000 pixels give a line of 1172, a line height of 20 gives floor(20 * 1000 / 1172)
    // = 17.
    constexpr double kMeasured = 1000;
    SetLetterHeight(description.get(), kMeasured);
    SetLetterHeight(
        description.get(), std::floor(font.height * kMeasured / MetricsOf(context, description.get()).height));
    return description;
}

// Whether the text from there on has given way to dots.
bool IsCutOff(const PangoLayoutLine* line, int place)
{
    for (GSList* run = line->runs; run; run = run->next) {
        const PangoItem& item = *static_cast<PangoGlyphItem*>(run->data)->item;
        if (item.analysis.flags & PANGO_ANALYSIS_FLAG_IS_ELLIPSIS && place >= item.offset)
            return true;
    }
    return false;
}

// Fields left out here, such as the style or the flags, merely share a bucket; the comparison of
// wishes tells them apart. Equal wishes must give equal hashes, so a field may be added only if
// that comparison covers it.
struct HashWish {
    size_t operator()(const ShapedText::Wish& wish) const
    {
        return std::hash<std::string>()(wish.text) ^ static_cast<size_t>(wish.width) << 20 ^
            static_cast<size_t>(wish.font.height);
    }
};

}

ShapedText::ShapedText(const Wish& wish)
{
    PangoContext* const context = ContextFor(wish.font.smooth);
    layout_.reset(pango_layout_new(context));
    Font const font = Describe(context, wish.font);
    pango_layout_set_font_description(layout_.get(), font.get());

    Attributes const attributes(pango_attr_list_new());
    // A word broken in the middle gets no hyphen. Without kerning and ligatures a letter's width
    // doesn't depend on its neighbours.
    pango_attr_list_insert(attributes.get(), pango_attr_insert_hyphens_new(FALSE));
    pango_attr_list_insert(attributes.get(), pango_attr_font_features_new("kern=0, liga=0, clig=0"));
    pango_layout_set_attributes(layout_.get(), attributes.get());

    // Pango needs valid UTF-8, and TakeMnemonics trusts the first byte of a letter for its length,
    // so broken bytes are replaced before either sees the text.
    std::unique_ptr<char, base::FreeBy<g_free>> const valid(g_utf8_make_valid(wish.text.data(), wish.text.size()));
    std::string const text = wish.mnemonic ? TakeMnemonics(valid.get()) : valid.get();
    pango_layout_set_text(layout_.get(), text.data(), static_cast<int>(text.size()));
    pango_layout_set_single_paragraph_mode(layout_.get(), !wish.lines);
    if (wish.width >= 0)
        pango_layout_set_width(layout_.get(), wish.width * PANGO_SCALE);
    pango_layout_set_wrap(layout_.get(), PANGO_WRAP_WORD_CHAR);
    if (wish.ellipsis) {
        pango_layout_set_ellipsize(layout_.get(), PANGO_ELLIPSIZE_END);
        // A negative height is a number of lines to Pango, not a length: room 3 lets a paragraph
        // have three lines before the dots.
        pango_layout_set_height(layout_.get(), -wish.room);
    }

    auto const [ascent, height] = MetricsOf(context, font.get());
    // A positive wish is kept exactly, though the font found for it may come out a little
    // different. The difference is split above and below: wish 20, measured 18 with ascent 14 puts
    // the baseline at 14 + 1 = 15.
    line_height_ = wish.font.height > 0 ? wish.font.height : height;
    ascent_ = ascent + (line_height_ - height) / 2;
    pango_layout_get_pixel_size(layout_.get(), &size_.width, nullptr);
    size_.height = line_height_ * pango_layout_get_line_count(layout_.get());
    if (wish.font.style.Has(fsUnderline))
        bars_.push_back({0, static_cast<int>(text.size()), 1});
    // Tops count down from the baseline, so this one lies above it: an ascent of 15 gives -5.
    if (wish.font.style.Has(fsStrikeOut))
        bars_.push_back({0, static_cast<int>(text.size()), -ascent_ / 3});
}

// Runs of letters come as they are seen, those inside a run as they are read.
std::vector<TLetterSpan> ShapedText::LetterSpans() const
{
    const char* const text = pango_layout_get_text(layout_.get());
    std::vector<TLetterSpan> spans(pango_layout_get_character_count(layout_.get()));
    int left = 0;
    for (GSList* run = pango_layout_get_line_readonly(layout_.get(), 0)->runs; run; run = run->next) {
        auto* const glyphs = static_cast<PangoGlyphItem*>(run->data);
        std::vector<int> widths(glyphs->item->num_chars);
        pango_glyph_item_get_logical_widths(glyphs, text, widths.data());
        int const width = std::accumulate(widths.begin(), widths.end(), 0);
        // Odd levels are read from right to left. Such a run starts at its right edge and steps
        // back: widths 5 and 6 from 0 give 11 to 5 and 5 to 0, so a span's begin can be greater
        // than its end.
        bool const leftwards = glyphs->item->analysis.level % 2;
        int place = leftwards ? left + width : left;
        // Spans are stored in reading order, whatever the order of the runs on screen, so the
        // run's byte offset is turned into a letter count.
        auto span = spans.begin() + g_utf8_pointer_to_offset(text, text + glyphs->item->offset);
        for (int letter : widths) {
            int const end = leftwards ? place - letter : place + letter;
            *span++ = {PANGO_PIXELS(place), PANGO_PIXELS(end)};
            place = end;
        }
        left += width;
    }
    return spans;
}

// Takes the marks out of a text and underlines the letters behind them.
std::string ShapedText::TakeMnemonics(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        // "&File" becomes "File" with a bar under bytes 0 to 1, "A && B" becomes "A & B" without a
        // bar, and a mark at the very end is dropped.
        if (text[i] == '&') {
            if (++i == text.size())
                break;
            auto const begin = static_cast<int>(plain.size());
            // The bar covers all bytes of the letter; its remaining bytes are added by the next
            // turns of the loop.
            if (text[i] != '&')
                bars_.push_back({begin, begin + g_utf8_skip[static_cast<uint8_t>(text[i])], 1});
        }
        plain += text[i];
    }
    return plain;
}

void ShapedText::DrawBars(cairo_t* cairo, PangoLayoutLine* line) const
{
    for (const Bar& bar : bars_) {
        // A bar may span several lines, so each line draws just the part that falls into its own
        // bytes.
        int const begin = std::max(bar.begin, line->start_index);
        int const end = std::min(bar.end, line->start_index + line->length);
        if (begin >= end || IsCutOff(line, begin))
            continue;
        int left, right;
        pango_layout_line_index_to_x(line, begin, FALSE, &left);
        pango_layout_line_index_to_x(line, end, FALSE, &right);
        // In text read from the right the beginning lies right of the end, hence the smaller edge
        // and the absolute width. The thickness grows with the line: 1 pixel at height 20, 2 at
        // 28.
        cairo_rectangle(cairo, PANGO_PIXELS(std::min(left, right)), bar.top, PANGO_PIXELS(std::abs(right - left)),
            std::max(line_height_ / 14, 1));
    }
    cairo_fill(cairo);
}

void ShapedText::Draw(cairo_t* cairo, TAlignment alignment) const
{
    int baseline = ascent_;
    for (GSList* line = pango_layout_get_lines_readonly(layout_.get()); line; line = line->next) {
        auto* const letters = static_cast<PangoLayoutLine*>(line->data);
        PangoRectangle extents;
        pango_layout_line_get_pixel_extents(letters, nullptr, &extents);
        // Lines are aligned within the widest one, not within the wished width: a line of 60 in a
        // text of 100 has 40 free and moves by 20 when centred.
        int const free = size_.width - extents.width;
        cairo_save(cairo);
        // The origin moves to the line's left end on its baseline, which is what the tops of the
        // bars are counted from.
        cairo_translate(cairo, alignment == taLeftJustify ? 0 : alignment == taCenter ? free / 2 : free, baseline);
        DrawBars(cairo, letters);
        cairo_move_to(cairo, 0, 0);
        pango_cairo_show_layout_line(cairo, letters);
        cairo_restore(cairo);
        baseline += line_height_;
    }
}

std::shared_ptr<const ShapedText> Shape(ShapedText::Wish wish)
{
    // When the new ones are many, they become the old ones, and the old ones go.
    constexpr size_t kMany = 2000;
    using Store = std::unordered_map<ShapedText::Wish, std::shared_ptr<const ShapedText>, HashWish>;
    // Each thread has its own store, so no lock is needed and layouts stay with the contexts they
    // were made from.
    thread_local Store recent, older;

    // Shaping doesn't depend on the colour, so one text in many colours takes one entry.
    wish.font.color = 0;
    // This puts in an empty entry if there was none. Should shaping throw, the entry stays empty
    // and the next call tries again.
    auto& text = recent[wish];
    if (!text) {
        // A text found among the old ones is put among the new, so those in steady use outlive the
        // change of stores.
        auto const found = older.find(wish);
        text = found == older.end() ? std::make_shared<ShapedText>(wish) : found->second;
    }
    auto const result = text;
    // At 2001 entries the stores change places. Texts that callers still hold live on through
    // their shared pointers.
    if (recent.size() > kMany)
        older = std::exchange(recent, {});
    return result;
}

}
