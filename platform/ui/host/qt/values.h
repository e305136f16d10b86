#pragma once
// The library's values as the toolkit has them.

#include "platform/ui/draw/bitmap.h"

#include <QImage>
#include <QPointF>

namespace ui {

inline QRect ToQt(const TRect& rect)
{
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}

// Looks at the bitmap's own pixels.
inline QImage ToQt(const TBitmap& picture)
{
    if (picture.Empty())
        return {};
    return QImage(reinterpret_cast<const uchar*>(picture.Row(0)), picture.Width(), picture.Height(),
        picture.Width() * 4, QImage::Format_ARGB32_Premultiplied);
}

inline TPoint FromQt(QPointF point)
{
    return {static_cast<int>(std::floor(point.x())), static_cast<int>(std::floor(point.y()))};
}

}
