#pragma once

/// Writes what all games of a party share: sounds, motions of the figure, stands, the lobby's wall, and the clips of
/// what pops up on the screen.
void MakePartyThings();
