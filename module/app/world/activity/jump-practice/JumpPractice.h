#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/master-data/TowerOfTraining.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The practice courses: one of them stands in the map, the same for everybody. The user runs from line to line, and
/// the server measures the time.
class JumpPractice : public WorldFeature {
public:
    /// Waits for the user; for the server, at both lines; the user runs.
    enum class STATE : int32_t { READY, TRANSITION, STARTED };
    using Course = MasterData::TowerOfTraining::Found;
    /// The season's best run of the course.
    struct WorldRecord {
        /// "" when there is none yet.
        std::string user;
        std::string picture;
        double seconds = 0;
        /// By the server's clock.
        double seasonEnd = 0;
    };
    /// Who can choose the course, and changes with the room's owner.
    static bool IsOwner();

    STATE State() const { return state_; }
    /// The course that stands there; "" before the room has told.
    const std::string& PracticeLevel() const { return level_; }
    const WorldRecord& Best() const { return best_; }
    /// The user's own on that course, or null.
    const qwpb::JumpPracticeUserInfo* RecordOf(std::string_view course) const;
    static bool HasStar(const qwpb::JumpPracticeUserInfo* record,
                        qwpb::JumpPracticeClearState star);

    /// Another course, another world record or other records of the user.
    engine::Event<> OnRefresh;

    void ReqStartJumpGamePractice();
    void ReqEndJumpGamePractice();

    void Init() override;
    void OnMapLoaded() override;

private:
    void OnCourse(const qwpb::DEUpdateJumpPracticeLevel& told);
    void OnWorldRecord(const qwpb::DEJumpPracticeWorldRecord& told);
    template <typename Event>
    void TakeWorldRecord(const Event& told);
    void OnStartArea();
    void LoadUser();
    void SetUp();
    void ShowCourse() const;
    void ShowLines(bool isRunning) const;
    void StopRun();

    void OnStarted(double time);
    void OnEnded(int run, const qwpb::ResEndJumpPractice& told, const WorldRecord& best);
    void OnEndFailed(int run, const engine::RpcStatus& status);
    /// One popup after the other.
    engine::Routine JumpPracticeReward(qwpb::ResEndJumpPractice told,
                                       std::optional<qwpb::JumpPracticeUserInfo> former,
                                       std::optional<double> worldRecord);
    void TellReward(const qwpb::ResEndJumpPractice& told, bool hadAll) const;

    STATE state_ = STATE::READY;
    /// The number of the user's last one: its answers may come in the next.
    int run_ = 0;
    std::string level_;
    WorldRecord best_;
    /// One for each course that the user has done.
    std::vector<qwpb::JumpPracticeUserInfo> records_;
    bool hasMap_ = false;
    bool wasSetUp_ = false;
};

}  // namespace QuveloWorld
