#pragma once

namespace engine {
class Canvas;
}

/// Fits a canvas that is designed for 750 by 1334 units, held upright or wide, to the screen. All of it is seen, so
/// tablets show more around it and nothing larger.
void FitDesign(engine::Canvas& canvas, bool isUpright);
