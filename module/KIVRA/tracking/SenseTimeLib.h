#pragma once

#include <filesystem>
#include <functional>
#include <memory>

#include "engine/scene/Routine.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"

namespace SenseTime {

/// Files that the phone's library learns from. They aren't part of the application: without them it finds nothing.
struct StModelFiles {
    static constexpr std::string_view PACK_ID = "SENSETIME";
    static constexpr std::string_view FACE = "M_SenseME_Face_Video_6.0.0.model";
    static constexpr std::string_view AVATAR = "M_SenseME_Avatar_Core_2.0.0.model";
    static constexpr std::string_view AVATAR_HELP = "M_SenseME_Avatar_Help_new.model";

    /// Set by the application: brings a file up to date and tells where it is.
    using Fetch = std::function<engine::RoutineOf<std::filesystem::path>(std::string name)>;
    static Fetch& Installed();
};

/// The recognition library, as long as somebody needs it. What fails is logged and told as false; what isn't switched on
/// does nothing.
class SenseTimeLib {
public:
    struct Config {
        int32_t maxFaceCount = 0;
        bool useFace = false;
        bool facialExpression = false;
        bool useSLAM = false;
    };
    /// Detection flags of the library: pictures that follow each other, with expressions, or single ones.
    static constexpr uint32_t Live = 0x20020040;
    static constexpr uint32_t Photo = 0x40040;

    /// Null when there is none, or somebody else has it.
    static std::unique_ptr<SenseTimeLib> GetInstance(uint32_t config);
    ~SenseTimeLib();
    SenseTimeLib(const SenseTimeLib&) = delete;

    void UpdateConfig(const Config& config);
    /// Those that the configuration needs. Nothing is found before.
    engine::Routine LoadModels();
    bool ReadsPictures() const { return library_.ReadsPictures(); }

    // --- Faces and their expression

    bool AnalyzeHuman(const StImage& image, RotateCommand rotation);
    int32_t FaceCount() const;
    bool GetFace(int32_t index, FaceData& face);
    /// 0 to 100.
    bool GetAvatarExpression(AvatarExpression& expression);

    // --- The floor, and where the phone is

    bool AnalyzeSLAM(const StImage& image, float fovx, RotateCommand rotation, double now);
    void ResetSLAMAnalyzer();
    /// The first good pictures still count as searching. Written only while floors are looked for.
    bool GetSLAMTrackingState(SLAMTrackingState& state);
    /// Stands still while the phone nearly does.
    bool GetCameraPose(engine::Quaternion& rotation, engine::Vector3& center);
    int32_t PlaneCount() const;
    bool GetPlane(int32_t index, PlaneData& plane);

private:
    struct Pose {
        engine::Vector3 position;
        engine::Vector3 angles;
    };

    explicit SenseTimeLib(ITrackingLibrary& library) : library_(library) {}
    void TellWhatToFind();
    engine::RoutineOf<std::vector<uint8_t>> ReadModel(std::string_view name);
    void EndSlam();
    void Stabilize(engine::Quaternion& rotation, engine::Vector3& center);

    ITrackingLibrary& library_;
    Config config_;
    bool hasFaceModel_ = false;
    bool hasAvatarModels_ = false;
    bool hasSlamSession_ = false;
    int slamWidth_ = 0;
    int slamHeight_ = 0;
    int goodPictures_ = 0;
    /// The last ones, the oldest first.
    std::vector<Pose> history_;
};

}  // namespace SenseTime
