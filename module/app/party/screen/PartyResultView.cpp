/*
 * Fills the board that stands between games and at the end of a party: points for each player,
 * then ranks, crown and coins once the result is final. PartyResultView::SetResult clears the
 * board, hands each result to the view at that player's slot number, and starts the coin and
 * finale routines when they are due. A player's view puts its delayed steps into one scope, so
 * that a new result can drop those of the last. Each late frame the views are lined up with the
 * lobby places, and Hovering is told which part of the screen is left for names.
 */
#include "module/app/party/screen/PartyResultView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/hub/Lobby.h"
#include "module/app/party/screen/BillboardSlot.h"
#include "module/app/party/screen/PartyCanvas.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/chat/WorldChatLogController.h"

ENGINE_COMPONENT(QuveloParty::PartyPoint, "QuveloParty.PartyPoint", text)
ENGINE_COMPONENT(QuveloParty::PartyPlayerResultView, "QuveloParty.PartyPlayerResultView",
                 totalPoint, roundPoint, bonusPoint)
ENGINE_COMPONENT(QuveloParty::PartyResultView, "QuveloParty.PartyResultView", player, roundView,
                 coinView, coinText, plusCoin)

namespace QuveloParty {

using engine::Format;
using VezeZurozu::Net::PoolSlot;

namespace {

/// A player's place in the lobby; null without one.
RankSlot* PlaceOf(int slot) {
    auto* lobby = VezeZurozu::Net::RoomController::Find<Lobby>();
    engine::SceneObject* place = lobby ? lobby->GetSlotTransform(slot) : nullptr;
    return place ? place->GetAbove<RankSlot>() : nullptr;
}

/// It rises with the points; the ground is for who has left, or begins anew.
void Raise(int slot, int points) {
    // Zero points still give 0.2, so whoever plays stands off the ground; 450 points give 0.45 and
    // 900 give 0.7. More points rise further, since nothing caps the height.
    constexpr float most = 900;
    if (RankSlot* place = PlaceOf(slot)) {
        place->toYPosition = points < 0 ? 0 : float(points) / most * 0.5F + 0.2F;
    }
}

/// By how much there is.
std::string CoinEffect(const char* name, int coins) {
    // 4 coins give "Min", 5 and 9 give "Middle", 10 gives "Max".
    return std::string(name) + (coins > 9 ? "Max" : coins > 4 ? "Middle" : "Min");
}

// Waits until the effect has its object, or until the patience in seconds runs out, so callers
// must ask Get() again afterwards. The slot is held by reference and has to outlive the wait; here
// it is a local of the awaiting routine.
auto Arrival(const PoolSlot& effect, double patience) {
    return engine::While([&effect, until = engine::Time::Now() + patience] {
        return !effect.Get() && engine::Time::Now() < until;
    });
}

}  // namespace

// --- Points ----------------------------------------------------------------------------------------

void PartyPoint::ShowText(const std::string& words) {
    // Counting has to stop, or the next frame would write the number over the words.
    isCounting_ = false;
    if (text) text->text = words;
}

// Goes a fifth of the gap in each frame: from 0 towards 100 it shows 20, then 36. Below a gap of
// 10 it jumps to the goal, because a gap of 2 gives a step of 0.4, which rounds to 0 and would
// never close.
void PartyPoint::OnFrame() {
    if (!isCounting_ || !text) return;
    constexpr int near = 10;
    int gap = goal_ - shown_;
    shown_ = std::abs(gap) < near ? goal_ : shown_ + int(std::nearbyint(double(gap) / 5));
    text->text = std::to_string(shown_);
}

// --- A player --------------------------------------------------------------------------------------

void PartyPlayerResultView::SetResult(const qwpb::PartyGameResult& result, bool isFinal) {
    const PlayerInfo* who = PartyGamePlayerRegistry::Get(result.accountid());
    if (!who || !totalPoint) return;
    Clear();
    Raise(who->slotNo, result.gamepoint());
    Object().SetActive(true);
    // With negative points the words that Clear has put there stay, as only ShowPoints starts the
    // counting again.
    if (result.gamepoint() < 0) return;
    // Starts from the total before this game. With 300 points, of which 50 are base and 20 bonus,
    // it begins at 230, goes to 280 after 0.5 seconds and to 300 after 1.2.
    totalPoint->BeginAt(result.gamepoint() - result.gainbasepoint() - result.gainbonuspoint());
    totalPoint->ShowPoints();
    Gain(roundPoint, result.gainbasepoint(), 0.5);
    Gain(bonusPoint, result.gainbonuspoint(), 1.2);
    if (isFinal) engine::Dispatcher::Start(ShowRank(result.rank(), who->userId), later_);
}

// Adds to the goal, not to the number shown, so the second gain may come while the first is still
// being counted.
void PartyPlayerResultView::Gain(const engine::Ref<engine::Label>& text, int points, double delay) {
    if (points < 1) return;
    engine::After(later_, delay, [this, text, points] {
        if (text) text->text = "+" + std::to_string(points);
        totalPoint->SetValue(totalPoint->Value() + points);
    });
}

// Takes the id as a copy and looks the player up again after the wait, since a pointer from before
// could be stale if the player has left. Two seconds let both gains appear first.
engine::Routine PartyPlayerResultView::ShowRank(int rank, std::string user) {
    co_await engine::Seconds(2);
    const PlayerInfo* who = PartyGamePlayerRegistry::Get(user);
    RankSlot* slot = who ? PlaceOf(who->slotNo) : nullptr;
    if (!slot) co_return;
    const char* region = QuveloRuntimeSettings::Active().IsChina() ? "dd" : "";
    auto* badge = slot->Object().Child("rankingbox/rankarea");
    auto* crown = slot->Object().Child("rankingbox/TopCrownPosition");
    if (rank > 0 && badge) badge_.Show(Format("PartyGame/Rank{0}{1}", rank, region), *badge);
    if (rank == 1 && crown) crown_.Show("PartyGame/TopCrown", *crown);
    if (who->container) who->container->PlayAnimation(Format("RESULT{0}", rank));
}

void PartyPlayerResultView::Clear() {
    // Comes first, so that no gain or rank of the previous result lands on the cleared view.
    later_.Restart();
    badge_.Clear();
    crown_.Clear();
    for (const auto& gain : {roundPoint, bonusPoint}) {
        if (gain) gain->text.clear();
    }
    if (totalPoint) totalPoint->ShowText(Localization::Get("QG_UI_LeavePlayer"));
}

// --- The board -------------------------------------------------------------------------------------

void PartyResultView::OnLateFrame() {
    engine::Rect part = engine::Screen::SafeArea();
    float top = part.y + part.height;
    const engine::Camera* camera = engine::Camera::Main();
    for (size_t i = 0; i < player.size(); ++i) {
        const auto* rect = player[i] ? engine::UiRect::Find(player[i]->Object()) : nullptr;
        if (!rect || !player[i]->Object().InScene()) continue;
        // Box().y is the lower edge, so the lowest view sets the limit: edges at 1500 and 1400
        // leave names the part below 1400. Without a view in the scene the whole safe area stays
        // free.
        top = std::min(top, rect->Box().y);
        RankSlot* place = PlaceOf(int(i));
        if (place && camera) LineUp(player[i]->Object(), place->Object(), *camera);
    }
    // A view that reaches below the safe area would otherwise give a negative height.
    part.height = std::max(top - part.y, 0.0F);
    std::vector<engine::Rect> taken;
    const auto* log = engine::Scenes::First<QuveloWorld::WorldChatLogController>();
    if (log && log->box && log->box->InScene())
        taken.push_back(engine::UiRect::Of(*log->box).Box());
    VezeZurozu::Net::Hovering::SetFreePart(part, std::move(taken));
}

// The limits would otherwise outlast the board.
void PartyResultView::OnDisable() { VezeZurozu::Net::Hovering::SetFreePart({}); }

void PartyResultView::UpdateRound(int round, int total) const {
    if (roundView) roundView->SetRound(round, total);
}

void PartyResultView::Clear() const {
    for (size_t i = 0; i < player.size(); ++i) {
        ClearPlayer(int(i));
        if (player[i]) player[i]->Object().SetActive(false);
    }
}

// Leaves the view active, so its words for a player who is gone can be read; only the Clear of the
// whole board hides views. A slot outside the board is ignored.
void PartyResultView::ClearPlayer(int slot) const {
    if (slot < 0 || size_t(slot) >= player.size() || !player[size_t(slot)]) return;
    player[size_t(slot)]->Clear();
    Raise(slot, -1);
}

void PartyResultView::SetResult(const qwpb::DEPartyGameResult& result, bool isFinal) {
    Clear();
    if (roundView) isFinal ? roundView->Hide() : roundView->Show();
    if (coinView) coinView->SetActive(isFinal);
    if (coinText) coinText->text = std::to_string(QuveloUserInfo::Instance().coin);
    if (plusCoin) plusCoin->text.clear();
    for (const qwpb::PartyGameResult& item : result.items()) {
        const PlayerInfo* who = PartyGamePlayerRegistry::Get(item.accountid());
        // The cast turns a negative slot into a huge number, so this one comparison skips it as
        // well as a slot beyond the board.
        if (!who || size_t(who->slotNo) >= player.size()) continue;
        player[size_t(who->slotNo)]->SetResult(item, isFinal);
        if (who->IsLocal() && isFinal && item.rewardcoin() > 0) {
            // They are the user's whether that is seen or not.
            engine::Dispatcher::Start(ShowRewards(item.rewardcoin()), *this);
            QuveloUserInfo::Instance().coin += item.rewardcoin();
        }
    }
    if (isFinal) engine::Dispatcher::Start(ShowFinale(), *this);
}

engine::Routine PartyResultView::ShowRewards(int coins) {
    // Must be the balance without this reward, as the coins are added to it below: 40 and 12 won
    // end as 52. That is why it is read ahead of the first wait, and why SetResult starts the
    // routine before it adds the coins.
    int before = QuveloUserInfo::Instance().coin;
    co_await engine::Seconds(3);
    const PlayerInfo* user = PartyGamePlayerRegistry::Local();
    PoolSlot flying;
    // The flight is only decoration: without an avatar, a camera or an effect that arrives within
    // two seconds, the numbers are still set below.
    if (user && user->container && coinView && engine::Camera::Main()) {
        flying.Show(CoinEffect("PartyGame/FX_GC_coin_", coins), user->container->Object());
        co_await Arrival(flying, 2);
    }
    if (flying.Get()) {
        flying.Get()->SetLocalPosition({0, 1.5F, 0});
        co_await engine::Seconds(1);
    }
    // It goes with the avatar of who is led out of the party meanwhile.
    if (flying.Get() && coinView) {
        engine::Vector3 from = flying.Get()->Position();
        constexpr float near = 2;
        engine::Vector3 pixel = coinView->Position();
        // The display's position is used as pixels, so it is turned into a point in the world,
        // close before the camera, that the effect can fly to.
        engine::Vector3 goal = engine::Camera::Main()->FromScreen({pixel.x, pixel.y, near});
        double began = engine::Time::Now();
        for (float share = 0; share < 1 && flying.Get();) {
            // The flight takes one second. The squared share makes it start slowly: after half a
            // second a quarter of the way is done.
            share = std::min(1.0F, float(engine::Time::Now() - began));
            flying.Get()->SetPosition(engine::Blend(from, goal, share * share));
            co_await engine::NextFrame{};
        }
    }
    flying.Clear();
    if (coinText) coinText->text = std::to_string(before + coins);
    if (plusCoin) plusCoin->text = Format("+{0}", coins);
    VezeZurozu::Audio::SoundManager::instance().Play("PartyGame/lobby_getcoin");
    if (!coinView) co_return;
    PoolSlot shine;
    shine.Show(CoinEffect("PartyGame/UIFX_GC_coin_IN_", coins), *coinView);
    // The slot is a local of the routine, so the wait keeps it alive while the effect plays.
    co_await engine::Seconds(2);
}

engine::Routine PartyResultView::ShowFinale() {
    PoolSlot finale;
    const char* region = QuveloRuntimeSettings::Active().IsChina() ? "_CN" : "";
    finale.Show(Format("PartyGame/UIFX_GC_FINALRESULT{0}", region), Object());
    // Waits up to five seconds for the effect, and only if it came keeps the slot for five more.
    co_await Arrival(finale, 5);
    if (finale.Get()) co_await engine::Seconds(5);
}

}  // namespace QuveloParty
