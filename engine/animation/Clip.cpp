#include "engine/animation/Clip.h"

#include <cmath>

#include "engine/animation/Binding.h"

namespace engine {

float Clip::Wrap(float time) const {
    if (length <= 0) return 0;
    if (!loops) return std::clamp(time, 0.0F, length);
    // The very end is shown as such, not as the beginning.
    if (time >= 0 && time <= length) return time;
    float rest = std::fmod(time, length);
    return rest < 0 ? rest + length : rest;
}

void Clip::Sample(SceneObject& object, float time) const {
    detail::Binding binding(object);
    std::vector<int> channels = binding.Bind(*this);
    binding.Show(*this, channels, Wrap(time));
}

}  // namespace engine
