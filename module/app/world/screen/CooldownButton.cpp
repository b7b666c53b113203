/*
 * Derives everything from one end time on the real clock: whether the button may be used and how
 * full the ring is. OnClick starts no rest itself; that takes a call of SetCooldown.
 */
#include "module/app/world/screen/CooldownButton.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"

ENGINE_COMPONENT(CooldownButton, "CooldownButton", rectTimer, onClick)
ENGINE_CALLS(CooldownButton, OnClick, SetCooldown)

float CooldownButton::Left() const { return float(endTime_ - engine::Time::Real()); }

void CooldownButton::SetCooldown(float seconds) {
    // Leaving here keeps a rest that is under way, and keeps cooldown_ above zero, since OnFrame
    // divides by it.
    if (seconds <= shortest) return;
    cooldown_ = seconds;
    endTime_ = engine::Time::Real() + double(seconds);
}

void CooldownButton::OnClick() {
    if (canUse()) onClick.Raise();
}

void CooldownButton::OnFrame() {
    // With 4 of 10 seconds left the ring is 0.4 full; after the end the negative rest is clamped
    // to 0.
    if (rectTimer) rectTimer->fillAmount = engine::Clamp01(Left() / cooldown_);
}
