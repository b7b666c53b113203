#pragma once

#include <cstdint>
#include <memory>

/// Shows pictures that the shell draws itself.
class INativeProxyExternalRenderer {
public:
    virtual ~INativeProxyExternalRenderer() = default;
    /// A texture of the graphics driver that both share.
    virtual void OnExternalTexture(uint64_t handle, int width, int height) = 0;
};

/// Hands such pictures on; without a renderer they are ignored.
class NativeProxyExternalRenderer {
public:
    static void SetExternalTextureRenderer(std::unique_ptr<INativeProxyExternalRenderer> renderer);
};
