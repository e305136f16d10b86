/*
 * Reads and writes the preset file, an XML tree of categories, their items, and one child node for
 * each part of a style. Loading and saving both choose the parts through ForParts and go over the
 * field lists of the structs, so a field added to a list is read and written alike. Saving builds
 * the whole document in memory before it touches the disk, and sets a damaged file aside before
 * replacing it.
 */
#include "text_presets.h"

#include "pictoreel/timeline/data/fields.h"
#include "pictoreel/utils/kivshell.h"
#include "platform/base/files.h"

#include <cmath>

namespace pictoreel {

using namespace TextListView;

namespace {

// The general view takes all parts, the other two leave out the animation or everything else. The
// callback gets a different type for each part and so has to be generic.
template <class Settings, class Part>
void ForParts(ViewType parts, Settings& settings, Part part)
{
    if (parts != viewAnimationOnly)
        Text::Settings::DrawingParts(settings, part);
    if (parts != viewDrawOnly)
        part("animation", settings.animation);
}

template <class Part>
void ReadPart(const XML::XMLNodeWrapper& node, Part& part)
{
    TimeLineEditing::LoadField const load(node);
    Part::Fields(part, [&](const char* name, auto& value) {
        // The present value is the default, so a string without an attribute keeps what the struct
        // began with.
        if constexpr (std::is_same_v<decltype(value), std::string&>)
            value = XML::GetStringAttribute(node, name, value);
        else
            load(name, value);
    });
}

template <class Part>
void WritePart(XML::XMLNodeWrapper node, Part& part)
{
    Part::Fields(part, [&](const char* name, auto& value) { node.SetAttribute(name, value); });
}

TextPreset ReadPreset(const XML::XMLNodeWrapper& node, ViewType parts)
{
    TextPreset preset;
    preset.Name = XML::GetStringAttribute(node, "name", "");
    // The animation is not read in this view, and its effects would otherwise keep their default
    // of 1.
    if (parts == viewDrawOnly)
        preset.Settings.animation.start_effect = preset.Settings.animation.end_effect = 0;
    ForParts(parts, preset.Settings, [&](const char* name, auto& part) { ReadPart(node.GetChildByName(name), part); });
    return preset;
}

// Takes the preset by value, since the font size is cut to a whole number, 10.7 to 10, and the
// caller's preset must keep its own.
void WritePreset(XML::XMLNodeWrapper node, ViewType parts, TextPreset preset)
{
    node.SetAttribute("name", preset.Name);
    preset.Settings.font.size = std::trunc(preset.Settings.font.size);
    ForParts(parts, preset.Settings, [&](const char* name, auto& part) { WritePart(node.AddChild(name), part); });
}

// Copies a damaged file; answers with the path of the copy. Nothing when it could not be copied.
std::optional<base::Path> KeepDamaged(const base::Path& path)
{
    std::error_code error;
    // An empty path means that there is nothing to keep: no file, or one that loads. It differs
    // from nullopt, which makes the caller give up.
    if (!std::filesystem::exists(path, error) || XML::XMLDocumentWrapper().Load(path))
        return base::Path();
    base::Path const copy =
        KIVUTILS::GenerateFileName(path.parent_path(), path.stem().string() + "_damaged", path.extension());
    auto const content = base::ReadFile(path);
    return content && base::ReplaceFile(copy, *content) ? std::optional(copy) : std::nullopt;
}

}

bool LoadTextPresets(const std::string& path, ViewType parts, TextCategories& categories)
{
    categories.clear();
    XML::XMLDocumentWrapper document;
    if (!document.Load(path))
        return false;
    for (auto const& node : document.GetRoot().GetChildElements()) {
        Category& category = categories.emplace_back();
        // A category without attributes gets type 0 and an empty name, not the "Untitled" of a new
        // one.
        category.Type = XML::GetIntAttribute(node, "type", 0);
        category.Name = XML::GetStringAttribute(node, "name", "");
        for (auto const& item : node.GetChildElements())
            category.Presets.push_back(ReadPreset(item, parts));
    }
    return true;
}

bool SaveTextPresets(const std::string& path, ViewType parts, const TextCategories& categories)
{
    XML::XMLDocumentWrapper document;
    XML::XMLNodeWrapper root = document.CreateRoot("textpresets");
    for (const Category& category : categories) {
        XML::XMLNodeWrapper node = root.AddChild("category");
        node.SetAttribute("type", category.Type);
        node.SetAttribute("name", category.Name);
        for (const TextPreset& preset : category.Presets)
            WritePreset(node.AddChild("item"), parts, preset);
    }
    if (!base::CreateFolders(base::Path(path).parent_path()))
        return false;
    // Has to happen before the save, which replaces the file. If the damaged content can't be
    // copied, nothing is written over it.
    auto const copy = KeepDamaged(path);
    if (!copy)
        return false;
    bool const saved = document.Save(path);
    std::error_code error;
    // The damaged file is still in its place then, so the copy is of no use. Whether removing it
    // succeeds doesn't change the answer.
    if (!saved && !copy->empty())
        std::filesystem::remove(*copy, error);
    return saved;
}

}
