/*
 * Presents the end of a game: players are put on stands, and after a short wait their ranks pop
 * up. Show starts one routine for each player it can place and one for the sounds; the same slot
 * number picks stand, panel and label. Show and Hide both stop the routines and drop the star
 * effects first, so that a second Show starts afresh. OnLateFrame keeps the panels in line with
 * the stands.
 */
#include "module/app/party/screen/GameResultView.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/ResultCard.h"
#include "module/app/party/screen/PartyCanvas.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::GameResultView, "QuveloParty.GameResultView", root, quveloRoot,
                 rankPanel, textRank)

namespace QuveloParty {

void GameResultView::Show(const qwpb::DEPartyGameResult& result) {
    StopRoutines();
    stars_.clear();
    Object().SetActive(true);
    if (root) root->SetActive(true);
    // Panels of the last result go first; ShowRank turns on those of the players who are placed
    // now.
    for (const auto& panel : rankPanel) panel->SetActive(false);
    for (const qwpb::PartyGameResult& item : result.items()) {
        PlayerInfo* player = PartyGamePlayerRegistry::Get(item.accountid());
        if (!player || !player->quvelo()) continue;
        // A negative slot number would become a huge one here and fail the range checks.
        auto slot = size_t(player->slotNo);
        if (slot >= quveloRoot.size() || slot >= rankPanel.size() || slot >= textRank.size())
            continue;
        player->container->PutOn(*quveloRoot[slot]);
        player->container->UseMotions(nullptr);
        player->container->PlayAnimation("IDLE");
        player->container->ShowShadow(true);
        Start(ShowRank(slot, item.gamerank(), player->container));
    }
    Start(PlaySounds());
}

void GameResultView::Hide() {
    StopRoutines();
    stars_.clear();
    if (root) root->SetActive(false);
    Object().SetActive(false);
}

void GameResultView::OnLateFrame() {
    const auto* camera = root ? root->GetBelow<engine::Camera>() : nullptr;
    for (size_t i = 0; camera && i < std::min(rankPanel.size(), quveloRoot.size()); ++i) {
        if (rankPanel[i] && quveloRoot[i]) LineUp(*rankPanel[i], *quveloRoot[i], *camera);
    }
}

engine::Routine GameResultView::ShowRank(size_t slot, int rank,
                                         engine::Ref<QuveloLoadingContainer> player) {
    engine::Label& text = *textRank[slot];
    // Until now an empty panel would hang in the dark between game and stands.
    co_await engine::Seconds(0.3);
    text.text = ResultCard::GetRankText(rank);
    rankPanel[slot]->SetActive(!text.text.empty());
    constexpr double popIn = 0.2;
    double began = engine::Time::Now();
    while (engine::Time::Now() - began < popIn) {
        auto share = float((engine::Time::Now() - began) / popIn);
        // A little too large on the way.
        text.Object().SetLocalScale(engine::Vector3(share * (1 + 0.8F * (1 - share))));
        co_await engine::NextFrame{};
    }
    // The loop ends when the time is up, not at an exact share of 1, so the final size is set
    // here.
    text.Object().SetLocalScale({1, 1, 1});
    // Players who share the first rank each get an effect of their own, kept until the next Show
    // or Hide.
    if (rank == 1) stars_.emplace_back().Show("PartyGame/UIFX_GC_1st_B", *rankPanel[slot]);
    co_await engine::Seconds(0.5);
    // About a second has passed by now, 0.3 + 0.2 + 0.5, so the player is tested before it is
    // animated.
    if (player) player->PlayAnimation(engine::Format("RESULT{0}", rank));
}

engine::Routine GameResultView::PlaySounds() {
    VezeZurozu::Audio::MusicManager::instance().Play("PartyGame/game_common_acclamation", false,
                                                     0.5F);
    co_await engine::Seconds(0.5);
    VezeZurozu::Audio::SoundManager::instance().Play("PartyGame/game_common_ranking");
}

}  // namespace QuveloParty
