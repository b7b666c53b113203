/*
 * Keeps the booth's scoreboard and registers the booth under its scene path, which lookups and
 * clicks use to name it. Creation hides the dimmer and the targets and shows the record. During a
 * game ShowScore writes the running points. UpdateHighScore merely stores a new record, so the
 * board shows it only after DisplayHighScore.
 */
#include "module/app/world/activity/shooting/WorldShootingObjectArea.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/shooting/Shooting.h"
#include "module/app/world/area/WorldObjectRegistry.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingObjectSetting, "QuveloWorld.WorldShootingObjectSetting",
                 zoomDelay_ms, timeout_ms, shot_cnt, smoothStep, amplitude, breath_time,
                 listInitAimPosition, perfectShot_point, perfect_judgemnet_point,
                 nice_judgement_point, event_coefficient, aniIdle, time_shot_result, max_chain_cnt)
ENGINE_COMPONENT(QuveloWorld::WorldShootingObjectArea, "QuveloWorld.WorldShootingObjectArea",
                 exitPoints, exitToGround, transShootingSpot, transCameraTarget, goDimed,
                 listTarget, listSpawnParent, displayName, displayScore, displaySub, fxRainbow,
                 fxNormal, setting)

namespace QuveloWorld {

using Booths = WorldObjectRegistry<WorldShootingObjectArea>;

WorldShootingObjectArea* WorldShootingObjectArea::Find(std::string_view path) {
    return Booths::Get(path);
}
bool WorldShootingObjectArea::IsExist() { return !Booths::All().empty(); }

void WorldShootingObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    if (goDimed) goDimed->SetActive(false);
    for (const auto& target : listTarget) {
        if (target) target->Object().SetActive(false);
    }
    DisplayHighScore();
    Booths::Add(Object().Path(), *this);
    WorldFlags::Set(hasShootingArea, true);
}

// Does nothing in a room without Shooting.
void WorldShootingObjectArea::OnClick() {
    auto* shooting = RoomController::Find<Shooting>();
    if (shooting) shooting->OnClickShootingObject(Object().Path());
}

// --- The board -------------------------------------------------------------------------------------

void WorldShootingObjectArea::Display(const std::string& name, int64_t score,
                                      std::string_view caption) {
    constexpr int longest = 10;
    if (displayName) displayName->text = Strings::GetShortenString(name, longest);
    if (displayScore) displayScore->text = engine::Format("{0:#,0}", score);
    // An empty caption clears the label and is not looked up as a key.
    if (displaySub)
        displaySub->text = caption.empty() ? "" : MasterData::WorldLocalization::Get(caption);
}

void WorldShootingObjectArea::SetActiveFx(bool isRainbow) {
    if (fxRainbow) fxRainbow->SetActive(isRainbow);
    if (fxNormal) fxNormal->SetActive(!isRainbow);
}

// Compares with the record but leaves it as it is: with a record of 500, a score of 500 changes no
// effect and 501 brings the rainbow. Only DisplayHighScore switches the rainbow off again.
void WorldShootingObjectArea::ShowScore(const std::string& nickName, int64_t score) {
    Display(nickName, score, "QW_Sc_Pindlewick_RankingBoard_NowScore");
    if (score > highScore_) SetActiveFx(true);
}

// A tie returns false, so the earlier holder's name stays.
bool WorldShootingObjectArea::UpdateHighScore(const std::string& nickName, int64_t score) {
    if (score <= highScore_) return false;
    highScore_ = score;
    nickName_ = nickName;
    return true;
}

void WorldShootingObjectArea::DisplayHighScore() {
    // Comes first, as the return for a missing record would otherwise leave the rainbow on.
    SetActiveFx(false);
    // A record without a name or without points counts as none: no name, a 0 and no caption.
    if (nickName_.empty() || highScore_ <= 0) return Display("", 0, "");
    Display(nickName_, highScore_, "QW_Sc_Pindlewick_RankingBoard_HighScore");
}

}  // namespace QuveloWorld
