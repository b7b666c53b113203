#pragma once

#include <vector>

#include "engine/base/Answer.h"
#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

/// The contents of a saved outfit, without those that are no more. An error while any of them can't be had: an outfit
/// takes the place of all clothes, so half of one undresses the user.
engine::Answer<std::vector<QuveloContent>> FindOutfit(const QuveloCharacterCoordiDetail& outfit);
