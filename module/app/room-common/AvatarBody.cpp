/*
 * Measures the avatar that a container has bound: how its shoes lift it and turn its feet, and its
 * height, which also goes into a capsule on the same object. Binding starts a watch that measures
 * the shoes again when they change, and a routine that measures the height once, after the clothes
 * have come. Both belong to the scope of the present avatar, which unbinding starts anew.
 */
#include "module/app/room-common/AvatarBody.h"

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"

ENGINE_COMPONENT(VezeZurozu::Net::AvatarBody, "VezeZurozu.Net.AvatarBody")

namespace VezeZurozu::Net {

using engine::SceneObject;
using Quvelo::QuveloContext;

namespace {

/// Null for bare feet.
const engine::Asset* ShoesOf(const QuveloContext& avatar) {
    auto* worn = avatar.GetWearable(QuveloPropertyFlag::ClothesShoes);
    return worn ? worn->Content() : nullptr;
}

}  // namespace

void AvatarBody::OnAvatarBound(AvatarContainer& container) {
    // A plain model without a context isn't measured and keeps the default height.
    if (!container.context()) return;
    engine::Ref<QuveloContext> avatar(container.context());
    engine::Watch(
        avatar_, [avatar] { return avatar ? ShoesOf(*avatar) : nullptr; },
        [this, avatar](const engine::Asset* shoes) {
            shoes_ = shoes ? Measure(*avatar) : Shoes();
        });
    engine::Dispatcher::Start(MeasureHeight(avatar), avatar_);
}

void AvatarBody::OnAvatarUnbound(AvatarContainer&) {
    avatar_.Restart();
    shoes_ = {};
    // This puts the capsule back to the default as well.
    SetHeight(DefaultHeight);
}

/// Shoes say by the names of objects how they move the body's bones.
AvatarBody::Shoes AvatarBody::Measure(const QuveloContext& avatar) {
    // Any link may be missing: content that is no template, no skinned model, no root, no
    // "expressions". Then both measures are 0, as for bare feet.
    auto* content = dynamic_cast<const engine::Template*>(ShoesOf(avatar));
    auto* model = content ? content->Root().GetBelow<engine::SkinnedModel>(true) : nullptr;
    SceneObject* moves = model && model->root ? model->root->Child("expressions") : nullptr;
    if (!moves) return {};
    SceneObject* hips = moves->Child("_hips");
    SceneObject* foot = moves->Child("_foot_L");
    // The height of the hips is the lift. Only the left foot is read for the angle.
    return {hips ? hips->LocalPosition().y : 0, foot ? foot->LocalAngles().y : 0};
}

engine::Routine AvatarBody::MeasureHeight(engine::Ref<QuveloContext> avatar) {
    // Some clothes never come.
    constexpr double patience = 5;
    co_await engine::While([avatar, until = engine::Time::Real() + patience] {
        return avatar && avatar->IsContentLoading() && engine::Time::Real() < until;
    });
    co_await engine::EndOfFrame();
    // Checked again, since the avatar may have gone during the waits.
    if (avatar && avatar->IsInitialized())
        SetHeight(Quvelo::QuveloDeformationSnapshot(*avatar).GetHeight());
}

void AvatarBody::SetHeight(float height) {
    height_ = height;
    auto* shape = Object().Get<engine::Collider>();
    if (!shape || shape->kind != engine::Collider::Kind::Capsule) return;
    constexpr float radius = 0.1F;
    shape->radius = radius;
    shape->height = height;
    // The centre at half the height lets the capsule stand on the object's origin: 1.2 high, it
    // has its centre at 0.6 and its lower end at 0.
    shape->center.y = height / 2;
}

}  // namespace VezeZurozu::Net
