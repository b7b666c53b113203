#pragma once

#include <functional>
#include <list>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/room-common/PoolSlot.h"

namespace VezeZurozu::Audio {
class SoundManager;
}

namespace QuveloParty {

/// What a game borrows: things that play along, and the sounds that must be heard at once. It goes back with it, sooner
/// by `Clear`. What can't be had is left out.
class GameProps {
public:
    GameProps() = default;
    GameProps(const GameProps&) = delete;
    GameProps& operator=(const GameProps&) = delete;
    ~GameProps() { Clear(); }

    /// At the parent's place.
    void Take(const std::string& key, engine::SceneObject& parent,
              std::function<void(engine::SceneObject&)> arrived = {});
    /// For later: hidden until `Replay`.
    void Keep(const std::string& key, engine::SceneObject& parent,
              engine::Ref<engine::SceneObject>& kept);
    void TakeSounds(const std::vector<std::string>& keys);
    /// What comes later than `Arrived` takes its place all the same: that is up to `arrived`.
    static constexpr double WithoutWhichThereIsNoGame = 10;
    /// `co_await props.Arrived();`, so many seconds at most.
    engine::Routine Arrived(double patience = 5) const;
    void Clear();

    /// Shows an effect from its beginning, also in the middle of it.
    static void Replay(const engine::Ref<engine::SceneObject>& effect);

private:
    std::list<VezeZurozu::Net::PoolSlot> things_;
    std::vector<std::string> sounds_;
    /// Who holds them; may end before the game does.
    engine::Ref<VezeZurozu::Audio::SoundManager> soundManager_;
};

}  // namespace QuveloParty
