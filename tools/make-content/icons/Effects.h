#pragma once

/// Writes the sheet of small pictures that all effects are made of.
void MakeEffects();
