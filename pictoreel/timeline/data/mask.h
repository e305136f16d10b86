#pragma once

#include "object.h"

namespace TimeLineEditing {

enum class MaskType : uint8_t {
    None, // the effect applies everywhere
    // Two shapes that the rectangle frames.
    FirstShape,
    SecondShape,
    Polygon, // through the points
};

// Where in the picture an effect applies. Coordinates are fractions of the picture.
class Mask : public DataPart {
public:
    explicit Mask(TimeLineObject* effect);

    // A project may hold other numbers, too.
    MaskType GetType() const { return static_cast<MaskType>(type_); }
    Structures::RECTD GetRect() const { return rect_; }
    const Templates::CArray<Structures::POINTD>& GetPoints() const { return points_; }
    // Back to everywhere. The rectangle stays.
    void Reset();

private:
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void ResetLists() override { Reset(); }
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    uint8_t type_ = 0;
    Structures::RECTD rect_{0.1, 0.1, 0.9, 0.9};
    Templates::CArray<Structures::POINTD> points_;
};

}
