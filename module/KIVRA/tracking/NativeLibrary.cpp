/*
 * Reaches the phone's recognition library at run time, so that the program also starts where there
 * is none. OpenNativeLibrary opens the file, and NativeLibrary passes each call of the interface
 * to a Function, which looks up its symbol when first called. ITrackingLibrary::Now decides who
 * answers: the library given to Use, else the phone's, else a SightLibrary.
 */
#include "module/KIVRA/tracking/NativeLibrary.h"

#include <dlfcn.h>

#include <string>

#include "engine/base/Log.h"
#include "engine/base/Ref.h"
#include "module/KIVRA/tracking/SightLibrary.h"

namespace SenseTime {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;

namespace {

// unique_ptr calls this only for a handle that isn't null, so a failed dlopen is never closed.
struct CloseLibrary {
    void operator()(void* library) const { dlclose(library); }
};
using Handle = std::unique_ptr<void, CloseLibrary>;

// Only declared, so that anything but a function's signature fails to compile; the specialisation
// below takes the signature apart into result and arguments.
template <typename Signature>
class Function;

/// One that the library lacks fails as others do: with a negative code, or none found.
template <typename R, typename... Args>
class Function<R(Args...)> {
public:
    // Keeps a reference to the owner's handle and the bare pointer to the name: the owner must
    // outlive it and stay in place, and the name should be a literal.
    Function(const Handle& library, const char* name) : library_(library), name_(name) {}

    R operator()(Args... args) {
        if (!isKnown_) Find();
        if (found_) return found_(args...);
        // For the two functions that return a number this gives -4, which a loop up to that number
        // or a test for more than 0 takes as nothing found. Functions without a result just
        // return.
        if constexpr (!std::is_void_v<R>) return R(StResult::kFail);
    }

private:
    void Find() {
        // Set whatever the search brings, so a missing function is looked up and logged once, not
        // in every frame.
        isKnown_ = true;
        std::string name = std::string("TarnelSenseTime_") + name_;
        // dlsym gives an address without a type, so nothing checks the signature. A wrong one
        // shows only when the function is called.
        found_ = reinterpret_cast<R (*)(Args...)>(dlsym(library_.get(), name.c_str()));
        if (!found_) engine::Log::Error("The recognition library has no " + name);
    }

    const Handle& library_;
    const char* name_;
    bool isKnown_ = false;
    R (*found_)(Args...) = nullptr;
};

/// What else the library tells of a face.
struct FaceExtras {
    // Places for results that nobody here reads; the library still gets an address for each. The
    // sizes of the arrays don't go along in the call, so they must not be made smaller than what
    // the library writes.
    int32_t extraCount = 0;
    std::array<Vector2, 134> extraPoints;
    int32_t irisCenterCount = 0;
    std::array<Vector2, 2> irisCenters;
    int32_t irisContourCount = 0;
    std::array<Vector2, 38> irisContour;
    /// Blinks, opens its mouth, shakes, nods, raises its brows.
    std::array<uint8_t, 5> actions{};
};

/// The model's bytes and their number.
using TakeModel = StResult(const uint8_t*, int32_t);
/// Written as they lie in memory: x, y, z, w.
struct StQuaternion {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;
};

// Adapts types and keeps no state of recognition itself: spans become a pointer and a number,
// references become addresses, and result codes go back unchanged.
class NativeLibrary : public ITrackingLibrary {
public:
    explicit NativeLibrary(Handle library) : library_(std::move(library)) {}

    bool ReadsPictures() const override { return true; }

    StResult InitHumanActionWithConfig(uint32_t config) override { return init_(config); }
    StResult DestroyHumanAction() override { return destroy_(); }
    StResult LoadHumanActionModel(std::span<const uint8_t> model) override {
        // The number counts bytes and is narrowed to 32 bits. The bytes aren't copied here, so
        // they stay the caller's.
        return loadModel_(model.data(), int32_t(model.size()));
    }
    StResult UpdateHumanAction(const StImage& image, RotateCommand rotation) override {
        return update_(image.data, image.format, image.width, image.height, image.stride, rotation);
    }
    StResult SetDetectionMask(DetectType type, bool isOn) override { return setMask_(type, isOn); }
    StResult SetExpressionDetect(bool isOn) override { return setExpression_(isOn); }
    StResult SetFaceLimit(float count) override { return setLimit_(count); }
    StResult SetFaceDetectInterval(float frames) override { return setInterval_(frames); }
    int32_t GetFaceCount() override { return faceCount_(); }
    StResult GetFaceData(int32_t index, FaceData& face) override {
        FaceExtras extras;
        // The order of these addresses has to match the signature of faceData_. Several neighbours
        // have the same type, so the compiler would not notice if yaw and pitch were swapped.
        return faceData_(index, &face.ID, &face.score, &face.rect, face.keyPointsArray.data(),
                         face.keyPointsVisibilityArray.data(), &face.yaw, &face.pitch, &face.roll,
                         &extras.extraCount, extras.extraPoints.data(), &extras.irisCenterCount,
                         extras.irisCenters.data(), &extras.irisContourCount,
                         extras.irisContour.data(), extras.actions.data());
    }

    StResult CreateAvatarFromBuffer(std::span<const uint8_t> model) override {
        return createAvatar_(model.data(), int32_t(model.size()));
    }
    StResult GetAvatar(AvatarExpression& expression) override { return avatar_(expression.data()); }
    void DestroyAvatar() override { destroyAvatar_(); }

    StResult CreateSLAMSession(int32_t width, int32_t height, float fovx, RotateCommand rotation,
                               bool useImu) override {
        return createSlam_(width, height, fovx, rotation, int32_t(useImu));
    }
    StResult DestroySLAMSession() override { return destroySlam_(); }
    StResult SetMultiPlaneSupport(bool isOn) override { return setMultiPlane_(isOn); }
    StResult UpdateSLAMSession(const StImage& image, const StIMU& imu,
                               const StAttitude& attitude) override {
        // Image and attitude go by value and the motion by address, so the layout of all three
        // records is part of the call: a field added or moved in them changes what the library
        // reads.
        return updateSlam_(image, &imu, 1, attitude);
    }
    StResult ResetSLAM() override { return resetSlam_(); }
    StResult GetTrackingState(SLAMTrackingState& state) override { return trackingState_(&state); }
    StResult GetCameraPose(Quaternion& rotation, Vector3& center) override {
        StQuaternion turn;
        StResult result = cameraPose_(&turn, &center);
        // The engine's constructor takes w first, the library writes it last: (0, 0, 0, 1) becomes
        // (1, 0, 0, 0), no turn. If the library writes nothing, the caller's rotation becomes that
        // too, while the centre is left as it was.
        rotation = Quaternion(turn.w, turn.x, turn.y, turn.z);
        return result;
    }
    int32_t GetPlaneCount() override { return planeCount_(); }
    StResult GetPlaneData(int32_t index, PlaneData& plane) override {
        // Only fills its place in the call; what the library writes there is dropped.
        int32_t isUpdated = 1;
        // Both capacities count entries, not bytes: 256 corners and 512 indices.
        return planeData_(index, &plane.ID, &isUpdated, &plane.center, &plane.normal,
                          &plane.vertLength, plane.vertBuffer.data(),
                          int32_t(plane.vertBuffer.size()), &plane.indexLength,
                          plane.indexBuffer.data(), int32_t(plane.indexBuffer.size()));
    }

private:
    // Declared before the functions because they refer to it: it is made first and closed last.
    // The object lives behind a unique_ptr and doesn't move, which keeps those references good.
    Handle library_;

    // These signatures have to agree with the library in order and width of the arguments. That is
    // why some switches are declared as uint8_t or int32_t and a bool is converted on the way.
    Function<StResult(uint32_t)> init_{library_, "InitHumanActionWithConfig"};
    Function<StResult()> destroy_{library_, "DestroyHumanAction"};
    Function<TakeModel> loadModel_{library_, "LoadHumanActionModel"};
    Function<StResult(const uint8_t*, PixelFormat, int32_t, int32_t, int32_t, RotateCommand)>
        update_{library_, "UpdateHumanAction"};
    Function<StResult(DetectType, uint8_t)> setMask_{library_, "SetDetectionMask"};
    Function<StResult(uint8_t)> setExpression_{library_, "SetExpressionDetect"};
    Function<StResult(float)> setLimit_{library_, "SetFaceLimit"};
    Function<StResult(float)> setInterval_{library_, "SetFaceDetectInterval"};
    Function<int32_t()> faceCount_{library_, "GetFaceCount"};
    Function<StResult(int32_t, int32_t*, float*, StRect*, Vector2*, float*, float*, float*, float*,
                      int32_t*, Vector2*, int32_t*, Vector2*, int32_t*, Vector2*, uint8_t*)>
        faceData_{library_, "GetFaceData"};
    Function<TakeModel> createAvatar_{library_, "CreateAvatarFromBuffer"};
    Function<StResult(float*)> avatar_{library_, "GetAvatar"};
    Function<void()> destroyAvatar_{library_, "DestroyAvatar"};
    Function<StResult(int32_t, int32_t, float, RotateCommand, int32_t)> createSlam_{
        library_, "CreateSLAMSession"};
    Function<StResult()> destroySlam_{library_, "DestroySLAMSession"};
    Function<StResult(bool)> setMultiPlane_{library_, "SetMultiPlaneSupport"};
    Function<StResult(StImage, const StIMU*, int32_t, StAttitude)> updateSlam_{library_,
                                                                               "UpdateSLAMSession"};
    Function<StResult()> resetSlam_{library_, "ResetSLAM"};
    Function<StResult(SLAMTrackingState*)> trackingState_{library_, "GetTrackingState"};
    Function<StResult(StQuaternion*, Vector3*)> cameraPose_{library_, "GetCameraPose"};
    Function<int32_t()> planeCount_{library_, "GetPlaneCount"};
    Function<StResult(int32_t, int32_t*, int32_t*, Vector3*, Vector3*, int32_t*, Vector3*, int32_t,
                      int32_t*, int32_t*, int32_t)>
        planeData_{library_, "GetPlaneData"};
};

// The library opened here is owned and kept; the one in use instead is only pointed to.
struct Present {
    std::unique_ptr<ITrackingLibrary> own;
    ITrackingLibrary* used = nullptr;
};
engine::Global<Present> present;

}  // namespace

std::unique_ptr<ITrackingLibrary> OpenNativeLibrary(const std::filesystem::path& file) {
    // RTLD_NOW resolves what the library itself needs at once, so a missing dependency gives null
    // here instead of a crash in a later call. RTLD_LOCAL keeps its symbols out of the search of
    // other libraries.
    Handle library(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL));
    if (!library) return nullptr;
    return std::make_unique<NativeLibrary>(std::move(library));
}

ITrackingLibrary& ITrackingLibrary::Now() {
    if (present->used) return *present->used;
    // Chosen once, at the first call that finds no replacement. The choice is kept, so a library
    // that couldn't be opened isn't tried again, and references to it stay good when Use changes.
    if (!present->own) {
        present->own = OpenNativeLibrary("libTarnelSenseTime.so");
        if (!present->own) present->own = std::make_unique<SightLibrary>();
    }
    return *present->own;
}

// Takes no ownership: the caller keeps the library alive until it calls this again with null or
// another one.
void ITrackingLibrary::Use(ITrackingLibrary* library) { present->used = library; }

}  // namespace SenseTime
