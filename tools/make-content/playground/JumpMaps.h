#pragma once

#include "engine/base/Json.h"

/// Objects of a lawn in a landscape, out of which nobody gets.
engine::Json SmallLawn();

/// The maps with the tower and with the practice courses, and what moves there.
void MakeJumpMaps();
