/*
 * Puts booths with avatars onto the picture and makes them follow its clock. A booth is placed or
 * replaced through the placement controller, and its object then gets this component, which finds
 * the booth again through the ARBoothContent beside it. Seeking, resuming and pausing reach the
 * booth from there, and storing reads back which booth and members it holds now.
 */
#include "module/app/media-editor/decoration/PlacedAvatars.h"

#include <cmath>

#include "engine/base/Record.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoObjects.h"

ENGINE_COMPONENT(PlacedAvatars, "PlacedAvatars")

using Content = IPlacementController::Content;

namespace {

// Gives null when the booth isn't found or nothing could be placed.
engine::RoutineOf<engine::SceneObject*> MakeAvatars(DecoModel model) {
    auto booth = co_await ContentsUtils::FindBoothContent(model.ContentId);
    if (!booth) co_return nullptr;
    auto content = co_await PlacedAvatars::Put(
        {.BoothContent = *booth, .SelectedCharacters = std::move(model.members)});
    co_return content ? content->BaseGo.Get() : nullptr;
}

const DecoMaker avatars(DecoModel::DecoType::Character, MakeAvatars);

}  // namespace

engine::RoutineOf<Content> PlacedAvatars::Put(ARContent wish, Content former) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (!placement) co_return nullptr;
    Content content;
    if (former) {
        content = co_await placement->ReplaceObjectOnPlane(std::move(former), std::move(wish));
    } else {
        content = co_await placement->AddObjectOnPlane(std::move(wish));
    }
    // A replaced booth may keep its object, which then has the component already; hence no plain
    // Add.
    if (content && content->BaseGo) content->BaseGo->GetOrAdd<PlacedAvatars>();
    co_return content;
}

bool PlacedAvatars::IsStill(const ARContent& content) {
    return content.BoothContent.BoothType() == QuveloBoothConstants::BoothType::PHOTO;
}

void PlacedAvatars::Notify(const ARContent& content) {
    const auto& shown = content.BoothContent.content;
    const Quvelo::QuveloBooth* booth = content.Booth();
    // A still booth reports a duration of 0, as does a missing one.
    bool isMoving = booth && !IsStill(content);
    content.BaseGo->GetOrAdd<DecoItemObserver>().Notify(DecoModel::DecoType::Character,
                                                        shown ? shown->thumbnail : "",
                                                        isMoving ? double(booth->Duration()) : 0);
}

Quvelo::QuveloBooth* PlacedAvatars::Booth() const {
    const auto* held = Object().Get<ARBoothContent>();
    return held ? held->Booth() : nullptr;
}

/// While it plays by itself, hair and clothes swing: it is only set where it has lost the clock.
void PlacedAvatars::SeekTo(float seekProgress) {
    Quvelo::QuveloBooth* booth = Booth();
    if (!booth) return;
    constexpr double near = 0.15;
    auto run = double(booth->Duration());
    // Progress may count several runs: 2.25 is a quarter into the third.
    float share = seekProgress - std::floor(seekProgress);
    // The end of a run isn't its beginning.
    if (share < 1e-4F && seekProgress > 0.5F) share = 1;
    double wish = double(share) * run;
    double off = std::abs(booth->Time() - wish);
    // The distance is taken around the loop. In a run of 10 seconds, with the booth at 9.95 and
    // the wish at 0.05, off is 9.9 but the real gap 0.1, so it plays on undisturbed. While paused,
    // each seek is carried out.
    if (isPlaying_ && std::min(off, run - off) < near) return;
    booth->ShowAt(wish);
    if (isPlaying_) booth->Play();
}

void PlacedAvatars::Resume() {
    const auto* held = Object().Get<ARBoothContent>();
    // A photo booth is paused even when asked to go on, which also keeps isPlaying_ false for
    // later seeks.
    if (held && held->content() && IsStill(*held->content())) return Pause();
    isPlaying_ = true;
    if (Booth()) Booth()->Play();
}

void PlacedAvatars::Pause() {
    isPlaying_ = false;
    if (Booth()) Booth()->Pause();
}

void PlacedAvatars::Store(DecoModel& model) const {
    const auto* held = Object().Get<ARBoothContent>();
    if (!held || !held->content()) return;
    const ARContent& content = *held->content();
    // The object keeps its name when another booth takes its place.
    if (content.BoothContent.content) model.ContentId = content.BoothContent.content->id;
    model.members = content.SelectedCharacters;
}
