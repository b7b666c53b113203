#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// A fish of the book, and what the user has caught of it.
struct WorldCollectionData {
    MasterData::Fish::Found info;
    /// Null before the first one.
    std::shared_ptr<const qwpb::Collection> collection;
    /// Grades whose reward waits, the next one first; and those that are settled.
    std::vector<std::string> nextRewardGrade;
    std::vector<std::string> currEarnedGrade;

    /// Boots and the like have neither size nor grade.
    bool IsFish() const { return info->group != "G_ETCItem"; }
    bool operator==(const WorldCollectionData&) const = default;
};

/// The book with all fish, page by page. Each grade that was caught brings a reward, and so does each full page.
class WorldCollectionPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textCoinCount;
    engine::Ref<engine::Label> textVokkCount;
    engine::Ref<engine::Slider> progress;
    engine::Ref<engine::Label> textProgress;
    engine::Ref<engine::Label> textPageName;
    engine::Ref<engine::Label> textPageCount;
    engine::Ref<engine::Picture> imgPageThumbnail;
    engine::Ref<engine::Button> prevButton;
    engine::Ref<engine::Button> nextButton;
    /// What the full page brings.
    engine::Ref<RewardPicture> pageReward;
    engine::Ref<engine::Label> textRewardCount;
    engine::Ref<engine::SceneObject> checkReward;
    engine::Ref<engine::Button> pageRewardButton;
    engine::Ref<engine::SceneObject> pageRewardEffect;
    engine::Ref<WorldList> list;

    struct RewardUI {
        engine::Ref<engine::SceneObject> root;
        engine::Ref<RewardPicture> picture;
        engine::Ref<engine::Label> textReward;
    };
    struct FishInfoUI {
        engine::Ref<engine::SceneObject> root;
        engine::Ref<engine::Label> textTargetPlace;
        engine::Ref<engine::Label> textTargetBait;
    };
    RewardUI rewardUI;
    FishInfoUI fishInfoUI;

    /// A reward that waits: a fish's for a grade, or without a fish the page's.
    struct Due {
        int page = 0;
        std::string fish;
        std::string grade;
    };

    static void Show();

    void OnPrev() { TurnTo(page_ - 1); }
    void OnNext() { TurnTo(page_ + 1); }
    void OnGetPageReward();
    void OnCloseReward() { rewardUI.root->SetActive(false); }

    void OnGetGradeReward(const WorldCollectionData& fish);
    /// Where it lives and what it likes, as long as a finger rests on it.
    void OnShowFishInfo(const WorldCollectionData& fish, const engine::SceneObject& cell);
    void OnHideFishInfo() { fishInfoUI.root->SetActive(false); }

    void OnStart() override;

private:
    void TurnTo(int page);
    void LoadPageMasterData();
    void RefreshPageData();
    void Take(const qwpb::ResGetCollection& told);
    void ShowPageReward(bool isTaken, bool isDue);
    void ShowReward(const Reward& won);
    /// Over the fish, and never beyond the screen.
    void PlaceFishInfo(const engine::SceneObject& cell);
    void ShowTaken(const Due& due);
    /// `usual` is what the reward is when its answer was lost; without a number the account tells how much.
    static engine::Routine Claim(engine::Ref<WorldCollectionPopup> self, Due due, Reward usual);

    std::vector<WorldCollectionData> data_;
    int page_ = 1;
};

class WorldCollectionCellView : public Quvelo::UI::CollectionViewCellOf<WorldCollectionData> {
public:
    engine::Ref<engine::Picture> thumbnail;
    /// Some reward waits.
    engine::Ref<engine::SceneObject> reward;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> size;
    engine::Ref<engine::SceneObject> gradeGroup;
    /// Bronze, silver, gold.
    std::vector<engine::Ref<engine::SceneObject>> gradeIcons;
    engine::Color enabledTextColor{0.165F, 0.176F, 0.243F, 1};
    engine::Color disabledTextColor{0.35F, 0.37F, 0.45F, 1};
    engine::Color enabledIconColor{1, 1, 1, 1};
    /// Only its shape.
    engine::Color disabledIconColor{0.2F, 0.25F, 0.45F, 0.35F};

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    int PointerKinds() const override { return Presses | Clicks; }
    void OnPress(const engine::PointerEvent&) override {
        Popup()->OnShowFishInfo(Data(), Object());
    }
    void OnRelease(const engine::PointerEvent&) override { Popup()->OnHideFishInfo(); }
    void OnClick(const engine::PointerEvent& event) override;

private:
    WorldCollectionPopup* Popup() const { return Object().GetAbove<WorldCollectionPopup>(); }
};

}  // namespace QuveloWorld
