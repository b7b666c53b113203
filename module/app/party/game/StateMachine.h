#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/base/Enum.h"
#include "engine/scene/Component.h"

namespace QuveloParty {

/// What a game does in one of its phases; any of it may be left out.
struct Phase {
    using StateFunc = std::function<void()>;

    StateFunc Enter;
    /// Begins after `Enter`, and ends with the phase.
    std::function<engine::Routine()> Play;
    StateFunc Update;
    StateFunc Leave;
};

/// The machine without the phases' type.
class Phases {
public:
    void Update() const;
    /// Leaves the present phase.
    void Shutdown();

protected:
    Phases(engine::Component& game, const engine::EnumTable& names) : game_(game), names_(names) {}

    void Add(int64_t id, Phase phase);
    void SwitchTo(int64_t to);
    std::optional<int64_t> Current() const { return current_; }

private:
    void Switch(std::optional<int64_t> to);
    void Follow(std::optional<int64_t> next);

    engine::Component& game_;
    const engine::EnumTable& names_;
    std::map<int64_t, Phase> phases_;
    std::optional<int64_t> current_;
    /// Of the present phase.
    engine::RoutineHandle play_;
    /// What `Enter` or `Leave` asks for waits until they are through.
    bool isSwitching_ = false;
    std::optional<std::optional<int64_t>> next_;
};

/// The phases of a game; T is an enum with ENGINE_ENUM. Each phase is left cleanly, whenever that is.
template <typename T>
class StateMachine : public Phases {
public:
    using State = Phase;

    /// The game whose component runs what phases play.
    explicit StateMachine(engine::Component& game) : Phases(game, engine::EnumTableOf<T>()) {}

    /// Throws for one that is there already.
    void Add(T id, State state) { Phases::Add(int64_t(id), std::move(state)); }
    /// Also into the present one, anew; throws for an unknown one. `Enter` may go on to another.
    void SwitchTo(T to) { Phases::SwitchTo(int64_t(to)); }
    bool Is(T id) const { return Current() == int64_t(id); }
    /// Throws without one.
    T CurrentState() const { return T(Current().value()); }
};

}  // namespace QuveloParty
