#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/ui/Label.h"

/// How far the service is with what a list shows.
enum class Arrival : uint8_t { Waits, HasCome, HasFailed };

/// What stands in a list without items (`world/parts/Empty`): why, and after a failure a button to try again.
class WhyEmpty : public engine::Component {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::SceneObject> again;

    /// `nothingKey` when there really are none. `askAgain` asks the service once more.
    void Tell(Arrival arrival, std::string_view nothingKey, std::function<void()> askAgain);
    void OnClickAgain();

private:
    std::function<void()> askAgain_;
};
