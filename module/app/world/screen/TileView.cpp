/*
 * Fills one tile of a grid: picture, star and count, each hidden or coloured by what it is given.
 * Pictures come later through `loading_`, and `shown_` remembers which name was asked for last.
 */
#include "module/app/world/screen/TileView.h"

#include "engine/base/Record.h"
#include "engine/ui/Gesture.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

ENGINE_COMPONENT(QuveloWorld::TileView, "QuveloWorld.TileView", picture, none, title, mark, badge,
                 star, starIcon, count, countGroup)
ENGINE_CALLS(QuveloWorld::TileView, OnPressed, OnStar)

namespace QuveloWorld {

void TileView::ShowPicture(const std::string& name,
                           const std::function<engine::Answer<Picture>()>& ask) {
    // The name is stored even when its picture fails, so asking again for the same one does
    // nothing until another name came between.
    if (std::exchange(shown_, name) == name) return;
    // Also for "", where no new request takes the place of the earlier one.
    loading_.Clear();
    picture->Object().SetActive(false);
    none->Object().SetActive(name.empty());
    if (name.empty()) return;
    loading_.Ask(ask(), [this](const engine::Result<Picture>& loaded) {
        picture->texture = loaded.ValueOr({});
        picture->Object().SetActive(bool(loaded));
        none->Object().SetActive(!loaded);
    });
}

void TileView::LoadPicture(const std::string& key) {
    // `ask` runs, if at all, before `ShowPicture()` returns, so `key` may be held by reference.
    ShowPicture(key, [&key] { return AssetAddressing::LoadAsset<engine::Texture>(key).answer; });
}

void TileView::ShowStar(bool isFavorite) const {
    starIcon->color = *engine::Color::Parse(isFavorite ? "#FFC94D" : "#D3D6E3");
}

void TileView::ShowCount(const std::string& text) const {
    countGroup->SetActive(!text.empty());
    count->text = text;
}

void TileView::OnPressed() {
    // Set anew at each press; `WasHeld()` clears it as it is read, so one tap can ask just once.
    wasHeld_ = Object().Get<engine::Gesture>()->Now() == engine::Gesture::State::Ended;
    if (wasHeld_) held.Raise();
}

}  // namespace QuveloWorld
