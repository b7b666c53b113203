#pragma once

/// Writes the small white pictures that screens colour.
void MakeIcons();
