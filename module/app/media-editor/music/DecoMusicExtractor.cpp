/*
 * Cuts a piece of sound out of a video and keeps it among the user's own music. `Begin` checks the
 * length, fills the strip of thumbnails and starts a replay, whose trim the strip changes. `Save`
 * pauses it, asks for a name and runs `Cut` on the trimmed part. The popup closes with an empty
 * result on success, with `CancelKey` when cancelled, and with the key of an error text when the
 * video can't be used.
 */
#include "module/app/media-editor/music/DecoMusicExtractor.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "module/KIVRA/recorder/CutTrack.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/popup/InputBox.h"
#include "module/app/popup/ProgressBox.h"

ENGINE_COMPONENT(DecoMusicExtractor, "DecoMusicExtractor", preview, thumbnailPresenter)
ENGINE_CALLS(DecoMusicExtractor, Save, Cancel)

std::string DecoMusicExtractor::CheckLength(double seconds) {
    // The order matters: a video without a readable length also lies below the minimum, but is
    // reported as a wrong format. Both limits themselves are still allowed.
    if (seconds <= 0) return "CC_EDITOR_ERROR_FORMAT";
    if (seconds < MyMusic::MinMusicDuration) return "CC_EDITOR_AUDIO_MIN";
    return seconds > MyMusic::MaxVideoDuration ? "CC_EDITOR_AUDIO_MAX" : "";
}

// --- What is heard ---------------------------------------------------------------------------------

void DecoMusicExtractor::OnOpened() {
    ArPopupBase::OnOpened();
    // Hidden until `Begin` has a picture for it.
    preview->Object().SetActive(false);
    engine::Dispatcher::Start(Begin(*this), *this);
}

engine::Routine DecoMusicExtractor::Begin(engine::Ref<DecoMusicExtractor> self) {
    constexpr double milliseconds = 1000;
    double seconds = NativeCameraRoll::GetVideoProperty(self->VideoPath).duration / milliseconds;
    if (std::string fault = CheckLength(seconds); !fault.empty()) co_return self->Close(fault);

    Loading::LoadingScope overlay("AddThumb");
    std::string fault = co_await self->thumbnailPresenter->AddThumb(self->VideoPath, seconds);
    if (!fault.empty()) co_return self->Close(fault);
    self->replay_ = self->Object().Add<KIVRA::VideoReplay>();
    auto opened = co_await self->replay_->Open(self->VideoPath);
    if (!opened) co_return self->Close("CC_EDITOR_ERROR_FORMAT");
    // The strip works on the replay's own trim, so what the user hears is what `Cut` reads later.
    self->thumbnailPresenter->Bind(*self->replay_, self->replay_->trim);
    self->preview->texture = self->replay_->Picture();
    self->preview->Object().SetActive(true);
    self->replay_->Play();
}

void DecoMusicExtractor::Cancel() { Close(CancelKey); }

void DecoMusicExtractor::OnBackKeyDown() {
    if (IsTouchable()) Cancel();
}

// --- What is kept ----------------------------------------------------------------------------------

void DecoMusicExtractor::Save() {
    // `replay_` is set only after the thumbnails are there, so an earlier press does nothing.
    if (!replay_ || !IsTouchable()) return;
    replay_->Pause();
    engine::Dispatcher::Start(AskAndCut(*this), *this);
}

engine::Routine DecoMusicExtractor::AskAndCut(engine::Ref<DecoMusicExtractor> self) {
    auto* box = TemplateFactory::Instantiate<InputBox>();
    if (!box) co_return;
    box->InitValue(Localization::Get("CC_EDITOR_AUDIO_MY"));
    std::string name;
    box->OnPopupClosed()->Add(
        *self, [box, &name] { name = MyMusic::CleanName(box->Result.value_or("")); });
    co_await box->Open();
    // An empty name covers a cancelled box as well as one of which nothing is left after cleaning.
    // The file is checked again, because it may have vanished while the box was open.
    if (name.empty() || !engine::Files::Exists(self->VideoPath)) co_return;
    // After a stop or a failure the popup stays open with its trim.
    if (!co_await self->Cut(MyMusic::FreeName(name))) co_return;
    Toast::Show(Toast::Type::Success, Localization::Get("CC_EDITOR_AUDIO_SAVEDONE"));
    self->Close("");
}

/// False: the user has stopped it, or knows that it failed. Nothing stays of it then.
engine::RoutineOf<bool> DecoMusicExtractor::Cut(std::string name) {
    engine::Ref<DecoMusicExtractor> self(*this);
    const KIVRA::Trim part = replay_->trim;
    double end = part.end < 0 ? replay_->Duration() : part.end;
    // A negative end stands for the end of the video. With a video of 90 seconds, a beginning at 5
    // and a limit of 60, the end moves from 90 to 65.
    end = std::min(end, part.begin + MyMusic::MaxMusicDuration);
    engine::Image picture = co_await TakeThumbnail(part.begin);
    if (!self) co_return false;

    engine::Ref box(TemplateFactory::Instantiate<ProgressBox>());
    box->InitValue(Localization::Get("CC_EDITOR_AUDIO_SAVING"),
                   Localization::Get("CC_EDITOR_AUDIO_NOTE"),
                   Localization::Get("CC_EDITOR_AUDIO_NOTE_BOT"));
    box->Open();
    auto file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video).replace_extension(".aac");
    // The callback holds the box by reference and checks it, since the user can close it while the
    // cutting runs.
    auto cutting = KIVRA::CutTrack(VideoPath, file, part.begin, end, [box](float progress) {
        if (box) box->UpdateProgress(progress);
    });
    // By its button or the back key.
    auto isStopped = [box] { return !box || box->IsClosing(); };
    while (!cutting.Ready() && !isStopped()) co_await engine::NextFrame();
    // Asked before the result, so a stop wins even if the cutting has just finished. The temporary
    // file is deleted here, as nobody else takes it over.
    if (isStopped()) {
        cutting.Cancel();
        engine::Files::Delete(file);
        co_return false;
    }
    // `Keep` runs only if the cutting succeeded. There is no wait since the check above, so the
    // box still exists when it is closed below.
    bool isKept = cutting.Get() && MyMusic::Keep(name, file, end - part.begin, picture);
    box->Close(isKept);
    if (!isKept) QuveloShareController::TellFailure();
    co_return isKept;
}

engine::RoutineOf<engine::Image> DecoMusicExtractor::TakeThumbnail(double second) {
    constexpr int side = 100;
    engine::Ref<KIVRA::VideoReplay> replay = replay_;
    // Holds the replay while the picture at the beginning of the part is fetched.
    KIVRA::IReplay::Hold hold(*replay);
    (void)co_await hold.ShowAt(second);
    // The popup may close during the wait. A blank picture of the same size is returned then, and
    // `Cut` gives up right after it.
    if (!replay) co_return engine::Image(side, side);
    co_return engine::ResizeAndCut(replay->Picture()->Content(), side, side);
}
