#include "text_presets.h"

#include "pictoreel/timeline/data/fields.h"
#include "pictoreel/utils/kivshell.h"
#include "platform/base/files.h"

#include <cmath>

namespace pictoreel {

using namespace TextListView;

namespace {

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
    if (parts == viewDrawOnly)
        preset.Settings.animation.start_effect = preset.Settings.animation.end_effect = 0;
    ForParts(parts, preset.Settings, [&](const char* name, auto& part) { ReadPart(node.GetChildByName(name), part); });
    return preset;
}

void WritePreset(XML::XMLNodeWrapper node, ViewType parts, TextPreset preset)
{
    node.SetAttribute("name", preset.Name);
    preset.Settings.font.size = std::trunc(preset.Settings.font.size);
    ForParts(parts, preset.Settings, [&](const char* name, auto& part) { WritePart(node.AddChild(name), part); });
}

// Moves a damaged file aside; answers with its new path.
base::Path KeepDamaged(const base::Path& path)
{
    std::error_code error;
    if (!std::filesystem::exists(path, error) || XML::XMLDocumentWrapper().Load(path))
        return {};
    base::Path const kept =
        KIVUTILS::GenerateFileName(path.parent_path(), path.stem().string() + "_damaged", path.extension());
    std::filesystem::rename(path, kept, error);
    return error ? base::Path() : kept;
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
    base::Path const kept = KeepDamaged(path);
    bool const saved = document.Save(path);
    std::error_code error;
    if (!saved && !kept.empty())
        std::filesystem::rename(kept, path, error);
    return saved;
}

}
