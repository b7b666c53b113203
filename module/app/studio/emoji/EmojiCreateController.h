#pragma once

#include <map>
#include <optional>
#include <set>

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO/wardrobe/QuveloSticker.h"
#include "module/app/popup/Popup.h"
#include "module/app/studio/emoji/StickerTransformController.h"
#include "module/app/studio/shop/QuveloContentCellView.h"

/// Makes a sticker of the user's avatar, or changes one: a pose, an expression, a background and decorations. True once the service
/// has it.
class EmojiCreateController : public PopupBase<bool>, public Quvelo::UI::ICollectionViewDelegate {
public:
    using Content = std::shared_ptr<const QuveloContent>;

    /// The one that is changed; before the popup has opened.
    std::optional<Quvelo::QuveloSticker> InitSticker;

    // --- Its parts, set in the template

    /// How far the avatar stands from its usual place, and how it is turned.
    engine::Ref<engine::Slider> DistanceSlider;
    engine::Ref<engine::Slider> RotationSlider;
    /// Shows the avatar, between the next two.
    engine::Ref<engine::Picture> previewImage;
    engine::Ref<engine::Picture> backgroundImage;
    engine::Ref<engine::UiRect> foregroundPanel;
    engine::Ref<StickerTransformController> stickerTransform;
    engine::Shared<engine::Template> saveController;
    engine::Ref<Quvelo::UI::CollectionView> collectionView;
    engine::Ref<QuveloRenderedContentCellView> cellTemplate;
    engine::Ref<QuveloPoseContentCellView> poseCellTemplate;
    /// Toggles with a `QuveloContentCategory` each.
    engine::Ref<engine::SceneObject> categories;
    /// Of phones that recognise faces.
    engine::Ref<engine::SceneObject> faceTrackingButton;

    // --- Its controls

    void Save();
    void FitCharacterPosition();
    void ShowFacialCapture();

    EmojiCreateController();
    ~EmojiCreateController() override;
    bool HasUnsavedWork() const override;
    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    void OnClosing() override;

private:
    class Stage;

    engine::Routine Begin();
    engine::Routine LoadContents();
    void ShowCategory(const std::string& category);
    const std::vector<Content>& Contents() const;
    void OnSelectContent(const Content& content);
    void Apply(engine::RoutineHandle& latest, engine::Routine choice);
    engine::Routine ApplyPose(std::string path);
    engine::Routine ApplyFacialExpressions(std::string path);
    engine::Routine ApplyBackground(std::string path);
    engine::Routine ApplySticker(Content content,
                                 std::optional<Quvelo::QuveloSticker::Decoration> decoration);
    void InitializeInitSticker();
    engine::Routine PlaceDecorations(std::vector<Quvelo::QuveloSticker::Decoration> decorations);
    /// Rests at 0 when it comes near, with a short pulse.
    static float Snapped(engine::Slider& slider, float value, float near, bool& snaps);
    void UpdateZDistance(float value);
    void UpdateRotation(float value);
    engine::Routine MoveToFit();
    engine::Routine CaptureFace();
    engine::Routine OnSave();
    /// A new one may be there although nobody answered. Its id, or ""; none when that can't be told now.
    engine::RoutineOf<std::optional<std::string>> FindSent();
    Quvelo::QuveloSticker Description() const;

    std::unique_ptr<Stage> stage_;
    /// What is to be saved.
    Quvelo::QuveloSticker sticker_;
    /// A new one, each time that it was sent without an answer: the service may have it.
    std::vector<std::string> unanswered_;
    /// The user's stickers when they were first heard of: none of them was sent from here.
    std::optional<std::set<std::string>> former_;
    /// As it was opened; empty until all of it is there.
    std::string opened_;
    /// By category, in the catalogue's order.
    std::map<std::string, std::vector<Content>> emojiContents_;
    std::string category_;
    engine::RoutineHandle expression_;
    engine::RoutineHandle pose_;
    engine::RoutineHandle background_;
    bool isSaving_ = false;
    bool snapDistance_ = true;
    bool snapRotation_ = true;
};
