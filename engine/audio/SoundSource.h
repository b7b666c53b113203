#pragma once

#include <memory>

#include "engine/audio/Sound.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays a sound where its object is.
class SoundSource : public Component {
public:
    Shared<SoundClip> clip;
    bool playsAtOnce = false;
    bool loops = false;
    bool muted = false;
    float volume = 1;
    float pitch = 1;
    /// 0: the same everywhere; 1: from its place in the world.
    float spatial = 0;
    /// Full up to the first distance, nothing from the second on.
    float nearest = 1;
    float farthest = 500;

    SoundSource();
    ~SoundSource() override;

    void Play();
    void Pause();
    void Stop();
    bool Playing() const;
    /// It plays, but nothing has come yet: a slow disk, a slow server.
    bool Waits() const;
    /// Seconds into the clip; may be set before it plays.
    double Position() const;
    void SetPosition(double seconds);
    /// The same in samples of the clip, whatever its channels.
    int64_t Sample() const;

    /// Once, over whatever else plays, as loud and where this source is by then. Ends with it.
    void PlayOnce(const Shared<SoundClip>& sound, float volume = 1);
    static void PlayAt(const Shared<SoundClip>& sound, Vector3 place, float volume = 1);

    void OnEnable() override;
    void OnDisable() override;

private:
    friend void detail::RunAudio();
    void Update();
    void Load();
    struct Voice;
    std::unique_ptr<Voice> voice_;
};

/// Where the sounds are heard from: its object. Without one, the middle of the world.
class SoundListener : public Component {};

}  // namespace engine
