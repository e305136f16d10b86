#pragma once

#include "object.h"

namespace TimeLineEditing {

// The colour of a picture that becomes transparent over the main video.
class Chromokey : public DataPart {
public:
    explicit Chromokey(TimeLineObject* line_object);

    int32_t GetColor() const { return color_; }
    // How far a colour may lie from it.
    int32_t GetThreshold() const { return threshold_; }
    bool IsEnabled() const { return enabled_; }

private:
    template <class Self, class Field>
    static void Fields(Self& self, Field field);
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    int32_t color_ = 0;
    int32_t threshold_ = 0;
    bool enabled_ = false;
};

}
