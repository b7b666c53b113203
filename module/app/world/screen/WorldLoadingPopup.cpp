#include "module/app/world/screen/WorldLoadingPopup.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldLoadingPopup, "QuveloWorld.WorldLoadingPopup", screen)

namespace QuveloWorld {

namespace {

/// What the way to the scene has taken.
constexpr float begin = 0.3F;

}  // namespace

void WorldLoadingPopup::Show() {
    if (auto* popup = Create<WorldLoadingPopup>()) popup->Open();
}

void WorldLoadingPopup::OnCreate() {
    // The picture was taken on the way here.
    if (screen) Start(screen->Open("POSE_1", true, begin));
}

void WorldLoadingPopup::Progress(float value) {
    auto* popup = FindActive<WorldLoadingPopup>();
    if (popup && popup->screen) popup->screen->progress = begin + (1 - begin) * value;
}

}  // namespace QuveloWorld
