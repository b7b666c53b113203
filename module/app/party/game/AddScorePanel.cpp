/*
 * Colours the label once by slot, then shows, fills and animates it each time points are won.
 */
#include "module/app/party/game/AddScorePanel.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::AddScorePanel, "QuveloParty.AddScorePanel", colors, text, outlineText,
                 anim)

namespace QuveloParty {

void AddScorePanel::Init(int slot) {
    // A slot below zero becomes a huge `size_t`, so it fails this test like one past the list, and
    // the label keeps its colour.
    if (text && size_t(slot) < colors.size()) text->color = colors[size_t(slot)];
    Object().SetActive(false);
}

void AddScorePanel::SetScore(int score) {
    Object().SetActive(true);
    for (const auto& label : {text, outlineText}) {
        if (label) label->text = "+ " + std::to_string(score);
    }
    if (anim) anim->Play("UIFX_GC_Candy_Score");
}

}  // namespace QuveloParty
