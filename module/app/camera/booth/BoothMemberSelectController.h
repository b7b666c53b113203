#pragma once

#include <vector>

#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/lists/StockCells.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/popup/Popup.h"

/// An avatar that can take part, with its place among those who do.
class BoothMemberView : public Quvelo::UI::CollectionViewCellOf<QuveloPhotoBoothCharacter> {
public:
    engine::Ref<engine::Label> nameText;
    engine::Ref<RoundedRectangle> profileImage;
    engine::Ref<engine::Label> indexText;
    /// Shown on who takes part.
    engine::Ref<engine::SceneObject> selection;
    engine::Ref<engine::SceneObject> officalAccountBadge;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    void ShowBadge(const std::optional<QuveloOfficialAccount>& account);
};

/// Lets the user choose whose avatars take part in a booth: the user's own, those of marked friends and of others
/// that the user follows. Its result is the members in their order, none when it was cancelled.
class BoothMemberSelectController : public PopupBase<std::vector<QuveloPhotoBoothCharacter>>,
                                    public Quvelo::UI::ICollectionViewDelegate,
                                    public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    using Character = QuveloPhotoBoothCharacter;

    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::SceneObject> saveButton;
    engine::Ref<engine::SceneObject> selectedCharactersPanel;
    engine::Ref<Quvelo::UI::CollectionView> charactersCollectionView;
    engine::Ref<Quvelo::UI::CollectionView> selectedCharactersCollectionView;
    engine::Ref<TextCollectionViewCell> headerCellTemplate;
    /// What stands there when the user has marked nobody.
    engine::Ref<TextCollectionViewCell> bookmarkHeaderCellTemplate;
    engine::Ref<TextCollectionViewCell> warningCellTemplate;
    engine::Ref<BoothMemberView> characterCellTemplate;
    engine::Ref<BoothMemberView> selectedCharacterCellTemplate;

    // Set before it opens.

    QuveloBoothContent content;
    std::vector<Character> selectedCharacters;
    /// Only the user's own avatars move as the user does.
    bool useActionMode = false;

    // Its buttons.
    void Save();
    void Cancel() { Close(); }

    /// Takes part, or no longer; changes nothing when the booth is full.
    void SelectCharacter(const Character& character);
    /// From 0; -1 for who doesn't take part.
    int IndexOf(const Character& character) const;

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

protected:
    void OnOpened() override;

private:
    /// A title, or somebody.
    struct Row {
        engine::Ref<Quvelo::UI::CollectionViewCell> cell;
        std::any data;
    };
    engine::Routine Load();
    engine::Routine FindBooth();
    engine::RoutineOf<QuveloPhotoBoothCharacters> FindCharacters() const;
    void AddCharacters(const std::string& title, const std::vector<Character>& characters);
    void Show();

    std::vector<Row> allContents_;
};
