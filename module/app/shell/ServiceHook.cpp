/*
 * Takes the user's balances and completed quests from the headers of service responses. Install
 * registers OnResponse, which updates the shared user info and may show a toast.
 */
#include "module/app/shell/ServiceHook.h"

#include "engine/base/Hash.h"
#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Screen.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/home/games/QuestCompleteToast.h"
#include "module/app/world-network/connection/LobbyFeatures.h"

namespace {

/// What isn't a number changes nothing.
void Take(int32_t& balance, const std::string& value) {
    if (auto number = engine::Text::Read<int32_t>(value)) balance = *number;
}

/// Nothing disturbs worlds and games.
bool HasRoom() {
    return engine::Screen::Orientation() == engine::Orientation::Portrait &&
           VezeZurozu::Net::World::LobbyFeatures::IsAtHome();
}

void OnResponse(const engine::HttpResponse& response) {
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    Take(user.coin, response.headers.Get("x-quvelo-coin"));
    Take(user.vokk, response.headers.Get("x-quvelo-vokk"));
    // The header holds JSON in Base64. If it is missing, unreadable or without quests, the handler
    // ends here or just below, with the balances already updated.
    auto quests = engine::Hash::FromBase64(response.headers.Get("x-quvelo-completed-quest"));
    if (!quests || quests->empty()) return;
    auto json = engine::Json::Parse(*quests);
    if (!json) return;
    const engine::Json& done = (*json)["questViews"];
    if (done.Size() == 0) return;
    // Decides only about the toast, which shows the last quest: of three, the one at index 2. The
    // reward is noted below even when no toast appears.
    if (HasRoom() && !user.name.empty()) {
        QuestCompleteToast::Show(Toast::Type::Success, Localization::Get("QUEST_MSG_COMPLETE"),
                                 engine::FromJson<QuveloQuestModel>(done[done.Size() - 1]));
    }
    user.hasQuestReward = true;
}

}  // namespace

void ServiceHook::Install() { QuveloServiceRequestBase::RegisterResponseHandler(OnResponse); }
