#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/graphics/Camera.h"

namespace Plugins::NativeRenderer {

/// A texture that the shell shows in its own views.
class INativeRenderTextureProvider {
public:
    virtual ~INativeRenderTextureProvider() = default;
    virtual std::string Identifier() const = 0;
    /// Null while there is none.
    virtual engine::RenderTarget* RenderTexture() const = 0;
    virtual void SetResolution(int width, int height) = 0;
};

/// Gives cameras' pictures to the shell, by names in any letter case.
class NativeRenderer {
public:
    static constexpr int64_t TEXTURE_NONE = -1;

    /// Takes the place of another one with its name.
    static void Attach(INativeRenderTextureProvider& provider);
    static void Detach(INativeRenderTextureProvider& provider);
    static INativeRenderTextureProvider* Get(std::string_view identifier);

    /// Throws for an empty name.
    static int64_t GetRenderTexture(const std::string& identifier);
    static void SetResolution(const std::string& identifier, int width, int height);
    static void LoadScene(const std::string& scene);

    static void OnCreateRenderTexture(const std::string& identifier, int64_t handle);
    /// From now on tells the shell in each frame when it may read the textures.
    static void Activate();
};

enum class CameraIdentifierType : int32_t { None, CharacterCamera };

/// Beside a camera: copies its pictures into a texture for the shell. The first picture's size stays until another
/// one is asked for.
class NativeRendererCameraTextureProvider : public engine::Component,
                                            public engine::CameraListener,
                                            public INativeRenderTextureProvider {
public:
    CameraIdentifierType cameraIdentifierType = CameraIdentifierType::None;

    std::string Identifier() const override;
    engine::RenderTarget* RenderTexture() const override;
    void SetResolution(int width, int height) override;
    void CreateRenderTexture(int width, int height);

    void OnEnable() override;
    void OnDisable() override;
    bool WantsImage() const override { return IsShared(); }
    void OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) override;

private:
    bool IsShared() const { return cameraIdentifierType != CameraIdentifierType::None; }

    engine::Shared<engine::RenderTarget> renderTexture_;
    /// Stays while nobody sees the camera.
    std::optional<std::pair<int, int>> size_;
};

}  // namespace Plugins::NativeRenderer
