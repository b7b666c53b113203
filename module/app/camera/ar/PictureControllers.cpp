/*
 * Keeps a session's background, filter and watermark and brings them into its picture. The setters
 * of background, view colour and filter store their value, apply it through the session's
 * `StickerManager`, and mark the render controller as changed. `Show` decides from the stored
 * background and view colour what lies behind, so it is run again when either changes. Captures
 * wait for the end of the frame, then draw the AR camera once more into a target of their own.
 */
#include "module/app/camera/ar/PictureControllers.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"

ENGINE_TYPE(BgController, "BgController")
ENGINE_TYPE(FilterController, "FilterController")
ENGINE_TYPE(RenderController, "RenderController")

using engine::Image;
using engine::Shared;
using engine::Texture;
using KIVRA::BackgroundRenderer;
using KIVRA::StickerManager;
using Quvelo::Graphic::PostProcessingLUT;

namespace {

constexpr int shorterSide = 1024;

StickerManager& SessionOf(const engine::Component& controller) {
    return *controller.Object().Get<StickerManager>();
}

void MarkChanged(const engine::Component& controller) {
    if (auto* render = controller.Object().Get<IRenderController>()) render->HasRenderDirty = true;
}

/// Its shorter side has so many pixels then.
Shared<Texture> Smaller(const Shared<Texture>& picture) {
    // Only the shorter side counts: 4096 by 2048 becomes 2048 by 1024, while 4000 by 1000 stays as
    // it is.
    if (!picture || std::min(picture->Width(), picture->Height()) <= shorterSide) return picture;
    auto* drawn = dynamic_cast<engine::RenderTarget*>(picture.Get());
    Shared<Texture> smaller = engine::Make<Texture>(
        engine::ResizeToSide(drawn ? drawn->Read() : picture->Content(), shorterSide));
    smaller->name = picture->name;
    return smaller;
}

Shared<Texture> Plain(engine::Color color) {
    Shared<Texture> plain = engine::Make<Texture>(1, 1);
    engine::Color32 bytes(color);
    std::ranges::copy(std::array{bytes.r, bytes.g, bytes.b, bytes.a}, plain->Pixels().begin());
    return plain;
}

Image PictureOf(engine::Camera& camera) {
    int width = camera.target ? camera.target->Width() : engine::Screen::Width();
    int height = camera.target ? camera.target->Height() : engine::Screen::Height();
    engine::Draw::Lease lease(camera);
    auto target = engine::RenderTarget::Borrow(width, height);
    camera.target = target;
    camera.DrawNow();
    return target->Read();
}

}  // namespace

// --- Behind ----------------------------------------------------------------------------------------

void BgController::SetBackground(Backdrop background) {
    // `Background` gives this picture back, not the large one; set once more, it passes unchanged.
    background.picture = Smaller(background.picture);
    shown_ = std::move(background);
    Show();
    MarkChanged(*this);
}

void BgController::Show() {
    StickerManager& session = SessionOf(*this);
    BackgroundRenderer& behind = session.ArCameraBg();
    using Pass = BackgroundRenderer::Pass;
    // The default colour is asked for first, as it has a pass of its own; other colours whose id
    // ends with "00" get the faint one, and pictures the opaque one.
    bool isClear = shown_.id == ColorId::ConvertToBgId({});
    behind.IsCheckerDisplay = isClear                  ? Pass::Checker
                              : shown_.IsTransparent() ? Pass::FaintChecker
                                                       : Pass::Opaque;
    // A booth with a camera of its own has the background in its own picture.
    if (auto* booth = session.Ui3DParent().GetBelow<PostProcessingLUT>()) {
        // The view colour has no part in this branch: a clear background becomes the default
        // colour.
        booth->SetBackgroundColor(shown_.IsTransparent() ? engine::Color() : shown_.color);
        if (shown_.picture) booth->SetBackgroundTexture(shown_.picture);
    } else {
        const bool isSeenThrough = shown_.IsTransparent() && viewColor_;
        // An opaque colour shows itself. A clear one, say "COLOR_ffffff00", gives way to the view
        // colour if there is one, else it is shown clear. What is no colour takes the view colour,
        // too, but a picture goes before either, and with neither the session's own picture
        // returns.
        auto color = shown_.IsColor() && !isSeenThrough ? std::optional(shown_.color) : viewColor_;
        behind.SetBackgroundImage(shown_.picture || !color ? shown_.picture : Plain(*color));
    }
}

void BgController::SetEditViewColor(std::optional<engine::Color> color) {
    viewColor_ = color;
    Show();
    MarkChanged(*this);
}

Backdrop BgController::RoomBackground() {
    Backdrop room{.id = "LOCAL_ROOM"};
    auto* renderer = MainAvatar::MainRoomRenderer();
    if (renderer && renderer->Texture()) {
        // A copy, since the renderer's target may be drawn again while this background stays in
        // use.
        room.picture = engine::Make<Texture>(renderer->Texture()->Read());
    } else {
        engine::Log::Error("[ar] roomBackground in null");
    }
    return room;
}

// --- Filter ----------------------------------------------------------------------------------------

void FilterController::SetFilter(ColorFilter filter) {
    filter_ = std::move(filter);
    constexpr float strength = 0.8F;
    auto& look = SessionOf(*this).ArCamera().Object().GetOrAdd<PostProcessingLUT>();
    look.LUT = filter_.table;
    look.intensity = strength;
    // `UsePostLut` lies outside this controller, so it is set now and again whenever the
    // controller is enabled.
    OnEnable();
    MarkChanged(*this);
}

/// The camera's own colours make way for those of a filter.
void FilterController::OnEnable() { KIVRA::ACConfig::Now().UsePostLut = bool(filter_.table); }

engine::RoutineOf<Image> FilterController::CaptureFullScreen() {
    // The session can end during the wait; the reference tells, and the picture is empty then.
    engine::Ref<StickerManager> session(SessionOf(*this));
    co_await engine::EndOfFrame();
    co_return session ? PictureOf(session->ArCamera()) : Image();
}

engine::RoutineOf<Image> FilterController::CaptureSquare() {
    Image picture = co_await CaptureFullScreen();
    int side = std::min(picture.width, picture.height);
    // An empty picture can't be cut. Otherwise 1080 by 1920 becomes 1080 by 1080.
    if (side == 0) co_return picture;
    co_return engine::ResizeAndCut(picture, side, side);
}

// --- What is drawn ---------------------------------------------------------------------------------

engine::Camera& RenderController::ArCamera() const { return SessionOf(*this).ArCamera(); }

BackgroundRenderer& RenderController::ArCameraBg() const { return SessionOf(*this).ArCameraBg(); }

void RenderController::SetHashcodeWatermark(bool isShown) {
    // It is made when first shown and then only switched, so hiding one that was never shown makes
    // nothing.
    if (isShown && !watermark_) {
        auto original = engine::Resources::Load<engine::Template>("camera/HashCodeWatermark");
        if (!original) return;
        watermark_ = engine::Instantiate(
            *original, &ArCamera().Object(), engine::Keep::Local,
            [this](engine::SceneObject& copy) { copy.Get<engine::Canvas>()->camera = ArCamera(); });
    }
    if (watermark_) watermark_->SetActive(isShown);
}
