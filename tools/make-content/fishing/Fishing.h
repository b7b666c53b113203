#pragma once

/// Writes what is fished with and what bites: models, pictures, sounds, and the clips of rods and effects.
void MakeFishing();
