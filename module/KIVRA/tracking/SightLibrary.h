/*
 * Answers the tracking calls from what `engine::Sight` holds at the moment of an update. The two
 * update calls copy faces and floor, and the getters take them from those copies, so a change in
 * `Sight` shows only after the next update. Calls that bring models or switch detectors succeed
 * without effect.
 */
#pragma once

#include "engine/device/Sight.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"

namespace SenseTime {

/// Stands in where there is no library: it recognises what `engine::Sight` says is there, whatever the picture shows.
class SightLibrary : public ITrackingLibrary {
public:
    bool ReadsPictures() const override { return false; }

    StResult InitHumanActionWithConfig(uint32_t config) override;
    StResult DestroyHumanAction() override;
    StResult LoadHumanActionModel(std::span<const uint8_t> /*model*/) override { return kOK; }
    StResult UpdateHumanAction(const StImage& image, RotateCommand rotation) override;
    StResult SetDetectionMask(DetectType /*type*/, bool /*isOn*/) override { return kOK; }
    StResult SetExpressionDetect(bool /*isOn*/) override { return kOK; }
    StResult SetFaceLimit(float count) override;
    StResult SetFaceDetectInterval(float /*frames*/) override { return kOK; }
    int32_t GetFaceCount() override { return int32_t(faces_.size()); }
    StResult GetFaceData(int32_t index, FaceData& face) override;

    StResult CreateAvatarFromBuffer(std::span<const uint8_t> /*model*/) override { return kOK; }
    StResult GetAvatar(AvatarExpression& expression) override;
    void DestroyAvatar() override {}

    StResult CreateSLAMSession(int32_t width, int32_t height, float fovx, RotateCommand rotation,
                               bool useImu) override;
    StResult DestroySLAMSession() override { return kOK; }
    StResult SetMultiPlaneSupport(bool /*isOn*/) override { return kOK; }
    StResult UpdateSLAMSession(const StImage& image, const StIMU& imu,
                               const StAttitude& attitude) override;
    StResult ResetSLAM() override;
    StResult GetTrackingState(SLAMTrackingState& state) override;
    StResult GetCameraPose(engine::Quaternion& rotation, engine::Vector3& center) override;
    int32_t GetPlaneCount() override { return floor_ ? 1 : 0; }
    StResult GetPlaneData(int32_t index, PlaneData& plane) override;

private:
    static constexpr StResult kOK = StResult::kOK;

    // Of the last picture.
    std::vector<engine::Sight::Face> faces_;
    // In pixels. `GetFaceData` scales places and head sizes by it, so an update has to come first.
    engine::Vector2 size_;
    std::optional<engine::Sight::Ground> floor_;

    // `UpdateHumanAction` cuts its copy down to this: of three faces, a limit of 1 leaves the
    // first.
    size_t limit_ = 1;
    bool isVideo_ = false;
    // Without a floor, this tells a lost one (`kTrackingFail`) from one not found yet
    // (`kInitializing`). Creating or resetting a session clears it.
    bool wasFloorSeen_ = false;
};

}  // namespace SenseTime
