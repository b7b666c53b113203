#pragma once

#include <functional>
#include <string>

#include "engine/base/Event.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"

// Screens and services of the shell that features ask for. Where it answers later, whoever asked last hears every
// answer.

class NativeProxyAttendance {
public:
    /// Whether the reward of today still waits.
    static bool CanAttendance();
    /// Calls back with whether it was received.
    static void Open(std::function<void(bool)> callback);
};

class NativeProxyBlockUser {
public:
    static void Open();
    static bool CanPlay();
    static bool IsRestriction();
    static bool IsBlocked();
};

/// How a rewarded advert ended.
enum class ShowResult : int32_t { Failed, Skipped, Finished, NotReady };

class NativeProxyAdvertisement {
public:
    static bool IsSupported();
    static bool IsShowing();
    static void Show(const std::string& key, std::function<void(ShowResult)> callback);
};

class NativeProxyFeed {
public:
    static void Upload(const std::string& metadata, std::function<void(bool)> callback);
};

enum class MemberSelectorUI : int32_t { None, OnlyMyCharacter };

/// Lets the user choose who takes part in a booth; answers with JSON of `QuveloPhotoBoothCharacters`.
class NativeProxyMemberSelector {
public:
    /// A preselection as JSON; may be empty.
    static void OpenCharacterSelector(const QuveloBoothContent& boothContent, MemberSelectorUI ui,
                                      const std::string& selectCharactersJson,
                                      std::function<void(std::string)> callback);
    static void OpenCharacterSelector(const QuveloBoothContent& boothContent, MemberSelectorUI ui,
                                      const QuveloPhotoBoothCharacters* selectCharacters,
                                      std::function<void(std::string)> callback);
    static void OnSelectBoothContent(const QuveloBoothContent& boothContent,
                                     const QuveloPhotoBoothCharacters* selectCharacters,
                                     std::function<void(std::string)> callback);
};

/// The shell's prompt to sign up, and its stages.
class RegistrationRecommendController {
public:
    engine::Event<> OnPopupOpening;
    engine::Event<> OnPopupOpened;
    engine::Event<> OnPopupClosing;
    engine::Event<> OnPopupClosed;
    std::string Place;

    struct Prompt {
        std::string title;
        std::string description;
        bool showSkip = false;
        bool showClose = true;
        bool withCoin = false;
        std::string referrer;
        std::string place;
        /// Leaves this module's popups open.
        bool keepEnginePopup = false;
    };
    /// The one controller; what earlier callers listen to they still hear.
    static RegistrationRecommendController& Open(const Prompt& prompt);
    static RegistrationRecommendController& OpenDefault(const std::string& referrer,
                                                        const std::string& place,
                                                        bool keepEnginePopup);
};

class NativeProxyAnalytics {
public:
    /// The properties are JSON or empty.
    static void OnCustomEvent(const std::string& eventName, const std::string& eventDataJson,
                              int includeAnalyticsType);
};
