#include "module/app/studio/face/LandmarkController.h"

#include "engine/base/Record.h"
#include "engine/device/Screen.h"

ENGINE_RECORD(LandmarkController, targetCamera, LandmarkSprite, SelectedLandmarkSprite,
              landmarkPanel, Target, dragMultiplier)
ENGINE_COMPONENT(LandmarkController::LandmarkAnchor, "LandmarkAnchor", controller, index)

using engine::PointerEvent;

namespace {
constexpr float plainSize = 44;
constexpr engine::Color plainColor{1, 1, 1, 0.85F};
constexpr engine::Color focusedColor{1, 0.42F, 0.55F, 1};
}  // namespace

// --- Handles ---------------------------------------------------------------------------------------

void LandmarkController::LandmarkAnchor::OnPress(const PointerEvent&) {
    if (!controller) return;
    controller->selectedLandmarkIndex = index;
    controller->OnBeginDrag(index);
}

void LandmarkController::LandmarkAnchor::OnDrag(const PointerEvent& event) {
    if (!controller || controller->selectedLandmarkIndex < 0) return;
    engine::Vector2 way = event.position.at - event.pressPosition.at;
    float aspect = controller->targetCamera ? controller->targetCamera->Aspect() : 1;
    engine::Vector2 delta{way.x / float(engine::Screen::Width()),
                          -way.y / float(engine::Screen::Height()) / aspect};
    controller->OnDrag(controller->selectedLandmarkIndex, delta * controller->dragMultiplier);
}

void LandmarkController::LandmarkAnchor::OnRelease(const PointerEvent&) {
    if (!controller || controller->selectedLandmarkIndex < 0) return;
    int released = std::exchange(controller->selectedLandmarkIndex, -1);
    controller->OnEndDrag(released);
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
        if (landmark) Destroy(landmark->Object());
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
    auto& picture = object.Add<engine::Picture>();
    engine::Vector2 size{plainSize, plainSize};
    if (LandmarkSprite) size = {LandmarkSprite->Width(), LandmarkSprite->Height()};
    picture.Rect().SetForm({{0, 0}, {0, 0}, {0.5F, 0.5F}, {0, 0}, size});
    return picture;
}

void LandmarkController::UpdateLandmarks() {
    auto count = size_t(GetLandmarkCount());
    while (landmarks_.size() < count) {
        landmarks_.emplace_back(MakeAnchor(int(landmarks_.size())));
    }
    engine::Vector2 panel = Panel().Size();
    for (size_t i = 0; i < landmarks_.size(); ++i) {
        engine::Picture& landmark = *landmarks_[i];
        bool isShown = i < count && targetCamera;
        landmark.Object().SetActive(isShown);
        if (!isShown) continue;
        engine::Vector3 world = Target->Object().PointToWorld(GetLandmarkPosition(int(i)));
        engine::Vector3 seen = targetCamera->ToViewport(world);
        landmark.Rect().SetPosition({seen.x * panel.x, seen.y * panel.y});
        bool isFocused = int(i) == focusedIndex;
        landmark.texture = isFocused ? SelectedLandmarkSprite : LandmarkSprite;
        if (landmark.texture) continue;
        landmark.radius = plainSize / 2;
        landmark.color = isFocused ? focusedColor : plainColor;
    }
}
