#pragma once

#include "module/app/party/game/spotlight/Spotlight.h"

namespace QuveloParty {

/// For whoever lays the lights' paths: shows one light on its way along some of them. The buttons of the scene
/// "spotlights" call it.
class SpotlightPreview : public engine::Component {
public:
    engine::Shared<SpotlightSetting> setting;
    engine::Ref<Spotlight> spotlight;
    /// In this order.
    std::vector<SpotlightPath> targetPath;

    void Play() { Begin(true); }
    void Stop();
    /// Runs without being seen.
    void Sample() { Begin(false); }
    bool IsPlaying() const { return isPlaying_; }

    void OnCreate() override;
    void OnFrame() override;

private:
    void Begin(bool isSeen);

    float timer_ = 0;
    bool isPlaying_ = false;
};

}  // namespace QuveloParty
