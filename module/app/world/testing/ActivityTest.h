#pragma once

#include "module/app/world/activity/Activity.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {

/// A room in which something is played. `Reply`, `Lose` and `Refuse` answer what the activity has asked.
class ActivityTest : public MapTest {
protected:
    /// What the activity has asked for since the last time.
    std::vector<std::string> Asked() { return server.Names(); }
};

}  // namespace QuveloWorld
