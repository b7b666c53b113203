#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// Coins of one of the three kinds, in a picture and in words.
class JumpGamePracticeCash : public engine::Component {
public:
    engine::Ref<engine::SceneObject> goCoin;
    engine::Ref<engine::SceneObject> goVokk;
    engine::Ref<engine::SceneObject> goJumpCoin;
    engine::Ref<engine::Label> textMissionDesc;

    void Show(const qwpb::CashItem& cash) const;
};

/// What a practice run was worth: a record, a time, or a star with its reward. None of these is open yet.
class JumpGamePracticeRewardPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textTitle;
    /// One of them is seen: a star, a record, a time.
    engine::Ref<engine::SceneObject> goMission;
    engine::Ref<engine::SceneObject> goBest;
    engine::Ref<engine::SceneObject> goClear;

    /// Bronze, silver, gold: those that the user had, and the new one.
    std::vector<engine::Ref<engine::SceneObject>> stars;
    std::vector<engine::Ref<engine::SceneObject>> starsEff;
    engine::Ref<JumpGamePracticeCash> cash;

    engine::Ref<engine::Label> textBestRecordDesc;
    engine::Ref<engine::Label> textPrevRecord;
    engine::Ref<engine::Label> textNewRecord;
    engine::Ref<engine::SceneObject> goEffectWorldRecord;
    engine::Ref<engine::SceneObject> goEffectBestRecord;
    engine::Color colorWorldRecord = {1, 1, 1, 1};
    engine::Color colorBestRecord = {1, 1, 1, 1};
    engine::Ref<engine::Label> textRecord;

    /// Shows the stage, which has an object of each name: "WorldRecord", "BestRecord", "LevelClear".
    engine::Ref<engine::Picture> imgRender;
    engine::Shared<engine::Template> stage;

    static JumpGamePracticeRewardPopup* CreateStar(
        const qwpb::CashItem& cash, const std::vector<qwpb::JumpPracticeClearState>& owned,
        qwpb::JumpPracticeClearState star);
    static JumpGamePracticeRewardPopup* CreateRecord(qwpb::JumpPracticeClearState state,
                                                     std::optional<double> former, double seconds);
    static JumpGamePracticeRewardPopup* CreateClear(double seconds);

    void OnDestroy() override;

private:
    static JumpGamePracticeRewardPopup* Make(
        std::string_view sound, std::string_view title,
        engine::Ref<engine::SceneObject> JumpGamePracticeRewardPopup::* form);
    void ShowStage(std::string_view trophy);

    engine::Ref<engine::SceneObject> standing_;
};

}  // namespace QuveloWorld::Game
