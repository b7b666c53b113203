#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-network/connection/UnaryResult.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A reward on the way, and how much it takes.
class WorldEventQuestRewardCellView : public engine::Component {
public:
    engine::Ref<engine::Picture> imageReward;
    engine::Ref<engine::SceneObject> getMarkObject;
    /// Leads to the next one.
    engine::Ref<engine::SceneObject> barObject;
    engine::Ref<engine::Label> coinText;
    /// How many there are; may be missing.
    engine::Ref<engine::Label> countText;
    /// Of `coinText`, once it was received and before.
    engine::Color getColor, nextColor;
    /// Of the common pool, seen while it can be taken.
    std::string effectName = "UIFX_AL_RewardSquare";
    engine::Ref<engine::SceneObject> effectRoot;

    enum class State : uint8_t { Ahead, Reached, Received };
    void Init(int32_t coin, State state, bool isLast);
    /// Something of the catalogue; what nobody knows isn't there.
    void ShowContent(const std::string& id);
    /// A picture of the content, and how many of that there are.
    void ShowIcon(const std::string& key, int32_t count);
    int32_t Coin() const { return coin_; }
    void MakeReceived() { SetState(State::Received); }

    void OnClick();

private:
    void SetState(State state);
    engine::Routine LoadContent(std::string id);

    int32_t coin_ = 0;
    State state_ = State::Ahead;
    VezeZurozu::Net::PoolSlot effect_;
};

/// What the event of a map gives to those who collect its coins: rewards along a way, each for a number of coins.
class WorldEventQuestRewardPopup : public WorldBasePopup {
public:
    /// From one reward to the next.
    float widthPhase = 150;
    engine::Ref<WorldEventQuestRewardCellView> cellTemplate;
    engine::Ref<engine::SceneObject> parentCells;
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::ScrollView> scroll;
    engine::Ref<engine::Label> coinText;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> guideText;
    engine::Ref<engine::Picture> iconImage;

    /// Before it opens.
    virtual void Init(const std::string& eventKey);
    /// The user wants the reward that takes so many coins.
    virtual void OnClick(int32_t coin);

    void OnStart() override;
    engine::Routine InitAndOpen(std::string json, float autoClose) override;

protected:
    struct Step {
        int32_t coin = 0;
        bool isReceived = false;
    };
    /// In place of those that are there. They have no pictures yet.
    const std::vector<engine::Ref<WorldEventQuestRewardCellView>>& ShowSteps(
        const std::vector<Step>& steps, int32_t coins);
    void MakeReceived(int32_t coin) const;

    virtual int32_t GetEventCoin() const;
    virtual bool IsRecievedEventStep(int32_t coin) const;
    /// With what the server gives, if it says so.
    using Received = std::function<void(const Reward& told)>;
    /// Asks for it; then one of the two is called.
    virtual void Request(int32_t coin, Received received, VezeZurozu::Net::OnCallFailed failed);

private:
    void OnReceived(const MasterData::EventRewardRow& row);
    void Scroll() const;

    std::string eventKey_;
    std::string eventRewardType_ = "daily";
    std::vector<engine::Ref<WorldEventQuestRewardCellView>> cells_;
    bool isAsking_ = false;
};

/// One of them is the user's.
class WorldEventQuestRewardReceivePopup : public WorldBasePopup {
public:
    engine::Ref<engine::Picture> imgRewardItem;
    engine::Ref<engine::Label> textReward;

    static void Show(const std::string& eventId, int32_t step);

private:
    engine::Routine LoadContent(std::string id);
};

}  // namespace QuveloWorld
