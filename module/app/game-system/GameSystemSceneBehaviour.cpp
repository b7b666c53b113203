#include "module/app/game-system/GameSystemSceneBehaviour.h"

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/bridge/NativeProxyGameSystem.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(QUVELO::GameSystem::GameSystemSceneBehaviour,
                 "QUVELO.GameSystem.GameSystemSceneBehaviour")

namespace QUVELO::GameSystem {

using engine::Json;
using QUVELO::Script::QuveloScriptContextComponent;
using QUVELO::Script::QuveloScriptInstance;

namespace {

const QuveloURLSchemeHost links(typeid(GameSystemSceneBehaviour), "GAMESYSTEM");

constexpr int mostMembers = 8;

}  // namespace

void GameSystemSceneBehaviour::OnStart() {
    RegisterProxyEvents();
    QuveloSceneBehaviour::OnStart();
    // Whoever came without a link is told that there is no such world.
    if (!isAsked_) Start(Open());
}

/// Also from one world into the next.
bool GameSystemSceneBehaviour::OnOpenWithUrl(const engine::Url& url, bool /*isSameScene*/) {
    if (!engine::Text::Equal(url.Host(), UrlSchemeHost(), engine::LetterCase::Any)) return false;
    worldId_ = url.Path();
    if (worldId_.starts_with('/')) worldId_.erase(0, 1);
    isAsked_ = true;
    StopRoutines();
    Start(Open());
    return true;
}

void GameSystemSceneBehaviour::RegisterProxyEvents() {
    auto& shell = NativeProxyGameSystem::Current();
    shell.onExit = [this] {
        NativeProxyGameSystem::WillDestroy();
        Leave();
    };
    shell.onHomeOpened = [this] { OnHome(true); };
    shell.onHomeClosed = [this] { OnHome(false); };
    shell.getRoomMember = MakeMembersJson;
    shell.getRoomMaxMemberCount = [] { return mostMembers; };
    shell.getCurrentMapCode = [this] { return worldId_; };
}

void GameSystemSceneBehaviour::OnDestroy() {
    loader_.Close();
    NativeProxyGameSystem::Current() = {};
    NativeProxyGameSystem::Destroyed();
}

std::string GameSystemSceneBehaviour::MakeMembersJson() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    return Json::List()
        .Add(Json::Object()
                 .Set("userId", user.userId)
                 .Set("name", user.name)
                 .Set("profilePic", user.profilePic)
                 .Set("officialAccountType", user.officialAccountType))
        .Write();
}

engine::Routine GameSystemSceneBehaviour::Open() {
    if (!co_await loader_.Load(worldId_)) {
        co_await TellAndLeave("GAMESYSTEM_ERROR_UNKNOWN");
        co_return;
    }
    QuveloScriptContextComponent::Instance()->ended.Add(
        *this, [this] { Start(TellAndLeave("GAMESYSTEM_ERROR_ENDED")); });
}

engine::Routine GameSystemSceneBehaviour::TellAndLeave(std::string text) {
    co_await MessageBox::Ask("", Localization::Get(text), Localization::OK());
    Leave();
}

/// Its scripts hear of it: `homeOpened()`, and `homeClosed(seconds)` with all the time that it was open.
void GameSystemSceneBehaviour::OnHome(bool isOpen) {
    const double now = engine::Time::Now();
    if (isOpen) {
        homeSince_ = now;
    } else if (homeSince_) {
        homeSeconds_ += now - *std::exchange(homeSince_, {});
    }
    auto* context = QuveloScriptContextComponent::Instance();
    if (!context) return;
    for (auto* one : context->Object().GetAllBelow<QuveloScriptInstance>()) {
        context->Tell(*one, isOpen ? "homeOpened" : "homeClosed", homeSeconds_);
    }
}

void GameSystemSceneBehaviour::Leave() {
    loader_.Close();
    Links::OpenWithUrl(std::string(QuveloURLSchemes::Home), true);
}

}  // namespace QUVELO::GameSystem
