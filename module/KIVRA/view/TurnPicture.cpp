/*
 * Turns pictures in three ways: DrawTurned fills a target with the middle of a picture,
 * QuarterTurn moves pixels in memory without loss, and TurnPicture turns by any angle on the
 * graphics card and reads the result back. The two that draw share DrawCorners: one turns the part
 * that is read, the other the place where it is drawn.
 */
#include "module/KIVRA/view/TurnPicture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"

namespace KIVRA {

using engine::Image;
using engine::Vector2;

namespace {

// In order around the square, as the two triangles in DrawCorners need it.
constexpr std::array corners{Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)};

/// Anticlockwise.
Vector2 Turned(Vector2 point, float degrees) {
    float angle = glm::radians(degrees);
    return {point.x * std::cos(angle) - point.y * std::sin(angle),
            point.x * std::sin(angle) + point.y * std::cos(angle)};
}

/// Its corners stand at these places, and show these parts of the picture; both from -1 to 1.
void DrawCorners(engine::Shared<engine::Texture> picture, const std::array<Vector2, 4>& places,
                 const std::array<Vector2, 4>& parts) {
    constexpr std::array<uint32_t, 6> indices{0, 1, 2, 0, 2, 3};
    std::array<engine::FlatVertex, 4> vertices;
    for (size_t i = 0; i < vertices.size(); ++i) {
        vertices[i] = {{places[i], 0}, {255, 255, 255, 255}, {parts[i] * 0.5F + 0.5F, 0, 0}};
    }
    engine::Material copy("Copy");
    copy.SetTexture("_MainTex", std::move(picture));
    engine::Draw::Triangles(vertices, indices, copy);
}

}  // namespace

void DrawTurned(engine::Shared<engine::Texture> picture, int turn, bool isMirrored,
                engine::RenderTarget& target) {
    Vector2 size(picture->Width(), picture->Height());
    // After a quarter turn width and height change places, so the part must be chosen by the
    // turned shape.
    if (turn % 180 != 0) std::swap(size.x, size.y);
    float wished = float(target.Width()) / float(target.Height());
    engine::Rect middle = engine::MiddlePart(size, wished);
    // A negative width swaps left and right before the turn, so it mirrors what is seen on the
    // target, whichever way the picture lies.
    Vector2 shown(isMirrored ? -middle.width : middle.width, middle.height);
    std::array<Vector2, 4> parts;
    // With turn 90 and the whole picture shown, the target's lower left corner (-1, -1) reads from
    // (1, -1).
    std::ranges::transform(corners, parts.begin(),
                           [&](Vector2 corner) { return Turned(corner * shown, float(turn)); });
    engine::Draw::Into into(target);
    DrawCorners(std::move(picture), corners, parts);
}

Image QuarterTurn(const Image& picture, int turn) {
    if (turn != 90 && turn != 270) return picture;
    int width = picture.width;
    int height = picture.height;
    auto size = size_t(engine::BytesPerPixel(picture.format));
    Image turned(height, width, picture.format);
    // In squares: whole columns would read each row of a large photo from memory for one pixel.
    constexpr int side = 32;
    // Each band fills its own rows of the result, so no two jobs write the same pixel. A width of
    // 100 gives 4 bands, the last with rows 96 to 99.
    engine::Jobs::Each(size_t((width + side - 1) / side), [&](size_t band) {
        int from = int(band) * side;
        for (int x = 0; x < height; x += side) {
            for (int y = from; y < std::min(from + side, width); ++y) {
                for (int i = x; i < std::min(x + side, height); ++i) {
                    // From a picture 4 wide and 3 high, the first pixel comes from column 3, row 0
                    // at 90, and from column 0, row 2 at 270.
                    int column = turn == 90 ? width - 1 - y : y;
                    int row = turn == 90 ? i : height - 1 - i;
                    std::memcpy(&turned.pixels[size_t(y * height + i) * size],
                                &picture.pixels[size_t(row * width + column) * size], size);
                }
            }
        }
    });
    return turned;
}

Image TurnPicture(const Image& picture, float degrees) {
    if (std::abs(degrees) < 0.01F) return picture;
    auto target = engine::RenderTarget::Borrow(picture.width, picture.height, {.depth = 0});
    Vector2 size(picture.width, picture.height);
    std::array<Vector2, 4> places;
    // Turned in pixels and then divided again, or a picture that isn't square would be skewed. The
    // size stays: corners that leave it are cut off, and what is left bare is transparent.
    std::ranges::transform(corners, places.begin(),
                           [&](Vector2 corner) { return Turned(corner * size, -degrees) / size; });
    {
        engine::Draw::Into into(*target);
        engine::Draw::Clear(engine::Color(0, 0, 0, 0));
        DrawCorners(engine::Make<engine::Texture>(picture), places, corners);
    }
    // The block above ends Into before the target is read.
    return target->Read();
}

}  // namespace KIVRA
