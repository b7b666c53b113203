#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/base/Key.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace VezeZurozu::Net {

/// Takes an avatar's deformations away for a while, and measures it. An avatar that is switched off wakes up for each
/// of its routines. They go on when the helper is gone.
class QuveloDeformHelper {
public:
    using Items = std::vector<Quvelo::QuveloMetadata::DeformationItem>;
    static inline const engine::HeldKey SAVE_METADATA_KEY{"VezeZurozu.Net.METADATA"};

    /// Remembers the deformations as they are now.
    explicit QuveloDeformHelper(Quvelo::QuveloContext& context);

    /// Keeps the remembered ones beyond the end of the process.
    void SaveMetadata() const;
    static void Clear();
    static std::string DeformationsToJSON(const Items& items);

    /// Those of a content, which may be missing: then there are none, as for "". A file that can't be had changes
    /// nothing.
    engine::Routine ApplyDeform(std::string deformId = {}) const;
    /// The saved ones if wished for and there, else those remembered.
    engine::Routine RestoreDeform(bool fromPreferences) const;
    /// None while the avatar has no body.
    engine::RoutineOf<std::optional<float>> GetHeight() const;
    /// Null while the avatar has no body. The snapshot ends with the call.
    engine::Routine GetSomething(
        std::function<void(const Quvelo::QuveloDeformationSnapshot*)> onNext) const;

private:
    engine::Ref<Quvelo::QuveloContext> context_;
    Items initialDeformations_;
};

/// The pose of a content; none, which stands for the usual one, where there is nothing to read.
engine::RoutineOf<std::optional<engine::HumanPose>> GetHumanPose(std::string poseName);

}  // namespace VezeZurozu::Net
