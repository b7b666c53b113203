#pragma once

#include <optional>
#include <set>

#include "engine/ui/Picture.h"
#include "engine/ui/TextField.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/app/media-editor/panels/DecoPopupColorTabPresenter.h"
#include "module/app/popup/Popup.h"

namespace QuveloHesparo {

/// Keeps the face that the user's avatar has now: with a name and a few words, and by creators for everybody. Pose
/// and backdrop are only to look at it.
class FaceCreatePanel : public PopupBase<bool>, public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<engine::Picture> boothImage;
    engine::Ref<engine::Graphic> backdrop;
    engine::Ref<Quvelo::UI::CollectionView> colors;
    engine::Ref<CameraColorCollectionViewCell> colorCellTemplate;
    engine::Ref<ARShopColorController> colorPicker;

    engine::Ref<engine::TextField> nameField;
    engine::Ref<engine::Label> nameLength;
    engine::Ref<engine::TextField> description;
    engine::Ref<engine::Label> descriptionLength;
    /// Creators publish with it.
    engine::Ref<engine::Toggle> publishes;
    engine::Ref<engine::Label> submitText;

    // --- Its buttons

    void ChoosePosture();
    void Submit();

    bool HasUnsavedWork() const override;
    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    /// What lies over the panel closes first.
    void OnBackKeyDown() override;

private:
    using Booth = QuveloBoothContents::Booth;
    /// What is kept of it.
    struct Wish {
        std::string name;
        std::string words;
        int32_t status = 0;
        std::string face;
        bool operator==(const Wish&) const = default;
    };

    void FollowTexts();
    bool HasName() const;
    void ShowName();
    engine::Routine Publish();
    /// Its code. None: it can't be kept, and the user knows.
    engine::RoutineOf<std::optional<std::string>> Send(Wish wish, Quvelo::QuveloMetadata look,
                                                       engine::Image picture);
    /// It may be there although nobody answered. Its code, or ""; none when that can't be told now.
    engine::RoutineOf<std::optional<std::string>> FindSent(Wish wish);

    void InitColor();
    void OnColorChosen();
    void OpenPicker();

    engine::Routine LoadPostures();
    engine::Routine AskForPosture();
    engine::RoutineOf<bool> Pose(Booth booth);
    static void LookAtHead(engine::Camera& camera, const Quvelo::QuveloContext& avatar);

    std::vector<ColorCell> colorCells_;
    /// The list's last colour; 0 for one that was picked.
    int color_ = 0;
    std::vector<Booth> postures_;
    std::shared_ptr<Quvelo::QuveloRendering> posed_;
    engine::RoutineHandle posing_;
    engine::RoutineHandle publishing_;
    /// Sent without an answer.
    std::vector<Wish> unanswered_;
    /// The user's faces when they were first heard of: none of them was sent from here.
    std::optional<std::set<int32_t>> former_;
};

}  // namespace QuveloHesparo
