#pragma once

/// Writes the parts of which the vehicles of worlds are put together, and how they move.
void MakeVehicles();
