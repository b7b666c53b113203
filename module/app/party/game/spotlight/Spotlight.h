#pragma once

#include <optional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/party/game/spotlight/SpotlightSetting.h"

namespace QuveloParty {

/// A light that wanders over the floor, and notices when the user stands in it. Dark until it is shown.
class Spotlight : public engine::Component, public engine::OverlapListener {
public:
    /// Where it falls.
    engine::Ref<engine::Collider> coll;
    /// What is seen of it.
    engine::Ref<engine::SceneObject> light;
    /// The user has stood in it for another tick.
    engine::Event<> onSpotlight;

    /// Seconds for a cell, and between two ticks.
    void Init(float duration, float tick);
    /// One after the other; each begins where the one before ended.
    void SetPath(const std::vector<SpotlightPath>& paths);
    /// So many seconds after it began, as long as it is shown. Stays at the end.
    void UpdatePosition(float elapsed);

    /// Whether it notices anybody.
    void SetIsEnable(bool isEnable);
    bool IsShow() const { return isShow_; }
    void SetIsShow(bool isShow);

    void OnCreate() override;
    void OnFrame() override;
    void OnOverlapBegin(engine::Collider& other) override;
    void OnOverlapEnd(engine::Collider& other) override;

private:
    float duration_ = 0;
    float tick_ = 1;
    std::vector<SpotlightPath::Cell> cells_;
    bool isEnable_ = true;
    bool isShow_ = true;
    bool isOnLight_ = false;
    /// Of the present stay: when it began, and how often it was told.
    std::optional<double> since_;
    int index_ = 0;
};

}  // namespace QuveloParty
