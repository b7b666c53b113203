#pragma once

/// Writes how the figure stands in a moment of its gestures, for pictures of them: "#poses/wave.json".
void MakePoses();
