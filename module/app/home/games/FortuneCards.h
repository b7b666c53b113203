#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/app/home/games/PrizeIcon.h"
#include "module/app/home/games/RewardController.h"

/// A card that lies face down until it is turned.
class FortuneCardButton : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::SceneObject> frontSide;
    /// In place of the usual one.
    engine::Ref<engine::Graphic> front;
    engine::Ref<engine::Graphic> back;
    engine::Ref<PrizeIcon> icon;
    engine::Ref<engine::Label> countText;

    void SetFrontCardImage(const std::string& url);
    /// After so long. It pales unless it is the chosen one; without a reward its face is empty.
    void Turn(const std::optional<QuveloFortuneModel>& reward, bool isChosen, float delay);

private:
    void ShowReward(const QuveloFortuneModel& reward);
};

/// A row of them, of which the user turns one.
class FortuneCards : public engine::Component {
public:
    std::vector<engine::Ref<FortuneCardButton>> cards;
    /// Once, for the first that is touched.
    engine::Event<int> chosen;

    /// The chosen one at once, then the others, with what they would have held; ends when all have been seen, or with the row.
    static engine::Routine Reveal(engine::Ref<FortuneCards> self, int index,
                                  QuveloFortuneModel reward,
                                  std::vector<QuveloFortuneModel> others);
    void OnStart() override;

private:
    bool isChosen_ = false;
};

/// As the reward popup takes it.
RewardController::Reward RewardOf(const QuveloFortuneModel& model);
