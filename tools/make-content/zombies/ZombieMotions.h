#pragma once

/// How zombies move and sound, what is heard of players, and the rings at their feet.
void MakeZombieMotions();
