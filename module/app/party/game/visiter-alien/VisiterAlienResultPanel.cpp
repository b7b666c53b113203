/*
 * Fills the result cards of the counting game: Open clears them and hides the goal behind a "?",
 * the game then writes each count, and SetResultCount reveals the goal.
 */
#include "module/app/party/game/visiter-alien/VisiterAlienResultPanel.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::VisiterAlienResultPlayer, "QuveloParty.VisiterAlienResultPlayer",
                 countText)
ENGINE_COMPONENT(QuveloParty::VisiterAlienResultPanel, "QuveloParty.VisiterAlienResultPanel",
                 txtCount, gridLayout, resultPlayers)

namespace QuveloParty {

void VisiterAlienResultPlayer::SetCount(int count) const {
    countText->text = std::to_string(count);
}

void VisiterAlienResultPlayer::Clear() {
    ResultCard::Clear();
    countText->text.clear();
}

void VisiterAlienResultPanel::Open() {
    Object().SetActive(true);
    txtCount->text = "?";
    // Fit takes cards of the base type, and a vector of derived refs doesn't convert to that by
    // itself.
    std::vector<engine::Ref<ResultCard>> cards(resultPlayers.begin(), resultPlayers.end());
    ResultCard::Fit(*gridLayout, cards);
    for (const auto& card : cards) card->Clear();
}

void VisiterAlienResultPanel::SetResultCount(int count) const {
    txtCount->text = std::to_string(count);
}

}  // namespace QuveloParty
