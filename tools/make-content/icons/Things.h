#pragma once

/// Writes what avatars hold and have on for a while: "things/Balloon.mesh", each in the axes of its bone.
void MakeThings();
