#pragma once

#include "module/app/room-common/OneCall.h"
#include "module/app/world/activity/rescue/AnimalRescueUser.h"
#include "module/app/world/activity/rescue/RescueGuides.h"
#include "module/app/world/area/zone/WorldConditionalActiveArea.h"
#include "module/app/world/ranking/IRankings.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Courses with animals at their ends. The user runs from save point to save point; who reaches the goal saves its animal
/// and can ride it from then on.
class AnimalRescue : public PlayerFeature, public IRankings {
public:
    AnimalRescueUser user;
    RescueGuides guides;
    /// Gets on an animal or off it, or makes it better. Its answer counts also when nobody looks any more.
    OneCall managing;
    /// Something of the user's has changed, or where he is.
    engine::Event<> OnRefresh;
    /// "" outside of all courses.
    const std::string& ProgressArea() const { return area_; }
    const std::string& ProgressSection() const { return section_; }
    /// A reward that the user may reach soon.
    bool IsAhead(std::string_view area, std::string_view section) const;
    /// An animal has become better: whoever rides it has that at once.
    void SetLevel(const std::string& animal, int32_t level);
    /// What the user has is asked anew: an answer that changed it was lost.
    void Reload() { Start(LoadUserData()); }
    /// The same, once; false when nobody answers.
    static engine::RoutineOf<bool> AskUserData();
    /// For who has cleared that area so often.
    void RequestMileageReward(const std::string& area, int32_t step, std::function<void()> received,
                              std::function<void()> failed);

    // --- What things of the map ask for

    void OnEnterAnimalRescueAreaSection(const std::string& area, const std::string& section);
    /// True when the lock opens.
    bool OnClickAnimalRescueLockArea(const std::string& area);
    void OnClickAnimalRescueGoal(const std::string& area);
    void OnClickAnimalRescueTeleportToSave(const std::string& area);
    void OnClickAnimalRescueRankingObject();

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;
    void OnPlayer(PlayerInfo& player) override;

    bool AskWorldRanking(Show show) override;
    RankingBoardLook WorldBoard() const override;

private:
    using Point = WorldConditionalActiveArea;
    engine::Routine LoadUserData();
    void OnUserData(const qwpb::ResGetAnimalRescueUserInfo& told);
    /// On the animal on which he left the last time.
    void RideAsLeft();
    static void ActivateSavePoint(const AnimalRescueUser::ClearInfo& info);
    static Point* ActivePoint(std::string_view area);

    void OnEnterAnimalRescueSavePoint(const Point& point);
    void AnimalRescueClear(const std::string& area, const std::string& section);
    void Report(const std::string& area, const std::string& section, bool isGoal);
    void OnCleared(const std::string& area, const std::string& section,
                   const qwpb::ResClearAnimalRescue& told);
    /// The animal, then the coins, then back to the start.
    engine::Routine ShowGoal(std::string area, std::string animal, qwpb::ResClearAnimalRescue told);
    engine::Routine TeleportToSave(engine::Ref<Point> point);
    void AnimalRescueRespawn(const std::string& user) const;
    static void Tell(const std::string& area, const std::string& stage, int reward);

    engine::Ref<engine::SceneObject> sky_;
    qwpb::EquipAnimal left_;
    std::string area_;
    std::string section_;
    bool isAtGoal_ = false;
    engine::RoutineHandle teleport_;
};

}  // namespace QuveloWorld
