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
    int whole = int(seconds);
    return engine::Format("{0:00}:{1:00}", {whole / 60, whole % 60});
}

}  // namespace

// --- Making it -------------------------------------------------------------------------------------

void VlogResultController::Build(const VLogContentDetail& detail) {
    film_ = FilmStage::Create(Object());
    film_->SetUpright(content_.portrait);
    film_->loops = true;
    auto& background = film_->Add<FilmVideo>(Layer::Background, [this](FilmVideo& video) {
        video.url = VLogController::GetVideoURL(content_.bgVideoUrl, false);
    });
    engine::Dispatcher::Start(WaitForVideo(*this, background), *this);
    for (const VLogPIPInfo& place : detail.pipInfo)
        FilmRecords::Read(place, film_->Add<FilmPicture>(Layer::Photos));
    for (const VLogStickerInfo& sticker : detail.stickerInfo) {
        auto& item = film_->Add<FilmSticker>(
            Layer::Stickers, [&](FilmSticker& added) { added.stickerId = sticker.stickerId; });
        FilmRecords::Read(sticker, item);
    }
    for (const VLogTextInfo& text : detail.textInfo)
        FilmRecords::Read(text, film_->Add<FilmText>(Layer::Texts));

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
    for (const auto& film : {film_, grid_})
        if (film) film->moved.Add(*this, [this] { ShowMoment(); });
    textNavBtn->SetActive(!detail.textInfo.empty());
    pipNavBtn->SetActive(!detail.pipInfo.empty());
}

engine::Routine VlogResultController::WaitForVideo(engine::Ref<VlogResultController> self,
                                                   engine::Ref<FilmItem> background) {
    Quvelo::StopwatchLogger stopwatch("ResultPage => LoadData");
    auto* video = static_cast<FilmVideo*>(background.Get());
    constexpr double patience = 30;
    double end = engine::Time::Real() + patience;
    co_await engine::Until(
        [&] { return video->IsReady() || !video->error.empty() || engine::Time::Real() > end; });
    if (!video->IsReady()) {
        engine::Log::Warning("the film's background can't be shown: " + video->error);
        self->Close();
        co_return VLogController::ShowErrorMsgBox();
    }
    self->ShowMoment();
    bool hasPhotos = !self->film_->Items(Layer::Photos).empty();
    engine::Json arguments = engine::Json::Object();
    arguments.Set("popupPlayFunc", hasPhotos ? 1 : 0).Set("templateId", self->content_.baseId);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.template.use", arguments);
}

engine::RoutineOf<bool> VlogResultController::Make(VLogContentDetail detail,
                                                   std::vector<Slot> slots) {
    engine::Ref<VlogResultController> self(*this);
    Quvelo::StopwatchLogger stopwatch("InitVLogRenderer");
    content_ = detail.data;
    Build(detail);
    ProgressScope progress(Localization::Get("VLOG_PROGRESS_CREATE"));
    std::vector<engine::Answer<>> answers;
    for (const Slot& slot : slots) {
        auto& clip = film_->Add<VlogDataInfo>(Layer::Clips);
        FilmRecords::Read(slot.info, clip);
        first_[&clip] = slot.choice;
        answers.push_back(clip.Choose(slot.choice));
    }
    auto isFilled = [](const engine::Answer<>& answer) { return answer.Ready() && answer.Get(); };
    auto isOver = [](const engine::Answer<>& answer) { return answer.Ready(); };
    // A single one that comes so late is filmed while the others' time passes.
    constexpr int32_t late = 2000;
    bool canWait = slots.size() == 1 && slots[0].info.timeOn > late;
    co_await engine::Until([&] {
        return canWait || std::ranges::any_of(answers, isFilled) ||
               std::ranges::all_of(answers, isOver);
    });
    if (!self || (!canWait && !std::ranges::any_of(answers, isFilled))) co_return false;
    for (const auto& panel : {clips, texts, photos, save}) panel->OnFilm();
    bool hasPhotos = !detail.pipInfo.empty();
    OpenPanel(hasPhotos ? *photos : *clips);
    if (!hasPhotos) film_->Play();
    co_return true;
}

const VlogChoice& VlogResultController::First(const FilmItem& clip) const {
    return first_.at(&clip);
}

// --- Its panels ------------------------------------------------------------------------------------

FilmGestures& VlogResultController::Fingers() const {
    return *picture->Object().Get<FilmGestures>();
}

void VlogResultController::OpenPanel(ResultPanel& panel) {
    shown_->Pause();
    Watch(&panel == save.Get() ? Whole() : *film_);
    for (const auto& each : {clips, texts, photos, save})
        each->Object().SetActive(each.Get() == &panel);
    panel_ = panel;
    panel.OnOpen();
}

void VlogResultController::OnBackKeyDown() {
    if (IsActive() && !Loading::HasLoading() && engine::Input::TakeBackKey()) OnCancel();
}

void VlogResultController::Leave(bool isConfirmed) {
    if (!panel_) return Close();
    if (leaving_.Done()) leaving_ = engine::Dispatcher::Start(Leaving(*this, isConfirmed), *this);
}

engine::Routine VlogResultController::Leaving(engine::Ref<VlogResultController> self,
                                              bool isConfirmed) {
    engine::Ref<ResultPanel> panel = self->panel_;
    bool isOver = co_await (isConfirmed ? panel->OnConfirm() : panel->OnCancel());
    if (!self || !isOver) co_return;
    if (panel == self->save) co_return self->Close();
    self->OpenPanel(panel == self->clips ? *self->save : *self->clips);
}

// --- What is seen ----------------------------------------------------------------------------------

void VlogResultController::Watch(FilmStage& film) {
    shown_ = film;
    progress->film = film;
    picture->texture = film.Picture();
    Fit(usualRoom);
}

void VlogResultController::Fit(float bottom) {
    engine::SceneObject& room = *picture->Object().Parent();
    engine::RectForm form = engine::UiRect::Of(room).Form();
    constexpr float side = 28;
    constexpr float top = 112;
    form.Fill({side, bottom, side, top});
    engine::UiRect::Of(room).SetForm(form);
    engine::Vector2 space = engine::UiRect::Of(room).Size();
    engine::Vector2 size = shown_->Size();
    engine::UiRect::Of(picture->Object())
        .SetSize(size * std::min(space.x / size.x, space.y / size.y));
}

void VlogResultController::MakeRoom(Popup& popup) {
    const engine::SceneObject* sheet = popup.Object().Child("Sheet");
    if (!sheet) return;
    constexpr float gap = 20;
    Fit(std::max(engine::UiRect::Find(*sheet)->Height() + gap, usualRoom));
    popup.OnPopupClosing()->Add(*this, [this] { Fit(usualRoom); });
}

void VlogResultController::ShowMoment() {
    if (!shown_->IsWaiting()) {
        waiting_.reset();
    } else if (!waiting_) {
        waiting_.emplace();
    }
    playIcon->SetActive(!shown_->IsPlaying());
    pauseIcon->SetActive(shown_->IsPlaying());
    double length = std::max(shown_->Duration(), 0.001);
    progress->SetSilently(float(shown_->Time() / length));
    leftTime->text = Label(shown_->Time());
    rightTime->text = Label(std::round(shown_->Duration()));
}

void VlogResultController::OnPlay() { shown_->IsPlaying() ? shown_->Pause() : shown_->Play(); }

}  // namespace QuveloHesparo
