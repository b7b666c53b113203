#pragma once

#include "module/app/home/games/FortuneCards.h"
#include "module/app/orders/Prize.h"

/// Cards of which the user turns one; the service has decided what it gives.
class FortuneController : public PopupBase<bool> {
public:
    engine::Ref<FortuneCards> cards;
    engine::Ref<engine::SceneObject> tapHint;
    engine::Ref<engine::SceneObject> bubble;
    engine::Ref<engine::Label> bubbleText;
    engine::Ref<engine::Graphic> background;

    /// What the advert before it is watched for.
    static Prize Turn();

    void OnStart() override;

private:
    engine::Routine Arrive();
    static engine::Routine Take(engine::Ref<FortuneController> self, int index, std::string place);

    std::optional<CreditsHold> hold_;
};
