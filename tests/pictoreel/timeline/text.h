#pragma once

#include "pictoreel/timeline/timeline.h"

// An object's state as it stands in a project, as the element "node".
inline std::string Text(const TimeLineEditing::IState& object)
{
    std::string text;
    XML::XMLNodeWrapper const node = XML::XMLDocumentWrapper::CreateNode("node");
    object.SaveState(node);
    node.GetXml(text);
    return text;
}

inline bool Load(TimeLineEditing::IState& object, std::string_view text)
{
    XML::XMLDocumentWrapper document;
    return document.LoadXml(text) && object.LoadState(document.GetRoot());
}

// The objects of a line: "0-100 100-250".
inline std::string Ranges(const TimeLineEditing::BaseLine& line)
{
    std::string ranges;
    for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object)) {
        ranges += (ranges.empty() ? "" : " ") + std::to_string(int64_t(object->GetBegin())) + "-" +
            std::to_string(int64_t(object->GetEnd()));
    }
    return ranges;
}
