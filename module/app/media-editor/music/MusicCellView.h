#pragma once

#include "engine/audio/SoundSource.h"
#include "engine/ui/Picture.h"
#include "module/app/media-editor/panels/CameraRenderedContentCellView.h"

/// A track in the list. The chosen one is higher: it can be heard and taken, says where it is from, and a long title runs
/// through.
class MusicCellView : public CameraRenderedContentCellView {
public:
    // Of the template.

    engine::Ref<engine::SceneObject> player;
    engine::Ref<engine::SceneObject> play;
    engine::Ref<engine::SceneObject> pause;
    engine::Ref<engine::SceneObject> apply;
    engine::Ref<engine::Picture> progress;
    engine::Ref<engine::SceneObject> linkParent;
    engine::Ref<engine::Label> originLinkUrl;
    /// Follows the title, when that is too long for its place.
    engine::Ref<engine::Label> titleAgain;
    /// Of the user's own tracks.
    engine::Ref<engine::SceneObject> option;

    /// What is heard while it is chosen.
    engine::Ref<engine::SoundSource> audioSource;

    const std::string& OriginLinkUrl() const { return link_; }
    void SetOriginLinkUrl(const std::string& link);

    void OnPlay();
    void OnHold();
    void OnApply();
    void OpenOption();
    void CopyToClipBoard();

    void OnFrame() override;

protected:
    void OnIsSelectedChanged(bool value) override;

private:
    void RunTitle(float seconds);

    std::string link_;
    /// How far it has run.
    float way_ = 0;
};
