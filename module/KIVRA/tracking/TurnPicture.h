#pragma once

#include "engine/graphics/RenderTarget.h"

namespace KIVRA {

/// Fills the target with the picture, turned clockwise by quarters and cut around its middle. Mirrored pictures are as
/// people see themselves: left is left, however they were turned.
void DrawTurned(engine::Texture& picture, int turn, bool isMirrored, engine::RenderTarget& target);

/// 90 clockwise, 270 to the other side; anything else changes nothing. Any thread.
engine::Image QuarterTurn(const engine::Image& picture, int turn);

/// Degrees clockwise around its middle. The size stays: corners that leave it are cut, and what they uncover is clear.
engine::Image TurnPicture(const engine::Image& picture, float degrees);

}  // namespace KIVRA
