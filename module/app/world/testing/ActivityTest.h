#pragma once

#include "module/app/world/activity/Activity.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {

/// A room in which one thing is played. `Push` tells what the server tells everybody; `Reply`, `Lose` and `Refuse`
/// answer what the activity has asked.
template <std::derived_from<Activity> Feature>
class ActivityTest : public MapTest {
protected:
    /// What was asked of the server since the last time.
    std::vector<std::string> Asked() { return server.Names(); }

    Feature* feature = &scene.Add<Feature>();
};

}  // namespace QuveloWorld
