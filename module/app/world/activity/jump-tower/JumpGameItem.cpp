/*
 * Puts an item level on a player: its options change the character's movement, and its model from
 * the pool hangs on a bone of the avatar. The look is found along a chain, from the level's row to
 * the shop row of its item, and by that row's resource to a setting in the registry asset. The
 * level is stored, so an avatar that is bound later still gets the model.
 */
#include "module/app/world/activity/jump-tower/JumpGameItem.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameItemSetting, "QuveloWorld.Game.JumpGameItemSetting",
                 key, bone, position, rotation)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameItemRegistry, "QuveloWorld.Game.JumpGameItemRegistry",
                 items)
ENGINE_TYPE(QuveloWorld::Game::JumpGameItem, "QuveloWorld.Game.JumpGameItem")

namespace QuveloWorld::Game {

using MasterData::TowerOfHellItem;
using MasterData::TowerOfHellItemRow;
using VezeZurozu::Net::AvatarContainer;

engine::Shared<JumpGameItemSetting> JumpGameItemRegistry::Get(std::string_view key) {
    auto registry =
        engine::Resources::Load<JumpGameItemRegistry>(engine::NameOf<JumpGameItemRegistry>());
    // A missing registry asset looks to callers just like an unknown key.
    if (!registry) return {};
    auto found =
        std::ranges::find(registry->items, key, [](const auto& item) { return item->key; });
    return found == registry->items.end() ? nullptr : *found;
}

void JumpGameItem::Apply(const std::string& itemLevel) {
    if (itemLevel == itemLevel_) return;
    itemLevel_ = itemLevel;
    ChangeJumps();
    auto* container = Object().Get<AvatarContainer>();
    // Without an animator the model has to wait until the avatar is bound.
    if (container && container->Animator()) OnAvatarBound(*container);
}

void JumpGameItem::ChangeJumps() const {
    auto* character = Object().Get<CharacterMovementBase>();
    if (!character) return;
    // Starts afresh each time, so a level without a row passes on an untouched modifier. With a
    // jump power of 1.5 and a fall speed of 0.5, `jump` becomes 1.5 and `drag` 0.5. If both
    // options had one type, the second would win.
    MovementModifier modifier;
    auto use = [&modifier](const std::string& type, float value) {
        if (type == TowerOfHellItemRow::JUMP_POWER) modifier.jump = value;
        if (type == TowerOfHellItemRow::FALL_SPEED) modifier.drag = value;
    };
    if (auto row = TowerOfHellItem::Get(itemLevel_)) {
        if (row->IsValidOption1()) use(row->item_option_1_type, row->item_option_1);
        if (row->IsValidOption2()) use(row->item_option_2_type, row->item_option_2);
    }
    character->Modify(*this, modifier);
}

void JumpGameItem::OnAvatarBound(AvatarContainer& container) {
    auto level = TowerOfHellItem::Get(itemLevel_);
    auto shop = level ? MasterData::TowerOfHellShop::Get(level->item_id) : nullptr;
    auto setting = shop ? JumpGameItemRegistry::Get(shop->resource) : nullptr;
    engine::SceneObject* bone = setting ? container.GetBoneTransform(setting->bone) : nullptr;
    // Any broken link in the chain, such as an item without a shop row or an avatar without that
    // bone, also takes off the model shown before.
    if (!bone) return model_.Clear();
    model_.Show(setting->key, *bone,
                [setting, layer = container.quvelo()->Layer()](engine::SceneObject& model) {
                    model.SetLocalPosition(setting->position);
                    model.SetLocalAngles(setting->rotation);
                    model.SetLayers(layer);
                });
}

void JumpGameItem::OnAvatarUnbound(AvatarContainer& /*container*/) { model_.Clear(); }

}  // namespace QuveloWorld::Game
