#pragma once

#include <array>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"

namespace KIVRA {

/// What the session sees in this frame. Only the session writes it.
class ACData {
public:
    struct CameraFrame {
        /// Upright; people see themselves as in a mirror.
        engine::Shared<engine::Texture> picture;
        bool isFrontCamera = false;
        /// Degrees from its bottom to its top.
        float fov = 22.5F;
        /// Seconds since the session began, when the picture was new.
        double time = 0;
        /// The engine's frame in which it was new.
        uint64_t changedIn = 0;
    };
    struct FaceData {
        int ID = 0;
        /// Before the camera. Anchors stand at the first one, the other one is in metres.
        engine::Vector3 legacyFaceLocation;
        engine::Vector3 faceLocation;
        engine::Quaternion faceRotation{1, 0, 0, 0};
    };
    /// Something flat: what the phone knows of a floor or a table.
    struct PlaneData {
        int ID = 0;
        engine::Vector3 center;
        engine::Vector3 normal{0, 1, 0};
        std::vector<engine::Vector3> corners;
        /// Three places in `corners` each.
        std::vector<int> triangles;
    };
    enum class SlamState : int32_t { Initializing, Success, Fail };

    static constexpr size_t MaxFaceCount = 10;
    static constexpr size_t MaxPlaneCount = 64;

    static ACData& Now();

    CameraFrame frame;
    std::vector<FaceData> faces;
    /// What the first one does, 0 to 100, by the names in `SenseTime::ExpressionNames`. Without a face that of the last.
    std::array<float, 54> expression{};
    SlamState slam = SlamState::Initializing;
    /// Where it was at first, while the floor isn't seen.
    engine::Vector3 devicePosition;
    engine::Quaternion deviceRotation{1, 0, 0, 0};
    /// Empty unless the floor is seen.
    std::vector<PlaneData> planes;
};

}  // namespace KIVRA
