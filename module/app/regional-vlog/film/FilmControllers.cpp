/*
 * Applies a colour filter to the camera of the film on the same object, and reads the film's
 * picture as a whole or cut to a square.
 */
#include "module/app/regional-vlog/film/FilmControllers.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloHesparo::FilmControllers, "QuveloHesparo.FilmControllers")

namespace QuveloHesparo {

void FilmControllers::SetFilter(ColorFilter filter) {
    filter_ = std::move(filter);
    constexpr float strength = 0.8F;
    engine::SceneObject& eye = Object().Get<FilmStage>()->eye->Object();
    auto& look = eye.GetOrAdd<Quvelo::Graphic::PostProcessingLUT>();
    look.LUT = filter_.table;
    look.intensity = strength;
}

engine::RoutineOf<engine::Image> FilmControllers::CaptureFullScreen() {
    // The film may go away during the wait; the picture is empty then.
    engine::Ref<FilmStage> film(*Object().Get<FilmStage>());
    co_await engine::EndOfFrame();
    co_return film ? film->Picture()->Read() : engine::Image();
}

engine::RoutineOf<engine::Image> FilmControllers::CaptureSquare() {
    engine::Image picture = co_await CaptureFullScreen();
    // 720 by 1280 becomes 720 by 720. An empty picture is returned as it is.
    int side = std::min(picture.width, picture.height);
    if (side == 0) co_return picture;
    co_return engine::ResizeAndCut(picture, side, side);
}

}  // namespace QuveloHesparo
