#pragma once

/// Writes the pictures of the zombie game's screens: what helps, faces to show, and how it ended.
void MakeZombiePictures();
