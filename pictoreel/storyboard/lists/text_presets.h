#pragma once
// Styles for the texts on slides, and the file that keeps them.

#include <cstdint>
#include <string>
#include <vector>

// Each part lists its fields under the names of their attributes; saving, loading and showing go over these lists.
namespace Text {

struct Font {
    std::string name = "Arial";
    double size = 10;
    double angle = 0; // not kept in the file
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    int32_t vertical_alignment = 1;
    int32_t horizontal_alignment = 1;

    template <class Self, class Field>
    static void Fields(Self& self, Field field)
    {
        field("name", self.name);
        field("size", self.size);
        field("bold", self.bold);
        field("italic", self.italic);
        field("underline", self.underline);
        field("strikeout", self.strikeout);
        field("aligned-vertical", self.vertical_alignment);
        field("aligned-horizontal", self.horizontal_alignment);
    }
};

struct Brush {
    int32_t type = 1000;
    int32_t first_color = 355;
    int32_t second_color = 65536;
    int32_t first_alpha = 255;
    int32_t second_alpha = 255;
    std::string texture_path;
    int32_t texture_alpha = 255;
    int32_t texture_mode = 1;

    template <class Self, class Field>
    static void Fields(Self& self, Field field)
    {
        field("type", self.type);
        field("color1", self.first_color);
        field("color2", self.second_color);
        field("alpha1", self.first_alpha);
        field("alpha2", self.second_alpha);
        field("texturepath", self.texture_path);
        field("texturealpha", self.texture_alpha);
        field("texturemode", self.texture_mode);
    }
};

struct Shadow {
    bool visible = true;
    double offset_x = 0.02;
    double offset_y = 0.02;
    int32_t color = 0;
    double blur_size = 0.005;
    int32_t alpha = 120;

    template <class Self, class Field>
    static void Fields(Self& self, Field field)
    {
        field("visible", self.visible);
        field("distancex", self.offset_x);
        field("distancey", self.offset_y);
        field("color", self.color);
        field("blursize", self.blur_size);
        field("alpha", self.alpha);
    }
};

struct Edge {
    bool visible = true;
    double distance = 0.03;
    int32_t color = 65536;
    int32_t alpha = 255;

    template <class Self, class Field>
    static void Fields(Self& self, Field field)
    {
        field("visible", self.visible);
        field("dist", self.distance);
        field("color", self.color);
        field("alpha", self.alpha);
    }
};

struct Animation {
    int32_t start_effect = 1;
    int32_t end_effect = 1;
    // Shares of the time that the text is there: it has come at the first, and begins to go at the second.
    double fade_in = 0.3;
    double fade_out = 0.7;

    template <class Self, class Field>
    static void Fields(Self& self, Field field)
    {
        field("startid", self.start_effect);
        field("endid", self.end_effect);
        field("fadein", self.fade_in);
        field("fadeout", self.fade_out);
    }
};

struct Settings {
    Font font;
    Brush brush;
    Shadow shadow;
    Edge edge;
    Animation animation;

    // All but the animation.
    template <class Self, class Part>
    static void DrawingParts(Self& self, Part part)
    {
        part("font", self.font);
        part("brush", self.brush);
        part("shadow", self.shadow);
        part("edge", self.edge);
    }
};

}

namespace pictoreel {

// Which parts of the styles count.
enum ViewType { viewGeneral, viewDrawOnly, viewAnimationOnly };

namespace TextListView {

struct TextPreset {
    std::string Name;
    Text::Settings Settings;
};

struct Category {
    std::string Name = "Untitled";
    int32_t Type = 0; // else it holds the user's own presets
    std::vector<TextPreset> Presets;
};

}

using TextCategories = std::vector<TextListView::Category>;

// False, and no categories, when the file is missing or damaged.
bool LoadTextPresets(const std::string& path, ViewType parts, TextCategories& categories);
// A damaged file that lies there is kept beside the new one. False when the presets are not safely on the disk, also
// when the file there is write-protected; then the old file is still there.
bool SaveTextPresets(const std::string& path, ViewType parts, const TextCategories& categories);

}
