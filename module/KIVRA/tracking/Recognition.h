#pragma once

#include "module/KIVRA/ACData.h"

namespace KIVRA {

/// Faces in the session's picture, at most as many as the phone could follow.
void FindFaces(ACData& data);
/// The floor, and where the phone is above it.
void FindFloor(ACData& data);

}  // namespace KIVRA
