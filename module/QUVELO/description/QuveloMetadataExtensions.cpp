/*
 * Picks the makeup flags out of the editable ones once, and both marking and asking for changes
 * walk that same list.
 */
#include "module/QUVELO/description/QuveloMetadataExtensions.h"

namespace Quvelo {

using Flag = QuveloPropertyFlag;

const std::vector<Flag>& QuveloMetadataExtensions::MakeupProperties() {
    static const auto* makeup = [] {
        auto* flags = new std::vector<Flag>();
        for (Flag flag : QuveloPropertyFlags::Editable()) {
            // Attribute is never null here, since Editable holds only flags that have one.
            bool isMakeup =
                QuveloPropertyFlags::Attribute(flag)->group == QuveloPropertyGroupFlag::Makeup;
            if (isMakeup && flag != Flag::EyeLash) flags->push_back(flag);
        }
        return flags;
    }();
    return *makeup;
}

void QuveloMetadataExtensions::SetDirtyAllMakeupAssets(QuveloMetadata& description) {
    // One at a time, because an initializer list can't be made from a vector.
    for (Flag flag : MakeupProperties()) description.SetDirtyFlags({flag});
}

bool QuveloMetadataExtensions::HasMakeupDirty(const QuveloMetadata& description) {
    for (Flag flag : MakeupProperties()) {
        if (description.IsDirty(flag)) return true;
    }
    return false;
}

}  // namespace Quvelo
