#pragma once

#include <functional>
#include <string>

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// For a thing that sells a content: out of reach until the catalogue has told of that, and away when it knows none.
void OfferContent(WorldObjectArea& area, const std::string& id,
                  std::function<void(const QuveloContent&)> found);

}  // namespace QuveloWorld
