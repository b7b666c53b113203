#include "module/app/party/game/ufo/PartyGameUFOPlayerResultUI.h"

#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::PartyGameUFOPlayerResultUI, "QuveloParty.PartyGameUFOPlayerResultUI",
                 success, fail, distanceText, dotLine)

namespace QuveloParty {

void PartyGameUFOPlayerResultUI::ShowSuccess(const Shot& shot) const {
    if (success) success->SetActive(true);
    if (distanceText) distanceText->text = engine::Format("{0:F2}cm", shot.distance);
    if (!dotLine) return;
    // The card is as wide as what one could see.
    float width = engine::UiRect::Of(capture->Object()).Width();
    float slope = shot.vertical / shot.horizontal;
    float length = width / (shot.most - shot.least) * std::sqrt(1 + slope * slope);
    dotLine->SetWidth(std::abs(0.5F - shot.at) * length);
    float turn = shot.at < 0.5F ? shot.angle + 180 : shot.angle;
    dotLine->Object().SetLocalAngles({0, 0, turn});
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
