#pragma once

namespace QuveloWorld {

/// All sounds and videos but the others' voices and what outlives the scene.
void MuteWorld(bool isMute);

}  // namespace QuveloWorld
