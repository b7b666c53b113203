/*
 * Holds the size that items ask for and applies it, or 1 while a keeper lives. Apply sets the
 * movement's modifier at once and starts a fade of a quarter of a second, which OnFrame carries
 * out on the object.
 */
#include "module/app/world/avatar/AvatarScale.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::AvatarScale, "QuveloWorld.AvatarScale")

namespace QuveloWorld {

namespace {

constexpr float seconds = 0.25F;

MovementModifier ModifierOf(float scale) {
    float more = scale - 1;
    // Scale 2 gives speed 1.3 and jump 1.6; scale 0.5 gives 0.85 for both.
    float jump = 1 + (more > 0 ? 0.6F : 0.3F) * more;
    return {.speed = 1 + 0.3F * more, .jump = jump, .fall = jump};
}

}  // namespace

float AvatarScale::Scale() const { return keepers_.empty() ? scale_ : 1; }

void AvatarScale::ChangeScale(float value) {
    if (!std::isfinite(value) || value <= 0) return;
    scale_ = value;
    Apply();
}

void AvatarScale::KeepUsual(const engine::Tracked& source) {
    keepers_.emplace_back(source);
    // Apply comes first, since it would start the fade that is cut short below.
    Apply();
    // Who sits down is seen there in this frame.
    left_ = 0;
    Object().SetLocalScale(engine::Vector3(1));
}

void AvatarScale::Apply() {
    if (to_ == Scale()) return;
    // From the size now seen, so a change in the middle of a fade doesn't jump.
    from_ = Object().LocalScale().x;
    to_ = Scale();
    left_ = seconds;
    if (auto* movement = Object().Get<CharacterMovementBase>())
        movement->Modify(*this, ModifierOf(to_));
}

void AvatarScale::OnFrame() {
    // While another keeper is left, Apply finds the same target and does nothing.
    if (std::erase_if(keepers_, [](const auto& source) { return !source; }) > 0) Apply();
    if (left_ <= 0) return;
    left_ = std::max(left_ - engine::Time::Delta(), 0.0F);
    Object().SetLocalScale(engine::Vector3(engine::Blend(to_, from_, left_ / seconds)));
}

}  // namespace QuveloWorld
