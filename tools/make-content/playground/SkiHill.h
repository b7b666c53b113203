#pragma once

/// Writes the hill of the playground from which one jumps on skis, and the ways through the air.
void MakeSkiHill();
