#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/wardrobe/QuveloSticker.h"

namespace Quvelo {

/// Shows a sticker with an avatar in it. Each one is rendered once for each version of the avatar and then kept as a
/// file.
class QuveloStickerImage : public engine::Picture {
public:
    static constexpr int DEFAULT_STICKER_SIZE = 256;
    using Texture = engine::Shared<engine::Texture>;

    engine::Ref<QuveloContext> Context;
    std::string id;
    /// Another one takes the place of what is shown.
    std::string url;

    void OnEnable() override;
    void OnDisable() override;

    using Making = engine::RoutineOf<Texture>;
    /// The kept one, if that is wished and there is one, else a new one when the avatar is ready. None when the sticker
    /// can't be had.
    static Making Ensure(engine::Ref<QuveloContext> context, std::string id, std::string url,
                         bool useCache = true, int stickerSize = DEFAULT_STICKER_SIZE);
    /// Renders it now and keeps it, unless the avatar isn't as it should be. It must have been shown.
    static Texture Render(QuveloContext& context, const QuveloSticker& sticker,
                          engine::Texture& artwork, int stickerSize = DEFAULT_STICKER_SIZE);

    // --- The files

    static std::string GetHashKey(const QuveloContext& context, std::string_view id);
    static bool HasCache(const QuveloContext& context, std::string_view id);
    static std::string GetCachePath(const QuveloContext& context, std::string_view id);
    /// None for a missing or damaged file.
    static Texture LoadFromCache(const QuveloContext& context, std::string_view id);
    static void SaveToCache(const QuveloContext& context, std::string_view id,
                            const engine::Texture& texture);
    static void RemoveCache(const QuveloContext& context, std::string_view id);
    static void ClearCache();

private:
    void Show(const std::string& path);
    engine::Routine Download(std::string path);

    engine::Connection watch_;
    engine::RoutineHandle download_;
};

}  // namespace Quvelo
