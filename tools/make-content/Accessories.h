#pragma once

#include <vector>

#include "tools/make-content/Clothes.h"

/// What is worn besides clothes: a hat, a bag, earrings.
std::vector<Garment> Accessories();
