/*
 * Puts an item's model on a player once the pool slot has it ready, as the `WorldItemObject` on
 * the model tells.
 */
#include "module/app/world/item/WorldItemObject.h"

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarContainer.h"

ENGINE_COMPONENT(QuveloWorld::WorldItemObject, "QuveloWorld.WorldItemObject", useBoneTransform,
                 useWorld, container, offset, rotation)

namespace QuveloWorld {

using engine::SceneObject;

namespace {

void Mount(SceneObject& model, SceneObject& player) {
    // A model without the component gets one with the defaults, which means the spine.
    const WorldItemObject& item = model.GetOrAdd<WorldItemObject>();
    auto* container = player.Get<VezeZurozu::Net::AvatarContainer>();
    // Until there is an avatar, the player's own object takes its place.
    SceneObject* avatar = container && container->quvelo() ? container->quvelo() : &player;
    SceneObject* bone =
        container && item.useBoneTransform ? container->GetBoneTransform(item.container) : nullptr;
    bool stays = !item.useBoneTransform && item.useWorld;
    if (stays) {
        // Without a parent it doesn't follow the avatar, and `offset` and `rotation` aren't used.
        model.SetParent(nullptr);
        model.SetPosition(avatar->Position());
        model.SetRotation(avatar->Rotation());
    } else {
        // A bone that isn't found gives way to the avatar, with the same offset.
        model.SetParent(bone ? bone : avatar);
        model.SetLocalPosition(item.offset);
        model.SetLocalAngles(item.rotation);
    }
    model.SetLocalScale(engine::Vector3(1));
    model.SetLayers(avatar->Layer());
}

}  // namespace

void ItemSlot::Show(const std::string& resource, SceneObject& player) {
    model_.Show("Item/" + resource, player,
                [&player](SceneObject& model) { Mount(model, player); });
}

}  // namespace QuveloWorld
