#pragma once

#include <optional>

#include "engine/ui/Picture.h"
#include "module/app/popup/Popup.h"
#include "module/app/studio/preview/CharacterInputController.h"

/// Shows an avatar that isn't the user's, in its own room.
class CharacterPreviewController : public PopupBase<bool> {
public:
    engine::Ref<engine::Picture> previewImage;
    engine::Ref<CharacterInputController> characterInputController;
    /// Without one it closes at once.
    std::optional<Quvelo::QuveloMetadata> metaData;

    void PlayRandomAnimation();
    void OnDestroy() override;

protected:
    void OnOpened() override { Start(UpdateContext()); }
    void OnActive() override;
    void OnDeactive() override;
    void OnBackKeyDown() override;

private:
    engine::Routine UpdateContext();
    void MakeAvatar();

    /// With its camera, apart from all else.
    engine::Ref<engine::SceneObject> friendGO_;
    engine::Ref<Quvelo::QuveloContext> targetContext_;
};
