/*
 * Turns finger gestures into place, size and turn for things in a picture: flat ones, ones before
 * the camera, ones on the floor, and booths seen through a camera of their own. Pans and scales
 * are counted from the start of the gesture, so the matching Init method must run first to store
 * the value they build on. Turns come as single steps instead; they pass through SnappedAngle,
 * except in a booth, where the camera itself is rolled.
 */
#include "module/app/media-editor/decoration/ContentTransforms.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/session/StickerManager.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/SelectionEffectController.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

ENGINE_COMPONENT(Content2DTransform, "Content2DTransform")
ENGINE_COMPONENT(Content3DTransform, "Content3DTransform")
ENGINE_COMPONENT(ContentSlamTransform, "ContentSlamTransform")
ENGINE_COMPONENT(BoothPicture, "BoothPicture")
ENGINE_COMPONENT(ContentBoothTransform, "ContentBoothTransform")

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

// Looks at the nearest quarter from both sides: 88.5 is 1.5 short of 90 and becomes 90, 91.5 is
// 1.5 beyond and becomes 90 too, while 87.9 is 2.1 short and stays. Full circles are kept, so 359
// becomes 360.
float SnappedAngle::SnapAngleValue(float degrees) {
    constexpr float quarter = 90;
    constexpr float reach = 2;
    float beyond = std::abs(std::fmod(degrees, quarter));
    bool isNear = beyond < reach || quarter - beyond < reach;
    return isNear ? quarter * std::nearbyint(degrees / quarter) : degrees;
}

// Steps are added to the unsnapped angle. Added to the shown one, slow turns of 1 degree would be
// pulled back to 0 each time and never get away.
float SnappedAngle::Turn(float present, float step) {
    constexpr float rounding = 0.01F;
    // The remainder compares around the circle, so a shown -90 that comes back as 270 counts as
    // unchanged. A larger difference means something else has turned the thing, and counting goes
    // on from there.
    if (std::abs(std::remainder(present - shown_, 360.0F)) > rounding) kept_ = present;
    kept_ += step;
    shown_ = SnapAngleValue(kept_);
    return shown_;
}

// --- Flat things -----------------------------------------------------------------------------------

ContentTransformBase* Content2DTransform::TakenAt(Vector2 point, int fingers) {
    const auto* picture = Object().Get<engine::Picture>();
    // Without RGBA pixels to look at, or with more fingers, the whole rectangle takes hold.
    if (fingers > 1 || !picture || !picture->texture || picture->texture->Pixels().empty() ||
        picture->texture->Format() != engine::PixelFormat::Rgba32) {
        return this;
    }
    // The point is measured from the pivot: at a width of 400 and a pivot of 0.5, x = -100 gives a
    // share of 0.25.
    Vector2 share = point / picture->Rect().Size() + picture->Rect().Form().pivot;
    // Small things can be touched beside their picture, too.
    if (std::min(share.x, share.y) < 0 || std::max(share.x, share.y) >= 1) return this;
    const engine::Image& image = picture->texture->Content();
    const engine::Rect& window = picture->window;
    // The window is the part of the texture on show, so an animated sticker is tested against its
    // present frame, not the whole sheet.
    auto column = size_t((window.x + share.x * window.width) * float(image.width));
    auto row = size_t((window.y + share.y * window.height) * float(image.height));
    size_t pixel = (row * size_t(image.width) + column) * 4;
    constexpr uint8_t visible = 3;
    // The fourth byte is the opacity; 0 to 2 counts as clear. An index past the end of the pixels
    // still takes hold.
    return pixel + 3 < image.pixels.size() && image.pixels[pixel + 3] < visible ? nullptr : this;
}

void Content2DTransform::SetMarked(bool isMarked) {
    auto* effect = Object().Get<SelectionEffectController>();
    if (!effect) return;
    if (isMarked) {
        effect->ConstantOn();
    } else {
        effect->ConstantOff();
    }
}

void Content2DTransform::InitTouch(Vector2) { panStart_ = Object().LocalPosition(); }

void Content2DTransform::OnPanGesture(Vector2 sinceBegan) {
    Vector3 place = panStart_ + Vector3(sinceBegan, 0) * localScale_;
    Object().SetLocalPosition(place);
    constexpr float middle = 5;
    bool isInMiddle = glm::length(place) < middle;
    // Pulses only on the way into the middle. Moving about within 5 units stays quiet until the
    // thing has left and come back.
    if (isInMiddle && !isInMiddle_) HapticUtils::Execute(false);
    isInMiddle_ = isInMiddle;
}

void Content2DTransform::OnRotateGesture(float step) {
    Object().SetLocalAngles({0, 0, angle_.Turn(Object().LocalAngles().z, step)});
}

Vector2 Content2DTransform::NaturalSize() const {
    const auto* picture = Object().Get<engine::Picture>();
    if (!picture || !picture->texture) return {0, 0};
    const auto* frames = Object().Get<UVAnimationRenderer>();
    Vector2 size(picture->texture->Width(), picture->texture->Height());
    // One frame of a sheet is the natural size, so both sides are divided by tilesX: a sheet 1024
    // wide with 4 tiles counts as 256 before the sticker scale.
    return size * DecoObjects::StickerScale() / float(frames ? frames->animationInfo.tilesX : 1);
}

// Text is measured by its font size, a picture by its width. SetGrowth must use the same measure,
// or a pinch would start with a jump.
float Content2DTransform::Growth() const {
    if (const auto* text = Object().Get<SubtitleInfo>()) {
        return float(text->FontSize) / float(SubtitleInfo::NewFontSize);
    }
    Vector2 natural = NaturalSize();
    return natural.x > 0 ? engine::UiRect::Find(Object())->Width() / natural.x : 1;
}

void Content2DTransform::SetGrowth(float growth) {
    if (auto* text = Object().Get<SubtitleInfo>()) {
        constexpr float smallest = 64;
        float size = growth * float(SubtitleInfo::NewFontSize);
        return text->SetFontSize(int32_t(std::lround(std::max(size, smallest))));
    }
    Vector2 natural = NaturalSize();
    constexpr float smallest = 0.3F;
    // Both sides are set from the natural size, so the picture keeps its proportions at the lower
    // limit, too.
    if (natural.x > 0)
        engine::UiRect::Find(Object())->SetSize(natural * std::max(growth, smallest));
}

// --- Before the camera -----------------------------------------------------------------------------

namespace {

/// How far before the camera the space of such things lies.
float Distance(const engine::Camera& camera) {
    constexpr float beyondNear = 0.05F;
    return camera.near + beyondNear;
}

/// Sessions look the other way.
float Way(const engine::Camera& camera) { return camera.Object().Right().x > 0 ? 1.0F : -1.0F; }

/// A booth that brings its camera may stand farther away, so that all of it can be seen.
float RoomFor(const SceneObject& object) {
    const auto* camera = object.GetBelow<engine::Camera>();
    if (!camera) return 1;
    constexpr float halfFilm = 12;
    constexpr float share = 17.5F;
    float focalLength = halfFilm / std::tan(glm::radians(camera->angle) / 2);
    // With an angle of 60 the focal length is 12 / 0.577 = 20.8; a camera 3 units away then gives
    // 3 * 17.5 / 20.8, about 2.5. The result is never below 1, so a booth can't get less room than
    // other things.
    return std::max(glm::length(camera->Object().LocalPosition()) * share / focalLength, 1.0F);
}

}  // namespace

void Content3DTransform::InitTouch(Vector2) { panStart_ = Object().LocalPosition(); }

void Content3DTransform::OnPanGesture(Vector2 sinceBegan) {
    if (!ViewCamera) return;
    // A thing farther away must move farther to stay below the finger: at a depth of 0.7 and a
    // Distance of 0.35 it goes twice as far. The depth is the plain world z, made positive by Way,
    // which takes the camera to stand at z = 0.
    float share = Object().Position().z * Way(*ViewCamera) / Distance(*ViewCamera);
    Object().SetLocalPosition(panStart_ + Vector3(sinceBegan, 0) * localScale_ * share);
}

void Content3DTransform::InitScale() { beginPlace_ = Object().Position(); }

void Content3DTransform::OnScaleGesture(float sinceBegan) {
    if (!ViewCamera || sinceBegan <= 0) return;
    float unit = Distance(*ViewCamera) * 4 * RoomFor(Object());
    float way = Way(*ViewCamera);
    // Size is changed by distance: fingers spread to twice their gap halve it. With near at 0.3
    // and no booth camera, unit is 0.35 * 4 = 1.4, so the thing stays between 0.35 and 7.
    float far = std::clamp(beginPlace_.z * way / sinceBegan, unit / 4, unit * 5);
    Vector3 place = Object().Position();
    Object().SetPosition({place.x, place.y, far * way});
}

void Content3DTransform::OnRotateGesture(float step) {
    Object().SetLocalAngles({0, angle_.Turn(Object().LocalAngles().y, -step), 0});
}

// --- On the floor ----------------------------------------------------------------------------------

/// Films don't show what is known of the floor.
void ContentSlamTransform::ShowFloor(bool isShown) const {
    const auto* record = KivraAdapter::Get<IRecordController>();
    auto* session = Object().GetAbove<KIVRA::StickerManager>();
    bool isRecording = record && record->Progress() > 0;
    if (session) session->SetDetectedPlaneDisplay(isShown && !isRecording);
}

void ContentSlamTransform::InitTouch(Vector2) {
    // Kept as a share of the viewport; the pan multiplies it by the screen size before adding the
    // finger's way in pixels.
    if (ViewCamera) panStart_ = Vector2(ViewCamera->ToViewport(Object().Position()));
    ShowFloor(true);
}

void ContentSlamTransform::EndTouch() { ShowFloor(false); }

void ContentSlamTransform::OnPanGesture(Vector2 sinceBegan) {
    auto* floor = Object().GetAbove<KIVRA::ARObjectPlacementManager>();
    if (!ViewCamera || !floor) return;
    Vector2 screen(engine::Screen::Width(), engine::Screen::Height());
    Vector3 place;
    engine::Quaternion turn{1, 0, 0, 0};
    // Where the finger points at no floor, the thing stays at its last place.
    if (!floor->Screen2ARPlane(panStart_ * screen + sinceBegan, place, turn)) return;
    constexpr float seen = 0.8F;
    // With far at 100, places more than 80 away are refused, which keeps the thing from slipping
    // behind the far plane.
    if (glm::distance(place, ViewCamera->Object().Position()) > ViewCamera->far * seen) return;
    Object().SetPosition(place);
    floor->SetTrackableTargetingPosition(true, place);
}

void ContentSlamTransform::InitScale() { beginScale_ = Object().LocalScale(); }

void ContentSlamTransform::OnScaleGesture(float sinceBegan) {
    constexpr float smallest = 0.15F;
    // The limit holds for each axis by itself: a scale of 1 pinched to a tenth ends at 0.15.
    Object().SetLocalScale(glm::max(beginScale_ * sinceBegan, Vector3(smallest)));
}

void ContentSlamTransform::OnRotateGesture(float step) {
    Object().SetLocalAngles({0, angle_.Turn(Object().LocalAngles().y, -step), 0});
}

// --- In a booth ------------------------------------------------------------------------------------

ContentTransformBase* BoothPicture::TakenAt(Vector2 point, int /*fingers*/) {
    const engine::Camera* eye = booth ? booth->ViewCamera.Get() : nullptr;
    if (!eye) return nullptr;
    Vector2 place = point / engine::UiRect::Of(Object()).Size() + 0.5F;
    auto hits = engine::Physics::RayAll(eye->ViewportRay(place), eye->far, eye->layers);
    // Hands over the booth's transform instead of this one, so the gestures that follow move the
    // booth's camera. A ray that meets nothing leaves the touch to others.
    return hits.empty() ? nullptr : booth.Get();
}

void ContentBoothTransform::InitTouch(Vector2) {
    if (ViewCamera) lensStart_ = ViewCamera->shift;
}

void ContentBoothTransform::OnPanGesture(Vector2 sinceBegan) {
    if (!ViewCamera) return;
    // The picture's own scale counts, since a picture shown at half size needs twice the shift for
    // the same finger way.
    const float high = picture ? picture->Height() * picture->Object().LocalScale().y
                               : float(engine::Screen::Height());
    Vector2 way = sinceBegan * localScale_ / high;
    // The lens moves against the finger so that the content moves with it. Both parts of the way
    // are in picture heights, and the aspect turns x into widths: 100 of 800 is 0.125, which at an
    // aspect of 0.5 is 0.25.
    ViewCamera->shift = lensStart_ - way / Vector2(ViewCamera->Aspect(), 1);
}

void ContentBoothTransform::InitScale() {
    if (ViewCamera) beginAngle_ = ViewCamera->angle;
}

void ContentBoothTransform::OnScaleGesture(float sinceBegan) {
    if (!ViewCamera || sinceBegan <= 0) return;
    // Size on the picture goes with the tangent of half the angle, not with the angle. Doubling
    // from 60 gives tan(30) / 2 = 0.289, an angle of about 32.2 rather than 30.
    float half = std::tan(glm::radians(beginAngle_) / 2) / sinceBegan;
    ViewCamera->angle = glm::degrees(std::atan(half)) * 2;
}

void ContentBoothTransform::OnRotateGesture(float step) {
    if (!ViewCamera) return;
    SceneObject& eye = ViewCamera->Object();
    // Forward is a direction in the world, so the turn has to stand before the present rotation.
    eye.SetRotation(engine::AngleAxis(-step, eye.Forward()) * eye.Rotation());
}
