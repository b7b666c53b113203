#pragma once

/// Writes what the places for playing in the playground are made of, besides blocks.
void MakePlaythings();
