/*
 * Keeps one set of switches that games share, turned on at construction and turned on again by
 * each Reset.
 */
#include "module/app/party/game/PartySwitches.h"

namespace QuveloParty {

namespace {

engine::Global<PartySwitches> now;

}  // namespace

PartySwitches& PartySwitches::Now() { return *now; }

PartySwitches::PartySwitches() { Reset(); }

void PartySwitches::Reset() {
    showPlayerName.SetValue(true);
    showPlayerScore.SetValue(true);
    showPlayerState.SetValue(true);
    characterTouchEnabled.SetValue(true);
}

}  // namespace QuveloParty
