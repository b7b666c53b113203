#pragma once

#include <functional>
#include <string>

/// The user picks one of the phone's photos or videos. In `shell/SelectMedia.cpp`.
class MediaChoice {
public:
    /// The path; false when there is none.
    using MediaSelected = std::function<void(const std::string& path, bool isSelected)>;
    /// As large as any screen of the camera and editor needs it.
    static int LargestSize();
    /// Asks the user for one of the phone's. Always answers.
    static void SelectMedia(int maxSize, MediaSelected callback, std::string title = {},
                            bool image = true, bool video = true);
    /// First asks which of the two it should be.
    static void OnSelectMedia(int maxSize, MediaSelected callback);
};
