/*
 * Lets the user look through the courses by colour, and the room's owner put another one in the
 * map. A tab fills the list through ShowColor, the list reports a place to ShowLevel, and that
 * shows the course's picture, best time and rewards. `present_` is the course in the map and
 * `chosen_` the one looked at; the buttons follow from comparing them and from who owns the room.
 * OnConfirm asks the server for the change, while `present_` moves only when JumpPractice
 * refreshes.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeLevelPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/jump-practice/JumpPracticeQuests.h"
#include "module/app/world/activity/jump-tower/JumpGameConsts.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeLevelPopup,
                 "QuveloWorld.Game.JumpGamePracticeLevelPopup", tabs, list, thumb, textRecord,
                 rewards, ok, disable, selected, disableGuide)
ENGINE_CALLS(QuveloWorld::Game::JumpGamePracticeLevelPopup, OnClickDisable)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeLevelPopupItem,
                 "QuveloWorld.Game.JumpGamePracticeLevelPopupItem", imgBg, imgSelected, stars,
                 textName, imgDifficulty, textDifficulty, goNew, goQuest)

namespace QuveloWorld::Game {

using MasterData::TowerOfTraining;
using Color = MasterData::TowerOfTrainingRow::GROUP_COLORS;

void JumpGamePracticeLevelPopup::Show(const std::string& level) {
    auto* popup = level.empty() ? nullptr : Create<JumpGamePracticeLevelPopup>();
    if (!popup) return;
    popup->Set(level);
    popup->Open();
}

void JumpGamePracticeLevelPopup::Set(const std::string& level) {
    present_ = level;
    auto course = TowerOfTraining::Get(level);
    if (!course) {
        Debug::LogError("[JumpGamePracticeLevelPopup] Not found key : " + level);
        // An unknown key falls back to the first blue course, if there is one, so that a tab can
        // still open. `present_` keeps the unknown key, so no listed course counts as the present
        // one.
        auto blue = TowerOfTraining::Get(Color::blue);
        if (!blue.empty()) course = blue.front();
    }
    list->chosen.Add(*this, [this](int place) { ShowLevel(place); });
    for (size_t i = 0; i < tabs.size(); ++i) {
        tabs[i]->changed.Add(*this, [this, i](bool isOn) {
            if (isOn) ShowColor(i);
        });
    }
    // The colour's enum value doubles as the index of its tab; a colour without a tab opens none.
    auto color = size_t(course ? course->ColorType() : Color::blue);
    if (color < tabs.size()) {
        // The tab is set silently and ShowColor called directly, so the list doesn't depend on the
        // toggle's event for its first content.
        tabs[color]->SetSilently(true);
        ShowColor(color);
    }
    // The room may get another owner meanwhile.
    engine::Watch(*this, &JumpPractice::IsOwner, [this](bool) { ShowButtons(); });
    // Or another course.
    if (auto* practice = RoomController::Find<JumpPractice>()) {
        practice->OnRefresh.Add(*this, [this, practice] {
            present_ = practice->PracticeLevel();
            ShowButtons();
        });
    }
}

void JumpGamePracticeLevelPopup::ShowColor(size_t tab) {
    levels_ = TowerOfTraining::Get(Color(tab));
    list->Show(levels_);
    if (levels_.empty()) return;
    auto present = std::ranges::find(levels_, present_, [](const Course& row) { return row->key; });
    // Only the first list shown jumps to the present course. If that is at place 3, the popup
    // opens on 3; coming back to the same tab later gives place 0. An empty colour returns earlier
    // and doesn't use up this first time.
    bool isThere = !std::exchange(wasShown_, true) && present != levels_.end();
    int place = isThere ? int(present - levels_.begin()) : 0;
    list->Choose(place);
    // Before the popup opens, the list tells nothing.
    ShowLevel(place);
}

void JumpGamePracticeLevelPopup::ShowLevel(int place) {
    // Drops places outside the list and a course that is already shown. So it does no harm if the
    // list reports the same place again after ShowColor's direct call.
    if (place < 0 || size_t(place) >= levels_.size() || levels_[size_t(place)] == chosen_) return;
    chosen_ = levels_[size_t(place)];
    ShowButtons();
    VezeZurozu::Net::Extensions::LoadTexture(*thumb, chosen_->thumbnail_level);
    textRecord->text = BestText(*chosen_);
    JumpGamePracticeStar::Show(rewards, *chosen_);
}

// Exactly one of the three is on. The owner sees `ok` on another course and `selected` on the
// present one; everybody else sees `disable` on either. The guide is hidden again at each change.
void JumpGamePracticeLevelPopup::ShowButtons() const {
    bool isOwner = JumpPractice::IsOwner();
    bool isPresent = chosen_ && chosen_->key == present_;
    ok->SetActive(isOwner && !isPresent);
    selected->SetActive(isOwner && isPresent);
    disable->SetActive(!isOwner);
    disableGuide->Object().SetActive(false);
}

void JumpGamePracticeLevelPopup::OnClickDisable() {
    // The guide has to be active before its motion is started; it stays until ShowButtons runs
    // again.
    disableGuide->Object().SetActive(true);
    disableGuide->Clear(true);
    disableGuide->Play(false);
}

void JumpGamePracticeLevelPopup::OnConfirm() {
    auto* server = Static<World::RpcManager>::Instance();
    // Asking for the course that stands there already would change nothing. `present_` may have
    // moved since the popup opened, so it is compared again here.
    if (!server || !chosen_ || chosen_->key == present_) return;
    // The popup closes only on the server's answer. An error is logged and leaves it open, so the
    // owner can try again.
    change_.Ask([&] { return server->SetJumpGamePractice(chosen_->key); },
                [this](const qwpb::ResSetJumpPracticeKiosk&) { Close(); },
                [](const engine::RpcStatus& status, const std::string&) {
                    Debug::LogErrorFormat("[JumpGame.SetJumpGamePractice] error: {0}",
                                          status.detail);
                });
}

// --- A course --------------------------------------------------------------------------------------

void JumpGamePracticeLevelPopupItem::RefreshCellView() {
    const Course& course = Data();
    if (!course) return;
    textName->text = course->TitleLocal();
    goNew->SetActive(course->new_mark);
    ShowStars(stars, *course);
    textDifficulty->text = course->DifficultyLocal();
    imgDifficulty->color = course->DifficultyColor();
    imgSelected->color = course->GroupColor();
    auto* quests = RoomController::Find<JumpPracticeQuests>();
    // Without quests in the room the mark is off, rather than left over from another course.
    goQuest->SetActive(quests && quests->IsAbout(course->key));
}

void JumpGamePracticeLevelPopupItem::OnIsSelectedChanged(bool value) {
    CollectionViewCellOf::OnIsSelectedChanged(value);
    imgSelected->Object().SetActive(value);
    // Both looks are set each time, so a cell that loses the choice drops its colour too.
    imgBg->color = value ? JumpGameConsts::COLOR_SELECTED : engine::Color();
}

}  // namespace QuveloWorld::Game
