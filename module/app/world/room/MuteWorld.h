#pragma once

namespace QuveloWorld {

/// All sounds and videos but those that outlive the scene, among them the others' voices.
void MuteWorld(bool isMute);

}  // namespace QuveloWorld
