/*
 * Borrows an avatar from QuveloPool, dresses and poses it below this object, and gives it back
 * when destroyed. Show asks for the avatar; the callback keeps it in avatar_ and starts Dress,
 * which waits for its content before changing texture, pose and layer. OnDestroy sets texture,
 * expressions, layer and enabled states back before the return, because a pool can lend the same
 * object again.
 */
#include "module/app/world/outfit/Mannequin.h"

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Layer.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/room-common/QuveloPool.h"

ENGINE_COMPONENT(QuveloWorld::Mannequin, "QuveloWorld.Mannequin")

namespace QuveloWorld {

using Quvelo::QuveloContext;
using VezeZurozu::Net::QuveloPool;
using VezeZurozu::Net::WorldContents;

namespace {
constexpr const char* skin = "_MainTex";
}  // namespace

void Mannequin::Show(Quvelo::QuveloMetadata description, const std::vector<QuveloContent>& clothes,
                     const std::optional<engine::HumanPose>& pose) {
    for (const QuveloContent& content : clothes) description.SetContent(content);
    // The avatar may arrive after Show has returned, so pose is captured as a copy and this
    // component as a Ref that can be checked.
    auto arrived = [self = engine::Ref(*this), pose](QuveloContext* avatar) {
        if (!avatar) return;
        // Destroyed while waiting: OnDestroy had no avatar_ to return, so it is done here.
        if (!self) return QuveloPool::instance().ReturnObject(avatar->Object());
        self->avatar_ = *avatar;
        engine::Dispatcher::Start(self->Dress(pose), *self);
    };
    QuveloPool::instance().Get(description, arrived,
                               {.mode = QuveloPool::Mode::WAIT_ASYNC,
                                .textureQuality = WorldContents::textureQuality(),
                                .useBodyMaskTexture = WorldContents::useBodyMaskTexture()});
}

engine::Routine Mannequin::Dress(std::optional<engine::HumanPose> pose) {
    engine::SceneObject& figure = avatar_->Object();
    figure.SetParent(&Object(), engine::Keep::Local);
    figure.SetLocalPosition({});
    figure.SetLocalRotation({});
    co_await avatar_->WaitContentLoading();
    auto face = co_await AssetAddressing::LoadAsset<engine::Texture>("mannequin_face").answer;
    co_await engine::EndOfFrame{};
    // The waits above span frames, and the avatar may be gone by now.
    if (!avatar_ || !avatar_->IsInitialized()) co_return;

    if (face) avatar_->Renderer()->Own(0).SetTexture(skin, *face);
    // The pose first: what plays would write over it.
    if (auto* motions = avatar_->Animator()) motions->SetEnabled(false);
    if (pose) avatar_->SetPose(*pose);
    avatar_->ApplyFacialExpressions({{"eyeblinkleft", 1}, {"eyeblinkright", 1}});
    avatar_->ResetSwingBones();
    avatar_->ForceUpdate();
    figure.SetLayers(engine::Layer::Number("Environment"));
    avatar_->SetEnabled(false);
}

void Mannequin::OnDestroy() {
    // Null when the component goes before its avatar has come.
    if (!avatar_) return;
    avatar_->SetEnabled(true);
    if (auto* motions = avatar_->Animator()) motions->SetEnabled(true);
    if (avatar_->IsInitialized()) {
        avatar_->ApplyFacialExpressions({});
        // The mixed texture takes the place of the face from Dress.
        avatar_->Renderer()->Own(0).SetTexture(skin, avatar_->TextureCustomizer()->MixedTexture());
    }
    avatar_->Object().SetLayers(engine::Layer::Number("Default"));
    QuveloPool::instance().ReturnObject(avatar_->Object());
}

}  // namespace QuveloWorld
