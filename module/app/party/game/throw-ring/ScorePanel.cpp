/*
 * Shows a score and switches between three looks, hidden, open to choice and chosen, with a check
 * mark and an animated highlight.
 */
#include "module/app/party/game/throw-ring/ScorePanel.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::ThrowRing::ScorePanel, "QuveloParty.ThrowRing.ScorePanel", scoreLabel,
                 highlight, checkMark)
ENGINE_CALLS(QuveloParty::ThrowRing::ScorePanel, OnSelectPanel)

namespace QuveloParty::ThrowRing {

void ScorePanel::SetScore(int score) const { scoreLabel->text = std::to_string(score); }

void ScorePanel::Show() const {
    checkMark->SetActive(false);
    highlight->Object().SetActive(true);
    highlight->Play("UIFX_GC_Candy_Circle");
}

void ScorePanel::Select() const {
    // Turns the highlight on even straight after Hide(), but also takes the check mark away, so it
    // has to come first.
    Show();
    checkMark->SetActive(true);
    highlight->Play("UIFX_GC_Candy_Select");
}

void ScorePanel::Hide() const {
    checkMark->SetActive(false);
    highlight->Object().SetActive(false);
}

}  // namespace QuveloParty::ThrowRing
