#pragma once

#include "curve.h"

namespace TimeLineEditing {

// The loudness of a clip over time: 0 is silence, 0.5 the sound as it is, 1 twice as loud.
//
// The curve lies on the clip's media. The time of a point is its time since the clip's begin plus the clip's loop begin
// as BaseSourceLineObject::GetLoopBegin(false) gives it, so points stay with their sound when the clip's begin is
// trimmed. Milliseconds.
class Envelope : public Curve<double> {
public:
    explicit Envelope(TimeLineObject* line_object);

    // With this type a smooth curve goes through the points, with any other straight lines do.
    static constexpr int kSpline = 2;
    int GetType() const { return type_; }
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    void MoveBy(double delta);

private:
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    uint8_t type_ = 0;
    bool enabled_ = false;
};

}
