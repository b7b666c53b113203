/*
 * Shows one of three objects for a reward: the coin, the vokk or a picture, which is loaded by
 * name for items of the worlds and by address for the rest.
 */
#include "module/app/world/item/RewardPicture.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::RewardPicture, "QuveloWorld.RewardPicture", coin, vokk, picture)

namespace QuveloWorld {

void RewardPicture::Show(const Reward::View& view) const {
    if (view.icon == "coin") return Switch(coin.Get());
    if (view.icon == "vokk") return Switch(vokk.Get());
    if (view.icon == "world") return ShowPicture("Item/" + view.thumbnail);
    // Any other icon ends up here, with the thumbnail taken as an address.
    Switch(&picture->Object());
    TextureDownloaderExtensions::SetTextureFromUrl(*picture, view.thumbnail, engine::Color32{});
}

void RewardPicture::ShowPicture(const std::string& key) const {
    Switch(&picture->Object());
    VezeZurozu::Net::Extensions::LoadTexture(*picture, key);
}

void RewardPicture::Switch(const engine::SceneObject* shown) const {
    // All three must be set, as each is used on every switch.
    for (engine::SceneObject* each : {coin.Get(), vokk.Get(), &picture->Object()}) {
        each->SetActive(each == shown);
    }
}

}  // namespace QuveloWorld
