#pragma once
// Numbers and flags as attributes.
//
// Saving and loading go over the same list of fields:
//
//     template <class Self, class Field>
//     static void Fields(Self& self, Field field) { field(tags::id, self.id_); }

#include "object.h"

namespace TimeLineEditing {

class SaveField {
public:
    explicit SaveField(XML::XMLNodeWrapper node) : node_(std::move(node)) { }
    template <class T>
    void operator()(const char* name, const T& value)
    {
        if constexpr (std::is_floating_point_v<T>)
            node_.SetAttribute(name, value);
        else
            node_.SetAttribute(name, static_cast<int32_t>(value));
    }

private:
    XML::XMLNodeWrapper node_;
};

// An attribute that is missing or no number leaves its field as it was.
class LoadField {
public:
    explicit LoadField(XML::XMLNodeWrapper node) : node_(std::move(node)) { }
    void operator()(const char* name, double& value) const;
    void operator()(const char* name, int32_t& value) const;
    void operator()(const char* name, uint8_t& value) const;
    void operator()(const char* name, bool& value) const;

private:
    XML::XMLNodeWrapper node_;
};

template <class Rect, class Field>
void RectFields(Rect& rect, Field field)
{
    field(tags::left, rect.left);
    field(tags::top, rect.top);
    field(tags::right, rect.right);
    field(tags::bottom, rect.bottom);
}

}
