#pragma once

/// Writes the pictures beside the boards of rankings, which tell how the game goes: "Jump/jumpmap_RankingBoardBG.png".
void MakeGuidePictures();
