/*
 * Places handles over a model's points as a camera sees them and turns a finger's way into drags
 * for a subclass. After a frame, UpdateLandmarks makes missing handles, moves them to their points
 * and shows which one is dragged or focused. A press picks the nearest handle, which stays held
 * until the release; selectedLandmarkIndex is shared, so it blocks a second finger and fades the
 * other handles meanwhile.
 */
#include "module/app/studio/face/LandmarkController.h"

#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.GUI/shapes/EmptyBox.h"

ENGINE_RECORD(LandmarkController, targetCamera, LandmarkSprite, SelectedLandmarkSprite,
              landmarkPanel, Target, dragMultiplier)
ENGINE_COMPONENT(LandmarkController::LandmarkAnchor, "LandmarkAnchor", controller, index)

using engine::PointerEvent;

namespace {
/// What a finger finds, and the ring that shows it: the face is seen through it.
constexpr float fingerSize = 60;
constexpr float ringSize = 28;
constexpr float ringWidth = 5;
constexpr engine::Color plainColor{1, 1, 1, 1};
constexpr engine::Color focusedColor{1, 0.37F, 0.49F, 1};

engine::Picture& AddRing(engine::SceneObject& handle, float size, float width,
                         engine::Color color) {
    auto& ring = engine::SceneObject::Create("Ring", handle).Add<engine::Picture>();
    ring.radius = size / 2;
    ring.border = width;
    ring.color = color;
    // Lets the finger through to the box beneath, which is larger than the ring.
    ring.touchable = false;
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    ring.Rect().SetForm({middle, middle, middle, {0, 0}, {size, size}});
    return ring;
}
}  // namespace

// --- Handles ---------------------------------------------------------------------------------------

void LandmarkController::LandmarkAnchor::OnPress(const PointerEvent& event) {
    // One handle at a time.
    if (!controller || controller->selectedLandmarkIndex >= 0) return;
    // Boxes of 60 may overlap where points lie close together, so the box that was hit can belong
    // to another handle than the nearest one.
    held_ = controller->Nearest(event.position);
    controller->selectedLandmarkIndex = held_;
    controller->OnBeginDrag(held_);
}

void LandmarkController::LandmarkAnchor::OnDrag(const PointerEvent& event) {
    if (!controller || held_ < 0) return;
    // Measured from the press and not from the last event, so a subclass gets the whole way and
    // mustn't add the calls up.
    engine::Vector2 way = event.position.at - event.pressPosition.at;
    float aspect = controller->targetCamera ? controller->targetCamera->Aspect() : 1;
    // With an aspect of width over height, both axes count in shares of the width. On 1000 by 750,
    // 50 pixels give 50 / 1000 = 0.05 sideways and 50 / 750 / 1.333 = 0.05 upwards, with the sign
    // turned.
    engine::Vector2 delta{way.x / float(engine::Screen::Width()),
                          -way.y / float(engine::Screen::Height()) / aspect};
    controller->OnDrag(held_, delta * controller->dragMultiplier);
}

void LandmarkController::LandmarkAnchor::OnRelease(const PointerEvent&) {
    // OnDragEnd leads here too. Whichever comes second finds held_ at -1 and does nothing, so the
    // end is told once.
    if (!controller || held_ < 0) return;
    // Freed before the subclass and the listeners hear of the end, so they already find no handle
    // selected.
    controller->selectedLandmarkIndex = -1;
    controller->OnEndDrag(std::exchange(held_, -1));
    controller->LandmarkChanged.Raise();
}

// --- Their places ----------------------------------------------------------------------------------

void LandmarkController::OnCreate() {
    if (!targetCamera) targetCamera = engine::Camera::Main();
}

void LandmarkController::OnLateFrame() {
    if (Target) UpdateLandmarks();
}

void LandmarkController::OnDestroy() {
    for (const auto& landmark : landmarks_) {
        // The parent is the handle itself, which takes its box and rings along. It may hang under
        // a separate panel and would otherwise outlive this controller; the reference is empty if
        // the panel went first.
        if (landmark) Destroy(*landmark->Object().Parent());
    }
}

engine::UiRect& LandmarkController::Panel() const {
    return landmarkPanel ? *landmarkPanel : engine::UiRect::Of(Object());
}

engine::Picture& LandmarkController::MakeAnchor(int index) {
    auto& object = engine::SceneObject::Create("LANDMARK", Panel().Object());
    object.Add<LandmarkAnchor>([&](LandmarkAnchor& anchor) {
        anchor.controller = *this;
        anchor.index = index;
    });
    auto& ground = object.Add<EmptyBox>();
    ground.Rect().SetForm({{0, 0}, {0, 0}, {0.5F, 0.5F}, {0, 0}, {fingerSize, fingerSize}});
    if (LandmarkSprite) {
        engine::Picture& picture = AddRing(object, 0, 0, plainColor);
        picture.Rect().SetSize({LandmarkSprite->Width(), LandmarkSprite->Height()});
        return picture;
    }
    // Seen on bright skin, too.
    constexpr float shade = 1.5F;
    // Made before the white ring so that it lies beneath. At 31 across and 8 wide against 28 and
    // 5, it shows 1.5 on the outer and the inner edge.
    AddRing(object, ringSize + 2 * shade, ringWidth + 2 * shade, {0.2F, 0.1F, 0.2F, 0.35F});
    return AddRing(object, ringSize, ringWidth, plainColor);
}

int LandmarkController::Nearest(engine::ScreenPoint point) const {
    int nearest = -1;
    float least = INFINITY;
    for (size_t i = 0; i < landmarks_.size(); ++i) {
        const engine::SceneObject& handle = *landmarks_[i]->Object().Parent();
        float distance = glm::distance(engine::Vector2(handle.Position()), point.at);
        // Hidden handles don't count, and at equal distance the lower index wins.
        if (!handle.Active() || distance >= least) continue;
        least = distance;
        nearest = int(i);
    }
    return nearest;
}

void LandmarkController::UpdateLandmarks() {
    auto count = size_t(GetLandmarkCount());
    // Handles are added but not removed here: when the count falls, the surplus is hidden below
    // and used again later.
    while (landmarks_.size() < count) {
        landmarks_.emplace_back(MakeAnchor(int(landmarks_.size())));
    }
    engine::Vector2 panel = Panel().Size();
    for (size_t i = 0; i < landmarks_.size(); ++i) {
        engine::Picture& landmark = *landmarks_[i];
        bool isShown = i < count && targetCamera;
        engine::SceneObject& handle = *landmark.Object().Parent();
        handle.SetActive(isShown);
        if (!isShown) continue;
        // What is being shaped is seen between them.
        constexpr float faint = 0.2F;
        bool isBeside = selectedLandmarkIndex >= 0 && selectedLandmarkIndex != int(i);
        handle.GetOrAdd<engine::Fade>().alpha = isBeside ? faint : 1;
        engine::Vector3 world = Target->Object().PointToWorld(GetLandmarkPosition(int(i)));
        engine::Vector3 seen = targetCamera->ToViewport(world);
        // The viewport's shares are scaled to the panel, to whose lower left corner the handles
        // are anchored: 0.5 on a panel 400 wide gives 200. This fits as long as the panel covers
        // the camera's view.
        engine::UiRect::Of(handle).SetPosition({seen.x * panel.x, seen.y * panel.y});
        bool isFocused = int(i) == focusedIndex;
        landmark.texture = isFocused ? SelectedLandmarkSprite : LandmarkSprite;
        // A sprite shows the focus by itself; border and color tell it for plain rings.
        if (landmark.texture) continue;
        landmark.border = isFocused ? 0 : ringWidth;
        landmark.color = isFocused ? focusedColor : plainColor;
    }
}
