#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeCard.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/widgets/KeywordCollectionView.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloHesparo {

/// Faces that others have published, by tag.
class FaceLibraryPage : public engine::Component {
public:
    engine::Ref<KeywordCollectionView> tagBar;
    engine::Ref<FaceCodeCardCollectionView> cards;
    /// Creators'.
    engine::Ref<engine::SceneObject> createButton;
    /// In place of cards.
    engine::Ref<WhyEmpty> why;

    /// It is seen: what has failed is asked for again.
    void OnActive();

    void OnStart() override;

private:
    void ShowTags();
    void OnTag();
    engine::Routine Load(std::string tag);
    void Show(std::vector<FaceMetaData> faces, Arrival arrival);
    void AskAgain();

    engine::RoutineHandle loading_;
    Arrival arrival_ = Arrival::Waits;
};

/// The user's own faces, how many there may be, and for creators how they are doing.
class MyFacesPage : public engine::Component {
public:
    engine::Ref<engine::Label> title;
    /// For those who aren't creators and may keep no more.
    engine::Ref<engine::SceneObject> countTip;
    /// For the first visits, while there is none.
    engine::Ref<engine::SceneObject> firstTip;
    engine::Ref<engine::SceneObject> creatorCenter;
    engine::Ref<engine::Label> nickName;
    engine::Ref<engine::Label> createNums;
    engine::Ref<engine::Label> clickNums;
    engine::Ref<engine::Label> saveNums;
    engine::Ref<FaceCodeCardCollectionView> cards;
    /// In place of cards that couldn't be had.
    engine::Ref<WhyEmpty> why;

    void OnStart() override;
    /// It is seen.
    void OnActive();

private:
    void CheckTip();
    void AskAgain();
    void Show();
};

/// Either of them.
class FaceCodePage : public SwipeablePageView<int> {
public:
    engine::Ref<engine::SceneObject> role;
    engine::Ref<MyFacesPage> myRole;

    void RefreshView() override;
    void OnActive() override;
};

class FaceCodePager : public SwipeablePage<int> {
protected:
    bool IsValidIndex(int index) override { return index == 0 || index == 1; }
    int GetData(int index) override { return index; }
    bool IsFlick(float way, double /*seconds*/) const override { return way > 100; }
};

}  // namespace QuveloHesparo
