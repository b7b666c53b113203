#pragma once

#include "engine/base/Math.h"
#include "engine/graphics/Image.h"

namespace engine {

/// The part of a picture that the window names (0 to 1, from the bottom left), in another size. Any thread.
Image Resize(const ImageView& image, int width, int height, const Rect& window = {0, 0, 1, 1});
/// As large as it goes into that shape, cut around its middle.
Image ResizeAndCut(const ImageView& image, int width, int height);
/// Its shorter side has so many pixels.
Image ResizeToSide(const ImageView& image, int side);

/// Upright, from how a camera says that it was held: 1 (upright) to 8, as files note it.
Image Oriented(Image image, int orientation);

/// Clockwise, by quarters from 0 to 3.
Image Turned(const Image& image, int quarters);

/// Each pixel takes in those around it, up to so many pixels away. Any thread.
Image Blurred(const ImageView& image, int radius);

/// The colours that show where it lies on a plain ground, from 0 for black to 255 for white. Any thread.
void PutOnGround(Image& image, uint8_t ground);

/// The part around a picture's middle that has another shape, width through height.
Rect MiddlePart(Vector2 size, float shape);

}  // namespace engine
