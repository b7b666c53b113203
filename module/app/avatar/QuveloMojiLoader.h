#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO/context/QuveloCharacterLoader.h"

namespace Quvelo {

/// The user's own avatar without clothes, far above everything: the camera puts its head on the user's.
class QuveloMojiLoader : public QuveloCharacterLoaderBase {
public:
    /// Of a user, whose avatar it takes outside of the application mode.
    std::string hashKey = "quvelo";
    /// The signed-in user's.
    bool quveloAppMode = true;
    std::optional<QuveloPhotoBoothCharacter> activeCharacter;
    std::optional<QuveloMetadata> activeCharacterMetadata;

    void SetAppMode(bool isAppMode) { quveloAppMode = isAppMode; }
    /// Finds the user's active avatar and its description; leaves them empty when it can't.
    engine::Routine LoadMyCharacter();

    /// The last of the objects that follow "character" in a text; none when there is none.
    static std::optional<QuveloMetadata> FindCharacter(std::string_view text);

protected:
    Loading LoadMetadata() override;

private:
    Loading LoadOwn();
};

}  // namespace Quvelo
