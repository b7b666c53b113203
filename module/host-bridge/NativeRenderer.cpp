/*
 * Lets the shell show what cameras draw. Providers stand in a table by name, where the shell's
 * requests for a texture handle or a new size look them up. A camera's provider attaches itself
 * when enabled, copies the camera's pictures in OnImage and announces the handle of each texture
 * it makes. Activate adds the calls that mark a frame's start and end. Scene loading and screen
 * size requests arrive over the same bridge.
 */
#include "module/host-bridge/NativeRenderer.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/scene/Scenes.h"
#include "engine/world/World.h"
#include "module/host-bridge/NativeEngineFramework.h"
#include "module/host-bridge/NativeProxy.h"

using Plugins::NativeRenderer::CameraIdentifierType;
using Plugins::NativeRenderer::NativeRendererCameraTextureProvider;

ENGINE_ENUM(CameraIdentifierType, None, CharacterCamera)
ENGINE_COMPONENT(NativeRendererCameraTextureProvider,
                 "Plugins.NativeRenderer.NativeRendererCameraTextureProvider", cameraIdentifierType)

namespace Plugins::NativeRenderer {

namespace {

const NativeProxy bridge("renderer.NativeRenderer", [](engine::ShellHandler& handler) {
    handler.On("loadScene", NativeRenderer::LoadScene);
    handler.On("setScreenResolution", [](int32_t width, int32_t height, bool fullScreen) {
        // Before the application has installed its services the request is dropped without an
        // error.
        auto* framework = NativeEngineFramework::FrameworkInterface();
        if (framework) framework->SetScreenResolution(width, height, fullScreen);
    });
    handler.On("setResolution", NativeRenderer::SetResolution);
    handler.On("getScreenWidth", [] { return int32_t(engine::Screen::Width()); });
    handler.On("getScreenHeight", [] { return int32_t(engine::Screen::Height()); });
    handler.On("getTexture", NativeRenderer::GetRenderTexture);
});

struct State {
    // The pointers are not owned: a provider has to detach before it is destroyed, or a later
    // lookup would reach a dead object.
    std::map<std::string, INativeRenderTextureProvider*> providers;
    bool isActive = false;
};
engine::Global<State> state;

// Storing and finding both go through here, so "CharacterCamera" and "charactercamera" meet in one
// entry.
std::string KeyOf(std::string_view identifier) { return engine::Text::Lower(identifier); }

}  // namespace

// --- Textures by name ------------------------------------------------------------------------------

void NativeRenderer::Attach(INativeRenderTextureProvider& provider) {
    state->providers[KeyOf(provider.Identifier())] = &provider;
}

void NativeRenderer::Detach(INativeRenderTextureProvider& provider) {
    // Its successor under the same name stays.
    std::erase_if(state->providers, [&](const auto& each) { return each.second == &provider; });
}

INativeRenderTextureProvider* NativeRenderer::Get(std::string_view identifier) {
    auto found = state->providers.find(KeyOf(identifier));
    return found == state->providers.end() ? nullptr : found->second;
}

// An unknown name is logged and gives TEXTURE_NONE; a provider that has no texture yet gives the
// same without a log entry, as its texture may still come.
int64_t NativeRenderer::GetRenderTexture(const std::string& identifier) {
    if (identifier.empty()) throw std::invalid_argument("invalid message");
    INativeRenderTextureProvider* provider = Get(identifier);
    if (!provider) engine::Log::Error("provider " + identifier + " is not founded");
    engine::RenderTarget* texture = provider ? provider->RenderTexture() : nullptr;
    return texture ? int64_t(texture->Handle()) : TEXTURE_NONE;
}

void NativeRenderer::SetResolution(const std::string& identifier, int width, int height) {
    if (identifier.empty()) throw std::invalid_argument("invalid identifier");
    if (width <= 0 || height <= 0) throw std::invalid_argument("a texture needs a size");
    // An unknown name is ignored here, unlike an empty one or a bad size, which throw.
    if (auto* provider = Get(identifier)) provider->SetResolution(width, height);
}

void NativeRenderer::LoadScene(const std::string& scene) {
    engine::Log::Info("[NATIVE SCENE LOAD] - " + scene);
    engine::Scenes::Load(scene);
}

void NativeRenderer::OnCreateRenderTexture(const std::string& identifier, int64_t handle) {
    bridge.Call("onCreateRenderTexture", identifier, handle);
}

void NativeRenderer::Activate() {
    // The exchange sets the flag and returns its old value, so a second call can't insert the
    // steps again and report each frame twice.
    if (std::exchange(state->isActive, true)) return;
    engine::World::InsertStep("device", "frame start", [] { bridge.Call("frameStart"); });
    engine::World::InsertStep("scenes", "frame ended", [] { bridge.Call("frameEnded"); });
    engine::Log::Info("Render Lock Sync Initialized");
}

// --- A camera's ------------------------------------------------------------------------------------

std::string NativeRendererCameraTextureProvider::Identifier() const {
    return engine::EnumName(cameraIdentifierType);
}

// A target set on the camera itself goes before the copy made here. The result is null when there
// is neither, as before the first picture.
engine::RenderTarget* NativeRendererCameraTextureProvider::RenderTexture() const {
    auto* camera = Object().Get<engine::Camera>();
    return camera && camera->target ? camera->target.Get() : renderTexture_.Get();
}

void NativeRendererCameraTextureProvider::SetResolution(int width, int height) {
    engine::Log::Info(Identifier() + " => " + std::to_string(width) + "/" + std::to_string(height) +
                      " RenderTexture Resolution Changed.");
    CreateRenderTexture(width, height);
}

// A new target has a new handle, so the shell must be told each time; the one it knew belongs to
// the texture replaced here. The size is kept for making the texture anew after a disable.
void NativeRendererCameraTextureProvider::CreateRenderTexture(int width, int height) {
    size_ = {width, height};
    renderTexture_ = engine::Make<engine::RenderTarget>(width, height);
    engine::Log::Info(Identifier() + " RenderTexture Created");
    NativeRenderer::OnCreateRenderTexture(Identifier(), int64_t(renderTexture_->Handle()));
}

void NativeRendererCameraTextureProvider::OnEnable() {
    if (!IsShared()) return;
    engine::Log::Info(Identifier() + " Attach CameraTextureProvider");
    NativeRenderer::Attach(*this);
    // Without a camera target there is usually nothing to announce yet; the first OnImage then
    // makes the texture and tells its handle.
    if (engine::RenderTarget* texture = RenderTexture()) {
        NativeRenderer::OnCreateRenderTexture(Identifier(), int64_t(texture->Handle()));
    }
}

void NativeRendererCameraTextureProvider::OnDisable() {
    if (!IsShared()) return;
    NativeRenderer::Detach(*this);
    // Only the texture goes, while size_ stays: the next picture after enabling gets a texture of
    // the same size.
    renderTexture_ = {};
}

void NativeRendererCameraTextureProvider::OnImage(engine::RenderTarget& source,
                                                  engine::RenderTarget& destination) {
    // With no size known, a first picture of 1280 by 720 sets it, and later pictures of other
    // sizes are still copied into that texture. After SetResolution(640, 360) the copy goes into
    // 640 by 360 instead.
    if (!renderTexture_) {
        auto [width, height] = size_.value_or(std::pair(source.Width(), source.Height()));
        CreateRenderTexture(width, height);
    }
    engine::Draw::Blit(source, *renderTexture_);
    // The source is passed on unchanged as well; without this second copy destination would get
    // nothing from here.
    engine::Draw::Blit(source, destination);
}

}  // namespace Plugins::NativeRenderer
