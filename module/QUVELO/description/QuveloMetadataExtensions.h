#pragma once

#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

class QuveloMetadataExtensions {
public:
    /// What is painted on the skin; lashes aren't.
    static const std::vector<QuveloPropertyFlag>& MakeupProperties();
    static void SetDirtyAllMakeupAssets(QuveloMetadata& description);
    static bool HasMakeupDirty(const QuveloMetadata& description);
};

}  // namespace Quvelo
