#pragma once

/// How avatars move in worlds: "figures/WorldMotions" with the clips that only it needs.
void SaveWorldMotions();
