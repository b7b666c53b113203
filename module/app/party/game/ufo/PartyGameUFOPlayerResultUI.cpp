/*
 * Fills one player's card with the outcome of his shot: either the distance with a line from the
 * crosshair to the object, or a mark for a miss. Clear() takes both away before a new picture is
 * set.
 */
#include "module/app/party/game/ufo/PartyGameUFOPlayerResultUI.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::PartyGameUFOPlayerResultUI, "QuveloParty.PartyGameUFOPlayerResultUI",
                 success, fail, distanceText, dotCrosshair, dotLine)

namespace QuveloParty {

void PartyGameUFOPlayerResultUI::ShowSuccess(float distance, engine::Vector2 crosshair,
                                             engine::Vector2 object) const {
    success->SetActive(true);
    distanceText->text = engine::Format("{0:F2}cm", distance);
    // The picture fills the card.
    engine::Vector2 card = engine::UiRect::Of(capture->Object()).Size();
    // The card must have its picture by now, since the scale comes from it.
    const engine::Texture& picture = *capture->texture;
    // The larger ratio covers the whole card: 375 by 667 on a card of 150 by 300 gives 0.45, not
    // 0.4.
    float scale = std::max(card.x / float(picture.Width()), card.y / float(picture.Height()));
    engine::Vector2 way = object - crosshair;
    dotCrosshair->SetPosition(crosshair * scale);
    dotLine->SetPosition(crosshair * scale);
    dotLine->SetWidth(glm::length(way) * scale);
    // A way of 30 across and 40 up is 50 long and turns the line by about 53 degrees. With no way
    // at all both are 0.
    dotLine->Object().SetLocalAngles({0, 0, glm::degrees(std::atan2(way.y, way.x))});
}

void PartyGameUFOPlayerResultUI::ShowFail() const {
    if (fail) fail->SetActive(true);
}

void PartyGameUFOPlayerResultUI::Clear() {
    ResultCard::Clear();
    for (const auto& mark : {success, fail}) {
        if (mark) mark->SetActive(false);
    }
}

}  // namespace QuveloParty
