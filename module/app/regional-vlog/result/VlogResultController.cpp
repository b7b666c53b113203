/*
 * Builds the film from a template and the user's choices, shows it and leads through the panels
 * that change and save it. Make calls Begin, which waits for the background video, then Build,
 * which adds the template's layers, and then adds the clips and waits until at least one can be
 * shown; WaitForOthers looks after the rest. shown_ is the stage on screen, either film_ or the
 * grid around it, and playing, progress and layout all go by it, so stages are switched through
 * Watch. A panel is left through Leaving, which asks it first and then opens the next one or
 * closes the page.
 */
#include "module/app/regional-vlog/result/VlogResultController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/SecondTap.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-vlog/film/FilmRecords.h"
#include "module/app/regional-vlog/film/FilmSticker.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::VlogResultController, "QuveloHesparo.VlogResultController", picture,
                 playIcon, pauseIcon, progress, leftTime, rightTime, clips, texts, photos, save,
                 textNavBtn, pipNavBtn)
ENGINE_CALLS(QuveloHesparo::VlogResultController, OnPlay, OnTexts, OnPhotos, OnConfirm, OnCancel)

namespace QuveloHesparo {

using Layer = FilmStage::Layer;

namespace {

/// Above the tools of a panel.
constexpr float usualRoom = 452;

/// Whole minutes and seconds.
std::string Label(double seconds) {
    // Fractions are cut off and there are no hours: 75.9 gives "01:15" and 3700 gives "61:40".
    int whole = int(seconds);
    return engine::Format("{0:00}:{1:00}", {whole / 60, whole % 60});
}

}  // namespace

// --- Making it -------------------------------------------------------------------------------------

engine::RoutineOf<bool> VlogResultController::Begin() {
    // Gives false if the page has gone or the background didn't load; in the second case it has
    // already closed the page and told the user.
    engine::Ref<VlogResultController> self(*this);
    Quvelo::StopwatchLogger stopwatch("ResultPage => LoadData");
    film_ = FilmStage::Create(Object());
    // Fit reads shown_, so a stage must be set before the width is watched below.
    Watch(*film_);
    engine::Watch(*this, [this] { return ColumnWidth(); }, [this](float) { Fit(); });
    engine::Ref<FilmVideo> video =
        film_->Add<FilmVideo>(Layer::Background, [this](FilmVideo& made) {
            made.url = VLogController::GetVideoURL(content_.bgVideoUrl, false);
        });
    constexpr double patience = 30;
    double end = engine::Time::Real() + patience;
    // Ends when the video is ready, has failed or has gone, or after 30 seconds of real time.
    co_await engine::Until([&] {
        return !video || video->IsReady() || !video->error.empty() || engine::Time::Real() > end;
    });
    if (!self) co_return false;
    // Covers a timeout as well as a failure; after a timeout the error text in the log is empty.
    if (!video->IsReady()) {
        engine::Log::Warning("the film's background can't be shown: " + video->error);
        Close();
        VLogController::ShowErrorMsgBox();
        co_return false;
    }
    // The background's shape decides how the whole film is held, and a square one counts as
    // upright. The texture can be measured only now that the video is ready.
    const engine::Texture& shown = *video->Object().Get<engine::Picture>()->texture;
    film_->SetUpright(shown.Height() >= shown.Width());
    co_return true;
}

void VlogResultController::Build(const VLogContentDetail& detail) {
    for (const VLogPIPInfo& place : detail.pipInfo)
        FilmRecords::Read(place, film_->Add<FilmPicture>(Layer::Photos));
    for (const VLogStickerInfo& sticker : detail.stickerInfo) {
        auto& item = film_->Add<FilmSticker>(
            Layer::Stickers, [&](FilmSticker& added) { added.stickerId = sticker.stickerId; });
        FilmRecords::Read(sticker, item);
    }
    for (const VLogTextInfo& text : detail.textInfo)
        FilmRecords::Read(text, film_->Add<FilmText>(Layer::Texts));

    // In this mode a second stage shows film_ through a FilmCopy. It has no clips of its own, so
    // edits to film_ appear in it too.
    constexpr int32_t inGrid = 2;
    if (content_.sudoku == inGrid) {
        grid_ = FilmStage::Create(Object());
        grid_->SetUpright(true);
        grid_->loops = true;
        grid_->Add<FilmCopy>(Layer::Background, [this](FilmCopy& copy) {
            copy.film = film_;
            copy.grid = 3;
        });
    }
    Fingers().film = film_;
    Watch(*film_);
    // Both stages report their progress, since either may be the one on screen; grid_ is empty for
    // a film without a grid.
    for (const auto& film : {film_, grid_})
        if (film) film->moved.Add(*this, [this] { ShowMoment(); });
    textNavBtn->SetActive(!detail.textInfo.empty());
    pipNavBtn->SetActive(!detail.pipInfo.empty());
}

engine::RoutineOf<bool> VlogResultController::Make(VLogContentDetail detail,
                                                   std::vector<Slot> slots) {
    engine::Ref<VlogResultController> self(*this);
    Quvelo::StopwatchLogger stopwatch("InitVLogRenderer");
    content_ = detail.data;
    ProgressScope progress(Localization::Get("VLOG_PROGRESS_CREATE"));
    bool hasBegun = co_await Begin();
    if (!self || !hasBegun) co_return false;
    Build(detail);
    for (const Slot& slot : slots) {
        auto& clip = film_->Add<VlogDataInfo>(Layer::Clips);
        FilmRecords::Read(slot.info, clip);
        // The first choice is kept under the clip's address, so that First can still give it after
        // the user has chosen something else.
        first_[&clip] = slot.choice;
        clip.Choose(slot.choice);
    }
    // A single one that comes so late is filmed while the others' time passes.
    constexpr int32_t late = 2000;
    // With one slot and a timeOn of 2500 the page opens without waiting for the clip; at exactly
    // 2000 it still waits.
    bool canWait = slots.size() == 1 && slots[0].info.timeOn > late;
    // One clip with a booth is enough to go on. Otherwise the wait lasts until all clips are
    // ready, which may also mean that none of them got a booth. The page is tested first because
    // Clips reads its film.
    co_await engine::Until([&] {
        return !self || canWait || std::ranges::any_of(Clips(), &VlogDataInfo::Booth) ||
               std::ranges::all_of(Clips(), &VlogDataInfo::IsReady);
    });
    if (!self) co_return false;
    // Also reached without any slots, since all_of and none_of both hold for an empty list.
    if (!canWait && std::ranges::none_of(Clips(), &VlogDataInfo::Booth)) {
        TellMissing();
        co_return false;
    }
    for (const auto& panel : {clips, texts, photos, save}) panel->OnFilm();
    bool hasPhotos = !detail.pipInfo.empty();
    OpenPanel(hasPhotos ? *photos : *clips);
    // OpenPanel pauses what is shown, so playing has to start after it. A film with photos opens
    // paused at their panel instead.
    if (!hasPhotos) film_->Play();
    engine::Json arguments = engine::Json::Object();
    arguments.Set("popupPlayFunc", hasPhotos ? 1 : 0).Set("templateId", content_.baseId);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.use", arguments);
    engine::Dispatcher::Start(WaitForOthers(*this), *this);
    co_return true;
}

// The cast holds because Make puts nothing but VlogDataInfo into this layer.
std::vector<VlogDataInfo*> VlogResultController::Clips() const {
    std::vector<VlogDataInfo*> clips;
    for (FilmItem* item : film_->Items(Layer::Clips))
        clips.push_back(static_cast<VlogDataInfo*>(item));
    return clips;
}

/// While the user chooses somebody else, nothing is told about the former one.
engine::Routine VlogResultController::WaitForOthers(engine::Ref<VlogResultController> self) {
    co_await engine::Until([&] {
        return self->IsActive() && std::ranges::all_of(self->Clips(), &VlogDataInfo::IsReady);
    });
    // A single clip without a booth is enough for the message, but TellMissing closes the page
    // only if no clip has one.
    if (!std::ranges::all_of(self->Clips(), &VlogDataInfo::Booth)) self->TellMissing();
}

void VlogResultController::TellMissing() {
    Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
    if (std::ranges::none_of(Clips(), &VlogDataInfo::Booth)) Close();
}

// The clip must be one that Make added, as only those have an entry.
const VlogChoice& VlogResultController::First(const FilmItem& clip) const {
    return first_.at(&clip);
}

// --- Its panels ------------------------------------------------------------------------------------

FilmGestures& VlogResultController::Fingers() const {
    return *picture->Object().Get<FilmGestures>();
}

// The pause comes before Watch, which replaces shown_; otherwise the former stage would play on
// unseen. The save panel shows the whole result, the others the plain film they edit.
void VlogResultController::OpenPanel(ResultPanel& panel) {
    shown_->Pause();
    Watch(&panel == save.Get() ? Whole() : *film_);
    for (const auto& each : {clips, texts, photos, save})
        each->Object().SetActive(each.Get() == &panel);
    IgnoreSecondTap(panel.Object());
    panel_ = panel;
    panel.OnOpen();
}

void VlogResultController::OnBackKeyDown() {
    // The key is taken last, so while the page is inactive or something is loading it isn't used
    // up here.
    if (IsActive() && !Loading::HasLoading() && engine::Input::TakeBackKey()) OnCancel();
}

// While a panel is still answering, for example during the check of the texts, further taps are
// ignored.
void VlogResultController::Leave(bool isConfirmed) {
    if (!panel_) return Close();
    if (leaving_.Done()) leaving_ = engine::Dispatcher::Start(Leaving(*this, isConfirmed), *this);
}

// isConfirmed only decides which question the panel is asked, not where it leads. False keeps the
// panel open; after true, the clips lead to saving, saving closes the page, and the other panels
// lead back to the clips.
engine::Routine VlogResultController::Leaving(engine::Ref<VlogResultController> self,
                                              bool isConfirmed) {
    engine::Ref<ResultPanel> panel = self->panel_;
    bool isOver = co_await (isConfirmed ? panel->OnConfirm() : panel->OnCancel());
    if (!self || !isOver) co_return;
    if (panel == self->save) co_return self->Close();
    self->OpenPanel(panel == self->clips ? *self->save : *self->clips);
}

// isChanged_ stands for edits already accepted, HasEdits for those in the open panel that are not
// yet confirmed.
bool VlogResultController::HasUnsavedWork() const {
    return isChanged_ || (panel_ && panel_->HasEdits());
}

// --- What is seen ----------------------------------------------------------------------------------

void VlogResultController::Watch(FilmStage& film) {
    // Must come first, as the lines below and Fit go by it.
    shown_ = film;
    // In the grid it stops at its end, so that the grid gets to its own and both begin anew.
    film_->loops = shown_ == film_;
    progress->film = film;
    picture->texture = film.Picture();
    Fit();
}

/// Of what has the panels.
float VlogResultController::ColumnWidth() const {
    return engine::UiRect::Find(*clips->Object().Parent())->Width();
}

/// Above the panels and an open sheet; held wide, beside them.
void VlogResultController::Fit() {
    constexpr float side = 28;
    constexpr float top = 112;
    constexpr float gap = 20;
    engine::SceneObject& room = *picture->Object().Parent();
    // Without a sheet the size is zero and the usual room applies. Held upright, a sheet 500 high
    // leaves 500 + 20 = 520 below the picture, more than the usual 452.
    auto sheet = sheet_ ? engine::UiRect::Find(*sheet_)->Size() : engine::Vector2();
    engine::RectForm form = engine::UiRect::Of(room).Form();
    form.Fill(UprightLook::IsUpright(room)
                  ? engine::Vector4(side, std::max(sheet.y + gap, usualRoom), side, top)
                  : engine::Vector4(side, side, std::max(sheet.x, ColumnWidth()) + side, side));
    engine::UiRect::Of(room).SetForm(form);
    // Read after the new form is set, because the picture is measured against it. The smaller
    // ratio keeps the proportions: a film of 1080 x 1920 in a space of 600 x 800 is scaled by 800
    // / 1920 and becomes 450 x 800.
    engine::Vector2 space = engine::UiRect::Of(room).Size();
    engine::Vector2 size = shown_->Size();
    engine::UiRect::Of(picture->Object())
        .SetSize(size * std::min(space.x / size.x, space.y / size.y));
}

// Keeps the picture clear of the popup's sheet until the popup closes. The sheet's size is
// watched, so the picture is fitted again whenever it changes, and clearing sheet_ on closing
// gives the room back.
void VlogResultController::MakeRoom(Popup& popup) {
    sheet_ = popup.Object().Child("Sheet");
    // Some get lower once they know the screen. It may go before them.
    engine::Ref self(*this);
    engine::Watch(
        popup,
        [self] {
            return self && self->sheet_ ? engine::UiRect::Of(*self->sheet_).Size()
                                        : engine::Vector2();
        },
        [self](engine::Vector2) {
            if (self) self->Fit();
        });
    popup.OnPopupClosing()->Add(*this, [this] {
        sheet_ = nullptr;
        Fit();
    });
}

void VlogResultController::ShowMoment() {
    if (!shown_->IsWaiting()) {
        // waiting_ is created once when the stage begins to wait and kept through later calls, so
        // it spans the whole pause until the stage goes on.
        waiting_.reset();
    } else if (!waiting_) {
        waiting_.emplace();
    }
    playIcon->SetActive(!shown_->IsPlaying());
    pauseIcon->SetActive(shown_->IsPlaying());
    // The lower bound keeps an empty film from dividing by zero; its progress is then 0.
    double length = std::max(shown_->Duration(), 0.001);
    progress->SetSilently(float(shown_->Time() / length));
    leftTime->text = Label(shown_->Time());
    // The length is rounded while the running time is cut off: a film of 14.6 seconds shows
    // "00:15" here, and "00:14" on the left at its end.
    rightTime->text = Label(std::round(shown_->Duration()));
}

void VlogResultController::OnPlay() { shown_->IsPlaying() ? shown_->Pause() : shown_->Play(); }

}  // namespace QuveloHesparo
