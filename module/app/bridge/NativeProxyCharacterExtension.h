#pragma once

#include <functional>
#include <string>

/// Pictures of avatars for the shell, as PNG files in the cache folder. Each kind has one file, written over each time.
class NativeProxyCharacterExtension {
public:
    /// The head. Without a pose it stands at ease.
    static std::string CaptureProfile(const std::string& humanPoseJson, int size);
    /// A wide strip of the avatar in its room. Without a controller of the built-in content it stands at ease, here and
    /// below.
    static std::string CaptureBackground(const std::string& animatorControllerPath = {});
    /// From head to foot.
    static std::string CaptureCharacter(const std::string& animatorControllerPath = {});
    /// Of any avatar, at the beginning of a clip; "" when that can't be.
    static void CaptureCharacterMetadata(const std::string& metaDataJson,
                                         const std::string& animatorControllerPath,
                                         const std::string& animationClipPath,
                                         std::function<void(std::string path)> callback);
    /// In a photo booth of the catalogue, given as JSON; "" when that can't be.
    static void CaptureBoothCharacter(const std::string& boothContent, int size, bool fullBody,
                                      std::function<void(std::string path)> callback);
};
