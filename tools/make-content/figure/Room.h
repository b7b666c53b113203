#pragma once

/// The room that an avatar stands in unless it has chosen another: wallpaper, floor and things for the walls.
void MakeRoom();
