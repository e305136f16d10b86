/*
 * Paints a styled text onto a clear picture with Pango and cairo. PaintText makes the picture; a
 * Writer lays out the text and fixes the canvas's origin while it is built, then paints shadow,
 * edge and letters over one another. They share one canvas, whose units look equally long in both
 * directions once the picture is shown at its shape, and one box round the lines that gradients
 * and textures follow. Cairo draws straight into the picture's memory, so work on that memory
 * outside cairo needs a flush before it and a notice after it.
 */
#include "text_painter.h"

#include "platform/base/free_by.h"
#include "platform/graphics/blur.h"
#include "platform/graphics/mix.h"

#include <algorithm>
#include <memory>
#include <numbers>
#include <pango/pangocairo.h>

namespace images {
namespace {

using Surface = std::unique_ptr<cairo_surface_t, base::FreeBy<cairo_surface_destroy>>;
using Canvas = std::unique_ptr<cairo_t, base::FreeBy<cairo_destroy>>;
using Pattern = std::unique_ptr<cairo_pattern_t, base::FreeBy<cairo_pattern_destroy>>;
using Layout = std::unique_ptr<PangoLayout, base::FreeBy<g_object_unref>>;

// The list takes over the attribute, so the caller must not free it.
void Add(PangoAttrList* list, PangoAttribute* attribute)
{
    pango_attr_list_insert(list, attribute);
}

// The surface only borrows the pixels, which must outlive it. Cairo takes them as premultiplied.
Surface SurfaceOf(const PixelTarget& target)
{
    return Surface(cairo_image_surface_create_for_data(
        target.pixels, CAIRO_FORMAT_ARGB32, target.width, target.height, static_cast<int>(target.stride)));
}

struct Rgba {
    // Red is the lowest byte: 0x00FF8000 gives red 0, green 128 / 255 and blue 1. Alpha stays
    // separate here, as cairo multiplies the colour by it.
    explicit Rgba(const Ink& ink)
        : red((ink.color & 255) / 255.0)
        , green((ink.color >> 8 & 255) / 255.0)
        , blue((ink.color >> 16 & 255) / 255.0)
        , alpha(std::clamp(ink.alpha, 0, 255) / 255.0)
    {
    }
    double red;
    double green;
    double blue;
    double alpha;
};

void SetInk(cairo_t* canvas, const Ink& ink)
{
    Rgba const color(ink);
    cairo_set_source_rgba(canvas, color.red, color.green, color.blue, color.alpha);
}

// One text on one picture. Lengths are pixels of the picture's height in both directions.
class Writer {
public:
    Writer(const TextStyle& style, const PixelTarget& target, double shape)
        : style_(style)
        , target_(target)
        , surface_(SurfaceOf(target))
        , canvas_(cairo_create(surface_.get()))
        , screen_width_(shape * target.height)
        , letter_(std::clamp(style.size, 0.0, 2.0) * target.height)
    {
        // A picture of 720 x 576 with a shape of 16:9 has a screen width of 1024, so a unit across
        // is 720 / 1024 of a pixel, and letters look right once the picture is stretched. This
        // must come before MakeLayout, as the layout takes over the canvas's scale.
        cairo_scale(canvas_.get(), target.width / screen_width_, 1);
        MakeLayout();
        Place();
    }

    void Write()
    {
        // The shadow has to come first, because its blur and its fading change every pixel of the
        // picture, not just its own.
        if (style_.shadow)
            WriteShadow();
        // Under the letters, which cover the inner half of the stroke.
        if (style_.edge)
            WriteEdge(style_.edge_ink);
        WriteLetters();
        cairo_surface_flush(surface_.get());
    }

private:
    void MakeLayout()
    {
        layout_.reset(pango_cairo_create_layout(canvas_.get()));
        std::unique_ptr<PangoFontDescription, base::FreeBy<pango_font_description_free>> const font(
            pango_font_description_new());
        pango_font_description_set_family(font.get(), style_.font.c_str());
        // Absolute sizes are canvas units, not points: a size of 0.1 on a height of 1080 gives
        // 108. The lower limit keeps the font from vanishing at size 0.
        pango_font_description_set_absolute_size(font.get(), std::max(letter_, 1.0) * PANGO_SCALE);
        pango_font_description_set_weight(font.get(), style_.bold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
        pango_font_description_set_style(font.get(), style_.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
        pango_layout_set_font_description(layout_.get(), font.get());

        // Letters that keep to the pixel grid would jump when they move.
        std::unique_ptr<cairo_font_options_t, base::FreeBy<cairo_font_options_destroy>> const options(
            cairo_font_options_create());
        // Gray smoothing, since the single alpha of a pixel cannot hold a separate coverage for
        // red, green and blue.
        cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
        pango_cairo_context_set_font_options(pango_layout_get_context(layout_.get()), options.get());
        // The layout does not notice changes to its context by itself and could keep measures made
        // with the old options.
        pango_layout_context_changed(layout_.get());

        std::unique_ptr<PangoAttrList, base::FreeBy<pango_attr_list_unref>> const lines(pango_attr_list_new());
        // Wrapping may break inside a long word; no hyphen that is not in the text is added there.
        Add(lines.get(), pango_attr_insert_hyphens_new(FALSE));
        if (style_.underline)
            Add(lines.get(), pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
        if (style_.strikeout)
            Add(lines.get(), pango_attr_strikethrough_new(TRUE));
        pango_layout_set_attributes(layout_.get(), lines.get());

        double const width = (style_.area.right - style_.area.left) * screen_width_;
        pango_layout_set_width(layout_.get(), static_cast<int>(width * PANGO_SCALE));
        pango_layout_set_wrap(layout_.get(), PANGO_WRAP_WORD_CHAR);
        // Pango swaps left and right for a paragraph that runs against the context's direction, so
        // Begin follows the reading direction.
        pango_layout_set_alignment(layout_.get(),
            style_.across == Align::Begin     ? PANGO_ALIGN_LEFT
                : style_.across == Align::End ? PANGO_ALIGN_RIGHT
                                              : PANGO_ALIGN_CENTER);
        pango_layout_set_text(layout_.get(), style_.text.data(), static_cast<int>(style_.text.size()));
    }

    void Place()
    {
        PangoRectangle lines;
        // The logical extents, not the inked ones: the height does not depend on whether a line
        // happens to have tall or hanging letters.
        pango_layout_get_extents(layout_.get(), nullptr, &lines);
        double const text_height = double(lines.height) / PANGO_SCALE;
        double const left = style_.area.left * screen_width_, right = style_.area.right * screen_width_;
        double const top = style_.area.top * target_.height, bottom = style_.area.bottom * target_.height;
        // Negative when the text is higher than its area. It then runs over the lower edge with
        // Begin, over the upper one with End, and over both equally with Middle.
        double const free = bottom - top - text_height;
        double const above = style_.down == Align::Begin ? 0 : style_.down == Align::End ? free : free / 2;

        // The origin goes to the area's middle, turns there and steps back to the area's corner,
        // so the text turns round the middle of the area, not of its lines. Afterwards 0, 0 is the
        // layout's corner, which all the painting below relies on.
        cairo_translate(canvas_.get(), (left + right) / 2, (top + bottom) / 2);
        cairo_rotate(canvas_.get(), style_.angle * std::numbers::pi / 180);
        cairo_translate(canvas_.get(), (left - right) / 2, (top - bottom) / 2 + above);
        text_ = {double(lines.x) / PANGO_SCALE, double(lines.y) / PANGO_SCALE, double(lines.width) / PANGO_SCALE,
            text_height};
    }

    // Pango paints from the current point, which a stroke before this has cleared, so it is set
    // anew each time.
    void Show()
    {
        cairo_move_to(canvas_.get(), 0, 0);
        pango_cairo_show_layout(canvas_.get(), layout_.get());
    }

    void WriteShadow()
    {
        cairo_save(canvas_.get());
        // This shift comes after the turn in Place, so the shadow's direction turns with the text.
        cairo_translate(canvas_.get(), style_.shadow_right * letter_, style_.shadow_down * letter_);
        // As one solid shape first, so that the edge and the letter do not darken each other.
        Ink const solid{style_.shadow_ink.color, 255};
        if (style_.edge)
            WriteEdge(solid);
        SetInk(canvas_.get(), solid);
        Show();
        cairo_restore(canvas_.get());
        // Blur works on the memory itself, so cairo's drawing must have arrived there.
        cairo_surface_flush(surface_.get());

        Blur(target_, std::clamp(style_.shadow_blur, 0.0, 1.0) * letter_, target_);
        // The shadow was painted opaque and gets its alpha here: 255 keeps it whole, 51 leaves a
        // fifth. Mixing premultiplied pixels with zeros lowers colour and alpha together.
        std::vector<uint16_t> const weights(
            target_.width, static_cast<uint16_t>(std::clamp(style_.shadow_ink.alpha, 0, 255) * kWhole / 255));
        std::vector<uint8_t> const clear(size_t(target_.width) * 4);
        for (int32_t y = 0; y < target_.height; y++)
            MixRow(clear.data(), target_.Row(y), weights.data(), target_.width, target_.Row(y));
        // Cairo must learn that the pixels changed behind its back before it draws the edge and
        // the letters on them.
        cairo_surface_mark_dirty(surface_.get());
    }

    void WriteEdge(const Ink& ink)
    {
        SetInk(canvas_.get(), ink);
        cairo_move_to(canvas_.get(), 0, 0);
        pango_cairo_layout_path(canvas_.get(), layout_.get());
        cairo_set_line_join(canvas_.get(), CAIRO_LINE_JOIN_ROUND);
        // A stroke lies half on each side of the outline, hence the 2: a width of 0.05 with
        // letters of 100 units gives a line of 10, of which 5 stand outside.
        cairo_set_line_width(canvas_.get(), 2 * std::clamp(style_.edge_width, 0.0, 1.0) * letter_);
        cairo_stroke(canvas_.get());
    }

    void WriteLetters()
    {
        // A texture wins over the fill, whatever that is set to.
        if (style_.texture)
            SetTexture();
        else if (style_.fill == TextStyle::Fill::Plain)
            SetInk(canvas_.get(), style_.first);
        else
            SetGradient();
        Show();
    }

    void SetGradient()
    {
        using enum TextStyle::Fill;
        double const left = text_.x, right = text_.x + text_.width, top = text_.y, bottom = text_.y + text_.height;
        double const begin = style_.fill == DownToTheLeft ? right : left;
        double const end = style_.fill == Down || style_.fill == DownToTheLeft ? left : right;
        // The line runs from the first colour to the second: left to right along the top, down the
        // left side, or from one upper corner to the opposite lower one. Beyond its ends the end
        // colours go on.
        Pattern const pattern(cairo_pattern_create_linear(begin, top, end, style_.fill == ToTheRight ? top : bottom));
        for (double place : {0.0, 1.0}) {
            Rgba const color(place == 0 ? style_.first : style_.second);
            cairo_pattern_add_color_stop_rgba(pattern.get(), place, color.red, color.green, color.blue, color.alpha);
        }
        cairo_set_source(canvas_.get(), pattern.get());
    }

    void SetTexture()
    {
        PixelView const pixels = media::View(*style_.texture);
        // The library only reads from it.
        texture_ = SurfaceOf({const_cast<uint8_t*>(pixels.pixels), pixels.stride, pixels.width, pixels.height});
        Pattern const pattern(cairo_pattern_create_for_surface(texture_.get()));
        cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_REPEAT);
        // The matrix leads from the canvas to the texture, so its factors are texture pixels per
        // unit: 800 pixels over a text of 400 units give 2. The translation, though added last,
        // applies first and puts the box's corner on the texture's corner. Tiles keep one pixel
        // per unit, and so does an empty box, which would divide by zero.
        cairo_matrix_t matrix;
        cairo_matrix_init_identity(&matrix);
        if (!style_.tiled && text_.width > 0 && text_.height > 0)
            cairo_matrix_scale(&matrix, pixels.width / text_.width, pixels.height / text_.height);
        cairo_matrix_translate(&matrix, -text_.x, -text_.y);
        cairo_pattern_set_matrix(pattern.get(), &matrix);
        cairo_set_source(canvas_.get(), pattern.get());
    }

    struct Box {
        double x, y, width, height;
    };

    const TextStyle& style_;
    PixelTarget target_;
    // Must stand before canvas_, which is made from it, as members are built in this order.
    Surface surface_;
    Surface texture_;
    Canvas canvas_;
    Layout layout_;
    double screen_width_;
    double letter_;
    // The lines, seen from the layout's corner.
    Box text_{};
};

}

Frame PaintText(const TextStyle& style, int32_t width, int32_t height, double shape)
{
    Frame const picture = media::MakeFrame(width, height, 0, 0);
    if (!picture)
        return nullptr;
    PixelTarget const target = media::Target(*picture);
    Fill(target, 0);
    // An empty text still yields the clear picture; nullptr means that no frame could be made.
    if (!style.text.empty())
        Writer(style, target, shape).Write();
    return picture;
}

}
