/*
 * Puts changes to bones on top of their animated pose and takes them off again. AttachTransform
 * gathers one proxy for each bone, Execute saves the pose and writes the changed one, and Restore
 * writes the saved one back. isApplied_ tells whether there is something to take back.
 */
#include "module/QUVELO/QuveloModifierContext.h"

#include <algorithm>
#include <utility>

namespace Quvelo {

void QuveloModifierContext::Clear() {
    // The saved poses live in the proxies, so the bones go back before the list is emptied.
    Restore();
    proxies_.clear();
}

void QuveloModifierContext::AttachTransform(engine::SceneObject& bone,
                                            const Expression& expression) {
    auto known =
        std::ranges::find(proxies_, &bone, [](const Proxy& proxy) { return proxy.bone.Get(); });
    if (known == proxies_.end()) {
        proxies_.push_back({engine::Ref(bone), expression, {}});
        return;
    }
    Expression& all = known->expression;
    all.position += expression.position;
    all.rotation = all.rotation * expression.rotation;
    all.scale *= expression.scale;
}

void QuveloModifierContext::Execute() {
    // Otherwise a second call would build on the first: a bone at 1 with an offset of 0.2 would go
    // to 1.2 and then to 1.4.
    Restore();
    for (Proxy& proxy : proxies_) {
        if (!proxy.bone) continue;
        engine::SceneObject& bone = *proxy.bone;
        proxy.last = {bone.LocalPosition(), bone.LocalRotation(), bone.LocalScale()};
        bone.SetLocalPosition(proxy.last.position + proxy.expression.position);
        bone.SetLocalRotation(proxy.last.rotation * proxy.expression.rotation);
        bone.SetLocalScale(proxy.last.scale * proxy.expression.scale);
    }
    isApplied_ = true;
}

void QuveloModifierContext::Restore() {
    if (!std::exchange(isApplied_, false)) return;
    for (const Proxy& proxy : proxies_) {
        if (!proxy.bone) continue;
        proxy.bone->SetLocalPosition(proxy.last.position);
        proxy.bone->SetLocalRotation(proxy.last.rotation);
        proxy.bone->SetLocalScale(proxy.last.scale);
    }
}

}  // namespace Quvelo
