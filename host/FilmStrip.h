#pragma once

#include <filesystem>

#include "engine/graphics/Image.h"

/// Saves each frame that differs from the one before, small, under the frame's number.
class FilmStrip {
public:
    explicit FilmStrip(std::filesystem::path folder);
    void EndFrame();

private:
    std::filesystem::path folder_;
    engine::Image last_;
};
