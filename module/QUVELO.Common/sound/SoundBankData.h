#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointer.h"

namespace VezeZurozu::Audio {

enum class PointerEventKind : int32_t { Enter, Exit, Down, Up, Click };

/// The sounds of a scene or of a template's objects, and which buttons make which.
class SoundBankData : public engine::DataAsset {
public:
    struct ButtonInfo {
        PointerEventKind eventType = PointerEventKind::Down;
        /// The path of its object.
        std::string buttonName;
        std::string soundName;
        /// It has its sound already.
        bool attach = false;
    };
    std::string containerName;
    bool forTemplate = false;
    std::vector<std::string> soundNames;
    std::vector<ButtonInfo> buttonInfo;

    void PreloadSounds() const;
    void ReleaseSounds() const;
    /// Releases them when the next bank is loaded, so that what both have stays.
    void StashSounds() const;
    static void UnstashSounds();
    void AttachButtonSounds(engine::SceneObject& parent) const;
};

/// Plays its sound when its object is touched.
class ButtonSound : public engine::Component {
public:
    std::string soundAssetKey;
    PointerEventKind eventType = PointerEventKind::Down;
    void OnStart() override;
};

/// Loads a bank for as long as its object lives, and changes the music when it comes and goes.
class AudioInitializer : public engine::Component {
public:
    enum class RELEASE_OPTION : int32_t { ON_DESTROY, ON_NEXT_SCENE_LOAD };
    enum class EVENT_ACTION : int32_t { NOTHING, PLAY, STOP, RESUME };
    struct MusicEvent {
        EVENT_ACTION action = EVENT_ACTION::NOTHING;
        std::string assetKey;
        bool loop = true;
        float fadeTIme = 0;
        void Run() const;
    };
    engine::Shared<SoundBankData> data;
    RELEASE_OPTION releaseOption = RELEASE_OPTION::ON_NEXT_SCENE_LOAD;
    MusicEvent evtStart;
    MusicEvent evtDestroy;

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
    /// From the pool and back.
    void OnGet();
    void OnReturn();

private:
    std::string initializerName() const;
    void Begin();
    void End();
    bool startEventTriggered_ = false;
    bool isPreloaded_ = false;
};

}  // namespace VezeZurozu::Audio
