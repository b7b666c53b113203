#include "module/app/shell/ServiceHook.h"

#include "engine/base/Hash.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace {

/// What isn't a number changes nothing.
void Take(int32_t& balance, const std::string& value) {
    if (auto number = engine::Text::Read<int32_t>(value)) balance = *number;
}

void OnResponse(const engine::HttpResponse& response) {
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    Take(user.coin, response.headers.Get("x-quvelo-coin"));
    Take(user.vokk, response.headers.Get("x-quvelo-vokk"));
    auto quests = engine::Hash::FromBase64(response.headers.Get("x-quvelo-completed-quest"));
    if (!quests || quests->empty()) return;
    auto json = engine::Json::Parse(*quests);
    if (json && (*json)["questViews"].Size() > 0) user.hasQuestReward = true;
}

}  // namespace

void ServiceHook::Install() { QuveloServiceRequestBase::RegisterResponseHandler(OnResponse); }
