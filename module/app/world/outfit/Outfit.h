#pragma once

#include <string>
#include <utility>
#include <vector>

#include "module/QUVELO/description/QuveloPropertyFlag.h"

namespace QuveloWorld {

/// Clothes that the user keeps on.
struct Outfit {
    /// A content by its place on the avatar: "abc", or "abc#FF0000" in a colour; "" takes off what is there.
    using Piece = std::pair<QuveloPropertyFlag, std::string>;

    std::vector<Piece> pieces;
    bool hasPurchase = false;
    /// Some are the user's for a while only.
    bool hasFixedTerms = false;

    bool Has(QuveloPropertyFlag category) const;
};

}  // namespace QuveloWorld
