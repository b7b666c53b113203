#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/ui/Picture.h"
#include "engine/video/DeviceCamera.h"

/// Shows what one of the phone's cameras sees, upright, and fills its rectangle with it. It asks for the permission
/// whenever it appears.
class WebCamImage : public engine::Graphic {
public:
    /// Wished of the camera.
    engine::Vector2 Resolution{720, 1280};
    /// The width of snapshots.
    float CaptureResolution = 720;
    /// Shows the last one.
    engine::Ref<engine::Picture> CapturePreview;
    bool AutoPlay = false;
    bool startWithFrontFacing = true;

    bool IsPlaying() const { return camera_ && camera_->Running(); }
    /// One front and one back camera at most; empty without the permission.
    const std::vector<engine::DeviceCamera::Info>& AllDevices() const { return devices_; }
    int ActiveDevice() const { return active_; }

    void Play();
    void Stop();
    void SetActiveCamera(int index);
    void SwitchCamera() { SetActiveCamera(active_ + 1); }
    /// At the end of the frame, for the preview and the callback.
    void Capture() { CaptureFor({}); }
    void CaptureFor(std::function<void(const engine::Shared<engine::Texture>&)> callback);
    /// What is shown now.
    engine::Shared<engine::Texture> CaptureNow();

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnFrame() override;
    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    void Begin();
    void Fill(engine::UiMesh& mesh, const engine::Rect& bounds, float aspect) const;

    std::vector<engine::DeviceCamera::Info> devices_;
    int active_ = 0;
    std::unique_ptr<engine::DeviceCamera> camera_;
    uint32_t shown_ = 0;
    engine::Vector2 shownSize_;
    int shownTurn_ = 0;
};
