/*
 * Paints something over a picture: a border, an image from a file, or text that stands still or
 * comes and goes. Settings are read, and files loaded, when an effect is made; the function it
 * returns then runs for each picture and paints on a copy through a stage. The current strength
 * goes into the opacity, or into a transition for animated text. Text is laid out again only when
 * the size or shape of the pictures changes, so Writing has to be set before its picture is used.
 */
#include "effects.h"

#include "platform/graphics/mix.h"
#include "platform/media/images/pictures/image_file.h"
#include "platform/media/images/text/text_painter.h"
#include "platform/media/images/transitions/appearance.h"

#include <algorithm>
#include <memory>

namespace images {
namespace {

constexpr int32_t kOpaque = 255;

// Part of the screen as a sheet.
Sheet SheetOf(const Stage& stage, const Part& area)
{
    Sheet const screen = stage.Screen();
    // The area is given in shares of the screen: from 0.25 to 0.75 across moves the corner by a
    // quarter of the side and halves it.
    return {screen.corner + screen.across * area.left + screen.down * area.top,
        screen.across * (area.right - area.left), screen.down * (area.bottom - area.top)};
}

Frame LoadPicture(const std::string& path)
{
    return path.empty() ? nullptr : com::Make<ImageFile>()->Load(path);
}

Ink ReadInk(const Settings& settings, std::string_view color, std::string_view alpha)
{
    // A missing alpha means opaque, and values outside 0 to 255 are pulled to the nearer end.
    return {settings.Int(color), std::clamp(settings.Int(alpha, kOpaque), 0, kOpaque)};
}

TextStyle::Fill ReadFill(int32_t type)
{
    // The directions of a gradient; all else is one colour.
    constexpr int32_t kDirections = 4;
    // Types 0 to 3 become the values 1 to 4 of the enumeration. ReadStyle passes -1 when the
    // setting is missing, which ends as Plain.
    return type >= 0 && type < kDirections ? static_cast<TextStyle::Fill>(type + 1) : TextStyle::Fill::Plain;
}

// The picture that fills the letters, as strong as its alpha says.
Frame ReadTexture(const Settings& settings)
{
    Frame const texture = LoadPicture(settings.Text("brush-texturepath"));
    if (!texture)
        return nullptr;
    Frame const clear = media::MakeLike(*texture);
    // Multiplies before dividing, or whole numbers would turn each alpha below 255 into 0.
    int const weight = std::clamp(settings.Int("brush-texturealpha", kOpaque), 0, kOpaque) * kWhole / kOpaque;
    if (!clear)
        return nullptr;
    PixelTarget const target = media::Target(*texture);
    // Has to come before the mixing: only with premultiplied colours does mixing with an empty
    // picture weaken colours and alpha alike. The result is written over the loaded picture.
    Premultiply(target);
    Fill(media::Target(*clear), 0);
    Mix(media::View(*clear), target, weight, target);
    return texture;
}

TextStyle ReadStyle(const Settings& settings)
{
    TextStyle style;
    style.text = settings.Text("text");
    style.area = settings.Area();
    // An empty name leaves the font that TextStyle starts with, as a missing size does for the
    // size.
    if (std::string const font = settings.Text("font-name"); !font.empty())
        style.font = font;
    style.size = settings.Number("font-size", style.size);
    style.angle = settings.Number("font-angle");
    style.bold = settings.Bool("font-bold");
    style.italic = settings.Bool("font-italic");
    style.underline = settings.Bool("font-underline");
    style.strikeout = settings.Bool("font-strikeout");
    // Bounded before the cast, so that a number out of range becomes the first or last alignment
    // and not an undefined one.
    auto const align = [&](std::string_view name) {
        return static_cast<Align>(std::clamp(settings.Int(name, int32_t(Align::Middle)), 0, int32_t(Align::End)));
    };
    style.across = align("font-stringalignmenthorizontal");
    style.down = align("font-stringalignmentvertical");
    style.fill = ReadFill(settings.Int("brush-type", -1));
    style.first = ReadInk(settings, "brush-color1", "brush-alpha1");
    style.second = ReadInk(settings, "brush-color2", "brush-alpha2");
    style.texture = ReadTexture(settings);
    style.tiled = settings.Int("brush-texturemode", 1) == 0;
    style.shadow = settings.Bool("shadow-visible");
    style.shadow_ink = ReadInk(settings, "shadow-color", "shadow-alpha");
    style.shadow_right = settings.Number("shadow-distancex");
    style.shadow_down = settings.Number("shadow-distancey");
    style.shadow_blur = settings.Number("shadow-blursize");
    style.edge = settings.Bool("edge-visible");
    style.edge_ink = ReadInk(settings, "edge-color", "edge-alpha");
    style.edge_width = settings.Number("edge-dist");
    return style;
}

// A text that is set once for all pictures of a size.
class Writing {
public:
    explicit Writing(const Settings& settings) : style_(ReadStyle(settings)) { }

    bool Set(const Frame& picture)
    {
        double const shape = media::ShapeOf(*picture);
        // The shape is compared as well, because pictures with equal numbers of pixels can still
        // be shown in different proportions. After a failure `text_` is null, so the next picture
        // tries again.
        if (!text_ || text_->Width() != picture->Width() || text_->Height() != picture->Height() || shape != shape_) {
            text_ = PaintText(style_, picture->Width(), picture->Height(), shape);
            shape_ = shape;
        }
        if (text_)
            texture_.Set(media::View(*text_), text_->ContentId());
        return text_ != nullptr;
    }
    // Holds the text only after Set has returned true.
    const Texture& Picture() const { return texture_; }

private:
    TextStyle style_;
    Frame text_;
    // The shape for which `text_` was painted; the two change together.
    double shape_ = 0;
    Texture texture_;
};

// A text that comes and goes by transitions.
class Animation {
public:
    explicit Animation(const Settings& settings)
        : writing_(settings)
        , coming_(Appearance::Way::Comes, State(settings) & 1 ? settings.Int("animation-fadein") : 0)
        , going_(Appearance::Way::Goes, State(settings) & 2 ? settings.Int("animation-fadeout") : 0)
    {
    }

    Frame Draw(const Frame& picture, const Strength& strength)
    {
        if (!writing_.Set(picture))
            return nullptr;
        return PaintOnCopy(picture, [&](const Stage& stage) {
            // As long as the text isn't fully in, the coming transition has precedence, even if
            // the going one has begun.
            Appearance& appearance = strength.in < 1 ? coming_ : going_;
            stage.Draw(appearance.Show(writing_.Picture(), stage.Shape(), strength.Now()), stage.Screen());
        });
    }

private:
    // 1 comes, 2 goes, 3 does both.
    static int32_t State(const Settings& settings) { return settings.Int("animation-state", 3); }

    Writing writing_;
    Appearance coming_;
    Appearance going_;
};

}

Effect Border(const Settings& settings)
{
    // At 0.5 the upper and lower strips meet in the middle, so more would make them overlap.
    double const width = std::clamp(settings.Number("width", 0.03), 0.0, 0.5);
    Ink const ink = ReadInk(settings, "color", "alpha");
    return [=](const Frame& picture, const Strength& strength) {
        // One pixel, blue first, is picture enough for a plain sheet.
        uint8_t const pixel[] = {static_cast<uint8_t>(ink.color >> 16), static_cast<uint8_t>(ink.color >> 8),
            static_cast<uint8_t>(ink.color), kOpaque};
        // The colour number has red in its lowest byte: 0x0000FF becomes the bytes 0, 0, 255, 255.
        Texture color;
        color.Set({pixel, 4, 1, 1});
        Look const look{strength.Now() * ink.alpha / kOpaque};
        return PaintOnCopy(picture, [&](const Stage& stage) {
            // The width is a share of the height. Dividing by the shape makes the side strips
            // equally thick: for a picture twice as wide as high, 0.03 becomes 0.015.
            double const high = width, wide = width / stage.Shape();
            // The side strips run only between the upper and lower ones. If they overlapped, a
            // translucent border would be darker in the corners.
            for (Part const& side : {Part{0, 0, 1, high}, Part{0, 1 - high, 1, 1}, Part{0, high, wide, 1 - high},
                     Part{1 - wide, high, 1, 1 - high}})
                stage.Draw(color, SheetOf(stage, side), look);
        });
    };
}

Effect ImageFromFile(const Settings& settings)
{
    Frame const image = LoadPicture(settings.Text("image-path"));
    Part const area = settings.Area();
    double const alpha = std::clamp(settings.Int("image-alpha", kOpaque), 0, kOpaque) / double(kOpaque);
    // The layer is kept from call to call and changed by them, hence `mutable`. Without an image
    // the effect returns null.
    return [=, layer = Layer()](const Frame& picture, const Strength& strength) mutable -> Frame {
        if (!image)
            return nullptr;
        layer.Set(image);
        return PaintOnCopy(picture,
            [&](const Stage& stage) { stage.Draw(layer.Picture(), SheetOf(stage, area), {alpha * strength.Now()}); });
    };
}

Effect Text(const Settings& settings)
{
    return [writing = Writing(settings)](const Frame& picture, const Strength& strength) mutable -> Frame {
        if (!writing.Set(picture))
            return nullptr;
        // Covers the whole screen, since the text was painted at the picture's size with its area
        // already part of the style.
        return PaintOnCopy(
            picture, [&](const Stage& stage) { stage.Draw(writing.Picture(), stage.Screen(), {strength.Now()}); });
    };
}

Effect AnimatedText(const Settings& settings)
{
    // Shared, so copies of the effect use one Animation with its text and transitions.
    auto const animation = std::make_shared<Animation>(settings);
    return [animation](const Frame& picture, const Strength& strength) { return animation->Draw(picture, strength); };
}

}
