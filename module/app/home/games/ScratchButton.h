#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/app/home/games/PrizeIcon.h"

/// A card of a scratch game that is picked.
class ScratchButton : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::SceneObject> cover;
    /// In place of the usual cover.
    engine::Ref<engine::Graphic> coverImage;
    engine::Ref<engine::Graphic> winnerImage;
    engine::Ref<engine::Graphic> loserImage;
    engine::Ref<engine::SceneObject> bonusGroup;
    engine::Ref<PrizeIcon> bonusIcon;
    engine::Ref<engine::Label> bonusText;
    std::string winnerImageUrl;
    std::string loserImageUrl;

    bool IsOpened() const { return isOpened_; }
    /// Shows what the service has decided; ends when it is seen.
    engine::Routine PlayAnimation(Quvelo::Services::ScratchResultCase result, ScratchReward bonus);

private:
    void ShowResult(Quvelo::Services::ScratchResultCase result);

    bool isOpened_ = false;
};
