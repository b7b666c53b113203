#include "module/app/links/QuveloURLSchemeDefinitions.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/LastPicture.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/application/UserSession.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/links/QuveloAdvertisementManager.h"
#include "module/app/links/QuveloURLSchemeHandler.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"
#include "module/app/popup/Popup.h"
#include "module/app/world-network/connection/StringKey.h"

namespace {

using engine::LetterCase;
using engine::Log;
using engine::Text;
using engine::Url;

engine::Global<bool> isActive;

/// Links belong to who followed them.
struct State {
    std::optional<Url> pending;
    std::string behindGate;
    /// That led to where the user is, or is on the way to.
    std::string way;
    /// That the shell was given last, and when.
    std::string given;
    double givenAt = 0;
};
engine::OfUser<State> state;

/// The scenes that a link may open: whoever sends one must not reach those that only the module's own flow
/// goes through.
constexpr std::string_view openHosts[] = {"home",         "gate",   "worldload", "gameload",
                                          "minigameload", "dovdov", "gamesystem"};

constexpr std::string_view entrances[] = {"worldload", "gameload", "minigameload"};

constexpr std::string_view shellSchemes[] = {"http://", "https://", "itms-apps://", "market://"};

bool StartsWith(std::string_view text, std::string_view beginning) {
    return Text::Equal(text.substr(0, beginning.size()), beginning, LetterCase::Any);
}

bool IsAnyCase(std::string_view a, std::string_view b) {
    return Text::Equal(a, b, LetterCase::Any);
}

/// The preference with the room that the user is in; null unless that entrance led there.
const engine::Key* RoomBehind(std::string_view entrance) {
    using Open = SceneChange::Open;
    const Open open = SceneChange::WhatIsOpen();
    if (entrance == "worldload" && open == Open::World)
        return &VezeZurozu::Net::World::StringKey::CURRENT_ROOM_ID;
    const bool isParty =
        open == Open::OtherPlace && IsAnyCase(engine::Scenes::Active().Name(), "game");
    if (entrance == "gameload" && isParty)
        return &VezeZurozu::Net::Party::StringKey::CURRENT_ROOM_ID;
    return nullptr;
}

bool IsThisRoom(const Url& url) {
    const engine::Key* present = RoomBehind(url.Host());
    auto query = HttpUtility::GetQueryStrings(url);
    auto room = query.find("d");
    return present && room != query.end() && room->second == NativePreference::GetString(*present);
}

/// Where the user is, or is on the way to.
bool IsSamePlace(const Url& url) {
    const std::string next = SceneChange::Next();
    if (!IsAnyCase(url.Host(), next.empty() ? engine::Scenes::Active().Name() : next))
        return IsThisRoom(url);
    // Behind one entrance there are many rooms.
    return std::ranges::count(entrances, url.Host()) == 0 || url.Text() == state->way;
}

/// Its own pages are the shell's to open. One that it sends back at once has no other place, and who is at home wants
/// nothing more.
void GiveToShell(const Url& url) {
    constexpr double atOnce = 2;
    const double now = engine::Time::Real();
    bool isHome = IsAnyCase(url.Host(), "home") && url.Path().size() <= 1 && url.Query().empty();
    if (isHome || (state->given == url.Text() && now - state->givenAt < atOnce)) return;
    state->given = url.Text();
    state->givenAt = now;
    NativeProxyService::OnOpenWithUrl(url.Text(), true);
}

/// Worlds and parties take the user's avatar along.
engine::Routine WaitForAvatar() {
    Loading::LoadingScope loading = Loading::Create("wait content loading");
    MainAvatar::MainContextHold hold;
    if (Quvelo::QuveloContext* avatar = MainAvatar::MainContext())
        co_await avatar->WaitContentLoading();
}

}  // namespace

void Links::OpenWithUrl(const std::string& url, bool useInAppBrowser,
                        std::function<void()> refused) {
    if (!engine::OnMainThread()) {
        engine::Post([=] { OpenWithUrl(url, useInAppBrowser, refused); });
        return;
    }
    if (QuveloAdvertisementManager::IsShowing()) {
        if (refused) refused();
        return;
    }
    if (useInAppBrowser && url.starts_with("http"))
        return NativeProxyService::OnOpenWithUrl(url, true);
    UserSession::Hear([url, refused = std::move(refused)] {
        if (QuveloApplication::Instance())
            QuveloURLSchemeDefinitions::OpenURL(QuveloURLSchemeDefinitions::WithoutAlias(url),
                                                refused);
    });
}

std::string Links::Scheme() {
    const std::string& alias = QuveloRuntimeSettings::Active().urlScheme;
    return alias.empty() ? "quvelo" : alias;
}

void QuveloURLSchemeDefinitions::Activate() {
    *isActive = true;
    QuveloURLSchemeHandler::OnInitializeURLScheme();
}

std::string QuveloURLSchemeDefinitions::WithoutAlias(const std::string& url) {
    const std::string& alias = QuveloRuntimeSettings::Active().urlScheme;
    if (alias.empty() || !StartsWith(url, alias + "://")) return url;
    return "quvelo" + url.substr(alias.size());
}

std::optional<Url>& QuveloURLSchemeDefinitions::activeURLScheme() { return state->pending; }
std::string& QuveloURLSchemeDefinitions::BehindGate() { return state->behindGate; }

void QuveloURLSchemeDefinitions::OpenURL(const std::string& url, std::function<void()> refused) {
    if (!*isActive) return;
    if (std::ranges::any_of(shellSchemes,
                            [&url](auto scheme) { return url.starts_with(scheme); })) {
        return NativeProxyService::OnOpenWithUrl(url, false);
    }
    // "#" is part of our paths and queries, not the beginning of a fragment.
    std::optional<Url> parsed = Url::Parse(Text::Replace(url, "#", "%23"));
    if (!parsed || !parsed->Scheme().starts_with("quvelo")) return;
    // A gate that leads nowhere is the home.
    const bool isHome = parsed->Host() == "platform" ||
                        (IsAnyCase(parsed->Host(), "gate") && state->behindGate.empty());
    OnOpenWithUrl(isHome ? parsed->WithHost("home") : *parsed, std::move(refused));
}

void QuveloURLSchemeDefinitions::OnOpenWithUrl(const Url& url, std::function<void()> refused) {
    if (url.Host().empty()) return;
    Log::Info("URL : " + url.WithoutQuery());
    bool isSamePlace = IsSamePlace(url);
    bool isOpen = std::ranges::find(openHosts, url.Host()) != std::end(openHosts);
    // Looked up first: a link to nowhere must not clear the user's screen.
    if (!isSamePlace && (!isOpen || !engine::Scenes::Exists(url.Host()))) {
        Log::Warning("no scene takes the link " + url.WithoutQuery());
        return;
    }
    // A scene that is on its way takes the link when it starts.
    if (isSamePlace && !SceneChange::Next().empty()) {
        state->pending = url;
        return;
    }
    using enum SceneChange::Wanted;
    auto follow = [url, isSamePlace] {
        // Left pending, it would open once more when the scene comes again, for the next user say.
        if (isSamePlace) return OfferToScene(url);
        state->pending = url;
        state->way = url.Text();
        LoadScene(url.Host());
    };
    SceneChange::Want(isSamePlace ? SamePlace : OtherPlace, follow, std::move(refused));
}

void QuveloURLSchemeDefinitions::OfferToScene(const Url& url) {
    for (QuveloUrlSchemeSceneHandler* handler :
         engine::Scenes::All<QuveloUrlSchemeSceneHandler>()) {
        if (!handler->OnCanOpenWithUrl(url, true) || handler->OnOpenWithUrl(url, true)) continue;
        return GiveToShell(url);
    }
}

void QuveloURLSchemeDefinitions::LoadScene(const std::string& scene) {
    Log::Info("URLSchemeDefinitions LoadScene " + scene);
    LastPicture::Keep();
    QuveloApplication::Instance()->CleanUp();
    Popup::CloseAll();
    Loading::HideAllLoading();
    bool needsAvatar = IsAnyCase(scene, "worldload") || IsAnyCase(scene, "gameload");
    SceneChange::To(scene, needsAvatar ? WaitForAvatar : nullptr);
}
