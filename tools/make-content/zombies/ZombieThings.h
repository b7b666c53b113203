#pragma once

/// Writes what lies on the zombie game's map: things that help, a barrier, and how a coin sounds.
void MakeZombieThings();
