/*
 * Loads booths into the session and keeps the number of avatars within what the phone's grade
 * allows. Adding and replacing both run through the same steps: make room, perhaps by asking the
 * user, then load, then register the object with the session's placement manager and give it a
 * transform for touches. The list of contents is in order of age, which decides who has to go
 * first. These steps suspend, so after each wait they check that this component still exists.
 */
#include "module/app/camera/ar/QuveloARPlacementManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/session/StickerManager.h"
#include "module/KIVRA/view/ARObjectPlacementManager.h"
#include "module/KIVRA/view/ARPlaneManager.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/ar/ContentTransformBase.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(QuveloARPlacementManager, "QuveloARPlacementManager")

using engine::SceneObject;

namespace {

// A content that names no user count still takes the room of one avatar.
int AvatarsOf(const ARContent& content) { return std::max(content.BoothContent.maxUserCount, 1); }

}  // namespace

int QuveloARPlacementManager::AvailableCharacterSize() {
    switch (KIVRA::ACConst::Grade()) {
        case KIVRA::ARSystemGrade::A: return 20;
        case KIVRA::ARSystemGrade::S: return 25;
        default: return 8;
    }
}

SceneObject& QuveloARPlacementManager::Ui2DParent() const {
    return Object().Get<KIVRA::StickerManager>()->Ui2DParent();
}
SceneObject& QuveloARPlacementManager::Ui3DParent() const {
    return Object().Get<KIVRA::StickerManager>()->Ui3DParent();
}

std::vector<IPlacementController::Content> QuveloARPlacementManager::ArObjectsOnPlane() const {
    // A copy without the contents whose object was destroyed elsewhere. Since it is a copy,
    // callers may remove objects while they loop over it.
    std::vector<Content> living = contents_;
    std::erase_if(living, [](const Content& content) { return !content->BaseGo; });
    return living;
}

int QuveloARPlacementManager::Avatars(const ARContent* except) const {
    int count = 0;
    for (const Content& content : ArObjectsOnPlane()) {
        if (content.get() != except) count += AvatarsOf(*content);
    }
    return count;
}

// Contents go oldest first until the new one fits. With a limit of 8, contents of 3 and 4 avatars
// and a wish for 3, the sum is 10; after a yes the 3 goes, and 4 + 3 fits.
engine::RoutineOf<bool> QuveloARPlacementManager::MakeRoom(int avatars, Content except) {
    const int most = AvailableCharacterSize();
    // Without the booth that is edited there would be nothing to edit.
    auto stays = [&except](const Content& content) {
        return content != except && content->Mode == ARContent::ContentMode::Booth;
    };
    int least = avatars;
    for (const Content& content : ArObjectsOnPlane()) {
        if (stays(content)) least += AvatarsOf(*content);
    }
    // Other booths are not removed, so their avatars are a fixed cost: with a limit of 8, a booth
    // of 6 and a wish for 3 make 9, refused without asking. The second condition lets a wish that
    // is too big by itself pass when no such booth is there.
    if (least > most && least > avatars) {
        engine::Log::Warning("[ARCapa] so many avatars never fit beside the edited ones");
        co_return false;
    }
    // A booth with more than the phone shows well stands alone.
    auto fits = [&] {
        int others = Avatars(except.get());
        return others == 0 || others + avatars <= most;
    };
    if (fits()) co_return true;
    bool mayGo = co_await MessageBox::Ask("", Localization::Get("CC_MAX_AR_CHARACTER_LIMITED"),
                                          Localization::Get("COMMON_CONFIRM_OK"),
                                          Localization::Get("COMMON_CANCEL"));
    if (!mayGo) co_return false;
    // The fit is counted anew before each removal, so no more go than needed.
    for (const Content& oldest : ArObjectsOnPlane()) {
        if (fits()) break;
        if (oldest != except && !stays(oldest)) RemoveObjectOnPlane(*oldest->BaseGo);
    }
    co_return true;
}

engine::RoutineOf<IPlacementController::Content> QuveloARPlacementManager::AddObjectOnPlane(
    ARContent wish, bool isActive) {
    // The component may be destroyed while this routine waits; self turns null then, and members
    // must not be touched.
    engine::Ref<QuveloARPlacementManager> self(*this);
    if (!co_await MakeRoom(AvatarsOf(wish), nullptr) || !self) co_return nullptr;
    // No object to reuse, unlike in ReplaceObjectOnPlane, which hands over the former one's.
    wish.BaseGo = nullptr;
    Object().Get<KIVRA::StickerManager>()->PlacementManager().IsDrawAim = true;
    Content content = co_await ARBoothContent::Load(std::move(wish), isActive);
    if (!self) {
        // The session has ended meanwhile.
        if (content && content->BaseGo) engine::Destroy(*content->BaseGo);
        co_return nullptr;
    }
    // Comes before the check for a failed load, so the aim goes off in that case too.
    Object().Get<KIVRA::StickerManager>()->PlacementManager().IsDrawAim = false;
    if (!content) co_return nullptr;
    // Drops entries whose objects are gone; the new one goes to the end as the youngest.
    contents_ = ArObjectsOnPlane();
    contents_.push_back(content);
    Place(content);
    co_return content;
}

engine::RoutineOf<IPlacementController::Content> QuveloARPlacementManager::ReplaceObjectOnPlane(
    Content former, ARContent wish) {
    engine::Ref<QuveloARPlacementManager> self(*this);
    // The former one's avatars don't count, and it isn't removed to make room. With a limit of 8,
    // a former 5 beside another 3 can become a new 5. Its object may still vanish while the user
    // is asked, hence the last check.
    if (!co_await MakeRoom(AvatarsOf(wish), former) || !self || !former->BaseGo) co_return nullptr;
    wish.BaseGo = former->BaseGo;
    Content content = co_await ARBoothContent::Load(std::move(wish));
    if (!content || !self) co_return nullptr;
    // Takes the same place in the list, so a replaced booth keeps its age.
    std::ranges::replace(contents_, former, content);
    SceneObject& base = *content->BaseGo;
    // Read before Place and written back after it, so the new booth stands where the user had put
    // the former, whatever placing does to the object.
    const engine::Vector3 position = base.LocalPosition();
    const engine::Quaternion rotation = base.LocalRotation();
    const engine::Vector3 scale = base.LocalScale();
    Place(content);
    base.SetLocalPosition(position);
    base.SetLocalRotation(rotation);
    base.SetLocalScale(scale);
    co_return content;
}

/// The classes of what fingers do to it belong to the editors.
void QuveloARPlacementManager::Place(const Content& content) {
    SceneObject& object = *content->BaseGo;
    bool isBooth = content->Mode == ARContent::ContentMode::Booth;
    auto& manager = Object().Get<KIVRA::StickerManager>()->PlacementManager();
    manager.covered = covered ? covered() : std::vector<engine::Rect>();
    manager.faces = faces;
    bool isOnFloor = manager.AddObject(object, isBooth);
    engine::Camera* camera = manager.arCamera.Get();
    if (isBooth) {
        // A booth is seen through its own camera, anything else through the AR camera.
        camera = object.Get<ARBoothContent>()->GetMainCamera();
        constexpr float near = 0.2F;
        bool showsAll = (uint8_t(content->BoothContent.CameraType()) &
                         uint8_t(QuveloBoothConstants::CameraType::Full)) != 0;
        // Raises very small near planes only: 0.01 becomes 0.2, while 0.05 stays.
        if (camera && showsAll && camera->near < 0.02F) camera->near = near;
    }
    // It has one when another booth stood there.
    if (auto* transform = object.Get<ContentTransformBase>()) {
        // A second transform would answer the same touches, so the present one just gets the new
        // camera.
        transform->ViewCamera = camera;
        return;
    }
    // Standing on the floor outweighs being a booth. The class is named by text, so the names must
    // match the registered components.
    const char* touched = isOnFloor ? "ContentSlamTransform"
                          : isBooth ? "ContentBoothTransform"
                                    : "Content3DTransform";
    object.Add(touched, [camera](engine::Component& added) {
        if (auto* transform = dynamic_cast<ContentTransformBase*>(&added)) {
            transform->ViewCamera = camera;
        }
    });
}

void QuveloARPlacementManager::RemoveObjectOnPlane(const SceneObject& object) {
    auto found = std::ranges::find(contents_, &object,
                                   [](const Content& content) { return content->BaseGo.Get(); });
    if (found == contents_.end()) return;
    // Held separately, because erasing the entry may free the content that refers to the object.
    engine::Ref<SceneObject> base = (*found)->BaseGo;
    contents_.erase(found);
    // The placement manager has to forget the object before it is destroyed.
    Object().Get<KIVRA::StickerManager>()->PlacementManager().DeleteSceneObjectFromAddedList(*base);
    engine::Destroy(*base);
}

void QuveloARPlacementManager::SetDetectedPlaneDisplay(bool isActive) {
    if (auto* planes = Object().Get<KIVRA::ARPlaneManager>()) planes->DisplayPlain(isActive);
}

void QuveloARPlacementManager::Reset() {
    for (const Content& content : ArObjectsOnPlane()) RemoveObjectOnPlane(*content->BaseGo);
    // The loop passes over entries whose objects were already gone; this clears those as well.
    contents_.clear();
    Object().Get<KIVRA::StickerManager>()->PlacementManager().Reset();
}
