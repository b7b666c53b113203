/*
 * Keeps a pool of avatars below one object that outlasts scenes. A Lease takes them through Lend,
 * and its destructor returns them through GiveBack, which stores or destroys them. lent_ counts
 * those that are out; at zero the end of the whole layer is scheduled, and the next Lend calls it
 * off.
 */
#include "module/QUVELO.Renderer/QuveloRenderingLayer.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_TYPE(Quvelo::QuveloRenderingLayer, "Quvelo.QuveloRenderingLayer")

namespace Quvelo {

using engine::Ref;
using engine::SceneObject;

namespace {
engine::Global<Ref<QuveloRenderingLayer>> shared;
}

QuveloRenderingLayer& QuveloRenderingLayer::Shared() {
    if (!*shared) {
        SceneObject& object = SceneObject::Create("QUVELO_RENDERER");
        object.Survive();
        *shared = Ref(object.Add<QuveloRenderingLayer>());
    }
    return **shared;
}

Ref<QuveloContext> QuveloRenderingLayer::Lend() {
    // Without this, an end scheduled earlier would take the layer away while the new avatar is
    // out.
    ending_.End();
    ++lent_;
    while (!free_.empty()) {
        Ref<QuveloContext> avatar = free_.back();
        free_.pop_back();
        // The Ref is empty if the avatar was destroyed while it lay here; the next one is tried.
        if (!avatar) continue;
        avatar->Object().SetActive(true);
        return avatar;
    }
    Ref<QuveloContext> avatar(QuveloContext::Create(&Object()));
    avatar->Object().name = "Quvelo Context Pool #" + std::to_string(++made_);
    avatar->SetVisible(false);
    // Whose room it is isn't seen.
    for (QuveloPropertyFlag flag : QuveloPropertyFlags::Editable()) {
        const auto* attribute = QuveloPropertyFlags::Attribute(flag);
        if (attribute->group == QuveloPropertyGroupFlag::Room)
            avatar->disableProperties[flag] = true;
    }
    return avatar;
}

void QuveloRenderingLayer::GiveBack(QuveloContext& avatar) {
    // Whoever gets it next would wait for what it still waits for.
    if (avatar.IsContentLoading()) return engine::Destroy(avatar.Object());
    avatar.Object().SetActive(false);
    free_.emplace_back(avatar);
}

QuveloRenderingLayer::Lease::Lease(size_t count) {
    for (size_t i = 0; i < count; ++i) avatars_.push_back(Shared().Lend());
}

QuveloRenderingLayer::Lease::~Lease() {
    constexpr double patience = 10;
    // Looks at shared itself, because Shared() would create a new layer just to return avatars to
    // it.
    if (avatars_.empty() || !shared || !*shared) return;
    QuveloRenderingLayer& layer = **shared;
    for (const Ref<QuveloContext>& avatar : avatars_) {
        if (avatar) layer.GiveBack(*avatar);
    }
    // Lend counted the ones that have ended since, too. The minimum keeps the unsigned count from
    // wrapping when a lease is older than this layer: 3 returned with 1 lent gives 0.
    layer.lent_ -= std::min(layer.lent_, avatars_.size());
    if (layer.lent_ > 0) return;
    // At once, or somebody might still borrow one in this frame.
    layer.ending_ =
        engine::After(layer, patience, [&layer] { engine::DestroyNow(layer.Object()); });
}

bool QuveloRenderingLayer::Lease::Whole() const {
    return std::ranges::all_of(avatars_, [](const auto& avatar) { return bool(avatar); });
}

std::vector<QuveloContext*> QuveloRenderingLayer::Lease::Avatars() const {
    std::vector<QuveloContext*> avatars;
    for (const Ref<QuveloContext>& avatar : avatars_) avatars.push_back(avatar.Get());
    return avatars;
}

}  // namespace Quvelo
