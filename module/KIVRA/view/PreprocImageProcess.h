#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTarget.h"

namespace KIVRA {

/// Makes skin smoother in the camera's pictures and gives them their colours.
class PreprocImageProcess {
public:
    struct Config {
        bool UseSkinsmoothing = true;
        bool UseLUT = false;
        /// Whether there are faces, as there always are before the front camera.
        bool hasFace = false;

        bool operator==(const Config&) const = default;
    };
    /// Whether a picture comes out otherwise than it went in.
    static bool Changes(const Config& config) {
        return config.UseSkinsmoothing && (config.UseLUT || config.hasFace);
    }

    /// Made anew in place at each call.
    const engine::Shared<engine::RenderTarget>& Process(engine::Texture& input,
                                                        const Config& config);

private:
    struct Materials;
    void Blur(engine::Texture& input);
    void Fit(engine::Vector2 size);

    std::shared_ptr<Materials> materials_;
    engine::Shared<engine::RenderTarget> result_;
    /// Smaller, since it is blurred.
    engine::Shared<engine::RenderTarget> resized_;
    engine::Shared<engine::RenderTarget> blurred_;
};

}  // namespace KIVRA
