#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "module/QUVELO/description/QuveloMetadata.h"

namespace QuveloHesparo {

/// A face as a text that travels: its things, their colours, its shapes.
class FaceCodeFormat {
public:
    static std::string GetFaceJson(const Quvelo::QuveloMetadata& avatar);
    /// Ids of what may have to be bought, joined with ",".
    static std::string GetFaceItemJson(const Quvelo::QuveloMetadata& avatar);
    /// The avatar with that face. None for what is no face, or names other things than the catalogue and the figure
    /// have: anybody may write such texts.
    static std::optional<Quvelo::QuveloMetadata> Parse(const Quvelo::QuveloMetadata& avatar,
                                                       std::string_view face);
    /// A count as people read it: 1250 is "1.2k", never rounded up.
    static std::string ConvertNum(int64_t count);
};

}  // namespace QuveloHesparo
