#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// The shell edits the user's avatar. Every change answers once, when the avatar shows it. Before there is an avatar
/// all of it fails.
class NativeProxyCharacter {
public:
    using Completed = std::function<void(bool isSuccess)>;

    static void ApplyMetadata(QuveloPropertyFlag property, const std::string& path,
                              const Completed& completed);
    /// With or without "#"; what is no colour changes nothing.
    static void ApplyMetadataColor(QuveloPropertyFlag property, const std::string& hexColor,
                                   const Completed& completed);
    static void ApplyMetadataWithJson(const std::string& metadataJson, const Completed& completed);
    static void ApplyDeform(const std::string& deformJson, const Completed& completed);
    /// All shapes of one part of the face; those that aren't named go to 0.
    static void ApplyBlendShapePreset(QuveloPropertyFlag property,
                                      const std::string& blendShapeJson, float duration,
                                      float delay, EaseType easeType, const Completed& completed);
    static void ApplyBlendShape(const std::string& name, float value, const Completed& completed);
    static bool IsExistBlendShapeKey(QuveloPropertyFlag property, const std::string& key);

    static std::vector<int32_t> FilterProperties(const std::vector<int32_t>& properties,
                                                 const std::vector<int32_t>& groups);
    static void OnCharacterClick();

    // --- How it stands, moves and is seen

    /// Metres above the avatar's feet at rest, which wakes the avatar; 0 for what is no bone.
    static float GetBonePositionY(const std::string& bone);
    /// Plays nothing but that clip; false when there is none, or when it comes after what was asked for later.
    static void SetAnimationClip(const std::string& path, const Completed& completed);
    /// From the built-in content; "" for none. False for an unknown one.
    static bool LoadAnimatorController(const std::string& path);
    /// Every motion of the graph is that clip.
    static void Play(engine::MotionPlayer& animator, engine::Shared<engine::MotionGraph> graph,
                     const engine::Shared<engine::Clip>& clip);

    static void ListenOnStage(engine::ShellHandler& handler);
};
