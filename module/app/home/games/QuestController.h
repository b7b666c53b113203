#pragma once

#include <memory>

#include "engine/base/Date.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/home/games/CreditBox.h"
#include "module/app/home/games/QuestRewardBox.h"
#include "module/app/home/games/QuestViewCell.h"
#include "module/app/orders/Prize.h"
#include "module/app/widgets/WhyEmpty.h"

/// The day's quests: what is to do, what it brings, and two rewards for doing half and all of them. What the service has
/// given counts, also when the user has left meanwhile.
class QuestController : public engine::Component, public Quvelo::UI::ICollectionViewDelegate {
public:
    using Quest = std::shared_ptr<QuveloQuestModel>;

    // --- Its parts, set in the template

    /// Hidden until there are quests.
    engine::Ref<engine::SceneObject> head;
    engine::Ref<engine::Slider> progressBar;
    engine::Ref<QuestRewardBox> middleRewardButton;
    engine::Ref<QuestRewardBox> finalRewardButton;
    engine::Ref<engine::Label> currentProgressText;
    engine::Ref<engine::Label> totalCountText;
    engine::Ref<engine::SceneObject> nextTimeBox;
    engine::Ref<engine::Label> nextTimeText;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::LineLayout> headerTextGroup;
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<QuestViewCell> cellTemplate;
    /// Until there are quests.
    engine::Ref<WhyEmpty> why;
    /// For testers.
    engine::Ref<engine::SceneObject> reset;
    /// In its place while a card that an advert was watched for isn't turned.
    engine::Ref<engine::SceneObject> cards;

    /// Asks for the list, unless that is under way.
    void Initialize();
    void Reset();
    void OnMiddleRewardClick() { TakeMilestone(false); }
    void OnFinalRewardClick() { TakeMilestone(true); }
    void OpenCards();

    // --- What cells ask for; nothing while something else is under way

    void FollowLink(const Quest& quest);
    /// Done without doing it, for an advert.
    void Skip(const Quest& quest, const std::string& advert);
    void StartWaiting(const Quest& quest);
    void TakeReward(const Quest& quest);

    /// One of the first steps.
    static bool IsTutorial(const QuveloQuestModel& quest);
    /// When the signed-in user gets other quests; kept on the device.
    static engine::Date QuestRefreshTime();

    void OnStart() override;
    void OnEnable() override { Initialize(); }
    void OnDestroy() override { UpdateHasQuestReward(); }
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    using Self = engine::Ref<QuestController>;

    bool IsTutorial() const;
    int32_t TotalQuestCount() const { return data_ ? std::max(data_->questCount, 0) : 0; }
    int32_t CompleteCount() const { return data_ ? std::max(data_->rewardedQuest, 0) : 0; }

    engine::RoutineOf<bool> Fetch();
    engine::Routine FetchWithNotice();
    void TellWhyEmpty(Arrival arrival);
    void SetData(std::shared_ptr<QuveloQuestReponseModel> data);
    void UpdateHeader();
    void ShowNextTime();
    void ShowCorner();
    engine::Routine FollowNextTime();
    void UpdateHasQuestReward() const;
    void ProgressIncrease();
    void Changed(const Quest& quest, Quvelo::Services::QuestStateType state);

    void Begin(engine::Routine action);
    void TakeMilestone(bool isFinal);
    static engine::Routine RunAction(Self self, Quest quest);
    static engine::Routine RunSkip(Self self, Quest quest, std::string advert);
    static engine::Routine EndSkip(Self self, Quest quest, Prize skip);
    static engine::Routine RunWaiting(Self self, Quest quest);
    static engine::Routine RunReward(Self self, Quest quest);
    static engine::Routine RunMilestone(Self self, bool isFinal);
    static engine::Routine RunReset(Self self);

    std::shared_ptr<QuveloQuestReponseModel> data_;
    bool isFetching_ = false;
    engine::RoutineHandle nextTime_;
    /// Seconds until the service is asked again for quests that it should have by now.
    double pause_ = 0;
    engine::RoutineHandle action_;
};
