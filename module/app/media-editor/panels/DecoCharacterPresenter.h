#pragma once

#include "engine/ui/Label.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/media-editor/panels/DecoBoothPresenter.h"

enum class CharacterSelectionOption : int32_t { Camera, ARCamera, OnlyMyCharacter };

/// Puts avatars into the picture: a booth whose members the user chooses. Over one that stands there it changes that one,
/// and stays open.
class DecoCharacterPresenter : public DecoBoothPresenter {
public:
    // Set before it opens.

    /// Null for a new one.
    engine::Ref<engine::SceneObject> selectedCharacter;
    CharacterSelectionOption option = CharacterSelectionOption::Camera;

    // Of the template: who takes part in the one that is changed.

    engine::Ref<engine::SceneObject> selectedMemberStatus;
    engine::Ref<RoundedRectangle> memberThumb;
    engine::Ref<engine::Label> selectedMemberCount;
    /// Of the button that closes it.
    engine::Ref<engine::Label> closeText;

    void OnChangeMember();

protected:
    QuveloBoothContentVisibility Places() const override;
    /// Those that the service has chosen for pictures.
    engine::RoutineOf<std::vector<std::string>> Keywords() override;
    void OnOpened() override;
    void OnTabs() override;
    void Apply(const Content& booth, const Asset& asset) override;
    std::optional<std::string> PresentId() const override;

private:
    static engine::Routine Choose(engine::Ref<DecoCharacterPresenter> self, ARContent wish,
                                  BoothMembers::Question question);
    std::shared_ptr<ARContent> Present() const;
    void ShowMembers();
};
