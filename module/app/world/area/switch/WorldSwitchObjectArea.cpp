/*
 * Switches things of the map on and off for the whole room. `Operate` asks the user and then the
 * room, and changes nothing here; the answer comes through the handler to `Take`, which passes it
 * to `Show` for the objects and to `Announce` for texts and countdown. Both work from the seconds
 * that are left: while these exceed `timeout` the delay is still running, after that the timeout
 * is.
 */
#include "module/app/world/area/switch/WorldSwitchObjectArea.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldSwitchObjectArea, "QuveloWorld.WorldSwitchObjectArea",
                 showOnActive, hideOnActive, delay, timeout, showSystemAlert, systemAlertKey,
                 alreadySystemAlertKey, invalidAttachMsg, countDownSystemAlertKey, useCountdown,
                 countDownParticle)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;

namespace {

constexpr auto on = "on";
constexpr auto off = "off";

void SetShown(const std::vector<engine::Ref<engine::SceneObject>>& objects, bool areShown) {
    for (const auto& object : objects) {
        if (object) object->SetActive(areShown);
    }
}

void SendStatistics(bool isUsed) {
    int players = 0;
    int watchers = 0;
    for (const std::string& user : WorldPlayerRegistry::Ids()) {
        // Each user adds to just one of the two counts.
        ++(WorldPlayerRegistry::Get(user)->Plays() ? players : watchers);
    }
    engine::Json data = engine::Json::Object();
    data.Set("attendance", players).Set("observer", watchers);
    data.Set("roomtype", PublicOrPrivate()).Set("step", isUsed ? "use" : "cancel");
    SendMapStatistics("quveloworld.switch", std::move(data));
}

}  // namespace

void WorldSwitchObjectArea::OnCreate() {
    WorldConditionObjectArea::OnCreate();
    id_ = SharedObjectRegistry::CreateId("WorldSwitchObjectArea", Object().Path());
    // `isOn_` is already false, so without `atOnce` this would return early and leave the objects
    // as the map has them.
    Show(false, 0, true);
}

void WorldSwitchObjectArea::OnStart() {
    if (auto* shared = RoomController::Find<SharedObjectRegistry>()) {
        shared->SetHandler(*this, id_, [this](const SharedState& now) { Take(now); });
    }
}

// --- A tap -----------------------------------------------------------------------------------------

void WorldSwitchObjectArea::OnClick() {
    // The room switches it off when its time has come.
    if (!isOn_ || timeout <= 0) WorldConditionObjectArea::OnClick();
}

engine::Routine WorldSwitchObjectArea::Operate() {
    // Going off needs neither question nor item. `OnClick` lets a switch that is on get here only
    // without a timeout.
    if (isOn_) {
        co_await SetShared(id_, off);
        co_return;
    }
    auto tellAlready = [this] {
        if (!alreadySystemAlertKey.empty()) {
            WorldToast::Show(TOAST_PRESET::ERROR, alreadySystemAlertKey);
        }
    };
    // Somebody may be quicker while the user is asked.
    auto isStillOff = [this, tellAlready] {
        // Tells the user as well as answering, so whoever calls it needs no message of its own.
        if (isOn_) tellAlready();
        return !isOn_;
    };
    bool agrees = packageKey.empty() ? co_await AskFirst() : co_await UseItem(isStillOff);
    if (!agrees) co_return;
    auto failed = [this, tellAlready](const engine::RpcStatus& status, const std::string& label) {
        // Being too late is an expected answer for a timed switch and gets its own text; other
        // failures go to the usual handler.
        bool isAlready = IsTimed() && status.detail == ServerCodes::alreadyOn;
        isAlready ? tellAlready() : VezeZurozu::Net::OnRpcException()(status, label);
    };
    // The room counts both phases as one: delay 5 and timeout 10 send "on", back to "off", after
    // 15 seconds. Untimed, it is "on", "" and 0.
    bool agreed =
        co_await SetShared(id_, on, IsTimed() ? off : "", IsTimed() ? timeout + delay : 0, failed);
    if (agreed) DetachOnUse();
}

engine::RoutineOf<bool> WorldSwitchObjectArea::AskFirst() {
    if (!CheckAttach(invalidAttachMsg)) co_return false;
    WorldSystemPopup::Content question{
        .text = confirmKey, .confirm = "COMMON_CONFIRM_OK", .cancel = "COMMON_CONFIRM_CANCLE"};
    bool agrees = co_await WorldSystemPopup::Ask(question);
    // Counts a refusal, too, but not a user whom `CheckAttach` has turned away before the
    // question.
    SendStatistics(agrees);
    co_return agrees;
}

// --- What the room tells ---------------------------------------------------------------------------

void WorldSwitchObjectArea::Take(const SharedState& now) {
    bool isOn = engine::Text::Equal(now.state, on, engine::LetterCase::Any);
    float left = SharedObjectRegistry::SecondsLeft(now);
    // Stopped for each state, also for off, so that no countdown outlives the state it belongs to.
    countdown_.Stop();
    Show(isOn, left, now.isOld);
    if (isOn) Announce(now, left);
}

void WorldSwitchObjectArea::Show(bool isOn, float left, bool atOnce) {
    // A repeated state leaves a running delay alone. An old one is applied even if it seems to
    // change nothing.
    if (!atOnce && isOn == isOn_) return;
    // The same condition as in `OnClick`: the icon goes while a tap would do nothing.
    SetIconEnabled(!isOn || timeout <= 0);
    isOn_ = isOn;
    SetShown(showOnActive, isOn);
    // A delay still waiting from before would otherwise hide things after the switch has gone off.
    hiding_.End();
    // What remains of the delay. With delay 5 and timeout 10, a fresh state has 15 left and waits
    // 5; who comes 7 seconds later has 8 left, gets -2 and sees things hidden at once.
    float wait = left - timeout;
    if (!isOn || wait <= 0) return SetShown(hideOnActive, !isOn);
    // During the delay both lists are visible.
    SetShown(hideOnActive, true);
    hiding_ = engine::After(*this, wait, [this] { SetShown(hideOnActive, false); });
}

void WorldSwitchObjectArea::Announce(const SharedState& now, float left) {
    constexpr float coming = 0.3F;
    constexpr float reading = 2;
    float noticed = coming;
    if (!now.isOld) {
        if (!showSystemAlert || systemAlertKey.empty()) return;
        std::string who = VezeZurozu::Net::GetUserName(now.sender);
        std::string text = WorldLocalization::Get(systemAlertKey, who, ItemName());
        WorldNotice::Show(text, coming, reading);
        if (auto* log = RoomController::Find<IChatLog>()) {
            log->AddMessage({.type = WorldChatLog::Type::System,
                             .colorType = WorldChatLog::MessageColor::System,
                             .message = text});
        }
        // The first notice takes 0.3 + 2 + 0.3 = 2.6 seconds, which are taken off the second: of
        // 15 left it gets 12.4. An old state has no first notice and loses only 0.3.
        noticed = 2 * coming + reading;
    }
    if (useCountdown) countdown_ = engine::Dispatcher::Start(ShowCountdown(left), *this);
    if (!countDownSystemAlertKey.empty()) {
        WorldNotice::Show(WorldLocalization::Get(countDownSystemAlertKey), coming, left - noticed);
    }
}

engine::Routine WorldSwitchObjectArea::ShowCountdown(float left) {
    // The countdown covers the timeout alone, so the delay is waited out first.
    if (left > timeout) {
        co_await engine::Seconds(left - timeout);
        left = timeout;
    } else {
        // Waits for the next whole second: 7.4 left waits 0.4 and begins with 7.
        co_await engine::Seconds(left - std::floor(left));
    }
    constexpr int pictures = 16;
    // Zero is shown as well, so from 7 there are eight pictures. The particles may go during a
    // wait, which ends the loop.
    for (int second = int(left); second >= 0 && countDownParticle; --second) {
        // Longer times go round: 20 shows cell 4, 16 shows cell 0.
        countDownParticle->cell = second % pictures;
        countDownParticle->Clear();
        countDownParticle->Play();
        co_await engine::Seconds(0.9F);
    }
}

}  // namespace QuveloWorld
