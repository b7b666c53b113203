/*
 * Puts a board where the map wants it and shows a ranking on it, with its title, its rows and a
 * picture beside it. Show can be called again for each new answer.
 */
#include "module/app/world/ranking/WorldRankingBoardController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::WorldRankingBoardController,
                 "QuveloWorld.WorldRankingBoardController", title, rows, appearance, guide, nobody)

namespace QuveloWorld {

void WorldRankingBoardController::StandAt(const engine::SceneObject& place) {
    // Places are made for a screen as wide as this one.
    constexpr float metresPerUnit = 1 / 750.0F + 0.0025F;
    Object().SetPosition(place.Position());
    Object().SetRotation(place.Rotation());
    // A place of scale 1 makes 750 units 2.875 metres wide, 1 from the first part and 1.875 from
    // the second.
    Object().SetLocalScale(place.LocalScale() * metresPerUnit);
}

void WorldRankingBoardController::Show(SCORE_TYPE type, const Ranks& ranks,
                                       const RankingBoardLook& look) {
    // An empty title leaves the one that the board was given when it was placed.
    if (!look.title.empty()) title->text = MasterData::WorldLocalization::Get(look.title);
    rows->Show(type, ranks, look.arrow);
    if (nobody) nobody->SetActive(ranks.empty() && rows->hidesEmpty);
    if (appearance) appearance->Show();
    // The same picture isn't loaded again with each refresh.
    if (!guide || guideKey_ == look.guide) return;
    guideKey_ = look.guide;
    guide->Object().SetActive(!guideKey_.empty());
    if (!guideKey_.empty()) VezeZurozu::Net::Extensions::LoadTexture(*guide, guideKey_);
}

}  // namespace QuveloWorld
