/*
 * Borrows pooled things and sounds for a game and gives them back together in `Clear`, which also
 * runs at the end. `Take` only begins to fetch a thing; `Arrived` lets the game's routine wait
 * until none is still coming or its patience is over.
 */
#include "module/app/party/game/GameProps.h"

#include <algorithm>

#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"

namespace QuveloParty {

using VezeZurozu::Audio::SoundManager;
using VezeZurozu::Net::PoolSlot;

void GameProps::Take(const std::string& key, engine::SceneObject& parent,
                     std::function<void(engine::SceneObject&)> arrived) {
    // In a list a slot keeps its address when others are added, even while its thing is still on
    // the way.
    things_.emplace_back().Show(key, parent, std::move(arrived));
}

void GameProps::Keep(const std::string& key, engine::SceneObject& parent,
                     engine::Ref<engine::SceneObject>& kept) {
    // `kept` is written only on arrival, so it must live as long as the thing may still come.
    Take(key, parent, [&kept](engine::SceneObject& thing) {
        thing.SetActive(false);
        kept = thing;
    });
}

void GameProps::Replay(const engine::Ref<engine::SceneObject>& effect) {
    if (!effect) return;
    effect->SetActive(false);
    effect->SetActive(true);
}

void GameProps::TakeSounds(const std::vector<std::string>& keys) {
    soundManager_ = SoundManager::instance();
    soundManager_->Load(keys);
    // A key taken twice is noted twice, so it is released as often as it was loaded.
    sounds_.insert(sounds_.end(), keys.begin(), keys.end());
}

engine::Routine GameProps::Arrived(double patience) const {
    double until = engine::Time::Now() + patience;
    co_await engine::While([this, until] {
        return engine::Time::Now() < until && std::ranges::any_of(things_, &PoolSlot::IsComing);
    });
}

void GameProps::Clear() {
    things_.clear();
    if (soundManager_) soundManager_->Release(sounds_);
    // Emptied, so a second `Clear` releases nothing again.
    sounds_.clear();
}

}  // namespace QuveloParty
