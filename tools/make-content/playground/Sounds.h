#pragma once

/// Short sounds for the interface, and a quiet piece of music that can go round.
void MakeSounds();
