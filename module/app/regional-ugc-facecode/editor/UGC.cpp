/*
 * Runs the template editor with its two film stages: the parts of the background on one, and on
 * the other the video recorded from them with the items that lie on it. The open panel decides
 * through Shown() which stage is played, edited and displayed, so it has to be set before that is
 * asked. Edits meet in OnEdited, which makes recordings void and raises `changed` for the visible
 * panels. RecordBackground turns the first stage into the bottom layer of the second, and
 * RecordPreview records the second. Unsaved work is found by comparing the present state with the
 * one kept at the last OnSaved.
 */
#include "module/app/regional-ugc-facecode/editor/UGC.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/SecondTap.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-ugc-facecode/editor/UGCBackgroundPanel.h"

ENGINE_COMPONENT(QuveloHesparo::UGC, "QuveloHesparo.UGC", stage, picture, playIcon, pauseIcon,
                 timeText, progress, mBoothIcon, addTip, panels)
ENGINE_CALLS(QuveloHesparo::UGC, OnPlay)
ENGINE_COMPONENT(QuveloHesparo::UGCPanel, "QuveloHesparo.UGCPanel")
ENGINE_CALLS(QuveloHesparo::UGCPanel, OnClose)

namespace QuveloHesparo {

UGC* UGC::Instance() { return engine::Scenes::First<UGC>(); }

namespace {

/// What lies on a background that became shorter is still seen, and as long as it was if there is room.
void MoveInside(FilmTime& time, int32_t length) {
    // An item from 6000 to 11000 on a film cut to 8000 keeps its 5000 and moves to 3000 to 8000.
    // One longer than the film is cut to the film's length and begins at 0, so the range of the
    // clamp is never upside down.
    const int32_t own = std::min(time.off - time.on, length);
    time.on = std::clamp(time.on, 0, length - own);
    time.off = time.on + own;
}

}  // namespace

void UGCPanel::Enable(engine::Button& button, bool isUsable) {
    constexpr float pale = 0.3F;
    button.interactable = isUsable;
    button.offAlpha = pale;
}

void UGC::OnCreate() {
    background_ = FilmStage::Create(Object());
    film_ = FilmStage::Create(Object());
    // Both stages report here, and ShowMoment asks Shown() which of them counts.
    for (FilmStage* film : {background_.Get(), film_.Get()})
        film->moved.Add(*this, [this] { ShowMoment(); });
    auto& fingers = picture->Object().Add<FilmGestures>();
    fingers.film = film_;
    fingers.maxRatio = 10;
    fingers.isLensOfScreen = true;
    fingers.alsoPlaying = true;
    fingers.edited.Add(*this, [this] { OnEdited(); });
    changed.Add(*this, [this] {
        addTip->SetActive(Shown().Length() == 0);
        // Panels that are switched off miss this; OpenPanel raises it again through Select once a
        // panel is on.
        for (const auto& panel : panels)
            if (panel->Object().Active()) panel->Refresh();
    });
}

void UGC::OnStart() {
    PopupBase::OnStart();
    // Takes the empty editor as the saved state, so that nothing counts as unsaved before the
    // first edit.
    OnSaved();
    OpenPanel(Panel::List);
}

void UGC::OnDestroy() {
    for (const auto& file : CacheFiles) engine::Files::Delete(file);
    PopupBase::OnDestroy();
}

void UGC::OnBackKeyDown() {
    // Loading swallows the key. From the list the popup's own way out applies; elsewhere the open
    // panel's OnClose decides where it leads.
    if (Loading::HasLoading()) return;
    if (panel_ == Panel::List) return PopupBase::OnBackKeyDown();
    if (IsActive() && engine::Input::TakeBackKey()) panels[size_t(panel_)]->OnClose();
}

// --- What shows ------------------------------------------------------------------------------------

void UGC::OpenPanel(Panel panel, Layer track) {
    background_->Pause();
    film_->Pause();
    // Cleared directly, not by Select(nullptr): while a track is still open, that would also
    // forget the item remembered for its layer in chosen_.
    selected_ = {};
    // Set before the lines below, since Shown() and Select depend on them.
    panel_ = panel;
    track_ = track;
    stage->SetActive(panel != Panel::List);
    // Its parts have a strip of their own.
    progress->Object().SetActive(panel != Panel::Background);
    progress->film = Shown();
    film_->loops = panel == Panel::Upload;
    SetPortrait(isPortrait_);
    for (size_t i = 0; i < panels.size(); ++i) panels[i]->Object().SetActive(i == size_t(panel));
    IgnoreSecondTap(panels[size_t(panel)]->Object());
    Shown().Seek(0);
    panels[size_t(panel)]->OnOpen();
    // Comes last, when the panel is on and open, as Select raises `changed`. If the remembered
    // item was destroyed, its Ref gives null and nothing is selected.
    Select(panel == Panel::Track ? chosen_[size_t(track)].Get() : nullptr);
}

void UGC::SetPortrait(bool isPortrait) {
    // The stages turn only when the direction changes, but the rest runs each time, because
    // OpenPanel may have switched to the other stage. The picture is fitted whole into its parent:
    // a film of 1280 by 720 in a room of 640 by 640 is scaled by 0.5 to 640 by 360.
    if (std::exchange(isPortrait_, isPortrait) != isPortrait) {
        background_->SetUpright(isPortrait);
        film_->SetUpright(isPortrait);
    }
    picture->texture = Shown().Picture();
    engine::Vector2 size = Shown().Size();
    engine::Vector2 room = engine::UiRect::Of(*picture->Object().Parent()).Size();
    engine::UiRect::Of(picture->Object())
        .SetSize(size * std::min(room.x / size.x, room.y / size.y));
}

void UGC::ShowMoment() {
    playIcon->SetActive(!Shown().IsPlaying());
    pauseIcon->SetActive(Shown().IsPlaying());
    // An empty film has a duration of 0; the lower limit avoids dividing by it.
    progress->SetSilently(float(Shown().Time() / std::max(Shown().Duration(), 0.001)));
    timeText->text = engine::Format("0:{0:00.0}", {Shown().Time()});
}

void UGC::OnPlay() { Shown().IsPlaying() ? Shown().Pause() : Shown().Play(); }

// --- Items -----------------------------------------------------------------------------------------

void UGC::Select(FilmItem* item) {
    // Track::AddFrame makes this child; items without one are passed over.
    for (FilmItem* each : film_->Items())
        if (auto* frame = each->Object().Child("Select")) frame->SetActive(each == item);
    selected_ = item;
    if (panel_ == Panel::Track) chosen_[size_t(track_)] = selected_;
    if (item) Shown().Pause();
    bool isOnFilm = item && panel_ == Panel::Track;
    // Fingers move items only on a track panel. A selected background part is known to its panel
    // alone.
    picture->Object().Get<FilmGestures>()->selected = isOnFilm ? item : nullptr;
    // The cast is unchecked and relies on the texts layer holding only FilmText items.
    if (isOnFilm && track_ == Layer::Texts) static_cast<FilmText*>(item)->Pop();
    changed.Raise();
}

void UGC::Remove(FilmItem& item) {
    if (selected_.Get() == &item) selected_ = {};
    // Destroyed at once, so that the panels refreshed by OnEdited don't find it any more.
    engine::DestroyNow(item.Object());
    OnEdited();
}

// On the background panel an edit also drops the recorded background, so call this only after a
// real change. While paused, seeking to the present time makes the stage show the new state.
void UGC::OnEdited() {
    PreviewPath.clear();
    if (panel_ == Panel::Background) DropBackground();
    // What came or went shows at once.
    if (!Shown().IsPlaying()) Shown().Seek(Shown().Time());
    changed.Raise();
}

// An empty path tells UGCBackgroundPanel::OnClose to record again. The file itself stays until
// OnDestroy, which deletes all of CacheFiles.
void UGC::DropBackground() {
    BgVideoFilePath.clear();
    mBoothIcon->Object().SetActive(false);
    for (FilmItem* former : film_->Items(Layer::Background)) engine::DestroyNow(former->Object());
}

void UGC::BoothIconByLongPressChange(bool isPressed) { mBoothIcon->color.a = isPressed ? 0.5F : 1; }

void UGC::Reset() {
    for (FilmStage* film : {background_.Get(), film_.Get()})
        for (FilmItem* item : film->Items()) engine::DestroyNow(item->Object());
    DropBackground();
    PreviewPath.clear();
    mIsModifyId = mIsModifyDraftId = "0";
    templateName.clear();
    unanswered.clear();
    former.reset();
    // Only after everything is emptied, so that the empty state becomes the saved one.
    OnSaved();
    OpenPanel(Panel::List);
}

/// With the background, whose parts aren't recorded yet while there is no film of them.
std::string UGC::Made() const {
    return engine::ToJson(Write()).Write() + BgVideoFilePath.string() +
           (BgVideoFilePath.empty() ? std::to_string(background_->Items().size()) : "");
}

bool UGC::HasUnsavedWork() const { return panel_ != Panel::List && Made() != saved_; }

// --- Recording -------------------------------------------------------------------------------------

engine::RoutineOf<std::filesystem::path> UGC::Record(engine::Ref<FilmStage> film) {
    // Gives an empty path after a failure, which the user has then been told about; callers must
    // check for it.
    engine::Ref<UGC> self(*this);
    auto loading = Loading::Create();
    // Hides the selection frame, which is part of the film's objects and would be recorded with
    // them.
    Select(nullptr);
    ProgressScope progress(Localization::Get("COMMON_SAVE_ING"));
    auto file = co_await film->Record({.file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                                       .progress = [toast = progress.toast](float share) {
                                           if (toast) toast->UpdateProgress(share);
                                       }});
    // The file is noted for deletion before it is handed on, if the editor is still there.
    if (file && self) self->CacheFiles.push_back(*file);
    if (file) co_return *file;
    engine::Log::Warning("the film wasn't recorded: " + file.Error().text);
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_TEMPORAL"));
    co_return std::filesystem::path();
}

engine::RoutineOf<bool> UGC::RecordBackground() {
    engine::Ref<UGC> self(*this);
    auto file = co_await Record(background_);
    if (file.empty() || !self) co_return false;
    BgVideoFilePath = file;
    bool isThere = co_await ShowBackground();
    if (!self || !isThere) co_return false;
    // Waits until the new video is shown, because the items have to fit the length of the film
    // with that video.
    for (FilmItem* item : film_->Items()) MoveInside(item->time, film_->Length());
    Toast::Show(Toast::Type::Success, Localization::Get("TOAST_MSG_IMAGESAVED"));
    co_return true;
}

engine::RoutineOf<bool> UGC::ShowBackground() {
    engine::Ref<UGC> self(*this);
    // Needs BgVideoFilePath to be set. BringPart destroys the video itself when it doesn't become
    // ready, so there is nothing to remove here.
    engine::Ref<FilmVideo> video = film_->Add<FilmVideo>(
        Layer::Background, [this](FilmVideo& made) { made.url = BgVideoFilePath.string(); });
    bool isThere = co_await UGCBackgroundPanel::BringPart(video);
    if (!self || !isThere) co_return false;
    mBoothIcon->Object().SetActive(true);
    UGCTimelineItem::ShowAlong(*mBoothIcon, *video->Object().Get<engine::Picture>()->texture);
    co_return true;
}

engine::RoutineOf<bool> UGC::RecordPreview() {
    engine::Ref<UGC> self(*this);
    auto file = co_await Record(film_);
    if (file.empty() || !self) co_return false;
    // Set only after a full success; the next OnEdited empties it again.
    PreviewPath = file;
    Toast::Show(Toast::Type::Info, Localization::Get("TOAST_MSG_MOIVESAVED"));
    co_return true;
}

}  // namespace QuveloHesparo
