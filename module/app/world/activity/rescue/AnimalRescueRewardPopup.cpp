/*
 * Builds the popup for one of three results: a rescued animal, coins for a cleared course, or
 * promotion gifts. Each Show has Make create the popup, choose the section and play the sound,
 * then fills in that section and opens it last. If the popup can't be created, the caller gets
 * null and no sound is played.
 */
#include "module/app/world/activity/rescue/AnimalRescueRewardPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world-protocol/Records.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueRewardPopup,
                 "QuveloWorld.Game.AnimalRescueRewardPopup", goRescue, goClear, goPromotion, animal,
                 effectRoot, textDescRescue, textDescClear, textPromotionCoin,
                 textPromotionAnimalRescueCoin)

namespace QuveloWorld::Game {

using MasterData::WorldLocalization;
using Popup = AnimalRescueRewardPopup;

namespace {
constexpr std::string_view completeSound = "AnimalRescue/game_aa_complete";
}  // namespace

Popup* Popup::Make(Section shown, std::string_view sound) {
    auto* popup = Create<Popup>();
    if (!popup) return nullptr;
    // Sets all three sections, so that exactly the wanted one is active whatever the layout had.
    for (Section section : {&Popup::goRescue, &Popup::goClear, &Popup::goPromotion}) {
        (popup->*section)->SetActive(section == shown);
    }
    VezeZurozu::Audio::SoundManager::instance().Play(sound);
    return popup;
}

Popup* Popup::Show(const MasterData::AnimalRescueAnimalRow& animal) {
    Popup* popup = Make(&Popup::goRescue, "AnimalRescue/game_aa_animalrescue");
    if (!popup) return nullptr;
    popup->textDescRescue->text =
        WorldLocalization::Get("AnimalRescue_Result_Subtitle_Animal", animal.Name());
    // The animal is pictured at level 1, whatever level the user may have.
    popup->animal->Show(animal.item_id, 1);
    popup->rescueEffect_.Show("AnimalRescue/UIFX_AR_RescueSuccess", *popup->effectRoot);
    popup->Open();
    return popup;
}

Popup* Popup::Show(const qwpb::CashItem& cash) {
    Popup* popup = Make(&Popup::goClear, completeSound);
    if (!popup) return nullptr;
    popup->textDescClear->text =
        WorldLocalization::Get("AnimalRescue_Result_Subtitle_Clear", cash.changedcash());
    popup->Open();
    return popup;
}

Popup* Popup::Show(const std::vector<qwpb::CashItem>& promotion) {
    Popup* popup = Make(&Popup::goPromotion, completeSound);
    if (!popup) return nullptr;
    // Both amounts start hidden with their parents, and only kinds found in the list are shown
    // again.
    for (engine::Label* label :
         {popup->textPromotionCoin.Get(), popup->textPromotionAnimalRescueCoin.Get()}) {
        label->Object().Parent()->SetActive(false);
    }
    for (const qwpb::CashItem& cash : promotion) {
        // The rescue coin is tested first, and other kinds are skipped. A list with just 100 coins
        // shows "100" in the coin label and leaves the other hidden. If a kind occurs twice, the
        // later amount replaces the earlier.
        engine::Label* label = IsRescueCoin(cash) ? popup->textPromotionAnimalRescueCoin.Get()
                               : IsCoin(cash)     ? popup->textPromotionCoin.Get()
                                                  : nullptr;
        if (!label) continue;
        label->text = std::to_string(cash.changedcash());
        label->Object().Parent()->SetActive(true);
    }
    popup->Open();
    return popup;
}

}  // namespace QuveloWorld::Game
