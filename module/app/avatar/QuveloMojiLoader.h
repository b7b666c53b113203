#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "module/QUVELO/context/QuveloCharacterLoader.h"

namespace Quvelo {

/// The user's own avatar without clothes, far above everything: the camera puts its head on the user's.
class QuveloMojiLoader : public QuveloCharacterLoaderBase {
public:
    /// Of a user, whose avatar it takes outside of the application mode.
    std::string hashKey = "quvelo";
    /// The signed-in user's.
    bool quveloAppMode = true;

    void SetAppMode(bool isAppMode) { quveloAppMode = isAppMode; }
    /// The last of the objects that follow "character" in a text; none when there is none.
    static std::optional<QuveloMetadata> FindCharacter(std::string_view text);

protected:
    Loading LoadMetadata() override;
};

}  // namespace Quvelo
