#pragma once

/// Tracks to put below films.
void MakeMusic();
