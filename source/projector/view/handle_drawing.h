// The handles of a selected projector.
#pragma once

#include <memory>

#include "engine/geometry/pixel_rect.h"
#include "host/bitmap.h"
#include "host/viewport.h"
#include "projector/view/handle_points.h"

namespace halvo {

// Null for a handle without one.
std::shared_ptr<const host::Bitmap> HandleIcon(int handle);

// In pixels, where the view is drawing on the screen. The extent is how much of the picture is used.
void DrawPicture(host::View& view, const PixelRect& place, std::shared_ptr<const host::Bitmap> picture,
                 const Point2& extent = {1, 1}, const host::Vector& tint = host::Vector(1));
void FillOnScreen(host::View& view, const PixelRect& place);

void DrawBankingRing(const HandlePoints& points, const host::Object& projector, host::View& view,
                     bool highlighted);

void DrawHandles(const HandlePoints& points, const host::Object& projector, host::View& view);

}  // namespace halvo
