#pragma once

#include <memory>

#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/fishing/FishingHands.h"
#include "module/app/world/activity/fishing/WorldFishingObjectArea.h"

namespace QuveloWorld {

class FishingUser;

/// Somebody who fishes, as the whole room sees it.
class FishingStay : public ActivityStay {
public:
    using Result = std::shared_ptr<const qwpb::FishingResult>;

    /// At the water, once the map is there.
    void Sit();
    /// Stands there with that rod; also after a catch.
    void Wait(const std::string& rod);
    /// Another one, at once.
    void ShowRod(const std::string& rod);
    void Cast(const std::string& rod);
    void TakeBack();
    void Fight();
    /// A tap of the user's, while a fish pulls.
    void Pull();
    /// The fight is over.
    void Land(const Result& result);

    /// What only the user sees; null for others.
    FishingUser* User() const;
    /// Null when the map doesn't have it.
    WorldFishingObjectArea* Area() const;

    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Routine ShowResult(Result result);
    /// In the log, and to the user himself.
    void TellTreasure(const Result& result);
    void ShowFloat(bool isShown);
    void Act(std::string_view state) const;
    /// On the rod, a moment after the avatar has begun.
    void ActLater(double seconds, std::string_view clip);

    engine::Ref<FishingHands> hands_;
    engine::Ref<FishingUser> user_;
    /// The line is in the water.
    bool isOut_ = false;
};

/// From the rod to the float.
class FishingLine : public engine::Component {
public:
    static constexpr int Order = 200;

    engine::Ref<FishingHands> hands;
    engine::Ref<WorldFishingObjectArea> area;
    /// A metre high.
    engine::Ref<engine::SceneObject> thread;

    void OnLateFrame() override;
};

}  // namespace QuveloWorld
