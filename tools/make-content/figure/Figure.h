#pragma once

/// Writes the dressed figure: its mesh, textures, materials, clips and template.
void MakeFigure();
