#pragma once

#include <optional>
#include <string>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/bridge/NativeProxyCharacterGenerator.h"

/// Makes an avatar of a photo: the face is found here, what it looks like is the service's to tell.
class CharacterGenerator {
public:
    using Metadata = Quvelo::QuveloMetadata;

    /// Calls back once, whatever happens. The user's avatar shows the new face, without clothes that cover it.
    static engine::Routine OnGenerate(engine::Image photo, bool isMale,
                                      NativeProxyCharacterGenerator::Completed completed);
    /// Of the service's answer; none unless that tells something about the face.
    static std::optional<Metadata> CreateMetadata(const engine::Json& answer);

private:
    static engine::RoutineOf<std::optional<Metadata>> Processing(engine::Image photo, bool isMale);
    static engine::Routine LoadTransparentCharacter(Metadata description);
};
