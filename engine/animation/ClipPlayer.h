#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays named clips without a graph.
class ClipPlayer : public Component {
public:
    std::vector<Shared<Clip>> clips;
    /// Begins the first one when it is switched on.
    bool playsAtOnce = true;
    float speed = 1;

    ClipPlayer();
    ~ClipPlayer() override;

    /// Without a name the first clip. False for an unknown one.
    bool Play(std::string_view clip = {});
    void Stop();
    bool Playing() const;
    float TimeInClip() const;
    void SetTimeInClip(float seconds);

    void OnEnable() override;

private:
    friend void RunClipPlayers(float seconds);
    void Advance(float seconds);
    struct State;
    std::unique_ptr<State> state_;
};

void RunClipPlayers(float seconds);

}  // namespace engine
