/*
 * Keeps a list of the enabled lights and describes the first four to the shaders. Enabling appends
 * and disabling erases, so the list is in the order of enabling. FillLights and LightsOn both
 * count from its front: a light's slot in the block is also its bit in the mask, as long as the
 * list doesn't change between them.
 */
#include "engine/graphics/Light.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/base/Record.h"
#include "engine/graphics/Prepared.h"
#include "engine/scene/SceneObject.h"

ENGINE_ENUM(engine::LightKind, Directional, Point, Spot)
ENGINE_ENUM(engine::Shadows, None, Hard, Soft)
ENGINE_COMPONENT(engine::Light, "Light", kind, color, intensity, range, angle, layers, shadows)

namespace engine {

namespace {

constexpr size_t mostLights = 4;

struct Lights {
    std::vector<Light*> on;
    Color ambient{0.55F, 0.55F, 0.6F, 1};
};
Global<Lights> lights;

gpu::ViewBlock::OneLight Describe(const Light& light) {
    Vector3 forward = light.Object().Forward();
    gpu::ViewBlock::OneLight one;
    one.color = Vector4(light.color.r, light.color.g, light.color.b, 0) * light.intensity;
    // The last number is 0 for a direction towards the light, else one divided by the range, at
    // most 1000.
    one.place = light.kind == LightKind::Directional
                    ? Vector4(-forward, 0)
                    : Vector4(light.Object().Position(), 1 / std::max(light.range, 0.001F));
    constexpr float allAround = -2;
    // The cosine of half the angle, about 0.966 for 30 degrees. No cosine is below -2, so other
    // kinds have no edge.
    float edge =
        light.kind == LightKind::Spot ? std::cos(glm::radians(light.angle / 2)) : allAround;
    one.spot = Vector4(forward, edge);
    return one;
}

}  // namespace

void Light::OnEnable() { lights->on.push_back(this); }

void Light::OnDisable() { std::erase(lights->on, this); }

Color Light::Ambient() { return lights->ambient; }

void Light::SetAmbient(Color color) { lights->ambient = color; }

void gpu::FillLights(ViewBlock& block) {
    const Color& ambient = lights->ambient;
    block.ambient = {ambient.r, ambient.g, ambient.b, 1};
    for (size_t i = 0; i < std::min(mostLights, lights->on.size()); ++i) {
        block.lights[i] = Describe(*lights->on[i]);
    }
}

gpu::Shining gpu::LightsOn(int layer) {
    int bits = 0;
    int last = 0;
    for (int i = 0; i < int(std::min(mostLights, lights->on.size())); ++i) {
        if (lights->on[size_t(i)]->layers >> layer & 1) bits |= 1 << (last = i);
    }
    // `last` is the highest bit set, so this holds for exactly one light: bits 0101 give last = 2,
    // and 4 isn't 5. Without any light, 0 isn't 1. The result is then an index instead of a mask.
    bool onlySun = bits == 1 << last && lights->on[size_t(last)]->kind == LightKind::Directional;
    return {onlySun ? last : bits, onlySun};
}

}  // namespace engine
