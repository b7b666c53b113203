#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"

namespace Quvelo {
class QuveloBooth;
}

/// A booth that stands in the picture.
class ARContent {
public:
    /// Booth: with its own camera, in the editor.
    enum class ContentMode : int32_t { Default, Action, Booth };

    QuveloBoothContent BoothContent;
    std::vector<QuveloPhotoBoothCharacter> SelectedCharacters;
    ContentMode Mode = ContentMode::Default;
    bool HighQuality = false;
    /// The same one after a replacement.
    engine::Ref<engine::SceneObject> BaseGo;

    /// Null until it stands.
    Quvelo::QuveloBooth* Booth() const;
};
