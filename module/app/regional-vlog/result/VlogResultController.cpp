#include "module/app/regional-vlog/result/VlogResultController.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-vlog/film/FilmRecords.h"
#include "module/app/regional-vlog/maker/VLogFiles.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::VlogResultController, "QuveloHesparo.VlogResultController", picture,
                 pauseIcon, progress, timeText)
ENGINE_CALLS(QuveloHesparo::VlogResultController, OnPlay, OnSave)

namespace QuveloHesparo {

using Layer = FilmStage::Layer;

void VlogResultController::Build(const VLogContentDetail& detail) {
    film_ = FilmStage::Create(Object());
    film_->SetUpright(content_.portrait);
    film_->loops = true;
    film_->Add<FilmVideo>(Layer::Background, [this](FilmVideo& video) {
        video.url = VLogFiles::Find(VLogFiles::Kind::Template, content_.bgVideoUrl);
    });
    for (const VLogPIPInfo& place : detail.pipInfo) {
        auto& photo = film_->Add<FilmPicture>(
            Layer::Photos, [](FilmPicture& empty) { empty.color = {1, 1, 1, 0.6F}; });
        FilmRecords::Read(place, photo);
    }
    for (const VLogTextInfo& text : detail.textInfo)
        FilmRecords::Read(text, film_->Add<FilmText>(Layer::Texts));

    picture->texture = film_->Picture();
    engine::UiRect& rect = engine::UiRect::Of(picture->Object());
    engine::Vector2 room = engine::UiRect::Of(*picture->Object().Parent()).Size();
    engine::Vector2 size = film_->Size();
    rect.SetSize(size * std::min(room.x / size.x, room.y / size.y));
    film_->moved.Add(*this, [this] { ShowMoment(); });
    progress->changed.Add(*this, [this](float share) {
        film_->Pause();
        film_->Seek(double(share) * film_->Duration());
    });
}

engine::RoutineOf<bool> VlogResultController::Make(VLogContentDetail detail,
                                                   std::vector<Slot> slots) {
    engine::Ref<VlogResultController> self(*this);
    content_ = detail.data;
    Build(detail);
    std::vector<engine::Answer<>> answers;
    for (const Slot& slot : slots) {
        auto& clip = film_->Add<VlogDataInfo>(Layer::Clips);
        FilmRecords::Read(slot.info, clip);
        clips_.emplace_back(clip);
        answers.push_back(clip.Choose(slot.choice));
    }
    auto isFilled = [](const engine::Answer<>& answer) { return answer.Ready() && answer.Get(); };
    auto isOver = [](const engine::Answer<>& answer) { return answer.Ready(); };
    co_await engine::Until([&] {
        return std::ranges::any_of(answers, isFilled) || std::ranges::all_of(answers, isOver);
    });
    bool isMade = self && std::ranges::any_of(answers, isFilled);
    if (isMade) film_->Play();
    co_return isMade;
}

void VlogResultController::ShowMoment() {
    pauseIcon->SetActive(!film_->IsPlaying());
    double length = std::max(film_->Duration(), 0.001);
    progress->SetSilently(float(film_->Time() / length));
    timeText->text = engine::Format("{0:0.0} / {1:0.0}", {film_->Time(), film_->Duration()});
}

void VlogResultController::OnPlay() {
    if (!isSaving_) film_->IsPlaying() ? film_->Pause() : film_->Play();
}

void VlogResultController::OnSave() {
    if (!std::exchange(isSaving_, true)) Start(Save());
}

engine::Routine VlogResultController::Save() {
    auto loading = Loading::Create();
    engine::Ref<ProgressToast> toast;
    if (auto* shown = ProgressToast::Show(Localization::Get("COMMON_SAVE_ING"), 0)) toast = *shown;
    auto file = co_await film_->Record({.file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                                        .progress = [toast](float share) {
                                            if (toast) toast->UpdateProgress(share);
                                        }});
    if (toast) toast->Hide();
    engine::Result<std::filesystem::path> saved = file;
    if (file) {
        Medium medium{.type = Medium::MediaType::VIDEO, .file = *file};
        saved = co_await QuveloShareController::SaveToCameraRoll(medium);
        std::error_code ignored;
        std::filesystem::remove(*file, ignored);
    }
    isSaving_ = false;
    if (!saved) engine::Log::Warning("the film wasn't saved: " + saved.Error().text);
    if (saved) Tell();
    Toast::Show(saved ? Toast::Type::Success : Toast::Type::Error,
                Localization::Get(saved ? "TOAST_MSG_IMAGESAVED" : "QW_Toast_Save_Failed"));
    loading.Dispose();
    if (saved)
        co_await QuveloShareController::ShareToOther(
            {.type = Medium::MediaType::VIDEO, .file = *saved}, "#QUVELO");
}

void VlogResultController::Tell() const {
    std::string booths;
    for (const auto& clip : clips_) {
        if (!clip || !clip->Choice().booth) continue;
        booths += (booths.empty() ? "" : ",") + clip->Choice().booth->title;
    }
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content_.templateId).Set("place", content_.tag);
    arguments.Set("resourceid", booths).Set("contentid", engine::Random::Id());
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.confirm.page1",
                                      arguments.Set("button", "save"));
}

}  // namespace QuveloHesparo
