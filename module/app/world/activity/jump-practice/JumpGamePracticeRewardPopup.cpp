/*
 * Builds the popups that tell what a practice run has brought and hands them back for the caller
 * to open. CreateStar, CreateRecord and CreateClear go through Make, which creates the popup,
 * plays a sound and leaves one of three forms visible. Records and plain clears then call
 * ShowStage, which has a separate camera render a trophy into the popup's picture. That trophy
 * stands outside the popup, so OnDestroy has to remove it. When the popup can't be created, the
 * caller gets null.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeRewardPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeStar.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeCash, "QuveloWorld.Game.JumpGamePracticeCash",
                 goCoin, goVokk, goJumpCoin, textMissionDesc)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeRewardPopup,
                 "QuveloWorld.Game.JumpGamePracticeRewardPopup", textTitle, goMission, goBest,
                 goClear, stars, starsEff, cash, textBestRecordDesc, textPrevRecord, textNewRecord,
                 goEffectWorldRecord, goEffectBestRecord, colorWorldRecord, colorBestRecord,
                 textRecord, imgRender, stage)

namespace QuveloWorld::Game {

using MasterData::WorldLocalization;
using Popup = JumpGamePracticeRewardPopup;
using Outcome = qwpb::JumpPracticeClearState;

// A cash id that is none of the three hides all the pictures and leaves the text empty.
void JumpGamePracticeCash::Show(const qwpb::CashItem& cash) const {
    struct Kind {
        std::string_view id;
        engine::SceneObject* picture;
        std::string_view text;
    };
    const Kind kinds[] = {{"coin", goCoin.Get(), "JumpPractice_Result_2Star_Reward"},
                          {"vokk", goVokk.Get(), "JumpPractice_Result_3Star_Reward"},
                          {"jump_coin", goJumpCoin.Get(), "JumpPractice_Result_1Star_Reward"}};
    textMissionDesc->text = "";
    for (const Kind& kind : kinds) {
        bool isIt = kind.id == cash.cashid();
        kind.picture->SetActive(isIt);
        if (isIt) textMissionDesc->text = WorldLocalization::Get(kind.text, cash.changedcash());
    }
}

// The form is given as a pointer to a member, so one loop can switch on the wanted form and switch
// off the other two. The sound comes after the null check: a popup that was not created stays
// silent.
Popup* Popup::Make(std::string_view sound, std::string_view title,
                   engine::Ref<engine::SceneObject> Popup::* form) {
    auto* popup = Create<Popup>();
    if (!popup) return nullptr;
    VezeZurozu::Audio::SoundManager::instance().Play("Jump/game_jumpmaster_" + std::string(sound));
    popup->textTitle->text = title.empty() ? "" : WorldLocalization::Get(title);
    for (auto each : {&Popup::goMission, &Popup::goBest, &Popup::goClear}) {
        (popup->*each)->SetActive(each == form);
    }
    // Stars have no stage; the other two forms get their texture from ShowStage.
    popup->imgRender->Object().SetActive(form != &Popup::goMission);
    return popup;
}

Popup* Popup::CreateStar(const qwpb::CashItem& cash, const std::vector<Outcome>& owned,
                         Outcome star) {
    Popup* popup = Make("star", "", &Popup::goMission);
    if (!popup) return nullptr;
    // Slot i stands for the state bronze + i, so both lists must run bronze, silver, gold, and
    // starsEff must be at least as long as stars. With bronze owned and silver new, stars[0] and
    // starsEff[1] are on and the others off.
    for (size_t i = 0; i < popup->stars.size(); ++i) {
        auto each = Outcome(int(qwpb::JPClearStarBronze) + int(i));
        popup->stars[i]->SetActive(std::ranges::count(owned, each) > 0);
        popup->starsEff[i]->SetActive(each == star);
    }
    popup->cash->Show(cash);
    return popup;
}

// Any state but the world record is shown as the user's own best. Without a former time,
// RecordText writes its placeholder.
Popup* Popup::CreateRecord(Outcome state, std::optional<double> former, double seconds) {
    bool isWorld = state == qwpb::JPWorldRecord;
    Popup* popup = Make(
        "newrecord", isWorld ? "JumpPractice_Result_WorldRecord" : "JumpPractice_Result_BestRecord",
        &Popup::goBest);
    if (!popup) return nullptr;
    popup->textBestRecordDesc->text =
        WorldLocalization::Get(isWorld ? "JumpPractice_Result_WorldRecord_Before"
                                       : "JumpPractice_Result_BestRecord_Before");
    popup->textPrevRecord->text = RecordText(former);
    popup->textNewRecord->text = RecordText(seconds);
    popup->textNewRecord->color = isWorld ? popup->colorWorldRecord : popup->colorBestRecord;
    popup->goEffectWorldRecord->SetActive(isWorld);
    popup->goEffectBestRecord->SetActive(!isWorld);
    popup->ShowStage(isWorld ? "WorldRecord" : "BestRecord");
    return popup;
}

Popup* Popup::CreateClear(double seconds) {
    Popup* popup = Make("finish", "JumpPractice_Result_LevelClear", &Popup::goClear);
    if (!popup) return nullptr;
    popup->textRecord->text = RecordText(seconds);
    popup->ShowStage("LevelClear");
    return popup;
}

void Popup::ShowStage(std::string_view trophy) {
    if (!stage) return;
    engine::SceneObject& standing = engine::Instantiate(*stage);
    // Kept before the camera is looked for, so that OnDestroy finds the copy even when the method
    // returns early.
    standing_ = standing;
    // Where no other camera looks.
    standing.SetPosition({0, -5000, 0});
    for (const char* name : {"WorldRecord", "BestRecord", "LevelClear"}) {
        if (auto* object = standing.Child(name)) object->SetActive(name == trophy);
    }
    auto* camera = standing.GetBelow<engine::Camera>();
    if (!camera) return;
    constexpr int size = 512;
    // The camera draws into the same target that the picture shows, so the image needs no copying.
    camera->target =
        engine::Make<engine::RenderTarget>(size, size, engine::TargetOptions{.samples = 4});
    imgRender->texture = camera->target;
}

void Popup::OnDestroy() {
    // Star popups have no stage, nor has a popup without a template.
    if (standing_) DestroyNow(*standing_);
}

}  // namespace QuveloWorld::Game
