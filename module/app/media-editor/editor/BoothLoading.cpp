/*
 * Brings a booth into the editor and lets its members be changed afterwards. Loading places the
 * booth, shows it on the stage, then fetches what surrounds it and lifts the overlay; a change of
 * members replaces the booth and shows it again through the same Show. Both are routines that wait
 * often, and the editor may close during a wait, so they check for that before they go on. The
 * booth they share, booth_, is empty until the placing has succeeded.
 */
#include "module/app/media-editor/editor/BoothLoading.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/KIVRA/ACConst.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/ar/BoothJson.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(BoothLoading, "BoothLoading", memberButton, memberPhoto, memberCount, banner,
                 isProfile)
ENGINE_CALLS(BoothLoading, OnMembers)

using State = MediaFileEditor::BoothState;

void BoothLoading::Begin(std::function<void()> shown) {
    engine::Dispatcher::Start(Load(*this, std::move(shown)), *this);
}

bool BoothLoading::IsVideo() const {
    return !isProfile && booth_->BoothContent.BoothType() != QuveloBoothConstants::BoothType::PHOTO;
}

engine::RoutineOf<IPlacementController::Content> BoothLoading::Place() {
    // The scheme has to carry a booth; it is a reference, so the changes below stay in the
    // editor's own precondition.
    QuveloBoothContent& content = *Editor().PreConditionFromScheme.BoothContent;
    auto more = BoothJson::Of(content);
    // Characters named in the booth's JSON take the place of the default ones; an empty list
    // leaves those alone.
    if (more && !more->characters.empty()) content.defaultCharacterHashCodes = more->characters;
    if (isProfile) {
        // A profile picture is square, and its avatars can be moved even if the booth would lock
        // them.
        content.aspectRatio = 1;
        content.lockTransforms = false;
    }
    // What the user saves is transparent around the avatars.
    engine::Color behind = isProfile ? engine::Color{1, 1, 1, 1} : engine::Color();
    KivraAdapter::Get<IBgController>()->SetBackground(Backdrop::Of(behind));
    ForgetChanges();
    bool isFine = !isProfile && PreferenceUtils::SettingsHighQualityBoothContent().Value();
    return KivraAdapter::Get<IPlacementController>()->AddObjectOnPlane(
        {.BoothContent = content,
         .SelectedCharacters = Editor().Members,
         .Mode = ARContent::ContentMode::Booth,
         .HighQuality = isFine});
}

/// What a booth brings is no change of the user's: until all is there, anybody may leave.
void BoothLoading::ForgetChanges() const {
    // Both marks go together: one makes the editor ask before leaving, the other says that the
    // picture has changed.
    Editor().AskConfirmBack = false;
    KivraAdapter::Get<IRenderController>()->HasRenderDirty = false;
}

engine::Routine BoothLoading::Load(engine::Ref<BoothLoading> self, std::function<void()> shown) {
    // Lives in the routine until it is disposed of, so it covers the stage during all the waits up
    // to there.
    auto overlay = Loading::Create("LoadBoothFromPreCondition");
    self->booth_ = co_await self->Place();
    if (self->Editor().IsClosing()) co_return;
    if (!self->booth_) {
        // The overlay goes first, so that it doesn't cover the message the user has to answer.
        overlay.Dispose();
        co_await MessageBox::Ask("", Localization::Get("COMMON_ERROR_TEMPORAL"),
                                 Localization::OK());
        self->Editor().Close("OnOpened");
        co_return;
    }
    self->Show();
    shown();
    // Forgotten here for the booth itself, and once more after ShowMore, whose loading may set the
    // marks again.
    self->ForgetChanges();
    if (!self->isProfile) self->Editor().guideBox->ShowIfNeed(MediaFileEditor::BoothMembers);
    if (!self->isProfile) co_await self->ShowMore();
    if (self->Editor().IsClosing()) co_return;
    self->ForgetChanges();
    overlay.Dispose();

    auto& content = self->booth_->BoothContent.content;
    if (self->isProfile || !content) co_return;
    // The notices may have come after the booth.
    QuveloContents::ResolvePopup(*content);
    if (content->Popup) co_await MessageBox::ShowNotices({*content->Popup});
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(
        {Quvelo::Services::QuestCode::A_004});
}

/// What its maker has set around it, and its banner.
engine::Routine BoothLoading::ShowMore() {
    const QuveloBoothContent& content = booth_->BoothContent;
    // Place has used only the characters from this JSON; here the rest is loaded, after the booth
    // can already be seen.
    if (auto more = BoothJson::Of(content)) co_await more->Load();
    if (Editor().IsClosing()) co_return;
    Editor().SendAnalyticsData(IsVideo(), State::original);
    banner->ShowFor(content);
    QuveloAnalytics::CustomEvent(
        "loadingtime_create_editor_booths",
        engine::Json::Object()
            .Set("boothId", content.content ? content.content->id : "")
            .Set("totalStartupTime", engine::Time::Real() - Editor().openedAt));
}

void BoothLoading::Show() {
    memberButton->SetActive(!isProfile);
    // Runs after a change of members too, so nothing here may rely on being called just once.
    BoothMembers::Show(Editor().Members, *memberCount, *memberPhoto);
    auto picture = booth_->BaseGo->Get<ARBoothContent>()->Picture();
    auto* stage = Object().Get<EditStage>();
    if (!picture || !stage) return;
    // Set before ShowBooth, so that the stage has the size for photos when it takes the booth;
    // videos keep the stage's own.
    if (!IsVideo()) stage->shorterSide = KIVRA::ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE();
    // With locked transforms the stage gets no object to move.
    stage->ShowBooth(*booth_->Booth(), picture,
                     booth_->BoothContent.lockTransforms ? nullptr : booth_->BaseGo.Get());
    if (!IsVideo()) return;
    constexpr float atLeast = 5;
    auto* video = KivraAdapter::Get<IVideoController>();
    // The clock takes its length from the booth, so it has to be set again for each new one, and
    // before playing.
    video->SetDuration(double(booth_->Booth()->GetDuration(atLeast)));
    video->Play();
}

// --- Who takes part --------------------------------------------------------------------------------

void BoothLoading::OnMembers() {
    // Before the booth stands there is nothing to replace, and the routine below reads booth_
    // without asking.
    if (!booth_ || Editor().CheckExistButtonEvent()) return;
    engine::Dispatcher::Start(ChangeMembers(*this), *this);
}

/// The former ones go when the new ones stand.
engine::Routine BoothLoading::ChangeMembers(engine::Ref<BoothLoading> self) {
    auto members = co_await BoothMembers::Ask(self->booth_->BoothContent, self->Editor().Members,
                                              BoothMembers::Question::OtherMembers);
    // Closed meanwhile, it has no session any more.
    if (!members || self->Editor().IsClosing()) co_return;
    // Works on a copy: if the replacing fails, booth_ and the editor's members still describe the
    // booth that is there.
    ARContent wish = *self->booth_;
    wish.BoothContent.IsChanged = true;
    wish.SelectedCharacters = *members;
    auto booth = co_await KivraAdapter::Get<IPlacementController>()->ReplaceObjectOnPlane(
        self->booth_, std::move(wish));
    if (!booth || self->Editor().IsClosing()) co_return;
    self->booth_ = booth;
    self->Editor().Members = std::move(*members);
    // Unlike what loading brings, this is the user's own change, so leaving asks first.
    self->Editor().AskConfirmBack = true;
    auto* clock = KivraAdapter::Get<IVideoController>();
    // Read before the clock is moved, so that the jump to the start of the trimmed part can't
    // alter the answer.
    const bool wasPlaying = clock->IsPlaying();
    clock->ShowAt(clock->trim.begin);
    if (wasPlaying) clock->Play();
    self->Show();
    self->Editor().SendAnalyticsData(self->IsVideo(), State::change);
}
