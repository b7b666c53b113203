#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/popup/UnsavedWork.h"
#include "module/app/world/capture/VideoRecorderButton.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

class NoScenery;

/// The camera in the user's hands: takes a picture of the world or films it, with or without names and scenery.
class WorldCameraPopup : public WorldBasePopup, public UnsavedWork {
public:
    /// Off while one films.
    engine::Ref<engine::SceneObject> closeButton, modeButton, viewToggleButton;
    engine::Ref<engine::Toggle> nameToggleButton, backgroundToggleButton;
    engine::Ref<engine::Picture> modeIcon;
    engine::Shared<engine::Texture> photoIcon, videoIcon;
    engine::Ref<VideoRecorderButton> videoRecorder;
    /// In the shutter: for pictures, for films, and while one films.
    engine::Ref<engine::SceneObject> photoMark, videoMark, stopMark;
    /// Lights up when a picture is taken.
    engine::Ref<QuveloTween> ShutterEffectAnimation;

    void OnCaptureButtonClick();
    void OnToggleView();
    void OnToggleMode();
    void OnClickCameraClose() { Close(); }
    /// Whoever closes it ends the film, which the user sees then, and the picture mode.
    void Close() override;
    void OnCancel() override { Close(); }
    bool OnBackKeyDown() override;
    bool HasUnsavedWork() const override { return videoRecorder && videoRecorder->IsRecording(); }
    std::string LossText() const override { return filmLost; }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh();
    engine::Routine TakePicture();

    bool isVideoMode_ = false;
    /// While only people and things are seen.
    engine::Ref<NoScenery> noScenery_;
};

/// The world's camera leaves out the map, as long as this is there.
class NoScenery : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void HideThings();

    int hidden_ = 0;
    engine::Color background_;
    std::vector<engine::Ref<engine::SceneObject>> things_;
};

}  // namespace QuveloWorld
