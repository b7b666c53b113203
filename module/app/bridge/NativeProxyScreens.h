#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/popup/Popup.h"

// Screens of this module that the shell opens. First all popups close; of several wishes that wait for that, the last
// one counts. The shell hears when its screen opens and closes, and what the screen itself reports.

/// Whoever has a screen installs here what makes it, not yet open; null when it can't be made. Until then the shell hears
/// at once that it has closed.
template <typename... Wishes>
using ScreenMaker = engine::Global<std::function<Popup*(const Wishes&...)>>;

class NativeProxyARCamera {
public:
    struct Wish {
        int32_t cameraMode = 0;
        std::string place;
        std::string hashTag;
        /// "" unless what is taken goes back to the shell.
        std::string shareTo;
    };
    static inline ScreenMaker<Wish> Camera;
    /// Makes an editor for that file; with none, once the user knows why, when it can't be edited.
    static inline engine::Global<std::function<void(
        const std::string& filePath, const std::string& hashTag, std::function<void(Popup*)>)>>
        Gallery;

    static void OpenCamera(int32_t cameraMode, bool isShareMode, const std::string& place,
                           const std::string& hashTag);
    static void OpenGallery(const std::string& filePath, const std::string& hashTag);
    static void OnBackKeyDown();
    static void OnShare(const std::string& path);
};

/// Sliders of the face editor, on an object below its screen.
class IFaceSliders {
public:
    virtual ~IFaceSliders() = default;
    /// Shows or hides them; no handle is the chosen one any more.
    virtual void SetSliderActive(bool active) = 0;
};

class NativeProxyFaceEditor {
public:
    enum class Part : uint8_t { Eye, Eyebrow, Face, Mouth, Nose };
    static inline ScreenMaker<Part> Editor;

    /// By the part's name; the face unless there is such a part.
    static void Open(const std::string& definition);
    static void DeactiveSlider();
    static void OnBeginBlendShapeChanged(const std::string& metadataJson);
    static void OnEndBlendShapeChanged(const std::string& metadataJson);
};

class NativeProxyProfileEditor {
public:
    static inline ScreenMaker<QuveloBoothContent> Editor;
    static void Open(const std::string& boothContentJson);
    static void OnBackKeyDown();
    static void OnSave(const std::string& path);
};

class NativeProxyCharacterPreview {
public:
    /// None for a description that can't be read.
    static inline ScreenMaker<std::optional<Quvelo::QuveloMetadata>> Preview;
    static void Open(const std::string& metaDataJson);
    static void OnBackKeyDown();
};

class NativeProxyBoothEditor {
public:
    struct Wish {
        QuveloBoothContent content;
        std::vector<QuveloPhotoBoothCharacter> characters;
        std::string hashTag;
    };
    static inline ScreenMaker<Wish> Editor;
    static void Open(const std::string& boothContentsJson, const std::string& charactersJson,
                     const std::string& hashTag);
    static void OnBackKeyDown();
};

class NativeProxyEmoji {
public:
    static inline ScreenMaker<> Maker;
    static void Open();
    static void OnBackKeyDown();
};

class NativeProxyPlay {
public:
    /// On its daily quests or on the lucky chance.
    static inline ScreenMaker<bool> Screen;
    static void Open(bool isDailyQuestMode);
    static void OnBackKeyDown();
};
