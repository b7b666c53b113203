/*
 * Runs a session from OnEnable to OnDisable. Each frame the provider's picture goes into
 * `ACData::Now()`, tracking works on that same data, and the result moves the anchors of faces or
 * shows and hides what stands on the floor. `ACConfig::Now()` decides which of these steps run.
 * Guides and faults go out through global events, which outlive a single manager.
 */
#include "module/KIVRA/session/StickerManager.h"

#include <algorithm>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/view/ARPlaneManager.h"

ENGINE_COMPONENT(KIVRA::StickerManager, "KIVRA.StickerManager", arCamera, faceTarget, ui2DParent,
                 ui3DParent, slamParent)

namespace KIVRA {

using engine::SceneObject;

namespace {

engine::Global<engine::Event<GuideType, bool>> guide;
engine::Global<engine::Event<int>> exception;
/// The phone has been elsewhere since the floor was last seen.
struct Replays {
    bool wasLast = false;
};
engine::Global<Replays> replays;

void DestroyChildren(const SceneObject& parent) {
    for (const auto& child : parent.Children()) engine::Destroy(*child);
}

}  // namespace

engine::Event<GuideType, bool>& StickerManager::OnSetGuideType() { return *guide; }
engine::Event<int>& StickerManager::OnCatchException() { return *exception; }

// --- Begin and end ---------------------------------------------------------------------------------

void StickerManager::OnCreate() {
    // The user's own avatar and the room aren't part of the picture.
    arCamera->layers &= ~engine::Layer::Mask({"Character", "Environment"});
}

void StickerManager::OnEnable() {
    const ACConfig& config = ACConfig::Now();
    // This has to come before the first GetFrame: providers look at the picture in the frame to
    // tell whether they must fill it.
    ACData::Now() = {};
    if (config.Has(ACConfig::SenseTime)) {
        bool isFace = config.Has(ACConfig::Face);
        senseTimeController_ = std::make_unique<SenseTimeController>(
            SenseTime::SenseTimeLib::Config{.maxFaceCount = isFace ? 1 : 0,
                                            .useFace = isFace,
                                            .facialExpression = isFace,
                                            .useSLAM = config.Has(ACConfig::Slam)});
    }
    place_ = SceneObject::Create("Media", Object());
    provider_ = SessionProvider::Begin(config.CurrentMediaFile, *place_);
    // The result may be ignored: false leaves the frame as it was, and OnFrame asks again.
    provider_->GetFrame(ACData::Now().frame);
    provider_->Prepared().Then(*place_, [](const engine::Result<>& prepared) {
        if (prepared) return;
        engine::Log::Warning("The medium can't be played: " + prepared.Error().text);
        exception->Raise(1);
    });

    // Both guides are put out first, as the event is global and a former session may have left one
    // on.
    guide->Raise(GuideType::Face, false);
    guide->Raise(GuideType::UseSlam, false);
    if (config.Has(ACConfig::Image | ACConfig::Video)) replays->wasLast = true;
    if (config.Has(ACConfig::Slam)) {
        // The exchange takes the note back, so a second Slam session in a row keeps its contents
        // here.
        if (std::exchange(replays->wasLast, false)) ResetContentsForSlam();
        guide->Raise(GuideType::UseSlam, true);
    } else if (config.Has(ACConfig::Face)) {
        guide->Raise(GuideType::Face, true);
    }
}

void StickerManager::OnDisable() {
    // The provider refers to players below `place_`, so it goes before they do.
    provider_.reset();
    senseTimeController_.reset();
    if (place_) engine::DestroyNow(*place_);
    // The anchors stand below `slamParent`, not below `place_`, and so have to be removed
    // separately.
    DropFaces();
    ACData::Now() = {};
    ACConfig::Now().ExistFace = false;
}

engine::Answer<> StickerManager::Prepared() const {
    if (!provider_) return engine::Result<>(engine::Error{"the session has ended"});
    return provider_->Prepared();
}

void StickerManager::ResetContents() {
    DestroyChildren(*ui2DParent);
    DestroyChildren(*ui3DParent);
    ArCameraBg().SetBackgroundImage(nullptr);
    ArCameraBg().IsCheckerDisplay = BackgroundRenderer::Pass::Opaque;
    PlacementManager().Reset();
}

void StickerManager::ResetContentsForSlam() {
    // When Reset() returns false, neither the planes nor the guide are touched.
    if (!PlacementManager().Reset()) return;
    // What a finger moved on it has gone, too.
    SetDetectedPlaneDisplay(false);
    guide->Raise(GuideType::ResetSlam, true);
    // This uses nothing but the global event, so it may run after the manager has gone.
    engine::After(engine::Always(), 2, [] { guide->Raise(GuideType::ResetSlam, false); });
}

void StickerManager::SetDetectedPlaneDisplay(bool isActive) {
    if (auto* planes = Object().Get<ARPlaneManager>()) planes->DisplayPlain(isActive);
}

// --- Each frame ------------------------------------------------------------------------------------

void StickerManager::OnFrame() {
    ACConfig& config = ACConfig::Now();
    ACData& data = ACData::Now();
    provider_->GetFrame(data.frame);
    if (config.Has(ACConfig::Face)) {
        // Emptied even when ArMoji is off: then no face counts as seen, and FollowFaces hides all
        // anchors.
        data.faces.clear();
        if (config.IsArMojiEnabled) senseTimeController_->ProcessFace(data);
        config.ExistFace = !data.faces.empty();
        FollowFaces();
        guide->Raise(GuideType::Face, config.ExistFace);
    }
    if (config.Has(ACConfig::Slam)) FollowFloor();
}

void StickerManager::FollowFloor() {
    ACData& data = ACData::Now();
    // Copied beforehand, because ProcessSlam changes the state in place.
    auto former = data.slam;
    senseTimeController_->ProcessSlam(data);
    // When it is found again, it lies elsewhere.
    bool isLost = data.slam == ACData::SlamState::Fail && former != data.slam;
    if (isLost) ResetContentsForSlam();
    // Asked after a possible reset, so that contents and guide follow the state that is left.
    bool isTracking = PlacementManager().GetSlamTrackingStatus();
    PlacementManager().SetActiveSlamContents(isTracking);
    guide->Raise(GuideType::UseSlam, !isTracking);
}

/// A face that isn't found in one picture keeps its anchor, and what it wears; it may come back as another one.
void StickerManager::FollowFaces() {
    const auto& seen = ACData::Now().faces;
    auto isLost = [&seen](const auto& known) {
        return std::ranges::find(seen, known.first, &ACData::FaceData::ID) == seen.end();
    };
    for (const auto& known : faces_) {
        if (known.second && isLost(known)) known.second->Object().SetActive(false);
    }
    // Lost anchors have been hidden by now; only placing and making them needs the template.
    if (!faceTarget) return;
    for (const ACData::FaceData& face : seen) {
        // Searched anew for each face, since the one before may have taken over a lost anchor.
        auto lost = std::ranges::find_if(faces_, isLost);
        // If 1 is known and only 2 is seen, the entry of 1 gets the key 2, and its anchor goes on
        // with all it wears. If both are seen, 1 isn't lost, and 2 gets an anchor of its own.
        if (!faces_.contains(face.ID) && lost != faces_.end()) {
            auto former = faces_.extract(lost);
            former.key() = face.ID;
            faces_.insert(std::move(former));
        }
        // For a new ID this makes an empty entry, which is filled just below.
        auto& anchor = faces_[face.ID];
        if (!anchor) {
            anchor = engine::Instantiate(faceTarget->Object(), &*slamParent).Get<ARFaceAttacher>();
        }
        anchor->OnDrawFrame(face);
        // Shown only after it has been moved, so it doesn't appear where the face was before.
        anchor->Object().SetActive(true);
    }
}

void StickerManager::DropFaces() {
    // The map is emptied first, so no entry is left that points to a destroyed anchor.
    for (const auto& [id, anchor] : std::exchange(faces_, {})) {
        if (anchor) engine::Destroy(anchor->Object());
    }
}

}  // namespace KIVRA
