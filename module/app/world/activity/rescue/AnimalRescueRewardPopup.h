/*
 * One popup serves three kinds of result: the type of the argument picks the Show, and that picks
 * the section to be seen. Callers get the opened popup back, or null if none could be made.
 */
#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/rescue/AnimalView.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// What a course has brought: an animal, coins, or gifts of the house. Each `Show` opens it.
class AnimalRescueRewardPopup : public WorldBasePopup {
public:
    /// One of them is seen.
    engine::Ref<engine::SceneObject> goRescue;
    engine::Ref<engine::SceneObject> goClear;
    engine::Ref<engine::SceneObject> goPromotion;
    engine::Ref<AnimalView> animal;
    engine::Ref<engine::SceneObject> effectRoot;
    engine::Ref<engine::Label> textDescRescue;
    engine::Ref<engine::Label> textDescClear;
    engine::Ref<engine::Label> textPromotionCoin;
    engine::Ref<engine::Label> textPromotionAnimalRescueCoin;

    static AnimalRescueRewardPopup* Show(const MasterData::AnimalRescueAnimalRow& animal);
    static AnimalRescueRewardPopup* Show(const qwpb::CashItem& cash);
    static AnimalRescueRewardPopup* Show(const std::vector<qwpb::CashItem>& promotion);

private:
    using Section = engine::Ref<engine::SceneObject> AnimalRescueRewardPopup::*;
    // Takes the section as a pointer to a member, because the popup it belongs to is only created
    // inside.
    static AnimalRescueRewardPopup* Make(Section shown, std::string_view sound);

    // Filled only by the Show for an animal, under effectRoot.
    VezeZurozu::Net::PoolSlot rescueEffect_;
};

}  // namespace QuveloWorld::Game
