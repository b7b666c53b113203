/*
 * Writes players, scores, voice marks and the round into the HUD. A slot number is an index into
 * `slotList`, and Slot checks it, so a number that isn't there changes nothing. ShowPlayers goes
 * through all slots and compares them with the registry, while the other methods touch single
 * parts. The round view comes once the HUD is fully shown, and is told to go when the HUD has
 * gone.
 */
#include "module/app/party/screen/PartyHUDView.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/app/party/hub/PartyGamePlayerRegistry.h"
#include "module/app/room-common/IRoomErrors.h"

ENGINE_COMPONENT(QuveloParty::GameRoundView, "QuveloParty.GameRoundView", roundText)
ENGINE_COMPONENT(QuveloParty::PartyPlayerSlotView, "QuveloParty.PartyPlayerSlotView", person,
                 scoreArea, scoreText, voice)
ENGINE_COMPONENT(QuveloParty::PartyHUDView, "QuveloParty.PartyHUDView", slotList, roundView)

namespace QuveloParty {

void GameRoundView::SetRound(int round, int total) const {
    if (roundText) roundText->text = engine::Format("{0}/{1}", round, total);
}

PartyPlayerSlotView* PartyHUDView::Slot(int slot) const {
    // Null for an entry that is unset, too. With 4 slots, both -1 and 4 give null.
    return slot >= 0 && size_t(slot) < slotList.size() ? slotList[size_t(slot)].Get() : nullptr;
}

void PartyHUDView::ShowPlayers() const {
    for (size_t i = 0; i < slotList.size(); ++i) {
        const PlayerInfo* player = PartyGamePlayerRegistry::Find(int(i));
        PartyPlayerSlotView* slot = Slot(int(i));
        if (!slot) continue;
        // Slots without a player are switched off, so calling this again also removes those who
        // have left.
        slot->Object().SetActive(player != nullptr);
        if (!player || !slot->person) continue;
        slot->person->Show(VezeZurozu::Net::GetUserName(player->userId), "",
                           player->member.thumbnail);
    }
}

void PartyHUDView::HidePlayer(int slot) const {
    // ShowPlayers doesn't touch the voice mark, so without this the next player in the slot could
    // seem to speak.
    ShowVoice(slot, false);
    if (PartyPlayerSlotView* view = Slot(slot)) view->Object().SetActive(false);
}

void PartyHUDView::ClearScores() const {
    for (size_t i = 0; i < slotList.size(); ++i) UpdateScore(int(i), "");
}

void PartyHUDView::ShowScoreArea(bool show) const {
    for (const auto& slot : slotList) {
        if (slot && slot->scoreArea) slot->scoreArea->SetActive(show);
    }
}

void PartyHUDView::UpdateScore(int slot, const std::string& score) const {
    PartyPlayerSlotView* view = Slot(slot);
    if (view && view->scoreText) view->scoreText->text = score;
}

void PartyHUDView::ShowVoice(int slot, bool speaks) const {
    PartyPlayerSlotView* view = Slot(slot);
    if (view && view->voice) view->voice->SetActive(speaks);
}

void PartyHUDView::UpdateRound(int round, int total) const {
    if (roundView) roundView->SetRound(round, total);
}

void PartyHUDView::OnComplete() {
    GameActivateView::OnComplete();
    if (roundView) roundView->Show();
}

void PartyHUDView::OnReverseComplete() {
    // This resets the round view's own shown state; otherwise its next Show would return early.
    if (roundView) roundView->Hide();
    GameActivateView::OnReverseComplete();
}

}  // namespace QuveloParty
