/*
 * Shows the tower's first finishers in a row of slots, each with a picture. `Refresh` runs on the
 * tower's rank event, when the slots slide to their places, and on enabling, when they are put
 * there at once. `shown_` remembers whom each slot shows, so that on a rank event only changed
 * slots load a picture.
 */
#include "module/app/world/activity/jump-tower/JumpGameRankUI.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameRankSlot, "QuveloWorld.Game.JumpGameRankSlot", thumb,
                 myEffect, anim)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameRankUI, "QuveloWorld.Game.JumpGameRankUI", slots)

namespace QuveloWorld::Game {

void JumpGameRankSlot::Show(const std::string& user) {
    Object().SetActive(true);
    if (anim) anim->Show();
    myEffect->SetActive(Account::IsMe(user));
    // An earlier load that is still waiting could otherwise put the former user's picture here.
    StopRoutines();
    Start(Load(user));
}

// Takes the id by value, since the routine goes on after the caller's string may be gone.
engine::Routine JumpGameRankSlot::Load(std::string user) {
    // Removes the former picture first. It stays away if the request fails or doesn't bring
    // exactly one user.
    VezeZurozu::Net::Extensions::ShowPictureOf(*thumb, "");
    // Who came later hasn't heard of everybody.
    if (user.empty()) co_return;
    if (Account::IsMe(user)) {
        VezeZurozu::Net::Extensions::ShowPictureOf(*thumb, QuveloUserInfo::Instance().profilePic);
        co_return;
    }
    auto answer = co_await Quvelo::Services::QuveloServiceManager::GetUsersInfo(std::vector{user});
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    if (!found || found->users.size() != 1) co_return;
    VezeZurozu::Net::Extensions::ShowPictureOf(*thumb, found->users.front().profilePic);
}

void JumpGameRankUI::OnCreate() {
    if (auto* tower = RoomController::Find<JumpTower>()) {
        tower->OnRank.Add(*this, [this] { Refresh(true); });
    }
}

void JumpGameRankUI::OnEnable() {
    // Makes `Refresh` fill each used slot again, even for the same users.
    shown_.clear();
    Refresh(false);
}

void JumpGameRankUI::Refresh(bool isNew) {
    auto* tower = RoomController::Find<JumpTower>();
    // Hidden, it shows them all when it is seen again.
    if (!tower || !Object().InScene()) return;
    const std::vector<std::string>& first = tower->First();
    size_t count = std::min(first.size(), slots.size());
    std::vector<float> places;
    for (size_t i = 0; i < slots.size(); ++i) {
        constexpr float edge = -35;
        // The last one stands at the edge, the earlier ones at lower x: three are at -198, -116.5
        // and -35, a single one at -35. Unused slots get a value too, because `Slide` reads one
        // for each slot.
        places.push_back(edge - DISTANCE * (float(count) - 1 - float(i)));
        if (i >= count) slots[i]->Object().SetActive(false);
        if (i >= count || (i < shown_.size() && shown_[i] == first[i])) continue;
        // A changed slot starts at the edge. For the last one that is already its place; the
        // others slide away from it.
        engine::UiRect::Of(slots[i]->Object()).SetPosition({edge, 0});
        slots[i]->Show(first[i]);
    }
    shown_.assign(first.begin(), first.begin() + ptrdiff_t(count));
    // Two slides at once would pull the slots towards different places.
    slide_.Stop();
    slide_ = Start(Slide(places));
    if (isNew) return;
    // After this jump the slide just started has nothing left to move.
    for (size_t i = 0; i < count; ++i) {
        engine::UiRect::Of(slots[i]->Object()).SetPosition({places[i], 0});
    }
}

engine::Routine JumpGameRankUI::Slide(std::vector<float> to) {
    constexpr float rate = 8;
    // Goes on until the frame times add up to 1. Each frame covers a share of the way that is
    // left: at 0.02 it is 0.16, so 100 units become 84. The cap at 1 keeps a frame longer than
    // 0.125 from overshooting.
    for (float left = 1; left > 0; left -= engine::Time::Delta()) {
        for (size_t i = 0; i < slots.size(); ++i) {
            auto& slot = engine::UiRect::Of(slots[i]->Object());
            float share = std::min(1.0F, rate * engine::Time::Delta());
            slot.SetPosition({slot.Position().x + (to[i] - slot.Position().x) * share, 0});
        }
        co_await engine::NextFrame{};
    }
}

}  // namespace QuveloWorld::Game
