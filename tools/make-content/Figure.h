#pragma once

#include <filesystem>

/// Writes the dressed figure: its mesh, textures, materials, clips and template.
void MakeFigure(const std::filesystem::path& folder);
