#pragma once

#include <functional>
#include <string>

/// Pictures of avatars for the shell, as PNG files in the cache folder. Each kind has one file, written over each time.
class NativeProxyCharacterExtension {
public:
    /// The head. Without a pose it stands at ease.
    static std::string CaptureProfile(const std::string& humanPoseJson, int size);
    /// A wide strip.
    static std::string CaptureBackground();
    /// From head to foot.
    static std::string CaptureCharacter();
    /// Of any avatar, at the beginning of a clip; "" when that can't be.
    static void CaptureCharacterMetadata(std::string metaDataJson, std::string animationClipPath,
                                         std::function<void(std::string path)> callback);
};
