#include "module/app/world/area/WorldConditionObjectArea.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_RECORD(QuveloWorld::WorldConditionObjectArea, password, placeHolder, attachKey, detachOnUse,
              confirmKey)

namespace QuveloWorld {

using MasterData::WorldLocalization;

namespace {

void ShowError(std::string_view message) {
    if (!message.empty()) WorldToast::Show(TOAST_PRESET::ERROR, message);
}

}  // namespace

void WorldConditionObjectArea::OnClick() {
    if (operation_.Done()) operation_ = Start(Operate());
}

bool WorldConditionObjectArea::CheckAttach(std::string_view invalidMsg) const {
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    if (attachKey.empty() || !hands) return true;
    std::string wanted = WorldLocalization::Get(attachKey);
    if (hands->AttachObject() == wanted || hands->AttachItem() == wanted) return true;
    ShowError(invalidMsg);
    return false;
}

engine::RoutineOf<WorldConditionObjectArea::PASSWORD> WorldConditionObjectArea::CheckPassword(
    std::string invalidMsg) {
    if (password.empty()) co_return PASSWORD::VALID;
    AskText::Options field{
        .placeholder = WorldLocalization::Get(placeHolder), .limit = 100, .autoClose = 15};
    std::optional<std::string> typed = co_await AskText(field);
    if (!typed) co_return PASSWORD::CANCEL;
    if (*typed == WorldLocalization::Get(password)) co_return PASSWORD::VALID;
    ShowError(invalidMsg);
    co_return PASSWORD::INVALID;
}

engine::Answer<> WorldConditionObjectArea::SetShared(const std::string& id,
                                                     const std::string& state,
                                                     const std::string& next, float seconds,
                                                     VezeZurozu::Net::OnCallFailed onError) {
    if (!onError) onError = VezeZurozu::Net::OnRpcException();
    engine::Promise<> agreed;
    VezeZurozu::Net::World::SetSharedObjectEvent::Send(id, state, next, seconds)
        .Then(
            *this, [agreed](const qwpb::ResSetSharedObject&) { agreed.Give(engine::Nothing()); },
            [agreed, onError](const engine::RpcStatus& status, const std::string& label) {
                agreed.Give(engine::Error{status.detail, status.code});
                onError(status, label);
            });
    return agreed.Answer();
}

void WorldConditionObjectArea::DetachOnUse() {
    if (detachOnUse) VezeZurozu::Net::World::SetAttachObjectEvent::Send("");
}

}  // namespace QuveloWorld
