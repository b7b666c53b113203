#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/base/Math.h"

/// What recognises faces and floors in pictures. Records go to the phone's library as they lie in memory.
namespace SenseTime {

enum class StResult : int32_t {
    kOK = 0,
    kInvalidArg = -1,
    kHandle = -2,
    kOutOfMemory = -3,
    kFail = -4,
    kDelNotFound = -5,
    kInvalidPixelFormat = -6,
    kFileNotFound = -7,
    kInvalidFileFormat = -8,
    kSubmodelNotExist = -26,
    kModelNotInMemory = -31,
};

enum class PixelFormat : int32_t {
    kGRAY8,
    kYUV420P,
    kNV12,
    kNV21,
    kBGRA8888,
    kBGR888,
    kRGBA8888,
    kRGB888,
};

/// How the library turns a picture before it looks at it.
enum class RotateCommand : int32_t {
    kClockwiseRotate0 = 0,
    kClockwiseRotate90 = 90,
    kClockwiseRotate180 = 180,
    kClockwiseRotate270 = 270,
};

enum class SLAMTrackingState : int32_t { kInitializing, kTrackingSuccess, kTrackingFail };
enum class DetectType : int32_t { kFace = 0, kAvatarHelp = 9 };

struct StRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};

/// The top row first.
struct StImage {
    const uint8_t* data = nullptr;
    PixelFormat format = PixelFormat::kBGRA8888;
    int32_t width = 0;
    int32_t height = 0;
    /// Bytes of a row.
    int32_t stride = 0;
    double timeStamp = 0;
};

struct StIMU {
    double accelerationX = 0;
    double accelerationY = 0;
    double accelerationZ = 0;
    double gyroScopeX = 0;
    double gyroScopeY = 0;
    double gyroScopeZ = 0;
    double timeStamp = 0;
};

struct StAttitude {
    double quaternionX = 0;
    double quaternionY = 0;
    double quaternionZ = 0;
    double quaternionW = 1;
    double gravityX = 0;
    double gravityY = 0;
    double gravityZ = 0;
    double timeStamp = 0;
};

/// Points are pixels from the top left.
struct FaceData {
    static constexpr size_t KeyPointCount = 106;

    int32_t ID = 0;
    float score = 0;
    StRect rect;
    std::array<engine::Vector2, KeyPointCount> keyPointsArray;
    std::array<float, KeyPointCount> keyPointsVisibilityArray{};
    /// Degrees.
    float yaw = 0;
    float pitch = 0;
    float roll = 0;
};

/// 0 to 1 each, in the library's order: `ExpressionNames`.
using AvatarExpression = std::array<float, 54>;
/// Those without a name are never shown.
extern const std::array<std::string_view, 54> ExpressionNames;

struct PlaneData {
    int32_t ID = 0;
    engine::Vector3 center;
    engine::Vector3 normal;
    int32_t vertLength = 0;
    std::array<engine::Vector3, 256> vertBuffer;
    int32_t indexLength = 0;
    std::array<int32_t, 512> indexBuffer{};
};

/// The functions of the library that are used, with its own units and codes. It has one analyser, one session for floors
/// and one model of expressions a process. Main thread.
class ITrackingLibrary {
public:
    virtual ~ITrackingLibrary() = default;

    /// Whether it looks at pixels; else nobody needs to read them back.
    virtual bool ReadsPictures() const = 0;

    virtual StResult InitHumanActionWithConfig(uint32_t config) = 0;
    virtual StResult DestroyHumanAction() = 0;
    virtual StResult LoadHumanActionModel(std::span<const uint8_t> model) = 0;
    virtual StResult UpdateHumanAction(const StImage& image, RotateCommand rotation) = 0;
    virtual StResult SetDetectionMask(DetectType type, bool isOn) = 0;
    virtual StResult SetExpressionDetect(bool isOn) = 0;
    virtual StResult SetFaceLimit(float count) = 0;
    virtual StResult SetFaceDetectInterval(float frames) = 0;
    virtual int32_t GetFaceCount() = 0;
    virtual StResult GetFaceData(int32_t index, FaceData& face) = 0;

    virtual StResult CreateAvatarFromBuffer(std::span<const uint8_t> model) = 0;
    virtual StResult GetAvatar(AvatarExpression& expression) = 0;
    virtual void DestroyAvatar() = 0;

    virtual StResult CreateSLAMSession(int32_t width, int32_t height, float fovx,
                                       RotateCommand rotation, bool useImu) = 0;
    virtual StResult DestroySLAMSession() = 0;
    virtual StResult SetMultiPlaneSupport(bool isOn) = 0;
    virtual StResult UpdateSLAMSession(const StImage& image, const StIMU& imu,
                                       const StAttitude& attitude) = 0;
    virtual StResult ResetSLAM() = 0;
    virtual StResult GetTrackingState(SLAMTrackingState& state) = 0;
    virtual StResult GetCameraPose(engine::Quaternion& rotation, engine::Vector3& center) = 0;
    virtual int32_t GetPlaneCount() = 0;
    virtual StResult GetPlaneData(int32_t index, PlaneData& plane) = 0;

    /// The phone's; where it has none, one that recognises what stands in `engine::Sight`.
    static ITrackingLibrary& Now();
    /// For tests; null: the phone's again.
    static void Use(ITrackingLibrary* library);
};

}  // namespace SenseTime
