/*
 * Turns the stage into a finished medium: one large picture if the edit has no duration, otherwise
 * a film shot moment by moment. The clock is held meanwhile, so playback can't move on between two
 * pictures. The editor may close at a wait, so stage and controller are checked again afterwards.
 */
#include "module/app/media-editor/editor/EditSaver.h"

#include <algorithm>

#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/app/media-editor/decoration/HeldClock.h"

engine::RoutineOf<engine::Result<Medium>> EditSaver::Save(engine::Ref<EditStage> stage,
                                                          std::function<void(float)> progress) {
    auto* video = KivraAdapter::Get<IVideoController>();
    if (!stage || !video) co_return engine::Error{"nothing is edited"};
    const double length = video->Duration();
    // No length means a photo, drawn anew in large instead of taken from the preview.
    if (length <= 0) {
        co_return Medium{.picture = stage->DrawLarge(KIVRA::ACConst::APP_MAX_PHOTO_SIDE())};
    }

    HeldClock held(stage);
    co_await held;
    // It is read beside the pictures.
    co_await engine::Until([] {
        auto* medium = KivraAdapter::Get<IVideoController>();
        return !medium || medium->IsSoundKnown();
    });
    if (!stage) co_return engine::Error{"the editor was closed"};
    const IVideoController::Trim part = video->trim;
    // A negative end stands for the whole rest. A trim from 0.5 to 1.5 of two seconds makes one
    // second of film.
    const double end = part.end < 0 ? length : std::min(part.end, length);
    engine::RenderTarget& picture = EditStage::Draw();
    // Null tells the shoot that the stage has gone.
    auto film =
        co_await KIVRA::Shoot({.picture = [stage] { return stage ? &EditStage::Draw() : nullptr; },
                               .showAt = [&held, begin = part.begin](
                                             double second) { return held.ShowAt(begin + second); },
                               .tracks = stage->Sounds(),
                               .file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                               .width = picture.Width(),
                               .height = picture.Height(),
                               .bitRate = KIVRA::ACConst::APP_SAVE_VIDEO_BITRATE(),
                               .seconds = end - part.begin,
                               .progress = std::move(progress)});
    if (!film) co_return film.Error();
    co_return Medium{.type = Medium::MediaType::VIDEO, .file = *film};
}
