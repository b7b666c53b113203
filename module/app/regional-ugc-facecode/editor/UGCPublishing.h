#pragma once

#include "engine/graphics/Image.h"
#include "module/app/regional-ugc-facecode/editor/UGC.h"

namespace QuveloHesparo {

/// Sends what lies in the editor. The user is told how it went; after a failure the same button sends it again.
class UGCPublishing {
public:
    /// The film as it is at that second.
    static engine::RoutineOf<engine::Image> Cover(engine::Ref<FilmStage> film, double second);

    static engine::RoutineOf<bool> Publish(engine::Ref<UGC> editor, UGCData data,
                                           engine::Image cover);
    /// From then on the same draft is replaced.
    static engine::RoutineOf<bool> SaveDraft(engine::Ref<UGC> editor);
};

}  // namespace QuveloHesparo
