/*
 * Handles how a player's figure looks in a party game: its motions and layer, where it is put, and
 * its shadow and arrow. The calls work on the scene object directly, and those that need
 * AvatarMotions or a named child do nothing where it is missing. OnLateFrame fits the shadow to
 * the height, and ResetQuvelo takes the figure back to a plain idle state.
 */
#include "module/app/party/avatar/QuveloLoadingContainer.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/GroundShade.h"
#include "module/app/world-network/connection/Account.h"

ENGINE_COMPONENT(QuveloParty::QuveloLoadingContainer, "QuveloParty.QuveloLoadingContainer")

namespace QuveloParty {

using VezeZurozu::Net::AvatarMotions;

namespace {

/// Held, since games begin and end all the time.
engine::Global<engine::Shared<engine::MotionGraph>> motions;

// A figure without such a child is left as it is.
void ShowChild(const engine::SceneObject& player, const char* name, bool show) {
    if (engine::SceneObject* child = player.Child(name)) child->SetActive(show);
}

}  // namespace

QuveloLoadingContainer::Kind QuveloLoadingContainer::GetKind() const {
    // Loaded by the first figure that asks and shared by the later ones.
    if (!*motions)
        *motions = engine::Resources::Load<engine::MotionGraph>("PartyGame/PartyMotions");
    // The object's name is compared with the account, so it has to be set before the kind is asked
    // for; the user's own figure goes to another layer than the others.
    bool isMine = VezeZurozu::Net::Account::IsMe(Object().name);
    return {.graph = *motions,
            .models = {"", "figures/far", "figures/farther"},
            .layer = engine::Layer::Number(isMine ? "Default" : "Character")};
}

void QuveloLoadingContainer::PutOn(engine::SceneObject& place) const {
    // Comes first, since the values below are relative to the new parent.
    Object().SetParent(&place, engine::Keep::Local);
    Object().SetLocalPosition({0, 0, 0});
    Object().SetLocalAngles({0, 0, 0});
    Object().SetLocalScale({1, 1, 1});
}

void QuveloLoadingContainer::UseMotions(engine::Shared<engine::MotionGraph> graph,
                                        std::vector<engine::ClipOverride> overrides) const {
    auto* player = Object().Get<AvatarMotions>();
    if (player) player->UseGraph(std::move(graph), std::move(overrides));
}

void QuveloLoadingContainer::PlayAnimation(std::string_view state) const {
    if (auto* player = Object().Get<AvatarMotions>()) player->PlayAnimation(state);
}

void QuveloLoadingContainer::ShowShadow(bool show) const { ShowChild(Object(), "Shadow", show); }
void QuveloLoadingContainer::ShowArrow(bool show) const { ShowChild(Object(), "Arrow", show); }

void QuveloLoadingContainer::OnArrowLightAffected(bool isAffected) const {
    // The arrow has two looks, and exactly one is switched on, even while the arrow itself is
    // hidden.
    const engine::SceneObject* arrow = Object().Child("Arrow");
    if (!arrow) return;
    ShowChild(*arrow, "Plain", !isAffected);
    ShowChild(*arrow, "Shining", isAffected);
}

/// Who comes down from above throws the shadow on the ground, smaller with the height.
void QuveloLoadingContainer::OnLateFrame() {
    const float height = Object().LocalPosition().y;
    // Done before the return below, so the ground is shaded even when the figure's own shadow is
    // hidden.
    if (context()) VezeZurozu::Net::ShadeGround(*context(), height);
    engine::SceneObject* shadow = Object().Child("Shadow");
    if (!shadow || !shadow->Active()) return;
    constexpr float onFoot = 0.5F;
    const bool flies = height > onFoot;
    // The parent's scale multiplies a child's position, so the height is divided by it: at height
    // 1 and scale 2 the shadow lies at -0.49, which is 0.98 below the figure.
    shadow->SetLocalPosition({0, 0.01F - (flies ? height / Object().LocalScale().y : 0), 0});
    // At height 1 the size is 0.6 - 0.2 = 0.4, at height 2 it is 0.2, and from 3 upwards it stays
    // 0 instead of turning negative.
    shadow->SetLocalScale(engine::Vector3(flies ? std::max(0.6F - 0.2F * height, 0.0F) : 0.6F));
}

void QuveloLoadingContainer::ResetQuvelo() const {
    Object().SetActive(true);
    if (quvelo()) quvelo()->SetActive(true);
    ShowShadow(false);
    ShowArrow(false);
    OnArrowLightAffected(false);
    auto* player = Object().Get<AvatarMotions>();
    if (!player) return;
    // The running animation is cancelled and the game's graph taken off before IDLE starts, so
    // that it plays without them.
    player->CancelAnimation();
    player->UseGraph(nullptr);
    player->PlayAnimation("IDLE");
}

}  // namespace QuveloParty
