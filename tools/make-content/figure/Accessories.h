#pragma once

#include <vector>

#include "tools/make-content/figure/Clothes.h"

/// What is worn besides clothes: a hat, a bag, earrings.
std::vector<Garment> Accessories();
