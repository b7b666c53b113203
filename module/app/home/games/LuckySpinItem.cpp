/*
 * Draws a wheel's slice as a fan of triangles and turns it to its place. `CalculateSize` sets the
 * angle, and `HasChanged` notices when it differs from the one last seen.
 */
#include "module/app/home/games/LuckySpinItem.h"

#include <cmath>
#include <numbers>

#include "engine/base/Record.h"

ENGINE_COMPONENT(PieSlice, "PieSlice", color, touchable, angle)
ENGINE_COMPONENT(LuckySpinItem, "LuckySpinItem", ground, rewardHolder, icon, amountText)

bool PieSlice::HasChanged(float /*scale*/) { return std::exchange(filledAngle_, angle) != angle; }

void PieSlice::OnFill(engine::UiMesh& mesh) {
    constexpr float degreesAStep = 4;
    engine::Rect box = Rect().Local();
    engine::Vector3 middle(box.x + box.width / 2, box.y + box.height / 2, 0);
    float radius = std::min(box.width, box.height) / 2;
    auto& part = mesh.For(nullptr);
    auto first = uint32_t(part.vertices.size());
    part.vertices.push_back({middle, engine::Color32(color), {}});
    // 90 degrees make 23 steps, so 23 triangles around the middle. An angle of 0 makes no
    // triangle, and the `max` below avoids dividing by 0.
    auto steps = uint32_t(std::ceil(std::abs(angle) / degreesAStep));
    for (uint32_t i = 0; i <= steps; ++i) {
        float turn =
            angle * float(i) / float(std::max(steps, 1U)) * std::numbers::pi_v<float> / 180;
        engine::Vector3 edge(std::sin(turn) * radius, std::cos(turn) * radius, 0);
        part.vertices.push_back({middle + edge, engine::Color32(color), {}});
        if (i > 0) part.indices.insert(part.indices.end(), {first, first + i, first + i + 1});
    }
}

void LuckySpinItem::CalculateSize(int index, float angle) {
    ground->angle = angle;
    // With slices of 45 degrees, number 0 is turned by 22.5 and so centred at the top; number 1
    // gets -22.5.
    Object().SetLocalAngles({0, 0, angle / 2 - float(index) * angle});
    rewardHolder->SetLocalAngles({0, 0, -angle / 2});
}
