#pragma once

#include <memory>
#include <optional>

#include "engine/audio/SoundSource.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/decoration/DecoItem.h"

/// A track on what is edited: where the clock is, it is too, from its own beginning again as often as it must.
class DecoMusicItem : public engine::Component, public IAnimationContent {
public:
    /// The session's music from now on. With a medium that sounds itself, both are half as loud, until it has gone.
    static engine::SceneObject& Create(const QuveloContent& track,
                                       engine::Shared<engine::SoundClip> clip);
    /// The same as a thing of the edit, in place of the former track.
    static engine::SceneObject& Apply(const QuveloContent& track, const std::string& title,
                                      engine::Shared<engine::SoundClip> clip);
    /// For booths that bring music: it plays from their beginning on, if it is true. A track that isn't in the service's table doesn't.
    static engine::RoutineOf<bool> CreateAndApply(std::shared_ptr<const QuveloContent> track);
    /// Null when it can't be had.
    static engine::RoutineOf<engine::Shared<engine::SoundClip>> Load(std::string path);

    void SeekTo(float seekProgress) override;
    void Resume() override;
    void Pause() override;

    void OnDestroy() override;

private:
    void Quieten(IVideoController& video, DecoMusicItem* former);
    engine::SoundSource& Source() const { return *Object().Get<engine::SoundSource>(); }

    /// How loud the medium was without music.
    std::optional<float> videoVolume_;
};
