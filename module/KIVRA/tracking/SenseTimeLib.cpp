/*
 * Wraps the tracking library for one user at a time. GetInstance claims it and the destructor
 * gives it back; between them UpdateConfig says what to find, LoadModels brings the models, and
 * the Analyze calls take a picture whose results the getters then fetch. The floor needs a
 * session, which AnalyzeSLAM begins by itself and which ends when the picture's shape changes or
 * the config drops it. State and pose are smoothed over several calls, so both should be asked
 * once per picture.
 */
#include "module/KIVRA/tracking/SenseTimeLib.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Motion.h"
#include "engine/jobs/Jobs.h"
#include "module/KIVRA/tracking/DeviceSensor.h"

ENGINE_ENUM(SenseTime::StResult, kOK, kInvalidArg, kHandle, kOutOfMemory, kFail, kDelNotFound,
            kInvalidPixelFormat, kFileNotFound, kInvalidFileFormat, kSubmodelNotExist,
            kModelNotInMemory)

namespace SenseTime {

using engine::Log;
using engine::Quaternion;
using engine::Vector3;
using KIVRA::AR::DeviceSensor;

const std::array<std::string_view, 54> ExpressionNames = {
    "eyeBlink_L",
    "eyeLookDown_L",
    "eyeLookIn_L",
    "eyeLookOut_L",
    "eyeLookUp_L",
    "eyeSquint_L",
    "eyeWide_L",
    "eyeBlink_R",
    "eyeLookDown_R",
    "eyeLookIn_R",
    "eyeLookOut_R",
    "eyeLookUp_R",
    "eyeSquint_R",
    "eyeWide_R",
    "jawForward",
    "jawLeft",
    "jawRight",
    "jawOpen",
    "mouthClose",
    "mouthFunnel",
    "mouthPucker",
    "mouthLeft",
    "mouthRight",
    "mouthSmile_L",
    "mouthSmile_R",
    "mouthFrown_L",
    "mouthFrown_R",
    "mouthDimple_L",
    "mouthDimple_R",
    "mouthStretch_L",
    "mouthStretch_R",
    "mouthRollLower",
    "mouthRollUpper",
    "mouthShrugLower",
    "mouthShrugUpper",
    "mouthPress_L",
    "mouthPress_R",
    "mouthLowerDown_L",
    "mouthLowerDown_R",
    "mouthUpperUp_L",
    "mouthUpperUp_R",
    "",
    "browDown_L",
    "browDown_R",
    "browInnerUp",
    "browOuterUp_L",
    "browOuterUp_R",
    "cheekPuff",
    "cheekSquint_L",
    "cheekSquint_R",
    "noseSneer_L",
    "noseSneer_R",
    "",
    "",
};

namespace {

// Shared by the whole program: true from a successful GetInstance until that object's destructor.
struct Use {
    bool isTaken = false;
};
engine::Global<Use> use;
engine::Global<StModelFiles::Fetch> fetch;

/// Logs what went wrong.
bool Passed(std::string_view what, StResult result) {
    if (result == StResult::kOK) return true;
    Log::Error(engine::Format("[SensetimeLib] {0}: {1}", what, result));
    return false;
}

/// How the phone is turned, from where down is alone.
Quaternion AttitudeOf(Vector3 gravity) {
    // Without gravity to go by, a fixed direction stands in, since dividing by a length of 0 would
    // spoil the whole rotation.
    float length = glm::length(gravity);
    Vector3 down = length > 1e-6F ? gravity / length : Vector3(0, 1, 0);
    // Held on its side, its right edge tells nothing.
    Vector3 aside = std::abs(down.x) < 0.999F ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
    // What remains of aside once its share along down is taken away, so the two stand at right
    // angles. Gravity doesn't tell the compass direction, so this choice settles it.
    Vector3 first = glm::normalize(aside - down * glm::dot(down, aside));
    // Rows.
    return glm::quat_cast(glm::transpose(glm::mat3(first, glm::cross(down, first), down)));
}

}  // namespace

// Returns a reference, so that a function can be assigned to it; this has to happen before
// LoadModels reads a file.
StModelFiles::Fetch& StModelFiles::Installed() { return *fetch; }

// --- Begin and end ---------------------------------------------------------------------------------

std::unique_ptr<SenseTimeLib> SenseTimeLib::GetInstance(uint32_t config) {
    if (use->isTaken) {
        Log::Warning("[SensetimeLib] somebody else uses the library");
        return nullptr;
    }
    ITrackingLibrary& library = ITrackingLibrary::Now();
    StResult result = library.InitHumanActionWithConfig(config);
    if (result != StResult::kOK) {
        // Room for the eight hex digits of 32 bits and the closing zero; a config of 64 is written
        // as 40.
        std::array<char, 9> digits{};
        std::snprintf(digits.data(), digits.size(), "%X", config);
        Log::Error(engine::Format("[SensetimeLib] GetInstance fail 3: {0}\n -> config:{1}", result,
                                  std::string(digits.data())));
        return nullptr;
    }
    // Set only after the library has begun, so a failed attempt doesn't block the next one.
    use->isTaken = true;
    return std::unique_ptr<SenseTimeLib>(new SenseTimeLib(library));
}

// The flag is cleared last, when everything in the library has been taken down, so that the next
// user finds nothing left over.
SenseTimeLib::~SenseTimeLib() {
    library_.DestroyHumanAction();
    library_.DestroyAvatar();
    EndSlam();
    use->isTaken = false;
}

void SenseTimeLib::UpdateConfig(const Config& config) {
    config_ = config;
    if (!config.useSLAM) EndSlam();
    TellWhatToFind();
}

void SenseTimeLib::TellWhatToFind() {
    // A limit of 0 isn't passed on; AnalyzeHuman and FaceCount handle that case by not asking the
    // library at all.
    if (config_.maxFaceCount > 0) library_.SetFaceLimit(float(config_.maxFaceCount));
    library_.SetFaceDetectInterval(1);
    library_.SetDetectionMask(DetectType::kFace, config_.useFace);
    library_.SetExpressionDetect(config_.facialExpression);
}

// May run again after a new config, since the two flags remember what is loaded already. The
// avatar's models are needed for expressions only.
engine::Routine SenseTimeLib::LoadModels() {
    // The stand-in needs none.
    if (!ReadsPictures()) co_return;
    if (config_.useFace && !hasFaceModel_) {
        // Set before the wait, so that a second run in the meantime doesn't load the same model
        // again.
        hasFaceModel_ = true;
        auto face = co_await ReadModel(StModelFiles::FACE);
        if (!face.empty()) Passed("LoadModel fail", library_.LoadHumanActionModel(face));
        // Before, there was no detector that could be switched on.
        TellWhatToFind();
    }
    if (!config_.facialExpression) co_return;
    if (!hasAvatarModels_) {
        auto help = co_await ReadModel(StModelFiles::AVATAR_HELP);
        auto avatar = co_await ReadModel(StModelFiles::AVATAR);
        // The flag is still false here, so a later run tries both files again.
        if (help.empty() || avatar.empty()) co_return;
        Passed("LoadModel fail", library_.LoadHumanActionModel(help));
        hasAvatarModels_ = Passed("CreateAvatar fail", library_.CreateAvatarFromBuffer(avatar));
    }
    library_.SetExpressionDetect(true);
    library_.SetDetectionMask(DetectType::kAvatarHelp, true);
}

// Returns no bytes after a failure, which is logged here, so callers need only check for empty.
engine::RoutineOf<std::vector<uint8_t>> SenseTimeLib::ReadModel(std::string_view name) {
    std::filesystem::path file;
    if (*fetch) file = co_await (*fetch)(std::string(name));
    // The job gets its own copy of the path and reads the file while this routine waits.
    auto bytes = co_await engine::Jobs::Run([file] { return engine::Files::Read(file); });
    if (bytes) co_return std::move(*bytes);
    Log::Error(engine::Format("[SensetimeLib] LoadModel fail: {0}: {1}", name, bytes.Error().text));
    co_return {};
}

// --- Faces -----------------------------------------------------------------------------------------

bool SenseTimeLib::AnalyzeHuman(const StImage& image, RotateCommand rotation) {
    if (config_.maxFaceCount <= 0) return true;
    StResult result = library_.UpdateHumanAction(image, rotation);
    // kInvalidArg passes without a log entry, so true doesn't prove that the picture was used.
    if (result == StResult::kOK || result == StResult::kInvalidArg) return true;
    Log::Warning("[SensetimeLib] AnalyzeHuman fail: " + engine::EnumName(result));
    return false;
}

int32_t SenseTimeLib::FaceCount() const {
    return config_.maxFaceCount > 0 ? std::max(library_.GetFaceCount(), 0) : 0;
}

bool SenseTimeLib::GetFace(int32_t index, FaceData& face) {
    return Passed("GetFace fail", library_.GetFaceData(index, face));
}

bool SenseTimeLib::GetAvatarExpression(AvatarExpression& expression) {
    // Filled apart from the caller's values, which stay unchanged on failure.
    AvatarExpression shares{};
    if (!Passed("GetAvatar fail", library_.GetAvatar(shares))) return false;
    for (size_t i = 0; i < shares.size(); ++i) {
        // From shares to percent: 0.5 becomes 50, and negative or vanishing values become 0.
        expression[i] = shares[i] > 1e-10F ? shares[i] * 100 : 0;
    }
    return true;
}

// --- The floor -------------------------------------------------------------------------------------

void SenseTimeLib::EndSlam() {
    // Can be called without a session. The count and the poses go as well, so that those of an old
    // session don't mix with the next one's.
    if (hasSlamSession_) library_.DestroySLAMSession();
    hasSlamSession_ = false;
    goodPictures_ = 0;
    history_.clear();
}

bool SenseTimeLib::AnalyzeSLAM(const StImage& image, float fovx, RotateCommand rotation,
                               double now) {
    if (!config_.useSLAM) return true;
    // It measures by the shape that it began with, and the screen may have turned.
    if (slamWidth_ != image.width || slamHeight_ != image.height) EndSlam();
    if (!hasSlamSession_) {
        // The angle and the rotation are passed on only here; later changes have no effect until a
        // new session begins.
        StResult begun = library_.CreateSLAMSession(image.width, image.height, fovx, rotation,
                                                    engine::Motion::Now().hasGyroscope);
        // hasSlamSession_ stays false, so the next picture tries again.
        if (!Passed("AnalyzeSLAM fail to create session", begun)) return false;
        library_.SetMultiPlaneSupport(false);
        hasSlamSession_ = true;
        slamWidth_ = image.width;
        slamHeight_ = image.height;
    }
    Vector3 push = DeviceSensor::GetRawUserAcceleration();
    Vector3 turning = DeviceSensor::GetRawRotationRate();
    Vector3 gravity = DeviceSensor::GetRawGravityVector();
    Quaternion turn = AttitudeOf(gravity);
    StIMU imu{push.x, push.y, push.z, turning.x, turning.y, turning.z, now};
    // The record takes w last, whereas Quaternion's constructor takes it first.
    StAttitude attitude{turn.x, turn.y, turn.z, turn.w, gravity.x, gravity.y, gravity.z, now};
    return Passed("AnalyzeSLAM fail to update session",
                  library_.UpdateSLAMSession(image, imu, attitude));
}

void SenseTimeLib::ResetSLAMAnalyzer() {
    if (hasSlamSession_) Passed("ResetSLAMAnalyzer fail", library_.ResetSLAM());
}

bool SenseTimeLib::GetSLAMTrackingState(SLAMTrackingState& state) {
    if (!hasSlamSession_) return false;
    StResult result = library_.GetTrackingState(state);
    constexpr int searching = 9;
    if (state != SLAMTrackingState::kTrackingSuccess) {
        history_.clear();
        goodPictures_ = 0;
    } else if (goodPictures_ < searching) {
        ++goodPictures_;
        state = SLAMTrackingState::kInitializing;
    }
    return Passed("GetTrackingState fail", result);
}

bool SenseTimeLib::GetCameraPose(Quaternion& rotation, Vector3& center) {
    if (!hasSlamSession_) return false;
    if (!Passed("GetCameraPose fail", library_.GetCameraPose(rotation, center))) return false;
    Stabilize(rotation, center);
    return true;
}

// Calms the trembling of a phone held still: with 15 poses at hand, the mean replaces the newest
// one if they hardly differ. Until then, and during real movement, the pose passes unchanged, so
// movement isn't delayed.
void SenseTimeLib::Stabilize(Quaternion& rotation, Vector3& center) {
    constexpr size_t length = 15;
    if (history_.size() == length) history_.erase(history_.begin());
    // Kept as the library gave it, before smoothing, so means don't build on earlier means.
    history_.push_back({center, engine::ToAngles(rotation)});
    if (history_.size() < length) return;

    Pose mean;
    for (const Pose& pose : history_) {
        mean.position += pose.position / float(length);
        mean.angles += pose.angles / float(length);
    }
    // The mean contains the newest pose. After fourteen at 0, a step to 0.004 lies 0.0037 from the
    // mean and is smoothed, while one to 0.006 lies 0.0056 away and passes as it is.
    bool isStill = glm::distance(mean.position, center) <= 0.005F &&
                   glm::distance(mean.angles, history_.back().angles) < 0.25F;
    if (!isStill) return;
    center = mean.position;
    rotation = engine::FromAngles(mean.angles);
}

int32_t SenseTimeLib::PlaneCount() const {
    // A negative count becomes 0, which lets callers convert it to an unsigned size.
    return hasSlamSession_ ? std::max(library_.GetPlaneCount(), 0) : 0;
}

bool SenseTimeLib::GetPlane(int32_t index, PlaneData& plane) {
    // Doesn't check for a session itself, so the index has to come from PlaneCount, which is 0
    // without one.
    return Passed("GetPlane fail", library_.GetPlaneData(index, plane));
}

}  // namespace SenseTime
