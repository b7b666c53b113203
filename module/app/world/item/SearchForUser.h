#pragma once

#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

namespace QuveloWorld {

/// What the catalogue has with that keyword for an avatar like the user's, bought or to be bought.
engine::Answer<std::vector<QuveloContent>> SearchForUser(const std::string& keyword);

}  // namespace QuveloWorld
