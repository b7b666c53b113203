/*
 * Shows the steps of one player's fishing on the avatar, the rod, the spot and the line, for the
 * user and for others alike. A step sets the avatar's motion at once and, where the rod has a clip
 * of its own, starts that a moment later. isOut_ remembers that the line is in the water, so that
 * Sit() can show it when the spot turns up late. For the user a FishingUser is added, and the
 * result of a fight runs on into its ShowCatch().
 */
#include "module/app/world/activity/fishing/FishingStay.h"

#include "engine/assets/Resources.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/FishingUser.h"
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"
#include "module/app/world/activity/treasure/Treasure.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/item/WorldGetItemPopup.h"

ENGINE_TYPE(QuveloWorld::FishingStay, "QuveloWorld.FishingStay")
ENGINE_COMPONENT(QuveloWorld::FishingLine, "QuveloWorld.FishingLine", thread)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::AvatarMotions;

namespace {

// Ends at once; Wait() hands it to Play() where Land() hands in ShowResult().
engine::Routine Rest() { co_return; }

/// For everybody on their own device.
void TellGreatCatch(const std::string& user, const qwpb::FishSpecies& species) {
    // Only a gold grade is told, and only if there is a log and the species has a row. The size is
    // rounded to one decimal.
    auto* log = VezeZurozu::Net::RoomController::Find<IChatLog>();
    auto fish = MasterData::Fish::Get(species.species());
    if (!log || !fish || species.grade() != "gold") return;
    log->AddMessage({.type = WorldChatLog::Type::System,
                     .colorType = WorldChatLog::MessageColor::System,
                     .message = WorldLocalization::Get("QW_ChattingLog_Fishing_GreatSucess",
                                                       VezeZurozu::Net::GetUserName(user),
                                                       WorldLocalization::Get(fish->localize),
                                                       engine::RoundEven(species.size(), 1))});
}

}  // namespace

WorldFishingObjectArea* FishingStay::Area() const {
    // Looked up on each call and not kept, as the map may come after the stay or go before it.
    return WorldObjectRegistry<WorldFishingObjectArea>::Get(place);
}

FishingUser* FishingStay::User() const { return user_.Get(); }

void FishingStay::OnCreate() {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    // The hands go on the player's object and not on this one, which is why OnDestroy() has to
    // take them away itself.
    if (player && player->object) hands_ = player->object->Add<FishingHands>();
    Sit();
    if (isMe) user_ = Object().Add<FishingUser>([this](FishingUser& added) { added.stay = *this; });
}

void FishingStay::Sit() {
    WorldFishingObjectArea* area = Area();
    // A TakenPlace shows that this has already been done, so a second call changes nothing.
    // Without an area nothing is added, and the call can be made again later.
    if (!area || Object().Get<TakenPlace>()) return;
    Object().Add<AvatarMode>([&](AvatarMode& added) {
        added.user = user;
        added.mode.layer = "Fishing";
        if (area->fishingObjectSetting) added.mode.clips = area->fishingObjectSetting->Clips();
    });
    Object().Add<TakenPlace>([&](TakenPlace& seat) {
        seat.user = user;
        seat.place = area->Object();
        seat.area = area;
        seat.exits = area->exitPoints;
        seat.exitToGround = area->exitToGround;
        seat.ignoreShoesHeight = area->ignoreShoesHeight;
    });
    // Cast before the map was there.
    if (isOut_) ShowFloat(true);
}

void FishingStay::OnDestroy() {
    // The float belongs to the area and outlasts this stay, so it has to be hidden here.
    ShowFloat(false);
    if (hands_) DestroyNow(*hands_);
}

// --- What one does ---------------------------------------------------------------------------------

void FishingStay::Act(std::string_view state) const {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user))
        motions->PlayAnimation(state);
}

void FishingStay::ActLater(double seconds, std::string_view clip) {
    engine::After(*this, seconds, [this, clip] {
        // The hands are looked at when the time has come and not when the step began, as they may
        // have gone by then.
        if (hands_) hands_->PlayFishingObjectAnimation(clip);
    });
}

void FishingStay::ShowFloat(bool isShown) {
    // Set before the area is looked up, so a cast without a map isn't lost.
    isOut_ = isShown;
    if (WorldFishingObjectArea* area = Area()) area->ShowBaitEffect(isShown);
    engine::SceneObject* line = Object().Child("Line");
    // The old line goes whether a new one follows or not, so showing the float twice still leaves
    // one line.
    if (line) DestroyNow(*line);
    if (!isShown) return;
    auto content = engine::Resources::Load<engine::Template>("Fishing/Line");
    if (!content) return;
    engine::Instantiate(*content, &Object(), engine::Keep::Local,
                        [this](engine::SceneObject& made) {
                            made.Get<FishingLine>()->hands = hands_;
                            made.Get<FishingLine>()->area = Area();
                        });
}

void FishingStay::Wait(const std::string& rod) {
    Play(Rest());
    Act("FISHING_IDLE");
    ShowRod(rod);
}

void FishingStay::ShowRod(const std::string& rod) {
    if (hands_) hands_->LoadFishingRod(rod);
}

void FishingStay::Cast(const std::string& rod) {
    Act("FISHING_SET");
    ShowRod(rod);
    constexpr double swing = 0.6;
    ActLater(swing, "SET");
    ShowFloat(true);
}

void FishingStay::TakeBack() {
    Act("FISHING_CANCEL");
    constexpr double swing = 0.6;
    ActLater(swing, "IDLE");
    ShowFloat(false);
}

void FishingStay::Fight() {
    ShowFloat(false);
    Act(isMe ? "FISHING_START" : "FISHING_GAME");
}

void FishingStay::Pull() {
    Act("FISHING_GAME_ACTION" + std::to_string(engine::Random::Range(1, 3)));
    constexpr double swing = 0.2;
    ActLater(swing, "ACTION");
}

void FishingStay::Land(const Result& result) {
    Act("FISHING_GAME_END");
    Play(ShowResult(result));
}

// Takes the result by value: the routine holds its own share of it across the waits, long after
// Land() has returned.
engine::Routine FishingStay::ShowResult(Result result) {
    constexpr float reelIn = 2.083F;
    // The rod stays in the hand for 2.083 seconds of FISHING_GAME_END; only then is the hand
    // emptied for the outcome.
    co_await engine::Seconds(reelIn);
    if (hands_) hands_->Free();
    if (!result->success()) {
        Act("FISHING_RESULT_FAIL");
    } else {
        const qwpb::FishSpecies& species = result->species();
        std::string size = WorldFishingRewardView::SizeClass(species.size());
        TellGreatCatch(user, species);
        if (WorldFishingRewardView::TypeOf(*result) == WorldFishingRewardView::TYPE::TREASURE) {
            Act("FISHING_RESULT_TREASURE");
            TellTreasure(result);
        } else {
            // Only the last letter picks the motion: both "L" and "XL" lead to
            // FISHING_RESULT_SUCCESS_L. The glow of the fish gets the whole size.
            Act("FISHING_RESULT_SUCCESS_" + size.substr(size.size() - 1));
            if (hands_) hands_->LoadFishResource(species.species(), size);
        }
    }
    // For others the routine ends here.
    if (user_) co_await user_->ShowCatch(result);
}

void FishingStay::TellTreasure(const Result& result) {
    Reward reward = Reward::Of(result->item());
    // Runs once the reward's texts are there, so it holds its own copy of the reward. If they
    // can't be had, neither the popup nor the log line appears.
    auto tell = [this, reward](const engine::Result<Reward::View>& view) {
        if (!view) return;
        if (isMe) WorldGetItemPopup::Show(*view);
        Treasure::AddToLog(user, view->name, reward.won);
    };
    // The user sees the box first.
    engine::After(*this, isMe ? 1.5 : 0,
                  [this, reward, tell] { reward.Describe(Treasure::texts).Then(*this, tell); });
}

// --- The line --------------------------------------------------------------------------------------

void FishingLine::OnLateFrame() {
    engine::SceneObject* from = hands ? hands->Tip() : nullptr;
    engine::SceneObject* to = area ? area->BaitEffect() : nullptr;
    // Hidden and not destroyed, as the tip or the float may be missing for a while, for example
    // until an avatar is bound.
    thread->SetActive(from && to);
    if (!from || !to) return;
    engine::Vector3 way = to->Position() - from->Position();
    thread->SetPosition(from->Position());
    // The thread is a metre high along y. Turning y towards the float and stretching it by the
    // distance makes it end there: for a float 4 metres away, y is scaled by 4.
    thread->SetRotation(engine::FromTo({0, 1, 0}, way));
    constexpr float width = 0.003F;
    thread->SetLocalScale({width, glm::length(way), width});
}

}  // namespace QuveloWorld
