#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// When start-up hooks run, all in the first `Step`.
enum class StartMoment : uint8_t { BeforeSplash, BeforeFirstScene, AfterFirstScene };

struct StartHook {
    StartMoment moment;
    std::function<void()> run;
};

class ShellPort;

struct WorldOptions {
    /// The application around the module; outlives the World.
    ShellPort* shell = nullptr;
    /// Run by moment, then in the order of this list.
    std::vector<StartHook> startHooks;
    /// Begins with the first scene of the project.
    bool startsScene = false;
    /// Off where nobody looks: tests draw when they want to see something.
    bool draws = true;
};

/// A static variable of a feature's .cpp: in each World `install` runs before anything else does. That is how
/// a feature gives others what they call without knowing it. Their order is open: only put things in place.
struct AtStart {
    explicit AtStart(void (*install)());
};

/// Everything that runs: one a process. Whoever owns it calls `Step` for each frame. All state of the
/// engine and the module begins and ends with it.
class World {
public:
    explicit World(WorldOptions options = {});
    /// `OnQuit`, then the end of all scenes, data assets and globals.
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// One frame, with the time that has passed since the last one. While paused, only calls from the
    /// shell are served. False once somebody asked to quit.
    bool Step();
    void SetPaused(bool paused);
    void SetDraws(bool draws);

    /// Ends the World before its next frame. For the module's use.
    static void Quit();
    static bool Quitting();

    /// The named functions that make up a frame, in order.
    static std::vector<std::string> Steps();
    /// Adds one right before the named one; throws when there is none of that name.
    static void InsertStep(std::string_view before, std::string name, std::function<void()> run);

private:
    void Start();
    void RunFixedSteps();

    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
