/*
 * Offers screens and services of the shell as plain functions. Arguments are turned into numbers,
 * texts or JSON, and simple questions are answered at once. Later answers come through callbacks:
 * `AnswerLast` uses a slot shared by requests of one kind, while `Answer` is given a function for
 * the one request. The prompt to sign up works differently, as the shell reports its stages by
 * calls of its own, which are raised as events on one shared controller.
 */
#include "module/app/bridge/NativeProxyRequests.h"

#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/host-bridge/NativeProxy.h"

using Plugins::NativeRenderer::NativeProxy;

namespace {

// Holds the callback for one kind of answer; the next request of that kind puts its own in its
// place.
template <typename T>
using Slot = engine::OfUser<std::function<void(T)>>;

/// Null for an empty text.
engine::ShellValue TextOrNull(const std::string& text) {
    return text.empty() ? engine::ShellValue() : engine::ShellValue(text);
}

// A null pointer gives an empty text, which `TextOrNull` then turns into null, so both forms of
// `OpenCharacterSelector` send the same when nobody is preselected.
std::string JsonOf(const QuveloPhotoBoothCharacters* characters) {
    return characters ? engine::ToJson(*characters).Write() : "";
}

}  // namespace

// --- Attendance and blocked users ------------------------------------------------------------------

namespace {
const NativeProxy attendance("attendance.NativeProxyAttendance");
const NativeProxy blockUser("blockuser.NativeProxyBlockUser");
Slot<bool> attendanceCallback;
}  // namespace

bool NativeProxyAttendance::CanAttendance() { return attendance.Call("canAttendance").To<bool>(); }
void NativeProxyAttendance::Open(std::function<void(bool)> callback) {
    // If it is opened again before an answer has come, the answer goes to the newer caller and the
    // earlier one isn't told.
    attendance.Call(
        "onOpen", attendance.AnswerLast("onOpenCallback", attendanceCallback, std::move(callback)));
}

void NativeProxyBlockUser::Open() { blockUser.Call("onOpen"); }
bool NativeProxyBlockUser::CanPlay() { return blockUser.Call("canPlay").To<bool>(); }
bool NativeProxyBlockUser::IsRestriction() { return blockUser.Call("isRestriction").To<bool>(); }
bool NativeProxyBlockUser::IsBlocked() { return blockUser.Call("isBlocked").To<bool>(); }

// --- Adverts, posts and analytics ------------------------------------------------------------------

namespace {
const NativeProxy advertisement("advertisement.NativeProxyAdvertisement");
const NativeProxy feed("ui.NativeProxyFeed", [](engine::ShellHandler&) {});
const NativeProxy analytics("analytics.NativeProxyAnalytics");
}  // namespace

bool NativeProxyAdvertisement::IsSupported() {
    return advertisement.Call("isSupported").To<bool>();
}
bool NativeProxyAdvertisement::IsShowing() {
    // Null and a `ShellError` both count as not showing, so callers may ask without handling that
    // error. `IsSupported` lets it through.
    try {
        auto answer = advertisement.Call("isShowing");
        return !answer.IsNull() && answer.To<bool>();
    } catch (const engine::ShellError& error) {
        engine::Log::Error(error.what());
        return false;
    }
}
void NativeProxyAdvertisement::Show(const std::string& key,
                                    std::function<void(ShowResult)> callback) {
    // The number becomes the enumerator at that position, 2 being `Finished`, so the order of
    // `ShowResult` is part of the agreement with the shell. The callback may be empty.
    advertisement.Call(
        "onShow", key,
        advertisement.Answer("onShowCallback", [callback = std::move(callback)](int32_t result) {
            if (callback) callback(ShowResult(result));
        }));
}

void NativeProxyFeed::Upload(const std::string& metadata, std::function<void(bool)> callback) {
    // The answer is already a bool, so the callback needs no wrapper such as `Show` has for its
    // enum.
    feed.Call("onUpload", metadata, feed.Answer("onUploadCallback", std::move(callback)));
}

void NativeProxyAnalytics::OnCustomEvent(const std::string& eventName,
                                         const std::string& eventDataJson,
                                         int includeAnalyticsType) {
    // An event that the shell refuses is only worth a warning, so that the feature reporting it
    // can go on. Exceptions of other types still reach the caller.
    try {
        // Without properties the shell gets null, since an empty text wouldn't be valid JSON.
        analytics.Call("onCustomEvent", eventName, TextOrNull(eventDataJson),
                       int32_t(includeAnalyticsType));
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(error.what());
    }
}

// --- Members of a booth ----------------------------------------------------------------------------

namespace {
const NativeProxy memberSelector("ui.NativeProxyMemberSelector");
Slot<std::string> openCharacterSelector;

// Opening the selector and selecting a booth share this slot and the name of the answer. Whichever
// was called last gets the choice, even if the other is still waiting for one.
auto MemberAnswer(std::function<void(std::string)> callback) {
    return memberSelector.AnswerLast("onOpenCharacterSelectorCallback", openCharacterSelector,
                                     std::move(callback));
}
}  // namespace

void NativeProxyMemberSelector::OpenCharacterSelector(const QuveloBoothContent& boothContent,
                                                      MemberSelectorUI ui,
                                                      const std::string& selectCharactersJson,
                                                      std::function<void(std::string)> callback) {
    // The booth travels as JSON text and the kind of screen as a number, 1 for `OnlyMyCharacter`.
    memberSelector.Call("openCharacterSelector", engine::ToJson(boothContent).Write(), int32_t(ui),
                        TextOrNull(selectCharactersJson), MemberAnswer(std::move(callback)));
}

void NativeProxyMemberSelector::OpenCharacterSelector(
    const QuveloBoothContent& boothContent, MemberSelectorUI ui,
    const QuveloPhotoBoothCharacters* selectCharacters, std::function<void(std::string)> callback) {
    OpenCharacterSelector(boothContent, ui, JsonOf(selectCharacters), std::move(callback));
}

void NativeProxyMemberSelector::OnSelectBoothContent(
    const QuveloBoothContent& boothContent, const QuveloPhotoBoothCharacters* selectCharacters,
    std::function<void(std::string)> callback) {
    // Sends no `MemberSelectorUI`, unlike the selector above, but its answer comes by the same
    // route.
    memberSelector.Call("selectBoothContent", engine::ToJson(boothContent).Write(),
                        TextOrNull(JsonOf(selectCharacters)), MemberAnswer(std::move(callback)));
}

// --- The prompt to sign up -------------------------------------------------------------------------

namespace {
using Controller = RegistrationRecommendController;
// Empty until the first `Open`. Closing the prompt doesn't reset it, so listeners are still there
// for the next one.
engine::OfUser<std::optional<Controller>> registrationRecommendController;

/// Nobody hears of a prompt that this module didn't open.
void Raise(engine::Event<> Controller::* stage) {
    // The stage is a pointer to a member, which lets one function serve all four events.
    if (auto& controller = *registrationRecommendController) ((*controller).*stage).Raise();
}

// The shell alone drives the stages. They are passed on as they come, without a check of their
// order.
const NativeProxy registration(
    "registrationrecommend.NativeProxyRegistrationRecommend", [](engine::ShellHandler& handler) {
        handler.On("onOpening", [] { Raise(&Controller::OnPopupOpening); });
        handler.On("onOpened", [] { Raise(&Controller::OnPopupOpened); });
        handler.On("onClosing", [] { Raise(&Controller::OnPopupClosing); });
        handler.On("onClosed", [] { Raise(&Controller::OnPopupClosed); });
    });
}  // namespace

Controller& RegistrationRecommendController::Open(const Prompt& prompt) {
    auto& controller = *registrationRecommendController;
    // An existing controller is kept, as a new one would lose its listeners. It has to be there
    // before the shell is called: a stage reported during that call would otherwise be dropped by
    // `Raise`.
    if (!controller) controller.emplace();
    // The shell gets these values by position, without the names they have in `Prompt`, so their
    // order must stay as it is.
    registration.Call("onOpen", prompt.title, prompt.description, prompt.showSkip, prompt.showClose,
                      prompt.withCoin, prompt.referrer, prompt.place, prompt.keepEnginePopup);
    return *controller;
}

Controller& RegistrationRecommendController::OpenDefault(const std::string& referrer,
                                                         const std::string& place,
                                                         bool keepEnginePopup) {
    // Fields that aren't named keep the defaults of `Prompt`: `showSkip` and `withCoin` are false,
    // `showClose` is true. The two texts are looked up anew for each prompt.
    return Open({.title = Localization::Get("SIGNUP_TITLE_NEED"),
                 .description = Localization::Get("SIGNUP_SUBTITLE_USE_SOCIAL"),
                 .referrer = referrer,
                 .place = place,
                 .keepEnginePopup = keepEnginePopup});
}
