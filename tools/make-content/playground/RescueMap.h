#pragma once

/// Writes the map on which animals are rescued: two courses around a square.
void MakeRescueMap();
