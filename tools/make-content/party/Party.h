#pragma once

/// Writes what all games of a party share: sounds, motions of the figure, stands, the lobby's wall, and the clips of
/// what pops up on the screen.
void MakePartyThings();
/// The things of each game.
void MakePartyModels();
/// What is heard in parties, their music too.
void MakePartySounds();
/// What moves on their screens and stages.
void MakePartyClips();
