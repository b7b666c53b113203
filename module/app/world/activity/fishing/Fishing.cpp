/*
 * Carries fishing between the user, the server and the players' stays. What the user does only
 * sends a request, and the casting and game steps first check the state of his FishingUser; the
 * scene changes when the server's message arrives at the handlers set up in Init. These update the
 * FishingStay of the player named, and its FishingUser where there is one. The requests expect the
 * order WAIT, READY, FISHING, RESULT and WAIT again, or a cancel in READY. OnPlayer runs the same
 * handlers for a player whose state says that he is already fishing.
 */
#include "module/app/world/activity/fishing/Fishing.h"

#include "engine/base/Record.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/FishingUser.h"
#include "module/app/world/activity/fishing/book/WorldCollectionPopup.h"
#include "module/app/world/activity/fishing/tackle/BuyFishingItemPopup.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::Fishing, "QuveloWorld.Fishing")

namespace QuveloWorld {

using STATE = FishingUser::STATE;
using VezeZurozu::Net::Account;

namespace {

/// How many of it are left, none too.
void SetLeft(const qwpb::InventoryItem& item) {
    // The id comes from changed(), the number left from the item itself. A message without an item
    // reads as protobuf defaults, so its id is empty and no count is touched.
    QuveloContent used;
    used.id = item.changed().item();
    if (!used.id.empty()) VezeZurozu::Net::Extensions::SetCount(used, item.count());
}

/// Others show the rod that was told, the user the chosen one.
std::string RodOf(const FishingStay& stay, const std::string& told) {
    return stay.isMe ? FishingTackle::Rod() : told;
}

}  // namespace

// Null while the user has no stay of his own; casting, starting and ending then return without a
// request.
FishingUser* Fishing::User() const {
    auto* stay = StayOf<FishingStay>(Account::id());
    return stay ? stay->User() : nullptr;
}

// --- What the user asks for ------------------------------------------------------------------------

void Fishing::OnClickFishingObject(const std::string& spot) {
    if (MayBegin()) Ask([spot] { return World::SetFishingObjectEvent::Send(spot); });
}

void Fishing::OnClickCastFishing() {
    FishingUser* user = User();
    if (!user) return;
    // One button does both: in READY it cancels, in WAIT it casts. In any other state a press is
    // ignored.
    if (user->State() == STATE::READY) return Ask([] { return World::CancelFishingEvent::Send(); });
    if (user->State() != STATE::WAIT) return;
    if (!FishingTackle::CheckSelectedCount()) {
        // The flag is set while the question is open, so further presses don't ask a second time.
        if (!isAsking_) Start(OfferBait());
        return;
    }
    Ask([] { return World::ReadyFishingEvent::Send(FishingTackle::Rod(), FishingTackle::Bait()); });
}

engine::Routine Fishing::OfferBait() {
    isAsking_ = true;
    bool agrees = co_await BuyFishingItemPopup::AskForBait();
    isAsking_ = false;
    // Agreeing only opens the purchase; no cast is sent, so the user has to press the button
    // again.
    if (agrees) BuyFishingItemPopup::Enter();
}

void Fishing::StartGame() {
    FishingUser* user = User();
    if (!user || user->State() != STATE::READY) return;
    Ask([] { return World::StartFishingEvent::Send(); });
}

void Fishing::EndGame(bool isLanded) {
    FishingUser* user = User();
    // An end that comes in another state, for example after the result has arrived, isn't sent.
    if (!user || user->State() != STATE::FISHING) return;
    Insist([isLanded] { return World::ShowFishingResultEvent::Send(isLanded); });
}

void Fishing::EndShow() {
    FishingUser* user = User();
    if (!user || user->State() != STATE::RESULT) return;
    Insist([] { return World::HideFishingResultEvent::Send(); });
}

void Fishing::SendLeave() {
    Insist([] { return World::EndFishingEvent::Send(); });
}

// --- What the server tells -------------------------------------------------------------------------

void Fishing::Init() {
    WorldButtonBind::Pressed("Casting").Add(*this, [this] { OnClickCastFishing(); });
    WorldButtonBind::Pressed("Collection").Add(*this, WorldCollectionPopup::Show);
    // The buttons are bound in any case; only the channels need the dispatcher.
    if (!Dispatcher()) return;
    // An empty message tells nothing of a step, but that it was made.
    Channel<World::SetFishingObjectEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEReadyFishing* told) {
            // A stay can't begin without its spot, so an empty message is dropped here, while the
            // handlers below go on with default values.
            if (told) OnSetFishingObject(user, told->fishingspot(), told->rod());
        });
    // The names are crossed: ReadyFishingEvent, the cast, brings a DESetFishing, while
    // DEReadyFishing belongs to SetFishingObjectEvent, the sitting down.
    Channel<World::ReadyFishingEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DESetFishing* told) {
            OnReadyFishing(user, told ? *told : qwpb::DESetFishing());
        });
    Channel<World::CancelFishingEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DECancelSetFishing*) {
            // Comes before the search for the stay, so it is called even for a player who has
            // none.
            Heard(user);
            auto* stay = StayOf<FishingStay>(user);
            if (!stay) return;
            stay->TakeBack();
            if (stay->User()) stay->User()->Wait();
        });
    Channel<World::StartFishingEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEStartFishingGame* told) {
            OnStartFishing(user, told ? *told : qwpb::DEStartFishingGame());
        });
    Channel<World::ShowFishingResultEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEEndFishingGame* told) {
            OnShowFishingResult(user, told ? *told : qwpb::DEEndFishingGame());
        });
    Channel<World::HideFishingResultEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEEndFishingShow* told) {
            Heard(user);
            auto* stay = StayOf<FishingStay>(user);
            if (!stay) return;
            stay->Wait(RodOf(*stay, told ? told->rod() : ""));
            if (stay->User()) stay->User()->Wait();
        });
    Channel<World::EndFishingEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEEndFishing*) {
            Heard(user);
            End(user);
        });
}

void Fishing::OnSetFishingObject(const std::string& user, const std::string& spot,
                                 const std::string& rod) {
    Heard(user);
    // A message about somebody the registry doesn't know starts no stay; OnPlayer can still begin
    // one from his state.
    if (!WorldPlayerRegistry::Get(user)) return;
    auto& stay = BeginStay<FishingStay>(user, spot);
    stay.Wait(RodOf(stay, rod));
}

void Fishing::OnReadyFishing(const std::string& user, const qwpb::DESetFishing& told) {
    Heard(user);
    auto* stay = StayOf<FishingStay>(user);
    if (!stay) return;
    stay->Cast(RodOf(*stay, told.rod()));
    if (stay->User()) stay->User()->AwaitBite(told.bite());
}

void Fishing::OnStartFishing(const std::string& user, const qwpb::DEStartFishingGame& told) {
    Heard(user);
    auto* stay = StayOf<FishingStay>(user);
    if (!stay) return;
    stay->Fight();
    if (!stay->User()) return;
    // The count concerns the user's own inventory, so it is set only after the check for a
    // FishingUser.
    SetLeft(told.item());
    AccountSync::Used(told.item().changed().item());
    stay->User()->Fight(told.species());
}

void Fishing::OnShowFishingResult(const std::string& user, const qwpb::DEEndFishingGame& told) {
    Heard(user);
    auto* stay = StayOf<FishingStay>(user);
    if (!stay) return;
    // Somebody else's catch is shown below as well, but gives this user nothing.
    if (stay->isMe && told.rt().success()) Reward::OfAnswer(told.rt()).Take();
    // The stay gets a shared copy, since the message belongs to the caller and need not outlast
    // this call.
    stay->Land(std::make_shared<const qwpb::FishingResult>(told.rt()));
    if (stay->User()) stay->User()->Land();
}

// Seats the player when his stay is already there as the avatar comes; without a stay nothing
// happens.
void Fishing::OnAvatar(PlayerInfo& player) {
    if (auto* stay = StayOf<FishingStay>(player.userId)) stay->Sit();
}

void Fishing::OnPlayer(PlayerInfo& player) {
    const auto& state = player.member.state;
    if (!state || !state->has_fishingplayer()) return;
    const qwpb::FishingPlayerInfo& info = state->fishingplayer();
    const std::string& user = player.userId;
    auto sit = [&](const std::string& rod) { OnSetFishingObject(user, info.spot(), rod); };
    // The handlers of the later steps return when there is no stay, so sit has to come first.
    // FSP_Game, for example, goes from sitting straight to the fight, without the cast between. As
    // with the messages, FSP_Ready means only seated and FSP_Set means cast.
    switch (info.status()) {
        case qwpb::FSP_Ready: return sit(info.readyfishing().rod());
        case qwpb::FSP_Set:
            sit(info.setfishing().rod());
            return OnReadyFishing(user, info.setfishing());
        case qwpb::FSP_Game:
            sit(info.startminigame().rod());
            return OnStartFishing(user, info.startminigame());
        case qwpb::FSP_Show:
            sit(info.endminigame().rod());
            // Without a result there is nothing to show, and the player just sits.
            if (info.has_endminigame()) OnShowFishingResult(user, info.endminigame());
            return;
        default: return;
    }
}

}  // namespace QuveloWorld
