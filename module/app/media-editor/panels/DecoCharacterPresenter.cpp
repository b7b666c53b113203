/*
 * Lets the user pick a booth and its members, then puts them into the picture as an avatar or
 * changes the one already there. A tap on a booth and the button for the members both build a
 * wished ARContent and hand it to Choose, which asks for the members and places the result.
 * Whether selectedCharacter still holds an avatar decides the rest: without one the popup closes
 * with the booth before placing, with one it stays open and refreshes its member row. Both
 * selectedCharacter and option have to be set before opening, as OnOpened reads them.
 */
#include "module/app/media-editor/panels/DecoCharacterPresenter.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/media-editor/decoration/PlacedAvatars.h"

ENGINE_COMPONENT(DecoCharacterPresenter, "DecoCharacterPresenter", decoType, collectionView,
                 cellTemplate, keywordTab, selectedMemberStatus, memberThumb, selectedMemberCount,
                 closeText)
ENGINE_CALLS(DecoCharacterPresenter, OnChangeMember, Cancel)

QuveloBoothContentVisibility DecoCharacterPresenter::Places() const {
    using enum QuveloBoothContentVisibility;
    return option == CharacterSelectionOption::ARCamera ? ARCamera : Camera;
}

engine::RoutineOf<std::vector<std::string>> DecoCharacterPresenter::Keywords() {
    const engine::Json& document = co_await QuveloContentVersions::BoothKeywords();
    co_return engine::FromJson<std::vector<std::string>>(document["json"]);
}

// Null when no object was given, when it has gone, or when it carries no ARBoothContent. The
// callers treat all three alike, as having no avatar to change.
std::shared_ptr<ARContent> DecoCharacterPresenter::Present() const {
    auto* held = selectedCharacter ? selectedCharacter->Get<ARBoothContent>() : nullptr;
    return held ? held->content() : nullptr;
}

void DecoCharacterPresenter::OnOpened() {
    useActionMode = option == CharacterSelectionOption::OnlyMyCharacter;
    ShowMembers();
    // What is chosen for it stays.
    if (selectedCharacter) closeText->text = Localization::Get("COMMON_CONFIRM_COMPLETE");
    DecoBoothPresenter::OnOpened();
}

// Selecting a tab has marked the present booth without scrolling; this second call also jumps to
// it.
void DecoCharacterPresenter::OnTabs() { ShowPresent(true); }

std::optional<std::string> DecoCharacterPresenter::PresentId() const {
    auto present = Present();
    return present ? std::optional(present->BoothContent.id) : std::nullopt;
}

void DecoCharacterPresenter::ShowMembers() {
    auto present = Present();
    selectedMemberStatus->SetActive(present != nullptr);
    if (present)
        BoothMembers::Show(present->SelectedCharacters, *selectedMemberCount, *memberThumb);
}

// --- Another booth, other members ------------------------------------------------------------------

void DecoCharacterPresenter::Apply(const Content& booth, const Asset& /*asset*/) {
    ARContent wish{.BoothContent = *booth};
    if (auto present = Present()) wish.SelectedCharacters = present->SelectedCharacters;
    if (useActionMode) wish.Mode = ARContent::ContentMode::Action;
    // Not run by the popup's own Start, because Choose still has to place the avatar after it has
    // closed the popup.
    KivraAdapter::Start(Choose(*this, std::move(wish), BoothMembers::Question::NewBooth));
}

void DecoCharacterPresenter::OnChangeMember() {
    using enum BoothMembers::Question;
    auto present = Present();
    if (!present || !IsTouchable()) return;
    KivraAdapter::Start(Choose(*this, *present, useActionMode ? OnlyMine : OtherMembers));
}

/// Goes on when the popup has closed.
engine::Routine DecoCharacterPresenter::Choose(engine::Ref<DecoCharacterPresenter> self,
                                               ARContent wish, BoothMembers::Question question) {
    auto members = co_await BoothMembers::Ask(wish.BoothContent, wish.SelectedCharacters, question);
    if (!self || self->IsClosing()) co_return;
    if (!members) co_return self->ShowPresent();
    wish.SelectedCharacters = std::move(*members);
    // Looked up again after the question, since the avatar may have gone meanwhile; the wish is
    // then placed as a new one.
    auto former = self->Present();
    // Has to come before Put, which moves wish away while the result still needs its booth.
    if (!former) self->Close(std::make_shared<QuveloBoothContent>(wish.BoothContent));
    auto content = co_await PlacedAvatars::Put(std::move(wish), former);
    if (!content && self) self->ShowPresent();
    if (!content) co_return;
    PlacedAvatars::Notify(*content);
    // Beside the open list the user sees it, and a message would lie on the tiles.
    if (former) {
        if (self) self->ShowMembers();
        co_return;
    }
    // That a photo becomes a film is told alone.
    if (!Toast::IsAnyToastShowing())
        Toast::Show(Toast::Type::Info, Localization::Get("CC_TOAST_CAMERA_MEMBER"));
}
