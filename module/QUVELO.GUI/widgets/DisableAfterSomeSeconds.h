/*
 * Keeps the handle of the running countdown and ends it on disable, so that an earlier appearance
 * can't cut a later one short.
 */
#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

/// Each time it appears.
class DisableAfterSomeSeconds : public engine::Component {
public:
    float seconds = 2;
    void OnEnable() override;
    void OnDisable() override { timer_.End(); }

private:
    engine::Connection timer_;
};
