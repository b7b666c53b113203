/*
 * Passes textures drawn by the shell to the installed renderer, which is owned here and replaced
 * as a whole.
 */
#include "module/host-bridge/NativeProxyExternalRenderer.h"

#include "module/host-bridge/NativeProxy.h"

namespace {

engine::Global<std::unique_ptr<INativeProxyExternalRenderer>> renderer;

// The handle is widened through uint32_t so that its sign isn't extended: -1 becomes 4294967295,
// not a number with all 64 bits set. Sizes of zero or less are dropped.
void SetExternalTexture(int32_t texture, int32_t width, int32_t height) {
    if (*renderer && width > 0 && height > 0)
        (*renderer)->OnExternalTexture(uint64_t(uint32_t(texture)), width, height);
}

const Plugins::NativeRenderer::NativeProxy bridge("renderer.NativeProxyExternalRenderer",
                                                  [](engine::ShellHandler& handler) {
                                                      handler.On("setExternalTexture",
                                                                 SetExternalTexture);
                                                  });

}  // namespace

void NativeProxyExternalRenderer::SetExternalTextureRenderer(
    std::unique_ptr<INativeProxyExternalRenderer> newRenderer) {
    *renderer = std::move(newRenderer);
}
