#pragma once

#include <memory>
#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

namespace QuveloHesparo {

/// A face in a grid. The user's own have a way to more; without a face it is the way to make one.
class FaceCodeCardCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const FaceMetaData>> {
public:
    bool isMyRole = false;
    engine::Ref<engine::SceneObject> saveContent;
    engine::Ref<engine::SceneObject> faceContent;
    engine::Ref<RoundedRectangle> faceImage;
    engine::Ref<engine::Label> nickName;
    engine::Ref<engine::SceneObject> moreButton;
    engine::Ref<engine::SceneObject> redPoint;
    /// Where a creator's face stands: kept, submitted, and 4.
    engine::Ref<engine::SceneObject> status0;
    engine::Ref<engine::SceneObject> status1;
    engine::Ref<engine::SceneObject> status4;

    bool AlwaysRefreshCell() const override { return true; }
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
    void MyRoleCardMoreBtnClick();
};

/// Faces in as many columns as there is room for. Fingers that go sideways are the pager's.
class FaceCodeCardCollectionView : public engine::Component,
                                   public Quvelo::UI::ICollectionViewDelegate {
public:
    using Face = std::shared_ptr<const FaceMetaData>;
    engine::Ref<FaceCodeCardCell> cellTemplate;

    /// With a place for a new one before them.
    void SetData(const std::vector<FaceMetaData>& faces, bool hasPlaceholder = false);
    const std::vector<Face>& Data() const { return data_; }

    void OnCreate() override;
    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    Quvelo::UI::CollectionView& View() const;

    std::vector<Face> data_;
};

}  // namespace QuveloHesparo
