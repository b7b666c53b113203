/*
 * Paints two square pictures pixel by pixel and saves them as PNG textures. Draw asks a function
 * for the colour at a point, and Wallpaper and Floor are such functions, which depend on nothing
 * but that point. MakeRoom pairs them with their file names.
 */
#include "tools/make-content/Room.h"

#include <cmath>
#include <functional>

#include "engine/graphics/Texture.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Field.h"

using engine::Vector2;
using engine::Vector3;
using field::Smooth;

namespace {

/// From the bottom left, 0 to 1.
void Draw(const std::string& name, const std::function<Vector3(Vector2)>& colorAt) {
    constexpr int size = 512;
    engine::Image image(size, size, engine::PixelFormat::Rgb24);
    uint8_t* pixel = image.pixels.data();
    for (int row = 0; row < size; ++row) {
        for (int column = 0; column < size; ++column) {
            // Half a pixel is added to sample at the centre: the first one lies at 0.5 / 512.
            Vector3 color = colorAt((Vector2(column, row) + 0.5F) / float(size));
            for (int channel = 0; channel < 3; ++channel) {
                *pixel++ = uint8_t(std::lround(255 * std::clamp(color[channel], 0.0F, 1.0F)));
            }
        }
    }
    Save("quvelo/" + name + ".png", *engine::Make<engine::Texture>(std::move(image)));
}

/// Broad stripes, lit from above, with a skirting board.
Vector3 Wallpaper(Vector2 p) {
    constexpr float boardHeight = 0.045F;
    // 44 radians are about 7 full waves, so the stripes nearly meet at the left and right borders.
    float stripe = Smooth(-0.08F, 0.08F, std::sin(p.x * 44));
    Vector3 paper =
        glm::mix(Vector3(0.875F, 0.915F, 0.975F), Vector3(0.905F, 0.935F, 0.985F), stripe);
    paper *= 0.94F + 0.07F * p.y;
    // The edges go from high to low, which makes this 1 on the board and 0 above it.
    float board = Smooth(boardHeight, boardHeight - 0.004F, p.y);
    float shade = 0.9F + 0.1F * Smooth(0, boardHeight, p.y);
    return glm::mix(paper, Vector3(0.98F, 0.98F, 0.97F) * shade, board);
}

/// Boards that run away from the eye, darker towards the wall.
Vector3 Floor(Vector2 p) {
    float away = 1 / (1.45F - p.y);
    // About 6 boards fit across the bottom, where away is 0.69, and 20 across the top, where it is
    // 2.22.
    float across = (p.x - 0.5F) * away * 9;
    float board = std::floor(across);
    float tone = 0.5F + 0.5F * std::sin(board * 12.9898F);
    Vector3 wood = glm::mix(Vector3(0.86F, 0.72F, 0.57F), Vector3(0.90F, 0.77F, 0.63F), tone);
    // Dividing by away undoes the narrowing, so the dark gap keeps its width in the picture from
    // bottom to top.
    float gap = std::min(across - board, board + 1 - across) / away;
    wood *= 0.86F + 0.14F * Smooth(0, 0.02F, gap);
    return wood * (1.03F - 0.12F * p.y);
}

}  // namespace

void MakeRoom() {
    Draw("W_WELCOME_1", Wallpaper);
    Draw("F_WELCOME_1", Floor);
}
