#pragma once

#include <functional>
#include <string_view>
#include <typeindex>

#include "engine/ui/Graphic.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// Puts pictures from an address onto graphics. Of each graphic only the latest address is shown; what was
/// downloaded lives as long as it is shown.
class TextureDownloaderExtensions {
public:
    using Texture = engine::Shared<engine::Texture>;
    /// How a kind of graphic shows a texture, and which one it shows.
    struct Kind {
        std::function<void(engine::Graphic&, const Texture&)> show;
        std::function<const Texture&(const engine::Graphic&)> shown;
    };

    /// Before `main`, as a static variable of the kind's .cpp.
    template <typename T>
    struct Register {
        explicit Register(void (*show)(T&, const Texture&)) {
            KindOf(typeid(T)) = {[show](engine::Graphic& graphic, const Texture& texture) {
                                     show(static_cast<T&>(graphic), texture);
                                 },
                                 [](const engine::Graphic& graphic) -> const Texture& {
                                     return static_cast<const T&>(graphic).texture;
                                 }};
        }
    };

    /// One that is there already; null for none.
    static void Show(engine::Graphic& graphic, const Texture& texture);

    static const Texture& DefaultPlaceholder();
    /// One for each colour.
    static Texture Placeholder(engine::Color32 color);

    /// Shows the placeholder, then the picture; after a failure the caller's placeholder. Answers with what
    /// it shows in the end. An address that is under way, or whose picture is still worn, changes nothing.
    static engine::Answer<Texture> SetTextureFromUrl(engine::Graphic& graphic, std::string_view url,
                                                     const Texture& placeholder = {});
    static engine::Answer<Texture> SetTextureFromUrl(engine::Graphic& graphic, std::string_view url,
                                                     engine::Color32 placeholder);
    /// Scaled to that size, with its longer side cut.
    static engine::Answer<Texture> SetTextureFromUrl(engine::Graphic& graphic, std::string_view url,
                                                     int width, int height,
                                                     const Texture& placeholder = {});

    static engine::Image ResampleAndCrop(const engine::Image& source, int width, int height);

private:
    static Kind& KindOf(std::type_index type);
};
