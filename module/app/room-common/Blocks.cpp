/*
 * Blocks or unblocks a person once the user has agreed, where asking is wanted, and the service
 * has accepted. Both directions become a `Wish` that passes from `Ask` through `Send` to `Carry`,
 * which mirrors a successful answer in the registry and the native chat. `underWay_` has a key for
 * each person whose request is running. Wishes for that person arriving meanwhile wait under the
 * key until `GoOn` settles them.
 */
#include "module/app/room-common/Blocks.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/host-bridge/NativeMessageHandler.h"

ENGINE_COMPONENT(VezeZurozu::Net::Blocks, "VezeZurozu.Net.Blocks")

namespace VezeZurozu::Net {

using engine::RpcStatus;
using MasterData::WorldLocalization;
using QuveloWorld::WorldFlags;

namespace {
constexpr std::string_view officialAccount = "39102";
constexpr std::string_view listIsFull = "39101";

// Takes the path of a failed call, so a list found full here and one refused by the service are
// reported alike.
void TellThatListIsFull() {
    OnRpcException()({RpcStatus::Unknown, ServerCodes::blockListFull, {}}, "BlockUser");
}

std::string ShortName(const BlockedUser& user) {
    constexpr int longest = 14;
    return user.name.empty() ? GetUserName(user.userId)
                             : Strings::GetShortenString(user.name, longest);
}

void Toast(std::string_view type, const std::string& key,
           const std::vector<engine::FormatValue>& parameters = {}) {
    if (auto* screen = RoomController::Find<NetworkErrorsBase::IHandlers>())
        screen->OnToast(type, key, parameters);
}
}  // namespace

// Runs the action at once for somebody who is not blocked. Otherwise it becomes the `Done` of the
// unblocking and runs only after the user's consent and the service's success; without an
// `IBlocks` in the room it is dropped.
void AfterUnblocking(const std::string& user, std::function<void()> action) {
    if (!BlockUserRegistry::IsBlocked(user)) return action();
    if (auto* blocks = RoomController::Find<IBlocks>())
        blocks->Unblock(user, IBlocks::Asks::Yes, std::move(action));
}

void Blocks::Block(BlockedUser user, Asks asks, Done done, std::string toast) {
    bool endsTalk = WorldFlags::Is(QuveloWorld::isOneToOne);
    // In a one-to-one room, or without a question, a full list ends it here. Otherwise the popup
    // comes first and the list is looked at after the OK.
    if (BlockUserRegistry::IsFull() && (endsTalk || asks == Asks::No)) return TellThatListIsFull();
    auto* screen = Find<NetworkErrorsBase::IHandlers>();
    auto* pictures = Find<IThumbnails>();
    if (user.name.empty() && screen) user.name = screen->GetUserName(user.userId, false, 0);
    if (user.profilePic.empty() && pictures) user.profilePic = pictures->ThumbnailOf(user.userId);
    Wish wish = {.user = std::move(user),
                 .blocks = true,
                 .toast = std::move(toast),
                 .done = std::move(done)};
    if (asks == Asks::No) return Send(std::move(wish));
    Ask(endsTalk ? WorldLocalization::Get("QW_Popup_1on1Mode_ExitAndBan")
                 : WorldLocalization::Get("QW_Popup_BanUser", ShortName(wish.user)),
        [wish](Blocks& self) {
            // Looked at only now because the list may have filled up or emptied while the popup
            // was open.
            BlockUserRegistry::IsFull() ? TellThatListIsFull() : self.Send(wish);
        });
}

void Blocks::Unblock(const std::string& user, Asks asks, Done done) {
    const auto& blocked = BlockUserRegistry::GetBlockUsers();
    auto known = std::ranges::find(blocked, user, &BlockedUser::userId);
    // The entry is copied, since a success removes it from the registry and the toast still needs
    // its name. An unknown person is sent all the same, with nothing but the id.
    Wish wish = {.user = known == blocked.end() ? BlockedUser{.userId = user} : *known,
                 .blocks = false,
                 .toast = "QW_Toast_RemoveBanUser",
                 .done = std::move(done)};
    if (asks == Asks::No) return Send(std::move(wish));
    Ask(WorldLocalization::Get("QW_Popup_RemoveBanUser"),
        [wish](Blocks& self) { self.Send(wish); });
}

void Blocks::Ask(const std::string& text, std::function<void(Blocks&)> agreed) {
    auto* screen = Find<NetworkErrorsBase::IHandlers>();
    if (!screen) return;
    screen->OnSystemPopup({.text = text,
                           .confirm = "QW_COMMON_CONFIRM_OK",
                           .cancel = "QW_COMMON_CONFIRM_CANCLE",
                           .onOK = [self = engine::Ref(this), agreed = std::move(agreed)] {
                               // The popup may be answered after the room is gone; then nothing is
                               // sent.
                               if (self) agreed(*self);
                           }});
}

void Blocks::Send(Wish wish) {
    // The key alone marks a running request, even while its list is empty. The first wish is
    // carried and never stands in the list.
    auto [meanwhile, isFirst] = underWay_.try_emplace(wish.user.userId);
    if (!isFirst) return meanwhile->second.push_back(std::move(wish));
    engine::Dispatcher::Start(Carry(engine::Ref(this), std::move(wish)));
}

engine::Routine Blocks::Carry(engine::Ref<Blocks> self, Wish wish) {
    const std::string user = wish.user.userId;
    auto answer = wish.blocks ? Quvelo::Services::QuveloServiceManager::BlockUserRequest(user)
                              : Quvelo::Services::QuveloServiceManager::UnBlockUserRequest(user);
    co_await answer;
    // Done before `self` is looked at, so that a success is recorded even if the room was left
    // during the request.
    if (answer.isSuccess()) {
        wish.blocks ? BlockUserRegistry::Add(wish.user) : BlockUserRegistry::Remove(user);
        wish.blocks ? QuveloNativeChat::BlockChatUser(user)
                    : QuveloNativeChat::UnblockChatUser(user);
    }
    if (!self) co_return;
    // The key goes before any callback runs: a `done` that blocks or unblocks the same person then
    // starts a new request instead of joining a list nobody reads any more. `Send` has put the key
    // there, so `mapped()` has a value.
    std::vector<Wish> meanwhile = std::move(self->underWay_.extract(user).mapped());
    if (answer.isSuccess()) {
        Toast("normal", wish.toast, {ShortName(wish.user)});
        if (wish.done) wish.done();
    } else if (wish.blocks && answer.ErrorCode() == officialAccount) {
        Toast("error", "POPUP_BLOCK_OFFCIALACCOUNT");
    } else if (wish.blocks && answer.ErrorCode() == listIsFull) {
        TellThatListIsFull();
    } else {
        // The room goes on: nobody is led out of it for this.
        Toast("error", "COMMON_ERROR_NETWORK");
    }
    // Checked again because `done` may have ended the room.
    if (self) self->GoOn(wish.blocks, answer.isSuccess(), std::move(meanwhile));
}

void Blocks::GoOn(bool blocks, bool isDone, std::vector<Wish> meanwhile) {
    // The same again is answered by that.
    auto other =
        std::ranges::find_if(meanwhile, [blocks](auto& each) { return each.blocks != blocks; });
    // Splits at the first opposite wish. After a block with block, unblock, block waiting, the
    // first is settled by this answer, the unblock is sent, and the last block queues behind it in
    // `Send`.
    std::vector<Wish> later(std::move_iterator(other), std::move_iterator(meanwhile.end()));
    meanwhile.erase(other, meanwhile.end());
    for (Wish& wish : later) Send(std::move(wish));
    for (const Wish& wish : meanwhile) {
        // After a failure the equal wishes end without their `done`.
        if (isDone && wish.done) wish.done();
    }
}

}  // namespace VezeZurozu::Net
