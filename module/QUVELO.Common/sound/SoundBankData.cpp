/*
 * Ties banks of sounds to the objects of a scene or template. An AudioInitializer preloads its
 * bank shortly after creation, attaches ButtonSound components and runs its start event on start,
 * and on destruction hands the sounds back and runs its end event. They go back either at once or
 * through a stash shared by all banks, which the next bank to preload empties. A ButtonSound
 * listens to the pointer and plays its sound through SoundManager, loaded or not.
 */
#include "module/QUVELO.Common/sound/SoundBankData.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/sound/MusicManager.h"

using VezeZurozu::Audio::AudioInitializer;
using VezeZurozu::Audio::ButtonSound;
using VezeZurozu::Audio::PointerEventKind;
using VezeZurozu::Audio::SoundBankData;

ENGINE_ENUM(PointerEventKind, Enter, Exit, Down, Up, Click)
ENGINE_RECORD(SoundBankData::ButtonInfo, eventType, buttonName, soundName, attach)
ENGINE_COMPONENT(SoundBankData, "VezeZurozu.Audio.SoundBankData", containerName, forTemplate,
                 soundNames, buttonInfo)
ENGINE_COMPONENT(ButtonSound, "VezeZurozu.Audio.ButtonSound", soundAssetKey, eventType)
ENGINE_ENUM(AudioInitializer::RELEASE_OPTION, ON_DESTROY, ON_NEXT_SCENE_LOAD)
ENGINE_ENUM(AudioInitializer::EVENT_ACTION, NOTHING, PLAY, STOP, RESUME)
ENGINE_RECORD(AudioInitializer::MusicEvent, action, assetKey, loop, fadeTIme)
ENGINE_COMPONENT(AudioInitializer, "VezeZurozu.Audio.AudioInitializer", data, releaseOption,
                 evtStart, evtDestroy)
ENGINE_CALLS(AudioInitializer, OnGet, OnReturn)

namespace VezeZurozu::Audio {

using engine::SceneObject;
using Net::Debug;

// --- Banks -----------------------------------------------------------------------------------------

namespace {

// Names whose release is put off. A name stashed by two banks stands here twice, so that each load
// gets its own release.
engine::Global<std::vector<std::string>> stash;

/// Below the object, or in the whole scene for a scene's bank.
SceneObject* FindButton(SceneObject& parent, const SoundBankData& bank, const std::string& path) {
    if (bank.forTemplate) return parent.Child(path);
    // A scene's path starts with the name of a root: "Canvas/Menu/Ok" seeks "Menu/Ok" below each
    // root called "Canvas" until one has it. Without a slash the root itself is meant.
    size_t end = path.find('/');
    for (const auto& root : engine::Scenes::Active().Roots()) {
        if (root->name != path.substr(0, end)) continue;
        SceneObject* found =
            end == std::string::npos ? root.Get() : root->Child(path.substr(end + 1));
        if (found) return found;
    }
    return nullptr;
}

}  // namespace

void SoundBankData::PreloadSounds() const { SoundManager::instance().Load(soundNames); }
void SoundBankData::ReleaseSounds() const { SoundManager::instance().Release(soundNames); }
void SoundBankData::StashSounds() const {
    stash->insert(stash->end(), soundNames.begin(), soundNames.end());
}
void SoundBankData::UnstashSounds() {
    // Empties the stash in the same step, so no name is released twice.
    std::vector<std::string> names = std::exchange(*stash, {});
    if (!names.empty()) SoundManager::instance().Release(names);
}

void SoundBankData::AttachButtonSounds(SceneObject& parent) const {
    for (const ButtonInfo& info : buttonInfo) {
        if (info.attach || info.soundName.empty()) continue;
        SceneObject* button = FindButton(parent, *this, info.buttonName);
        // A path that leads nowhere is skipped, and the other buttons still get their sounds.
        if (!button) continue;
        button->Add<ButtonSound>([&info](ButtonSound& sound) {
            sound.soundAssetKey = info.soundName;
            sound.eventType = info.eventType;
        });
    }
}

void ButtonSound::OnStart() {
    engine::Pointer::Touched().Add(*this, [this](const engine::PointerEvent& event, bool isDown) {
        // Relies on the order of the enum: from Up onwards means Up or Click, and both sound on
        // letting go. Enter and Exit fit neither branch and stay silent.
        bool isMeant =
            isDown ? eventType == PointerEventKind::Down : eventType >= PointerEventKind::Up;
        if (!isMeant || !event.hit || !Object().InScene()) return;
        SceneObject& hit = event.hit->Object();
        // The pointer may hit a part inside the button, such as its label, so whatever lies under
        // the object counts as well.
        if (&hit == &Object() || hit.IsUnder(Object())) {
            SoundManager::instance().Play(soundAssetKey);
        }
    });
}

// --- What uses them --------------------------------------------------------------------------------

void AudioInitializer::MusicEvent::Run() const {
    MusicManager& music = MusicManager::instance();
    if (action == EVENT_ACTION::PLAY) music.Play(assetKey, loop, fadeTIme);
    if (action == EVENT_ACTION::STOP) music.Stop(fadeTIme);
    if (action == EVENT_ACTION::RESUME) music.Resume(fadeTIme);
}

std::string AudioInitializer::initializerName() const {
    if (!data) return Object().name + " (No SoundBank)";
    return data->forTemplate ? Object().name + " (Template)" : Object().Scene().Name() + " (Scene)";
}

void AudioInitializer::Begin() {
    Debug::Log("[AudioInitializer] Start event: " + initializerName());
    // Pairs the two events: set here and cleared in End, it keeps OnStart and OnGet from both
    // running the start event.
    startEventTriggered_ = true;
    if (evtStart.action != EVENT_ACTION::NOTHING) evtStart.Run();
}
void AudioInitializer::End() {
    Debug::Log("[AudioInitializer] Destroy event: " + initializerName());
    startEventTriggered_ = false;
    if (evtDestroy.action != EVENT_ACTION::NOTHING) evtDestroy.Run();
}

void AudioInitializer::OnCreate() {
    if (!data) return;
    // The new sounds first: what both banks have stays loaded.
    engine::After(*this, 0, [this] {
        // With "a" and "b" stashed and a new bank of "b" and "c", "b" rises to 2 and falls back to
        // 1 without loading again, while "a" falls to 0 and goes.
        data->PreloadSounds();
        // An object destroyed before this delayed call has loaded nothing, so OnDestroy looks at
        // this flag and not at data.
        isPreloaded_ = true;
        SoundBankData::UnstashSounds();
    });
}

void AudioInitializer::OnStart() {
    if (data) data->AttachButtonSounds(Object());
    // An object from the pool may have begun already in OnGet.
    if (!startEventTriggered_) Begin();
}

void AudioInitializer::OnDestroy() {
    if (isPreloaded_) {
        if (releaseOption == RELEASE_OPTION::ON_DESTROY) {
            data->ReleaseSounds();
        } else {
            data->StashSounds();
        }
    }
    // An object that went back to the pool has had its end event, and the cleared flag prevents a
    // second one.
    if (startEventTriggered_) End();
}

void AudioInitializer::OnGet() {
    if (!startEventTriggered_) Begin();
}
// The sounds stay loaded while the object rests in the pool; only OnDestroy gives them back.
void AudioInitializer::OnReturn() { End(); }

}  // namespace VezeZurozu::Audio
