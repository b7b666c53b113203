#pragma once

#include <string>

#include "engine/ui/Graphic.h"
#include "module/QUVELO.API/economy/QuestRequests.h"

/// The picture of what a game or quest gives.
class PrizeIcon : public engine::Component {
public:
    engine::Ref<engine::SceneObject> coin;
    engine::Ref<engine::SceneObject> manyCoins;
    engine::Ref<engine::SceneObject> vokk;
    /// Of what was won without a prize.
    engine::Ref<engine::SceneObject> nothing;
    engine::Ref<engine::Graphic> picture;

    void ShowCurrency(Quvelo::Services::RewardType type, bool isMany = false);
    /// None for "".
    void ShowPicture(const std::string& url);
    /// By its code in the catalogue.
    void ShowItem(const std::string& code);

private:
    /// What was looked up for something else comes to nothing.
    int shown_ = 0;
};
