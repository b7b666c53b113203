#include "module/app/application/LastPicture.h"

#include "engine/assets/Resources.h"
#include "engine/base/Time.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "engine/world/World.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/Popup.h"

using engine::Picture;
using engine::SceneObject;

namespace {

struct State {
    engine::Ref<SceneObject> canvas;
    engine::RoutineHandle going;
    int holds = 0;
    /// There is a picture: worlds that aren't drawn have none.
    bool isDrawn = false;
};
engine::Global<State> state;

const engine::AtStart install([] {
    engine::Draw::OverCameras().Add(engine::Always(), [] { state->isDrawn = true; });
});

/// Above all there is, the shell's own buttons too.
constexpr int topmost = 10'000;
/// Who waits longer sees that it goes on.
constexpr double patience = 0.7;
constexpr double longest = 10;

/// Without what is transparent in it. It stays with the GPU: nobody waits for it.
engine::Shared<engine::RenderTarget> Screenshot() {
    engine::RenderTarget& screen = engine::RenderTarget::Screen();
    auto last = engine::RenderTarget::Borrow(screen.Width(), screen.Height(),
                                             {.depth = 0, .format = engine::PixelFormat::Rgb24});
    engine::Draw::Blit(screen, *last);
    return last;
}

void ShowRing(SceneObject& canvas) {
    auto loading = engine::Resources::Load<engine::Template>("popup/Loading");
    if (!loading) return;
    SceneObject& overlay = Instantiate(*loading, &canvas);
    overlay.Get<Picture>()->color.a = 0;
    DestroyNow(*overlay.Get<Loading>());
}

/// The phone has been turned: only the middle of the picture fits, too large, so that just its colours stay.
void ShowColours(Picture& picture, engine::RenderTarget& last) {
    constexpr int side = 96;
    constexpr int radius = 8;
    const engine::Image small = engine::ResizeToSide(last.Read(), side);
    picture.texture = engine::Make<engine::Texture>(engine::Blurred(small, radius));
    picture.fit = Picture::Fit::Cover;
}

}  // namespace

LastPicture::Hold::Hold() { ++state->holds; }
LastPicture::Hold::~Hold() {
    if (state) --state->holds;
}

void LastPicture::Keep() {
    state->going.Stop();
    if (state->canvas || !state->isDrawn) return;
    auto last = Screenshot();
    SceneObject& canvas = SceneObject::Create("LastPicture");
    canvas.Survive();
    canvas.Add<engine::Canvas>([](engine::Canvas& made) {
        made.layer = engine::Canvas::Layer::Application;
        made.order = topmost;
    });
    SceneObject& object = SceneObject::Create("Picture", canvas);
    auto& picture = object.Add<Picture>([&last](Picture& made) { made.texture = last; });
    engine::UiRect::Of(object).Fill({0, 0, 0, 0});
    state->canvas = canvas;
    engine::After(canvas, patience, [&canvas] { ShowRing(canvas); });
    engine::Watch(
        canvas, [] { return engine::Screen::Width() > engine::Screen::Height(); },
        [&picture, last](bool) { ShowColours(picture, *last); }, engine::First::Skip);
}

namespace {

engine::Routine GoWhenReady(engine::Ref<SceneObject> canvas) {
    // The place's first frames still move things to where they belong.
    co_await engine::NextFrame{};
    co_await engine::NextFrame{};
    const double until = engine::Time::Real() + longest;
    co_await engine::Until([until] {
        Popup* popup = Popup::ActivePopup();
        auto* motion = popup ? popup->RootAnimation() : nullptr;
        const bool isOpening = motion && motion->isPlaying();
        // A question to the user can't wait.
        const bool isReady = state->holds <= 0 || popup;
        return (isReady && !isOpening) || engine::Time::Real() > until;
    });
    Destroy(*canvas);
}

}  // namespace

void LastPicture::LetGo() {
    if (state->canvas) state->going = engine::Dispatcher::Start(GoWhenReady(state->canvas));
}
