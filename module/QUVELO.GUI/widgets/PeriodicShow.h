#pragma once

#include <string>
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

/// Shows its object between two dates only.
class PeriodicShow : public engine::Component {
public:
    /// Like "2026-12-24 18:00".
    std::string from;
    std::string to;
    /// The device's clock, else UTC.
    bool isLocalTime = false;
    float checkInterval = 60;

    /// -1 before, 1 after it.
    int State() const;
    void Check();
    void OnCreate() override;

private:
    engine::Connection checks_;
};
