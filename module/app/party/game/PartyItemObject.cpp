/*
 * Puts an item from the pool on an avatar and takes it off again. Load asks for the item below the
 * wearer; when it comes, PutOn moves it to the bone, offset and layer that the item's own
 * component names, and plays its attach effect. Unload plays the remove effect and gives the item
 * back.
 */
#include "module/app/party/game/PartyItemObject.h"

#include "engine/base/Record.h"
#include "module/app/room-common/Misc.h"

ENGINE_COMPONENT(QuveloParty::PartyItemObject, "QuveloParty.PartyItemObject", useBoneTransform,
                 container, offset, rotation, fxOnAttach, fxOnAttachPosition, fxOnRemove,
                 fxOnRemovePosition)

namespace QuveloParty {

using engine::SceneObject;

namespace {

void PlayEffect(const std::string& key, const QuveloLoadingContainer& wearer,
                engine::Vector3 position) {
    if (key.empty()) return;
    auto place = [position](SceneObject& effect) { effect.SetLocalPosition(position); };
    // Started on the dispatcher and not on the item, so that it can outlast an item that is given
    // back right after.
    engine::Dispatcher::Start(
        VezeZurozu::Net::Misc::PlayEffect(key, wearer.Object(), 0, true, place));
}

}  // namespace

void PartyItemObject::Container::Load(const QuveloLoadingContainer& wearer, const std::string& key,
                                      std::function<void(SceneObject&)> onLoad) {
    // Set before the request, because PutOn needs the wearer once the item is there.
    wearer_ = wearer;
    item_.Show(key, wearer.Object(), [this, onLoad = std::move(onLoad)](SceneObject& item) {
        // Show may have been called while the item was still coming; its value is applied here.
        item.SetActive(isShown_);
        PutOn(item);
        if (onLoad) onLoad(item);
    });
}

void PartyItemObject::Container::PutOn(SceneObject& item) const {
    const auto* how = item.Get<PartyItemObject>();
    if (!how || !wearer_) return;
    // Without such a bone the item stays below the wearer, where Load put it.
    SceneObject* bone = how->useBoneTransform ? wearer_->GetBoneTransform(how->container) : nullptr;
    if (bone) item.SetParent(bone, engine::Keep::Local);
    item.SetLocalPosition(how->offset);
    item.SetLocalAngles(how->rotation);
    item.SetLayers(wearer_->Object().Layer());
    PlayEffect(how->fxOnAttach, *wearer_, how->fxOnAttachPosition);
}

void PartyItemObject::Container::Unload() {
    const SceneObject* item = item_.Get();
    const auto* how = item ? item->Get<PartyItemObject>() : nullptr;
    // Has to come before Clear, as the effect's key and position are read from the item itself.
    if (how && wearer_) PlayEffect(how->fxOnRemove, *wearer_, how->fxOnRemovePosition);
    item_.Clear();
}

void PartyItemObject::Container::Show(bool value) {
    isShown_ = value;
    if (SceneObject* item = item_.Get()) item->SetActive(value);
}

}  // namespace QuveloParty
