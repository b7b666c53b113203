#pragma once

/// The wallpaper and the floor that every avatar begins with.
void MakeRoom();
