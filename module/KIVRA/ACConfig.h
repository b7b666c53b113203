#pragma once

#include <cstdint>
#include <filesystem>
#include <variant>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"

namespace KIVRA {

/// What a session shows: nothing is the camera, a path is a video.
using Media = std::variant<std::monostate, engine::Shared<engine::Texture>, std::filesystem::path>;

/// What is set for all sessions.
class ACConfig {
public:
    enum Status : int32_t {
        Idle = 0,
        CameraFront = 1,
        CameraRear = 2,
        Image = 4,
        Video = 8,
        Room = 16,
        Color = 32,
        Face = 256,
        Slam = 512,
        SenseTime = 65536,
        ArFoundation = 131072,
        Record = 16777216,
        Action = 33554432,
    };
    /// Width to height.
    enum class CameraViewMode : int32_t {
        Original,
        Full,
        Ratio9To16,
        Ratio3To4,
        Ratio1To1,
        Ratio4To3,
        Ratio16To9,
        RatioCustom,
        Count,
    };

    static ACConfig& Now();

    /// Bits of `Status`.
    int32_t AppStatus = Idle;
    bool Has(int32_t any) const { return (AppStatus & any) != 0; }
    /// The picture is the camera's own, and follows how the phone is held.
    bool IsRealCamera() const { return Has(Face | Slam) && !Has(Room | Action); }
    Media CurrentMediaFile;

    /// Faces are looked for.
    bool IsArMojiEnabled = false;
    /// One was there in the last picture.
    bool ExistFace = false;
    /// The user chose a filter; until then the camera's pictures have colours of their own.
    bool UsePostLut = false;

    CameraViewMode ViewMode() const { return viewMode_; }
    void SetViewMode(CameraViewMode mode);
    engine::Event<> ViewModeChanged;
    /// That of the medium, before the user chose another.
    CameraViewMode ViewModeOriginal = CameraViewMode::Original;
    /// The screen's until they are set.
    engine::Vector2 ViewRatioCustom;
    engine::Vector2 CameraViewOriginalSize;
    /// Width to height, in whatever numbers.
    engine::Vector2 ViewShape() const;
    /// What editors enlarge their contents by, so that the medium fills the view as it did at first.
    float CalculateBasicScale() const;

    ACConfig();

private:
    engine::Vector2 Shape(CameraViewMode mode) const;

    CameraViewMode viewMode_ = CameraViewMode::Full;
};

}  // namespace KIVRA
