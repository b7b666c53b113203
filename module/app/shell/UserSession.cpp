/*
 * News from the shell about tokens, accounts and log-outs goes through `Follow`, which runs it at
 * once or, while a user is on his way out, puts it in a queue. A log-out, or an account with
 * another user's id, sets `isLeaving` and starts the `Leave` routine, which may take many frames.
 * `Leave` ends the user, sends his counts, clears the flag and works off the queue through
 * `HearNews`. News is thus applied in the order it came, and the next user's data is not mixed
 * with that of the one who goes.
 */
#include "module/app/application/UserSession.h"

#include <deque>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/orders/Orders.h"
#include "module/app/popup/Popup.h"
#include "module/app/world-network/lobby/WorldLobby.h"

using engine::Log;
using engine::Routine;

namespace {

struct State {
    /// With which the user's account came.
    std::string token;
    /// A newer one at the log-out: the next account may come with it.
    std::string nextToken;
    // On from `BeginLeaving` until the end of `Leave`; meanwhile `Follow` queues and `HearNews`
    // stops.
    bool isLeaving = false;
    /// What the shell has said meanwhile.
    std::deque<std::function<void()>> news;
};
engine::Global<State> state;

const engine::HeldKey profileAutoUpdate("QuveloApplication::ProfileAutoUpdate");
const engine::HeldKey loginCompleted("QuveloApplication::IsLoginCompleted");

Preference<bool> KeptProfileAutoUpdate() { return {profileAutoUpdate, true}; }

/// His friends see that he is gone, unless the server takes too long.
Routine LeaveLobby() {
    constexpr double patience = 3;
    auto* lobby = WorldLobby::Connector::instance();
    if (!lobby) co_return;
    lobby->DisconnectAndReset();
    // `until` is worked out once, when the wait begins. Whichever of the two comes first, the
    // lobby is closed afterwards.
    co_await engine::Until([lobby, until = engine::Time::Real() + patience] {
        return lobby->status() != WorldLobby::Connector::Status::Connected ||
               engine::Time::Real() > until;
    });
    lobby->Close();
}

Routine EndUser() {
    co_await LeaveLobby();
    engine::EndUser();
    // What he has posted and shared.
    engine::Files::Delete(KIVRA::TempFolder());
    UnkeptFilms::DeleteKept();
    PhoneUser::SignOut();
}

// Stops as soon as an entry starts another leaving; the rest waits for the end of that one. From
// log-out, token, account only the log-out runs now. An entry that throws is logged and doesn't
// hold up those behind it.
void HearNews() {
    while (!state->isLeaving && !state->news.empty()) {
        // Taken out before it runs: `TakeAccount` may put itself back at the front, and a pop
        // afterwards would drop that entry instead.
        auto next = std::move(state->news.front());
        state->news.pop_front();
        try {
            next();
        } catch (const std::exception& error) {
            Log::Error(error.what());
        }
    }
}

Routine Leave() {
    auto* application = QuveloApplication::Instance();
    if (application && application->IsInitialized()) {
        Loading::LoadingScope loading = Loading::Create();
        Popup::CloseAll();
        // `EndUser` is handed over as the step to take during the change of scene. Without a
        // running application there is no scene to lead out of, so it runs directly.
        co_await SceneChange::LeadOut(EndUser);
    } else {
        co_await EndUser();
    }
    // Each place has told by now how long he was there.
    QuveloAnalytics::SendEventCount();
    QuveloAnalytics::SendAllDuration();
    QuveloAnalytics::ClearDuration();
    // Must come before `HearNews`, whose loop doesn't run while this is set.
    state->isLeaving = false;
    HearNews();
}

void BeginLeaving() {
    // Set before the start: if the routine ran through at once, setting it afterwards would leave
    // it on for good.
    state->isLeaving = true;
    engine::Dispatcher::Start(Leave());
}

/// A guest who signs up stays the same user.
bool IsAnothers(const std::string& account) {
    // Text that can't be parsed, or has no id, counts as the present user's. With "ann" logged in,
    // "ann" gives false and "dora" true.
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    auto json = engine::Json::Parse(account).ValueOr({});
    std::string_view id = json["user"]["userId"].Text();
    return user.IsLoggedIn() && !id.empty() && id != user.userId;
}

void TakeAccount(const std::string& json) {
    if (IsAnothers(json)) {
        // At the front, as what is queued already came later than this account. It is taken up
        // again after the leaving.
        state->news.emplace_front([json] { TakeAccount(json); });
        return BeginLeaving();
    }
    // Used up here, so that it serves one account.
    std::string next = std::exchange(state->nextToken, "");
    if (!next.empty()) QuveloRuntimeSettings::SetAuthToken(next);
    // `Logout` compares with this to see whether a newer token has come since.
    state->token = QuveloRuntimeSettings::AuthToken();
    const std::string former = QuveloUserInfo::Instance().userId;
    QuveloAccountUser::Apply(json);
    MainAvatar::FollowAccount();
    if (QuveloUserInfo::Instance().userId == former) return;
    WorldLobby::Instance().FollowUser();
    // Once there is a screen to tell it on.
    constexpr double soon = 5;
    engine::After(engine::TheUser(), soon, Orders::Resume);
}

/// Now, or for the next user.
void Follow(std::function<void()> news) {
    // A queue that isn't empty also makes news wait, so that it can't overtake older news.
    if (!state->isLeaving && state->news.empty()) return news();
    state->news.push_back(std::move(news));
}

}  // namespace

void UserSession::Hear(std::function<void()> news) {
    if (engine::Shell::IsCalling()) return Follow(std::move(news));
    // What the module itself wants is the leaving user's wish, and ends with him.
    if (!state->isLeaving) news();
}

void UserSession::Login() { Log::Info("OnLoginEvent"); }

void UserSession::Logout() {
    Log::Info("OnLogoutEvent");
    // A repeated log-out has nobody left to sign out. If news is waiting, an account may be among
    // it, so this log-out is queued behind it.
    if (state->isLeaving && state->news.empty()) return;
    Follow([] {
        std::string token = QuveloRuntimeSettings::AuthToken();
        // With "ann's" remembered and "dora's" now set, "dora's" is put aside before the setting
        // is emptied.
        if (token != state->token) state->nextToken = token;
        QuveloRuntimeSettings::SetAuthToken("");
        BeginLeaving();
    });
}

void UserSession::SetToken(const std::string& token) {
    Follow([token] {
        // Otherwise the token put aside at the log-out would replace this one when the account
        // comes.
        state->nextToken.clear();
        QuveloRuntimeSettings::SetAuthToken(token);
    });
}

void UserSession::SetAccount(const std::string& json) {
    Follow([json] { TakeAccount(json); });
}

// --- What is kept about him ------------------------------------------------------------------------

bool UserSession::ProfileAutoUpdate() {
    Preference<bool> kept = KeptProfileAutoUpdate();
    Log::Warning(engine::Format("ProfileAutoUpdate: {0}({1})", kept.Get(),
                                kept.Has() ? "has key" : "has not key"));
    return kept.Get();
}
void UserSession::SetProfileAutoUpdate(bool value) {
    Log::Warning(engine::Format("ProfileAutoUpdate: {0} was set", value));
    KeptProfileAutoUpdate().Set(value);
}
Preference<bool> UserSession::IsLoginCompleted() { return {loginCompleted, true}; }
