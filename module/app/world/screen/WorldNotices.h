#pragma once

#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/MessageBoxContent.h"

namespace QuveloWorld {

/// Shows what the service has to say to people in worlds, one after another. A gift goes to who says yes to it.
engine::Routine ShowWorldNotices(std::vector<MessageBoxContent> notices);

}  // namespace QuveloWorld
