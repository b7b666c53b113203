#pragma once

/// The zombie game's map: a garden at dusk, with a maze, graves, pumpkins and a market around a fountain.
void MakeZombieMap();
