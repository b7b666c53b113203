/*
 * Keeps one pooled model for each item that a player has on and puts it in its place on the
 * avatar. Show and Remove change the map, which outlives avatars: binding one loads every entry
 * again, unbinding clears only the models. Loading ends in Mount, which reads from the model's own
 * component where it belongs.
 */
#include "module/app/world/avatar/AvatarItems.h"

#include "engine/base/Record.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/avatar/WorldItemObject.h"

ENGINE_COMPONENT(QuveloWorld::AvatarItems, "QuveloWorld.AvatarItems")

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::AvatarContainer;

namespace {

void PlayEffect(const std::string& key, SceneObject& player, Vector3 place) {
    if (key.empty()) return;
    engine::Dispatcher::Start(VezeZurozu::Net::Misc::PlayEffect(
        key, engine::Ref(player), 0, true,
        [place](SceneObject& effect) { effect.SetLocalPosition(place); }));
}

}  // namespace

void AvatarItems::Show(const std::string& item, const std::string& resource) {
    if (resource.empty()) return;
    // Without an avatar the item is only noted here, and OnAvatarBound loads it. The same key
    // again replaces the resource of the one entry.
    Item& added = items_[item];
    added.resource = resource;
    if (hasAvatar_) Load(item, added, true);
}

void AvatarItems::Remove(const std::string& item) {
    auto found = items_.find(item);
    if (found == items_.end()) return;
    SceneObject* model = found->second.model.Get();
    // Key and place of the effect are on the model, so they are read before the entry goes with
    // its slot.
    if (auto* object = model ? model->Get<WorldItemObject>() : nullptr) {
        PlayEffect(object->fxOnRemove, Object(), object->fxOnRemovePosition);
    }
    items_.erase(found);
}

void AvatarItems::OnAvatarBound(AvatarContainer& /*container*/) {
    hasAvatar_ = true;
    for (auto& [key, item] : items_) Load(key, item, false);
}

void AvatarItems::OnAvatarUnbound(AvatarContainer& /*container*/) {
    hasAvatar_ = false;
    for (auto& [key, item] : items_) item.model.Clear();
}

void AvatarItems::Load(const std::string& key, Item& item, bool isNew) {
    // The key is captured by value, so the callback has its own copy whenever it runs.
    item.model.Show("Item/" + item.resource, Object(),
                    [this, key, isNew](SceneObject& model) { Mount(model, key, isNew); });
}

void AvatarItems::Mount(SceneObject& model, const std::string& key, bool isNew) const {
    auto& item = model.GetOrAdd<WorldItemObject>();
    auto& container = *Object().Get<AvatarContainer>();
    SceneObject& avatar = *container.quvelo();
    SceneObject* bone =
        item.useBoneTransform ? container.GetBoneTransform(item.container) : nullptr;
    // Such a model has no parent: it stays where the avatar is at this moment. A wish for a bone
    // wins over this, and a bone that isn't found gives way to the avatar itself.
    if (!item.useBoneTransform && item.useWorld) {
        model.SetParent(nullptr);
        model.SetPosition(avatar.Position());
        model.SetRotation(avatar.Rotation());
    } else {
        model.SetParent(bone ? bone : &avatar);
        model.SetLocalPosition(item.offset);
        model.SetLocalAngles(item.rotation);
    }
    model.SetLocalScale(Vector3(1));
    model.SetLayers(avatar.Layer());
    item.OnMounted(key);
    if (isNew) PlayEffect(item.fxOnAttach, Object(), item.fxOnAttachPosition);
}

}  // namespace QuveloWorld
