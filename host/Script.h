#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/base/Json.h"
#include "engine/graphics/Image.h"
#include "engine/shell/ShellRecord.h"
#include "engine/world/World.h"
#include "host/FriendlyPhone.h"

/// Performs the steps of a script, one after another; asked once a frame. Must outlive the World: calls
/// from the shell's threads may wait for it until its end.
class Script {
public:
    /// Relative paths in steps begin in that folder.
    Script(engine::ShellRecord& shell, FriendlyPhone& phone, engine::World& world,
           std::filesystem::path folder = std::filesystem::current_path());

    /// Begins a step; the test that it may return says when that is over, and throws when it failed.
    using Beginning = std::function<std::function<bool()>(const engine::Json& step)>;
    /// A further kind of step, known by its key.
    void Teach(std::string key, Beginning begin) { taught_[std::move(key)] = std::move(begin); }

    /// Steps that are next, one a line. Throws std::invalid_argument for a line that isn't JSON, a step that there
    /// isn't, and one with other values than such steps have.
    void Add(std::string_view text);
    /// Begins what can begin now. Throws std::runtime_error, which names the step, when one
    /// failed or took too long; the next call goes on behind it.
    void Step();
    /// Forgets what is still to be done.
    void Stop();
    bool Done() const { return next_ == steps_.size() && !waiting_; }
    /// Whether the last step asked to quit.
    bool Quit() const { return quit_; }

private:
    /// A step's work: it may leave a test in `waiting_` that says when it is over.
    using Action = void (Script::*)(const engine::Json& step);
    struct Row {
        const char* key;
        Action action;
        /// Others have values of the same kinds.
        const char* example;
    };
    static const std::vector<Row> rows;
    static const Row* Find(const engine::Json& step);
    const Beginning* FindTaught(const engine::Json& step) const;

    void Call(const engine::Json& step);
    void Wait(const engine::Json& step);
    void Answer(const engine::Json& step);
    void Frames(const engine::Json& step);
    void Touch(const engine::Json& step);
    void Tap(const engine::Json& step);
    void See(const engine::Json& step);
    void Steer(const engine::Json& step);
    void User(const engine::Json& step);
    void Seconds(const engine::Json& step);
    void Text(const engine::Json& step);
    void Screenshot(const engine::Json& step);
    void Tree(const engine::Json& step);
    void Pause(const engine::Json& step);
    void Network(const engine::Json& step);
    void Slow(const engine::Json& step);
    void Applications(const engine::Json& step);
    void Orientation(const engine::Json& step);
    void Clock(const engine::Json& step);
    void Camera(const engine::Json& step);
    void Face(const engine::Json& step);
    void Floor(const engine::Json& step);
    void Motion(const engine::Json& step);
    void Hear(const engine::Json& step);
    void Scene(const engine::Json& step);
    void Pick(const engine::Json& step);
    void Permission(const engine::Json& step);
    void End(const engine::Json& step);

    bool FindCall(const engine::Json& wanted);
    /// Of the module's for the shell; empty while it has none of that name.
    engine::Image TextureOf(std::string_view name);
    /// Whether something is seen in it, at least a twentieth of the picture.
    bool Shows(std::string_view texture);
    void WaitUntil(std::function<bool()> over, double seconds);
    void Proceed();
    std::filesystem::path PathOf(const engine::Json& name) const { return folder_ / name.Text(); }

    engine::ShellRecord& shell_;
    FriendlyPhone& phone_;
    engine::World& world_;
    std::filesystem::path folder_;
    std::map<std::string, Beginning> taught_;
    std::vector<engine::Json> steps_;
    size_t next_ = 0;
    std::function<bool()> waiting_;
    double deadline_ = 0;
    /// The record up to here belongs to earlier waits.
    size_t heard_ = 0;
    bool quit_ = false;
};
