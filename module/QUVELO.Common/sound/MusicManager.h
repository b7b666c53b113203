#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/SoundSource.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"

namespace VezeZurozu::Audio {

/// One piece of music at a time. What loops and is interrupted can be taken up again. Wishes are fulfilled one after
/// the other; of several that wait only the last one counts.
class MusicManager : public Net::SingletonComponent<MusicManager> {
public:
    struct Track {
        std::string assetKey;
        double trackTime = 0;
    };
    static constexpr size_t MAX_HISTORY = 10;

    /// Fades take real seconds.
    void Play(std::string_view assetKey, bool loop = true, float fadeTime = 0);
    void Stop(float fadeTime = 0);
    /// The last interrupted one, from where it stopped; false when there is none.
    bool Resume(float fadeTime = 0);
    std::optional<Track> HistoryPeek() const;
    std::optional<Track> HistoryPop();

    /// "" when nothing plays.
    const std::string& playingMusic() const { return playing_.assetKey; }
    bool isPlaying() const { return source_ && source_->Playing(); }
    float volume() const { return volume_; }
    void SetVolume(float volume);
    bool mute() const { return source_ && source_->muted; }
    void SetMute(bool mute) { source_->muted = mute; }

    void OnCreate() override;

private:
    struct Wish {
        std::string assetKey;
        engine::Shared<engine::SoundClip> clip;
        bool loop = false;
        float fadeTime = 0;
        double trackTime = 0;
        /// Takes the last track out of the history, and the present one doesn't get in.
        bool resumes = false;
    };
    void Ask(Wish wish);
    engine::Routine Fulfil();
    engine::Routine Fade(float from, float to, float seconds);
    void SetFactor(float factor);

    engine::Ref<engine::SoundSource> source_;
    Wish playing_;
    std::optional<Wish> wish_;
    std::vector<Track> history_;
    float volume_ = 1;
    /// Of the fade.
    float factor_ = 1;
    bool isBusy_ = false;
    int question_ = 0;
};

/// Short sounds by their key, flat or at a place. They stay loaded as often as `Load` was called and not yet
/// `Release`.
class SoundManager : public Net::SingletonComponent<SoundManager> {
public:
    void Load(std::string_view assetKey, std::function<void(bool succeeded)> onLoad = {});
    /// Told once, with the keys that failed.
    void Load(const std::vector<std::string>& assetKeys,
              std::function<void(const std::vector<std::string>& failed)> onLoad = {});
    void Release(std::string_view assetKey);
    void Release(const std::vector<std::string>& assetKeys);
    bool IsLoaded(std::string_view assetKey) const;

    void Play(std::string_view assetKey, std::optional<engine::Vector3> pos = std::nullopt);

    float volume = 1;
    bool mute = false;

    void OnCreate() override;

private:
    struct Sound {
        engine::Shared<engine::SoundClip> clip;
        int count = 0;
    };
    void PlayNow(const engine::Shared<engine::SoundClip>& clip, std::optional<engine::Vector3> pos);

    engine::Ref<engine::SoundSource> source_;
    std::map<std::string, Sound, std::less<>> sounds_;
};

}  // namespace VezeZurozu::Audio
