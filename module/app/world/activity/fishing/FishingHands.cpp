/*
 * Keeps one pool key for the thing in the hand and one for its glow, apart from the objects made
 * from them. Loading a rod or a fish, or freeing the hand, changes the keys and then calls Show(),
 * which brings both slots in line with them. When an avatar goes, only the slots are cleared, so
 * the next one gets the same things again from the keys.
 */
#include "module/app/world/activity/fishing/FishingHands.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Record.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/world/activity/fishing/tackle/FishingTackle.h"

ENGINE_TYPE(QuveloWorld::FishingHands, "QuveloWorld.FishingHands")

namespace QuveloWorld {

using engine::SceneObject;
using VezeZurozu::Net::AvatarContainer;

// An unknown rod leaves the hand as it is, and the same rod again neither reloads nor pops. After
// a fish the key differs, so the rod comes back and the glow goes.
void FishingHands::LoadFishingRod(const std::string& rod) {
    auto row = MasterData::FishingItem::Get(rod.empty() ? FishingTackle::UsualRod : rod);
    std::string key = row ? "Fishing/" + row->resource : "";
    if (key.empty() || key == held_) return;
    held_ = key;
    glow_.clear();
    Show();
    if (SceneObject* hand = Hand()) pop_.Show("FX_Attach_Pop", *hand);
}

void FishingHands::LoadFishResource(std::string_view species, const std::string& size) {
    auto fish = MasterData::Fish::Get(species);
    held_ = fish ? "Fishing/Fish/" + fish->resource : "";
    glow_ = fish ? "Fishing/FX_FS_FishHalo_" + size : "";
    Show();
}

void FishingHands::Free() {
    held_.clear();
    glow_.clear();
    Show();
}

void FishingHands::PlayFishingObjectAnimation(std::string_view clip) const {
    SceneObject* rod = heldSlot_.Get();
    auto* clips = rod ? rod->GetBelow<engine::ClipPlayer>() : nullptr;
    if (clips) clips->Play(clip);
}

SceneObject* FishingHands::Tip() const {
    SceneObject* rod = heldSlot_.Get();
    return rod ? rod->Child("Grip/A/B/C/Tip") : nullptr;
}

SceneObject* FishingHands::Hand() const {
    auto* container = Object().Get<AvatarContainer>();
    return container ? container->GetBoneTransform(engine::HumanBone::RightHand) : nullptr;
}

void FishingHands::Show() {
    SceneObject* hand = Hand();
    auto load = [hand](VezeZurozu::Net::PoolSlot& slot, const std::string& key) {
        // Without a hand or a key the slot is emptied, so Show() can run before an avatar is
        // bound.
        if (!hand || key.empty()) return slot.Clear();
        slot.Show(key, *hand,
                  [layer = hand->Layer()](SceneObject& object) { object.SetLayers(layer); });
    };
    load(heldSlot_, held_);
    load(glowSlot_, glow_);
}

void FishingHands::OnAvatarBound(AvatarContainer& /*container*/) { Show(); }

void FishingHands::OnAvatarUnbound(AvatarContainer& /*container*/) {
    heldSlot_.Clear();
    glowSlot_.Clear();
    pop_.Clear();
}

}  // namespace QuveloWorld
