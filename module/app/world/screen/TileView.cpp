#include "module/app/world/screen/TileView.h"

#include "engine/base/Record.h"
#include "engine/ui/Gesture.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::TileView, "QuveloWorld.TileView", picture, none, title, mark, badge,
                 star, starIcon, count, countGroup)
ENGINE_CALLS(QuveloWorld::TileView, OnPressed, OnStar)

namespace QuveloWorld {

void TileView::ShowPicture(const engine::Shared<engine::Texture>& texture) const {
    picture->texture = texture;
    picture->Object().SetActive(bool(texture));
    none->Object().SetActive(!texture);
}

void TileView::LoadPicture(const std::string& key) {
    if (std::exchange(key_, key) == key) return;
    picture->Object().SetActive(!key.empty());
    none->Object().SetActive(key.empty());
    if (!key.empty()) VezeZurozu::Net::Extensions::LoadTexture(*picture, key);
}

void TileView::ShowStar(bool isFavorite) const {
    starIcon->color = *engine::Color::Parse(isFavorite ? "#FFC94D" : "#D3D6E3");
}

void TileView::ShowCount(const std::string& text) const {
    countGroup->SetActive(!text.empty());
    count->text = text;
}

void TileView::OnPressed() {
    wasHeld_ = Object().Get<engine::Gesture>()->Now() == engine::Gesture::State::Ended;
    if (wasHeld_) held.Raise();
}

}  // namespace QuveloWorld
