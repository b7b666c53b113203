/*
 * Plays the phone's side through the world's shell and checks what the native renderer and the
 * external renderer make of its calls. NativeProxy::RegisterAll comes before the first call in
 * each test, so that the module's handlers are there to be called. From then on the tests use the
 * handlers' names, as the phone would, and look at the answers, the recorded calls or the shared
 * picture itself. Pictures travel between both sides as a number, the handle of a shared texture.
 */
#include "module/host-bridge/NativeRenderer.h"

#include <gtest/gtest.h>

#include "engine/graphics/SharedTexture.h"
#include "engine/testing/TestWorld.h"
#include "module/host-bridge/NativeProxy.h"
#include "module/host-bridge/NativeProxyExternalRenderer.h"

namespace {

using namespace Plugins::NativeRenderer;

TEST(NativeRenderer, TheShellReadsACamerasPicture) {
    engine::TestWorld world;
    NativeProxy::RegisterAll();
    const std::string get = "renderer.NativeRendererHandler.getTexture";
    auto ask = [&](const char* name) { return world.shell.CallModule(get, name).To<int64_t>(); };
    world.Expect("provider CharacterCamera is not founded");
    EXPECT_EQ(ask("CharacterCamera"), NativeRenderer::TEXTURE_NONE);

    auto& object = world.Create("Camera");
    auto& camera = object.Add<engine::Camera>();
    camera.background = {1, 0, 0, 1};
    auto& provider = object.Add<NativeRendererCameraTextureProvider>(
        [](auto& made) { made.cameraIdentifierType = CameraIdentifierType::CharacterCamera; });
    // The camera is spelled in three ways, here, in the next question and in the provider's enum:
    // names are matched whatever their case, and the shell is told the enum's spelling.
    world.shell.CallModule("renderer.NativeRendererHandler.setResolution", "charactercamera", 64,
                           32);
    int64_t handle = ask("characterCAMERA");
    EXPECT_GT(handle, 0);
    std::vector<std::string> calls = world.shell.Calls();
    EXPECT_TRUE(calls.back().contains("onCreateRenderTexture(\"CharacterCamera\"")) << calls.back();
    camera.DrawNow();
    engine::Image picture = provider.RenderTexture()->Read();
    EXPECT_EQ(picture.width, 64);
    // The first byte is red: the background's 1 comes out as 255.
    EXPECT_EQ(picture.pixels[0], 255);
    EXPECT_EQ(engine::ReadSharedTexture(uint64_t(handle)).pixels, picture.pixels);
    EXPECT_TRUE(engine::ReadSharedTexture(uint64_t(NativeRenderer::TEXTURE_NONE)).pixels.empty());

    provider.SetEnabled(false);
    // Being switched off and on must not lose the size the shell has set, so the width is still
    // 64.
    provider.SetEnabled(true);
    camera.DrawNow();
    EXPECT_EQ(provider.RenderTexture()->Width(), 64);

    // One that was replaced doesn't take its successor along.
    auto& second = world.Create("Second");
    second.Add<engine::Camera>();
    second.Add<NativeRendererCameraTextureProvider>(
        [](auto& made) { made.cameraIdentifierType = CameraIdentifierType::CharacterCamera; });
    DestroyNow(object);
    EXPECT_TRUE(NativeRenderer::Get("CharacterCamera"));
}

TEST(NativeRenderer, TheShellHearsOfAFrameBeforeAnythingHappensInIt) {
    engine::TestWorld world;
    NativeProxy::RegisterAll();
    std::string story;
    world.shell.unrecorded.clear();
    for (const std::string method : {"frameStart", "frameEnded"}) {
        world.shell.Answer(method, [&story, method](std::span<const engine::ShellValue>) {
            story += method + " ";
            return engine::ShellValue();
        });
    }
    NativeRenderer::Activate();
    // A second time changes nothing: the story below has each frame call once.
    NativeRenderer::Activate();
    auto handler = std::make_shared<engine::ShellHandler>("test");
    handler->On("call", [&story] { story += "call "; });
    // Joined before the step, so the call from the other thread is already waiting when the frame
    // begins. It still runs only after frameStart and frameEnded were told.
    std::jthread([&handler] { handler->FromShell("call", {}); }).join();
    world.Step();
    EXPECT_EQ(story, "frameStart frameEnded call ");
}

TEST(NativeProxyExternalRenderer, HandsTheShellsPicturesOn) {
    engine::TestWorld world;
    NativeProxy::RegisterAll();
    std::vector<uint64_t> seen;
    struct Renderer : INativeProxyExternalRenderer {
        std::vector<uint64_t>& seen;
        explicit Renderer(std::vector<uint64_t>& seen) : seen(seen) {}
        void OnExternalTexture(uint64_t handle, int, int) override { seen.push_back(handle); }
    };
    const std::string set = "renderer.NativeProxyExternalRendererHandler.setExternalTexture";
    // Nobody draws yet, so picture 5 is dropped and isn't handed on later: only 6 is seen.
    world.shell.CallModule(set, 5, 64, 64);
    NativeProxyExternalRenderer::SetExternalTextureRenderer(std::make_unique<Renderer>(seen));
    world.shell.CallModule(set, 6, 64, 64);
    EXPECT_EQ(seen, std::vector<uint64_t>{6});
}

}  // namespace
