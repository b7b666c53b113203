#pragma once

#include <functional>
#include <string>

#include "engine/base/Ref.h"
#include "engine/graphics/Image.h"

/// Makes an avatar of a photo of somebody's face.
class NativeProxyCharacterGenerator {
public:
    /// An avatar's description, if it went well.
    using Completed = std::function<void(bool isSuccess, const std::string& metaDataJson)>;
    /// Whoever can do it installs itself here; calls back once, on the main thread. Without one every request fails.
    using Generator = std::function<void(engine::Image photo, bool isMale, Completed completed)>;
    static inline engine::Global<Generator> OnGenerate;

    /// The shell hears how it ended.
    static void CreateCharacter(const std::string& imagePath, bool isMale);
};
