#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/avatar/LookSave.h"

namespace Quvelo {
class QuveloContext;
}

/// What several screens do with avatars. Motions that an avatar's graph doesn't have are left out.
class QuveloExtension {
public:
    using Context = engine::Ref<Quvelo::QuveloContext>;
    using Metadata = Quvelo::QuveloMetadata;
    using Clip = engine::Shared<engine::Clip>;

    // --- Comparing

    /// Names of the slots whose content or colour differs, in their order.
    static std::vector<std::string> GetChangedProperties(const Metadata& before,
                                                         const Metadata& after);
    static bool IsBlendShapesChanged(const Metadata& before, const Metadata& after);
    /// By bone; one at rest is as good as none.
    static bool IsDeformChanged(const std::vector<Metadata::DeformationItem>& before,
                                const std::vector<Metadata::DeformationItem>& after);
    /// Tells the service what has changed; nobody waits for it.
    static void ChangeMetadataActionRequest(const Metadata& before, const Metadata& after);

    // --- Saving; true when the service has it

    /// Takes off what the user can't use. With `before` the service also hears what has changed.
    static engine::RoutineOf<bool> SaveMetadata(Context context, bool sendPictures,
                                                std::optional<Metadata> before = {},
                                                bool isCharacterCreateMode = false);
    /// Without pictures, and until there is an answer; with `json` that is sent in the description's place. `save` began
    /// when the description was taken.
    static engine::RoutineOf<bool> SaveMetadata(Metadata description, std::string json = {},
                                                LookSave save = {});
    static engine::RoutineOf<bool> UpdateBackgroundImage(Context context);
    /// Each slot with something that the user can't use gets the default avatar's.
    static void RemoveUnusable(Metadata& description);

    // --- Motions

    /// From now on it stands there like this.
    static void ChangeIdleAnimationClip(engine::MotionPlayer& animator, const Clip& clip);
    /// Plays it once; without a transition it begins at once, so many seconds in.
    static void PlayDynamicAnimationClip(Quvelo::QuveloContext& context, const Clip& clip,
                                         bool withTransition, float skipTime = 0);
    /// To something new that it wears: looks up for new hair, down at new shoes.
    static void PlayReactionAnimation(Quvelo::QuveloContext& context, QuveloPropertyFlag changed);
};
