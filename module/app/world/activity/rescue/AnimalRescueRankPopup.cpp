/*
 * Fills the ranking popup from one server answer and opens it. While such a popup is active, a new
 * answer is dropped and the old one stays.
 */
#include "module/app/world/activity/rescue/AnimalRescueRankPopup.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueRankPopup, "QuveloWorld.Game.AnimalRescueRankPopup",
                 rows, me)

namespace QuveloWorld::Game {

void AnimalRescueRankPopup::Show(const qwpb::ResGetAnimalRescueWorldRanking& ranking) {
    auto* popup = FindActive<AnimalRescueRankPopup>() ? nullptr : Create<AnimalRescueRankPopup>();
    if (!popup) return;
    // The number of rows follows the answer, so a short ranking gets no surplus rows.
    popup->rows->count = ranking.worldrank_size();
    popup->rows->Show(SCORE_TYPE::SCORE, {ranking.worldrank().begin(), ranking.worldrank().end()});
    popup->me->SetToUser(ranking.myrank(), ranking.myscore(), SCORE_TYPE::SCORE);
    popup->Open();
}

}  // namespace QuveloWorld::Game
