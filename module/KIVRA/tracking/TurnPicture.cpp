/*
 * Turns pictures in two ways. Any angle, and drawing into a target, goes through a shader that
 * gets a matrix leading from each place in the target back to the picture. Quarter turns of an
 * image in memory are copied pixel by pixel, which needs no drawing.
 */
#include "module/KIVRA/tracking/TurnPicture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"

namespace KIVRA {

using engine::Image;
using engine::Vector2;

namespace {

glm::mat2 Scaled(Vector2 scale) { return {scale.x, 0, 0, scale.y}; }

/// What stands there after a turn, clockwise, stood here before.
glm::mat2 Turned(float degrees) {
    // At 90 degrees, right (1, 0) leads to up (0, 1): what is seen on the right was on top.
    float angle = glm::radians(degrees);
    return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle)};
}

/// `from` tells for each place in the target, from its middle, which one in the picture is seen there.
void DrawMapped(engine::Texture& picture, engine::RenderTarget& target, const glm::mat2& from) {
    engine::Material transform("KIVRA/ImageProcessing/GeometryTransform");
    // The matrix works from the middle, the shader from a corner. This keeps 0.5 at 0.5:
    // mirroring, a factor of -1, gives an offset of 1, so u becomes 1 - u.
    Vector2 offset = 0.5F - from * Vector2(0.5F);
    // glm names the column first; the shader gets rows.
    transform.SetVector("_UVTransform", {from[0][0], from[1][0], from[0][1], from[1][1]});
    transform.SetNumber("_UOffset", offset.x);
    transform.SetNumber("_VOffset", offset.y);
    engine::Draw::Blit(picture, target, &transform);
}

}  // namespace

void DrawTurned(engine::Texture& picture, int turn, bool isMirrored, engine::RenderTarget& target) {
    Vector2 size(picture.Width(), picture.Height());
    // The cut is made as the picture will be seen, so a quarter turn swaps the sides first.
    if (turn % 180 != 0) std::swap(size.x, size.y);
    float wished = float(target.Width()) / float(target.Height());
    engine::Rect middle = engine::MiddlePart(size, wished);
    // Applied before the turn, in the target's own axes, so left and right change places at every
    // angle.
    Vector2 shown(isMirrored ? -middle.width : middle.width, middle.height);
    DrawMapped(picture, target, Turned(float(turn)) * Scaled(shown));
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
    // 70 makes three bands, the last with 6 rows.
    engine::Jobs::Each(size_t((width + side - 1) / side), [&](size_t band) {
        int from = int(band) * side;
        for (int x = 0; x < height; x += side) {
            for (int y = from; y < std::min(from + side, width); ++y) {
                for (int i = x; i < std::min(x + side, height); ++i) {
                    // At 90, the lower left pixel (i and y are 0) comes from the last column of
                    // the lowest row, the lower right corner.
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
    Vector2 size(picture.width, picture.height);
    auto target = engine::RenderTarget::Borrow(picture.width, picture.height, {.depth = 0});
    engine::Texture source(picture);
    // Read from the right: shares become pixels, are turned, and become shares again. Turned as
    // shares, a picture that isn't square would be skewed.
    DrawMapped(source, *target, Scaled(1.0F / size) * Turned(degrees) * Scaled(size));
    return target->Read();
}

}  // namespace KIVRA
