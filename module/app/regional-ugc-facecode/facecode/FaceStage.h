#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace QuveloHesparo {

/// An avatar's head on the picture beside it, far away from everything. A `CharacterInputController` there turns it.
class FaceStage : public engine::Component {
public:
    /// Ends when it looks like that. Only what is new is loaded.
    engine::Routine Show(Quvelo::QuveloMetadata look);

    void OnDestroy() override;

private:
    void Build(const Quvelo::QuveloMetadata& look);
    void LookAtHead();

    engine::Ref<engine::SceneObject> role_;
    engine::Ref<engine::Camera> camera_;
    engine::Ref<Quvelo::QuveloContext> avatar_;
};

}  // namespace QuveloHesparo
