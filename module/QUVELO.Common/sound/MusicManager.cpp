/*
 * Plays one piece of music at a time with fades, and keeps a counted store of short sounds. Play
 * and Resume go through Ask, which loads the clip and then leaves it in wish_; Stop leaves an
 * empty wish there directly. A single Fulfil routine, guarded by isBusy_, takes wishes until none
 * waits, while question_ numbers the requests so that overtaken answers are dropped. SoundManager
 * counts the loads of each key and forgets the clip when releases bring the count to zero.
 */
#include "module/QUVELO.Common/sound/MusicManager.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

ENGINE_COMPONENT(VezeZurozu::Audio::MusicManager, "VezeZurozu.Audio.MusicManager")
ENGINE_COMPONENT(VezeZurozu::Audio::SoundManager, "VezeZurozu.Audio.SoundManager")

namespace VezeZurozu::Audio {

using engine::SoundClip;
using engine::SoundSource;
using Net::Debug;
using Clip = engine::Shared<SoundClip>;

// --- Music -----------------------------------------------------------------------------------------

void MusicManager::OnCreate() { source_ = Object().Add<SoundSource>(); }

void MusicManager::SetVolume(float volume) {
    volume_ = volume;
    // Applies the present fade factor again, so a change in mid-fade doesn't jump: volume 0.8 at
    // factor 0.5 gives 0.4.
    SetFactor(factor_);
}
void MusicManager::SetFactor(float factor) {
    factor_ = factor;
    source_->volume = volume_ * factor;
}

void MusicManager::Play(std::string_view assetKey, bool loop, float fadeTime) {
    if (assetKey.empty()) return;
    Debug::Log(engine::Format("[MusicManager] Play('{0}', {1}, {2})", assetKey, loop, fadeTime));
    // This music plays already and nothing waits to replace it, so it just goes on. If a wish does
    // wait, such as a Stop fading it out, it must be asked for again to displace that wish.
    if (assetKey == playing_.assetKey && !wish_) {
        // What still loads was wished before.
        ++question_;
        return;
    }
    Ask({std::string(assetKey), {}, loop, fadeTime, 0, false});
}

void MusicManager::Stop(float fadeTime) {
    Debug::Log(engine::Format("[MusicManager] Stop({0})", fadeTime));
    // Stands before the early return so that music still loading is cancelled even when nothing
    // plays.
    ++question_;
    if (playing_.assetKey.empty() && !isBusy_) return;
    // An empty key is what Fulfil takes for stopping. A busy routine finds the wish by itself;
    // starting a second one would have two routines driving one source.
    wish_ = Wish{.fadeTime = fadeTime};
    if (!isBusy_) Start(Fulfil());
}

bool MusicManager::Resume(float fadeTime) {
    std::optional<Track> last = HistoryPeek();
    std::string began = engine::Format("[MusicManager] Resume({0}) - ", fadeTime);
    if (!last) {
        Debug::Log(began + "no previously stopped music.");
        return false;
    }
    Debug::Log(began + "previously stopped music: " + last->assetKey + ".");
    // Loops, since only looping music gets into the history. The track is merely peeked at here
    // and leaves the history in Fulfil, so a failed load doesn't lose it.
    Ask({last->assetKey, {}, true, fadeTime, last->trackTime, true});
    return true;
}

void MusicManager::Ask(Wish wish) {
    int question = ++question_;
    auto loading = AssetAddressing::LoadAsset<SoundClip>(wish.assetKey);
    loading.answer.Then(*this, [this, question, wish](const engine::Result<Clip>& clip) mutable {
        if (!clip) Debug::LogError("'" + wish.assetKey + "' is failed to load.");
        // Play "a" gets number 1 and "b" number 2; should "a" answer last, its 1 no longer matches
        // and it is dropped. A failed load leaves the present music playing.
        if (!clip || question != question_) return;
        wish.clip = *clip;
        wish_ = std::move(wish);
        if (!isBusy_) Start(Fulfil());
    });
}

engine::Routine MusicManager::Fade(float from, float to, float seconds) {
    double since = engine::Time::Real();
    // With zero seconds the loop is skipped and the target is set at once.
    for (double passed = 0; passed < double(seconds); passed = engine::Time::Real() - since) {
        // Another wish needn't wait until this one is loud.
        if (to > 0 && wish_) co_return;
        SetFactor(from + (to - from) * float(passed / double(seconds)));
        co_await engine::NextFrame{};
    }
    SetFactor(to);
}

engine::Routine MusicManager::Fulfil() {
    isBusy_ = true;
    while (wish_) {
        if (!playing_.assetKey.empty()) {
            bool isKept = playing_.loop && !wish_->resumes;
            // Taken before the fade, so resuming starts where the fade-out began and not where the
            // music fell silent.
            Track track{playing_.assetKey, source_->Position()};
            co_await Fade(factor_, 0, wish_->fadeTime);
            source_->Stop();
            source_->clip = {};
            if (isKept) history_.push_back(track);
            if (history_.size() > MAX_HISTORY) history_.erase(history_.begin());
            playing_ = {};
        }
        // Taken only after the fade-out, so a wish that arrived during it replaces the one that
        // caused it. Emptying wish_ lets the loop end unless another comes.
        Wish wish = *std::exchange(wish_, std::nullopt);
        // The source is silent here; without this, music without a fade would start at the factor
        // 0 left by the fade-out.
        SetFactor(1);
        if (wish.assetKey.empty()) continue;
        if (wish.resumes) HistoryPop();
        playing_ = wish;
        source_->clip = wish.clip;
        source_->loops = wish.loop;
        // Stays a little short of the end: a clip of 10 seconds allows at most 9.99. The inner max
        // keeps the upper bound from dropping below 0 for tiny clips, which std::clamp doesn't
        // permit.
        source_->SetPosition(
            std::clamp(wish.trackTime, 0.0, std::max(wish.clip->Length() - 0.01, 0.0)));
        // Silenced before it starts, or the fade-in would open with a moment at full volume.
        if (wish.fadeTime > 0) SetFactor(0);
        source_->Play();
        co_await Fade(factor_, 1, wish.fadeTime);
    }
    isBusy_ = false;
}

std::optional<MusicManager::Track> MusicManager::HistoryPeek() const {
    return history_.empty() ? std::nullopt : std::optional(history_.back());
}
std::optional<MusicManager::Track> MusicManager::HistoryPop() {
    std::optional<Track> last = HistoryPeek();
    if (last) history_.pop_back();
    return last;
}

// --- Sounds ----------------------------------------------------------------------------------------

void SoundManager::OnCreate() { source_ = Object().Add<SoundSource>(); }

void SoundManager::Load(std::string_view assetKey, std::function<void(bool)> onLoad) {
    std::string key(assetKey);
    // Counted before the clip is there, so a Release during loading already balances it.
    ++sounds_[key].count;
    if (sounds_[key].clip) {
        // For a loaded sound the callback runs before Load returns.
        if (onLoad) onLoad(true);
        return;
    }
    AssetAddressing::LoadAsset<SoundClip>(key).answer.Then(
        *this, [this, key, onLoad = std::move(onLoad)](const engine::Result<Clip>& clip) {
            auto sound = sounds_.find(key);  // it may have been released by now
            if (!clip) {
                Debug::LogError("'" + key + "' is failed to load.");
                // Gives back the count this call took.
                Release(key);
            } else if (sound != sounds_.end() && !sound->second.clip) {
                // Several loads of one key can be under way; the first to answer sets the clip and
                // later ones leave it.
                sound->second.clip = *clip;
            }
            if (onLoad) onLoad(bool(clip));
        });
}

void SoundManager::Load(const std::vector<std::string>& assetKeys,
                        std::function<void(const std::vector<std::string>&)> onLoad) {
    // No key would ever count down to zero, so an empty list is answered here.
    if (assetKeys.empty() && onLoad) return onLoad({});
    struct Course {
        size_t left;
        std::vector<std::string> failed;
    };
    // Starts at the full number because loaded sounds answer inside the loop; counting up as it
    // goes could reach zero early and report more than once.
    auto course = std::make_shared<Course>(assetKeys.size());
    for (const std::string& key : assetKeys) {
        Load(key, [course, key, onLoad](bool succeeded) {
            if (!succeeded) course->failed.push_back(key);
            if (--course->left == 0 && onLoad) onLoad(course->failed);
        });
    }
}

bool SoundManager::IsLoaded(std::string_view assetKey) const {
    auto known = sounds_.find(assetKey);
    return known != sounds_.end() && known->second.clip;
}
void SoundManager::Release(std::string_view assetKey) {
    auto known = sounds_.find(assetKey);
    if (known != sounds_.end() && --known->second.count <= 0) sounds_.erase(known);
}
void SoundManager::Release(const std::vector<std::string>& assetKeys) {
    for (const std::string& key : assetKeys) Release(key);
}

void SoundManager::PlayNow(const Clip& clip, std::optional<engine::Vector3> pos) {
    // Mute and volume are read when the clip is ready, which for a sound that had to load is later
    // than the call to Play.
    if (mute) return;
    if (pos) {
        SoundSource::PlayAt(clip, *pos, volume);
    } else {
        source_->PlayOnce(clip, volume);
    }
}

void SoundManager::Play(std::string_view assetKey, std::optional<engine::Vector3> pos) {
    if (assetKey.empty()) return;
    Debug::Log("[SoundManager] Play " + std::string(assetKey) + ".");
    auto known = sounds_.find(assetKey);
    if (known != sounds_.end() && known->second.clip) return PlayNow(known->second.clip, pos);
    // Fetched for this one playing: it isn't entered in sounds_, so IsLoaded stays false and there
    // is nothing to release.
    AssetAddressing::LoadAsset<SoundClip>(assetKey).answer.Then(
        *this, [this, pos](const engine::Result<Clip>& clip) {
            if (clip) PlayNow(*clip, pos);
        });
}

}  // namespace VezeZurozu::Audio
