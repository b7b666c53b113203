#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// As the user looks now, saved or not. None: the module doesn't know the user.
std::optional<Quvelo::QuveloMetadata> OwnLook();

/// How each of them looks; for the user's own avatar nobody needs to be asked. None: they can't be had, which is told.
engine::RoutineOf<std::optional<std::vector<Quvelo::QuveloMetadata>>> LooksOf(
    std::vector<QuveloPhotoBoothCharacter> members);
