#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/shell/ShellRecord.h"
#include "engine/testing/FakeHttp.h"
#include "engine/world/World.h"

namespace engine {

/// A World with everything in hand: the clock stands still but for `Step`, folders are new and empty,
/// and a logged error that the test didn't expect fails it.
class TestWorld {
public:
    explicit TestWorld(WorldOptions options = {});
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;

    /// One frame of that length.
    void Step(double seconds = 1.0 / 60);
    /// Frames of a sixtieth of a second, the last one shorter.
    void Run(double seconds);
    /// Whether it came true within the time.
    bool RunUntil(const std::function<bool()>& test, double limit = 10);
    /// Steps until no job, request or posted work is under way; real time passes, the clock doesn't.
    void Settle();
    /// The application was paused for so long; returns after the first frame since.
    void Away(double seconds);
    /// Begins anew on the same folders, as after a kill: nothing is told to quit.
    void Restart();

    SceneObject& Create(std::string name = {}) { return SceneObject::Create(std::move(name)); }

    /// Claims the errors logged so far and later that contain this text; one that never comes fails too.
    void Expect(std::string text);

    /// A tap, in pixels of the screen from the bottom left, and the frames that it takes.
    void Touch(Vector2 at);
    /// A finger that moves so long.
    void Drag(Vector2 from, Vector2 to, double seconds = 0.2);
    /// On the keyboard, then a frame.
    void Type(std::string_view text);
    void Back();

    /// Draws the screen as it would look now; frames draw nothing by themselves unless `SetDraws` says so.
    Image Picture();
    void SetDraws(bool draws) { world_->SetDraws(draws); }

    std::filesystem::path Folder() const { return folder_; }

    /// What the module called, and what it is answered.
    ShellRecord shell;
    /// What was asked of the network, and what it is answered.
    FakeHttp http;

private:
    void Begin();
    void End();

    WorldOptions options_;
    std::filesystem::path folder_;
    std::unique_ptr<World> world_;
    struct Errors;
    std::shared_ptr<Errors> errors_;
};

}  // namespace engine
