#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

enum class LightKind : uint8_t { Directional, Point, Spot };
enum class Shadows : uint8_t { None, Hard, Soft };

/// Shines along its object's forward axis, or around it. The four that are on for the longest time count.
class Light : public Component {
public:
    LightKind kind = LightKind::Directional;
    Color color{1, 1, 1, 1};
    float intensity = 1;
    /// Metres; without meaning for directional lights.
    float range = 10;
    /// Degrees across a spot.
    float angle = 30;
    /// A bit for each layer that it shines on.
    int layers = -1;
    /// Stored only: no shadows are cast.
    Shadows shadows = Shadows::None;

    /// What shines on everything from everywhere.
    static Color Ambient();
    static void SetAmbient(Color color);

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
