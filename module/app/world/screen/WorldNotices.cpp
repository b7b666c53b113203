#include "module/app/world/screen/WorldNotices.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/application/Links.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"

namespace QuveloWorld {

using VezeZurozu::Net::Debug;
using VezeZurozu::Net::Static;

namespace {

/// Its name is the code of a gift, which belongs to who says yes to it.
constexpr std::string_view giftNotice = "item_gift_WorldMessages";

engine::Routine TakeGift(std::string code) {
    auto* server = Static<VezeZurozu::Net::World::RpcManager>::Instance();
    if (!server) co_return;
    auto answer = co_await server->SendEventReward(code);
    if (answer) {
        Debug::Log("SendEventReward(" + code + ") success");
    } else {
        Debug::LogFormat("SendEventReward({0}) failed: {1}", code, answer.Error().text);
    }
}

/// Where an address ends before that parameter, or npos.
size_t EndBefore(const std::string& url, std::string_view parameter) {
    size_t at = url.find_last_of("?&");
    auto isThere = [&] {
        return engine::Text::Equal(std::string_view(url).substr(at + 1, parameter.size()),
                                   parameter, engine::LetterCase::Any);
    };
    while (at != std::string::npos && at > 0 && !isThere()) at = url.find_last_of("?&", at - 1);
    return at == 0 ? std::string::npos : at;
}

/// A page opens outside of the application, unless its address ends in "webframe=true"; the page never sees that.
void Follow(const std::string& url) {
    bool isPage = engine::Text::Equal(url.substr(0, 4), "http", engine::LetterCase::Any);
    size_t inside = isPage ? EndBefore(url, "webframe=true") : std::string::npos;
    size_t outside = isPage ? EndBefore(url, "webframe=false") : std::string::npos;
    bool isInside = inside != std::string::npos;
    Links::OpenWithUrl(url.substr(0, isInside ? inside : outside), isInside);
}

}  // namespace

engine::Routine ShowWorldNotices(std::vector<MessageBoxContent> notices) {
    auto takeGift = [](const MessageBoxContent& notice) {
        if (notice.name == giftNotice) engine::Dispatcher::Start(TakeGift(notice.name));
    };
    // One by one: who follows a link still hears of the next.
    for (const MessageBoxContent& notice : notices) {
        co_await MessageBox::ShowNotices({notice}, takeGift, Follow);
    }
}

}  // namespace QuveloWorld
