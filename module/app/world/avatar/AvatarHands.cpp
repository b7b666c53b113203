/*
 * Decides what is seen in a player's left hand and poses the arm for it. An object and an item are
 * kept side by side: Take replaces either, LoadModel brings its model from the pool to the hand
 * bone, and Show lets at most one be seen, the item before the object, and passes its setting to
 * Hold. OnFrame watches whether the hands are needed for something else and calls Show only when
 * that changes.
 */
#include "module/app/world/avatar/AvatarHands.h"

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::WorldAttachObjectSetting, "QuveloWorld.WorldAttachObjectSetting",
                 attach, rate, leftHandGrip, leftHandTwisted, leftArmWeight)
ENGINE_COMPONENT(QuveloWorld::AvatarHands, "QuveloWorld.AvatarHands")

namespace QuveloWorld {

using VezeZurozu::Net::AvatarContainer;
using VezeZurozu::Net::AvatarMotions;

void AvatarHands::LoadAttachObject(const std::string& objectId,
                                   const WorldAttachObjectSetting* setting) {
    Take(object_, objectId, setting);
}

void AvatarHands::LoadAttachItem(const engine::Tracked& source, const std::string& itemKey,
                                 const WorldAttachObjectSetting* setting) {
    // One entry per source; a renewed one moves to the end, and the end is what the hand holds.
    std::erase_if(laid_, [&](const Laid& laid) { return laid.source == &source; });
    laid_.push_back({source, itemKey, engine::Shared<const WorldAttachObjectSetting>(setting)});
    Take(item_, itemKey, setting);
}

void AvatarHands::UnloadAttachItem(const engine::Tracked& source) {
    // With A laid before B, taking back B brings A into the hand again, while taking back A leaves
    // B there and Take finds nothing to change. Entries whose source is gone are dropped along the
    // way.
    std::erase_if(laid_, [&](const Laid& laid) { return !laid.source || laid.source == &source; });
    if (laid_.empty()) return Take(item_, "", nullptr);
    Take(item_, laid_.back().id, laid_.back().setting.Get());
}

bool AvatarHands::HasAttach(std::string_view attach) const {
    auto is = [attach](const Held& held) { return held.setting && held.setting->attach == attach; };
    return is(object_) || is(item_);
}

void AvatarHands::Take(Held& held, const std::string& id, const WorldAttachObjectSetting* setting) {
    // Id and setting are compared apart: if two ids share a setting, the model stays and only the
    // event is raised. That comes last, so listeners already find the new state.
    bool isAnother = std::exchange(held.id, id) != id;
    if (held.setting.Get() != setting) {
        held.setting = engine::Shared<const WorldAttachObjectSetting>(setting);
        held.model.Clear();
        LoadModel(held);
        Show();
    }
    if (isAnother) changed.Raise();
}

void AvatarHands::OnAvatarBound(AvatarContainer& /*container*/) {
    LoadModel(object_);
    LoadModel(item_);
}

void AvatarHands::OnAvatarUnbound(AvatarContainer& /*container*/) {
    object_.model.Clear();
    item_.model.Clear();
}

void AvatarHands::LoadModel(Held& held) {
    auto* container = Object().Get<AvatarContainer>();
    engine::SceneObject* hand =
        container ? container->GetBoneTransform(engine::HumanBone::LeftHand) : nullptr;
    // Without a hand the setting simply stays in held, and OnAvatarBound tries again.
    if (!held.setting || !hand) return;
    held.model.Show(held.setting->attach, *hand, [this, hand](engine::SceneObject& model) {
        model.SetLocalPosition({});
        model.SetLocalRotation({});
        model.SetLayers(hand->Layer());
        // The model may arrive only now, and Show decides whether it may be seen.
        Show();
    });
}

void AvatarHands::Free(const engine::Tracked& who, bool needed) {
    // Removed first, so that asking twice counts once and a single call with false ends it.
    std::erase(needers_, engine::Ref<const engine::Tracked>(who));
    if (needed) needers_.emplace_back(who);
    OnFrame();
}

void AvatarHands::OnFrame() {
    bool areNeeded = AreNeeded();
    if (std::exchange(areNeeded_, areNeeded) != areNeeded) Show();
}

bool AvatarHands::AreNeeded() {
    if (!object_.setting && !item_.setting) return false;
    std::erase_if(needers_, [](const auto& who) { return !who; });
    auto* motions = Object().Get<AvatarMotions>();
    auto* character = Object().Get<CharacterMovementBase>();
    bool flies = character && (character->JumpState() == JUMP_STATE::PARACHUTE ||
                               character->JumpState() == JUMP_STATE::ROCKET_JUMPING);
    return !needers_.empty() || flies || (motions && !motions->PlayingGesture().empty()) ||
           (character && character->MoveArea() == MOVE_AREA::WATER);
}

void AvatarHands::Show() {
    const Held* shown = areNeeded_ ? nullptr : item_.setting ? &item_ : &object_;
    for (Held* held : {&object_, &item_}) {
        if (auto* model = held->model.Get()) model->SetActive(held == shown);
    }
    Hold(shown ? shown->setting.Get() : nullptr);
}

void AvatarHands::Hold(const WorldAttachObjectSetting* setting) {
    auto* motions = Object().Get<AvatarMotions>();
    if (!motions) return;
    // It turns the hand whatever the avatar does, until it is taken back.
    motions->SetNumber("LeftHandTwisted", setting ? setting->leftHandTwisted : 0);
    if (!setting) {
        motions->RemoveMode(*this);
        return motions->RemoveMode(grip_);
    }
    // A mode is taken back by its source, so the two layers need two sources, this and grip_.
    motions->AddMode(*this, {"LeftArm", {}});
    motions->AddMode(grip_, {"LeftHand", {}});
    motions->SetNumber("LeftArmRaised", setting->leftArmWeight);
    motions->SetNumber("LeftHandGrip", setting->leftHandGrip);
}

}  // namespace QuveloWorld
