/*
 * Brings the main texture's offset nearer to `to` in each frame; the test compares squared
 * lengths, so writing stops at a distance of about 0.00001.
 */
#include "module/app/party/hub/TweenTextureOffset.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::TweenTextureOffset, "QuveloParty.TweenTextureOffset", target, to)

void QuveloParty::TweenTextureOffset::OnFrame() {
    if (!target) return;
    engine::Vector2 now = target->Common().TextureOffset();
    engine::Vector2 rest = to - now;
    constexpr float asGoodAsThere = 9.9999994e-11F;
    if (glm::dot(rest, rest) < asGoodAsThere) return;
    target->Own().SetTextureOffset("_MainTex", now + rest * 0.2F);
}
