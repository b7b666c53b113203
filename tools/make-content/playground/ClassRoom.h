#pragma once

/// The map of rooms that nobody has chosen one for: a classroom in the open air.
void MakeClassRoom();
