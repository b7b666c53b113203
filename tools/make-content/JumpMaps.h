#pragma once

/// The map with the tower, and what moves in jump maps.
void MakeJumpMaps();
