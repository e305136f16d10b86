/*
 * Declares two parts of a line object, one for pictures with an id and two further numbers, one
 * for sounds with an id alone.
 */
#pragma once

#include "object.h"

namespace TimeLineEditing {

// How one picture gives way to the next.
class VideoCompose : public DataPart {
public:
    explicit VideoCompose(TimeLineObject* line_object);

    int32_t GetId() const { return id_; }
    void SetId(int32_t id);

private:
    template <class Self, class Field>
    static void Fields(Self& self, Field field);
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    // These values stand until a node is loaded, and an attribute missing there leaves its value
    // in place.
    int32_t id_ = 1;
    int32_t htiles_ = 1;
    int32_t vtiles_ = 1;
};

// How one sound gives way to the next.
class AudioCompose : public DataPart {
public:
    explicit AudioCompose(TimeLineObject* line_object);

    int32_t GetId() const { return id_; }

private:
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    int32_t id_ = 2;
};

}
