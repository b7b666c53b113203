#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/Animated.h"
#include "engine/animation/Clip.h"

namespace engine {

/// Plays named clips without a graph.
class ClipPlayer : public detail::Animated {
public:
    std::vector<Shared<Clip>> clips;
    /// Begins the first one when it is switched on.
    bool playsAtOnce = true;
    float speed = 1;

    ClipPlayer();
    ~ClipPlayer() override;

    /// Without a name the first clip. False for an unknown one.
    bool Play(std::string_view clip = {});
    /// Shows a moment of it at once, and stays there. False for an unknown one.
    bool ShowAt(std::string_view clip, float seconds);
    /// Leaves everything as it is shown.
    void Stop();
    bool Playing() const;
    /// Seconds within the clip.
    float TimeInClip() const;
    void SetTimeInClip(float seconds);

private:
    void Restart() override;
    void Advance(float seconds) override;
    /// Finds what the clip moves, once.
    bool Choose(std::string_view name);
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
