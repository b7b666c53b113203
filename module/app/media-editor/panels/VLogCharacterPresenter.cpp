/*
 * Applying a booth starts a coroutine that waits under a loading overlay for the proposed members,
 * closes the popup and then raises OnChosen with the booth and them.
 */
#include "module/app/media-editor/panels/VLogCharacterPresenter.h"

#include "engine/base/Record.h"
#include "module/app/camera/booth/BoothMembers.h"

ENGINE_COMPONENT(VLogCharacterPresenter, "VLogCharacterPresenter", decoType, collectionView,
                 cellTemplate, keywordTab, useActionMode)
ENGINE_CALLS(VLogCharacterPresenter, Cancel)

void VLogCharacterPresenter::Apply(const Content& booth, const Asset& /*asset*/) {
    Start(Choose(*this, booth));
}

// The booth comes by value, because the coroutine outlives the reference that Apply was given.
engine::Routine VLogCharacterPresenter::Choose(engine::Ref<VLogCharacterPresenter> self,
                                               Content booth) {
    Loading::LoadingScope overlay;
    auto members = co_await BoothMembers::Propose(booth->maxUserCount);
    self->Close(booth);
    self->OnChosen.Raise({.BoothContent = *booth, .SelectedCharacters = std::move(members)});
}
