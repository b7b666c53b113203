/*
 * Builds the mesh of a textured rectangle whose corners can be rounded. HasChanged compares the
 * fields that shape the mesh with those it saw at its last call, and OnFill makes the vertices and
 * indices. Positions are measured from the middle of the rectangle and texture coordinates are
 * derived from them, so strips and fans show one unbroken picture.
 */
#include "module/app/minigame/screen/MsRoundRawImage.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Record.h"

ENGINE_ENUM(RoundType, None, UP, Down, Left, Right, UpLeft, UpRight, DownLeft, DownRight)
ENGINE_COMPONENT(MsRoundRawImage, "MsRoundRawImage", color, touchable, material, texture, Radius,
                 roundType, TriangleNum)

using engine::Vector2;

namespace {

enum Corner : uint8_t { TopLeft, BottomLeft, TopRight, BottomRight };

// A value outside the enumerators falls through the switch and counts as round, like `None`.
bool IsRound(RoundType type, Corner corner) {
    bool isTop = corner == TopLeft || corner == TopRight;
    bool isLeft = corner == TopLeft || corner == BottomLeft;
    switch (type) {
        case RoundType::None: return true;
        case RoundType::UP: return isTop;
        case RoundType::Down: return !isTop;
        case RoundType::Left: return isLeft;
        case RoundType::Right: return !isLeft;
        case RoundType::UpLeft: return corner == TopLeft;
        case RoundType::UpRight: return corner == TopRight;
        case RoundType::DownLeft: return corner == BottomLeft;
        case RoundType::DownRight: return corner == BottomRight;
    }
    return true;
}

}  // namespace

// Stores the present values and compares them with the former ones in one step, so a second call
// without a new change returns false.
bool MsRoundRawImage::HasChanged(float /*scale*/) {
    Look now{texture.Id(), Radius, roundType, TriangleNum};
    return std::exchange(look_, now) != now;
}

/// Three upright strips, which stop short of round corners, and a fan in each corner.
void MsRoundRawImage::OnFill(engine::UiMesh& mesh) {
    Radius = std::max(Radius, 0.F);
    TriangleNum = std::max(TriangleNum, 1);
    const Vector2 size = Rect().Size();
    // Comes after the two corrections above, so the fields are put right even for an empty
    // rectangle, and before the division by the size in `add`.
    if (size.x <= 0 || size.y <= 0) return;
    const Vector2 half = size / 2.F;
    // No more than half of either side, or the outer strips would overlap: for 100 by 40 a Radius
    // of 30 becomes 20.
    const float radius = std::min({Radius, half.x, half.y});
    const int fan = TriangleNum;
    engine::UiMesh::Part& part = mesh.For(texture.Get());
    const engine::Color32 tint(color);
    auto add = [&](Vector2 at) {
        Vector2 uv = at / size + 0.5F;
        part.vertices.push_back({{at, 0}, tint, {uv, 0, 0}});
        return uint32_t(part.vertices.size() - 1);
    };
    auto cut = [&](Corner corner) { return IsRound(roundType, corner) ? radius : 0; };
    auto strip = [&](float left, float right, float bottom, float top) {
        uint32_t first = add({left, bottom});
        add({left, top});
        add({right, top});
        add({right, bottom});
        for (uint32_t index : {0U, 1U, 2U, 0U, 2U, 3U}) part.indices.push_back(first + index);
    };
    strip(-half.x, radius - half.x, cut(BottomLeft) - half.y, half.y - cut(TopLeft));
    strip(radius - half.x, half.x - radius, -half.y, half.y);
    strip(half.x - radius, half.x, cut(BottomRight) - half.y, half.y - cut(TopRight));

    constexpr float quarter = std::numbers::pi_v<float> / 2;
    const Vector2 inner = half - radius;
    // Lower left, upper left, upper right, lower right. This isn't the order of `Corner`, so the
    // loop's index must not be passed to IsRound.
    const Vector2 centers[] = {
        {-inner.x, -inner.y}, {-inner.x, inner.y}, inner, {inner.x, -inner.y}};
    for (int corner = 0; corner < 4; ++corner) {
        // From the left one below, clockwise.
        const float begin = quarter * float((2 - corner + 4) % 4);
        const uint32_t center = add(centers[corner]);
        for (int i = 0; i <= fan; ++i) {
            float angle = begin + quarter * float(i) / float(fan);
            uint32_t edge =
                add(centers[corner] + radius * Vector2(std::cos(angle), std::sin(angle)));
            // The first point on the rim has no neighbour yet. From the second on, `edge - 1` is
            // the point before, because `add` appends one vertex at a time.
            if (i == 0) continue;
            for (uint32_t index : {center, edge - 1, edge}) part.indices.push_back(index);
        }
    }
}
