#pragma once

#include <string>
#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/chat/ChatBubbles.h"

namespace QuveloWorld {

/// What the bot says and does while nobody talks to it, and where its service is.
class WorldViverAveObjectSetting : public engine::DataAsset {
public:
    /// Keys of texts.
    std::vector<std::string> listLocalKeyofIdleMsg;
    std::vector<std::string> listIdleAnimation;
    /// For the world, and for China. They end with "/".
    std::string uri;
    std::string uri_dovdov;
};

/// Where the bot stands. It talks to itself until somebody talks to it.
class WorldViverAveObjectArea : public WorldObjectArea {
public:
    engine::Shared<WorldViverAveObjectSetting> setting;
    /// Maps have them; who talks to it stays where he stands.
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    /// Seconds from one line to the next.
    float timeRate = 8;
    engine::Ref<engine::SceneObject> goTovira;
    engine::Ref<engine::ClipPlayer> animatorTovira;
    /// While the user talks to it.
    bool Activated = false;

    ICON_TYPE Icon() const override { return ICON_TYPE::VIVERAVE; }
    void OnClick() override;
    void OnStart() override;

private:
    void Tout();

    engine::Ref<ChatBubble> bubble_;
};

/// Hides its object where the service has no bots.
class ViverAveContentsHelper : public engine::Component {
public:
    void OnCreate() override;
};

}  // namespace QuveloWorld
