#pragma once

/// What the playground's cinema and stage show: a screen, three posters, a film of a day in the hills, and fireworks.
void MakeCinema();
