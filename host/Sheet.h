#pragma once

#include <filesystem>
#include <vector>

/// Joins saved pictures into one JPEG, row by row, each as high as said; a wide one takes the room of several. Throws
/// std::runtime_error when a picture can't be read or the sheet can't be written.
void MakeSheet(const std::filesystem::path& sheet,
               const std::vector<std::filesystem::path>& pictures, int rows, int height);
