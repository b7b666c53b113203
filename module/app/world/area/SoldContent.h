#pragma once

#include <functional>
#include <optional>
#include <string>

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// For a thing that sells a content: out of reach until the catalogue has told of that, and away when it knows none.
/// `sold` is the area's own. `offered` comes last: somebody may have taken the thing by then.
void OfferContent(WorldObjectArea& area, const std::string& id, std::optional<QuveloContent>& sold,
                  std::function<void()> offered = {});

}  // namespace QuveloWorld
