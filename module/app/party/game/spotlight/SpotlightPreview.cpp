/*
 * Drives one light along a chosen list of paths by a clock of its own. Begin sets the light up and
 * zeroes the clock, OnFrame moves the light while it plays, and Stop hides it again.
 */
#include "module/app/party/game/spotlight/SpotlightPreview.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"

ENGINE_COMPONENT(QuveloParty::SpotlightPreview, "QuveloParty.SpotlightPreview", setting, spotlight,
                 targetPath)
ENGINE_CALLS(QuveloParty::SpotlightPreview, Play, Stop, Sample)

namespace QuveloParty {

void SpotlightPreview::OnCreate() { engine::Device::Now().runInBackground = true; }

void SpotlightPreview::Begin(bool isSeen) {
    if (!setting || !spotlight) return;
    spotlight->SetPath(targetPath);
    spotlight->Init(setting->time, setting->tick);
    spotlight->Object().SetActive(isSeen);
    spotlight->SetIsShow(isSeen);
    timer_ = 0;
    isPlaying_ = true;
}

void SpotlightPreview::Stop() {
    isPlaying_ = false;
    timer_ = 0;
    if (spotlight) spotlight->Object().SetActive(false);
}

void SpotlightPreview::OnFrame() {
    if (!isPlaying_ || !spotlight) return;
    // The clock moves on only after the light is placed, so the first frame shows it at time 0.
    spotlight->UpdatePosition(timer_);
    timer_ += float(engine::Time::Delta());
}

}  // namespace QuveloParty
