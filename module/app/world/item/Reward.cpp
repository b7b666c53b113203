/*
 * Turns the server's answers about winnings into a Reward, books it and finds the words and
 * picture for it. Currencies go to the balance, everything else to the count of owned items.
 * Taking and describing don't depend on each other. Both may have to look into the catalogue,
 * which takes time, so that work runs in routines which hold their own copy of the reward.
 */
#include "module/app/world/item/Reward.h"

#include "engine/base/Text.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/item/Balance.h"

namespace QuveloWorld {

namespace {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::Extensions;

bool IsAccountCurrency(const std::string& lower) {
    return lower == Balance::Coin || lower == Balance::Vokk;
}

// Takes the reward by value, since the caller's may be gone when the catalogue answers. With 3
// owned, 2 won and no total told, the count becomes 5.
engine::Routine Own(Reward reward) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(reward.id);
    int64_t owned = reward.total > 0 ? reward.total
                                     : reward.won + QuveloAccountUser::GetItemQuantity(reward.id);
    // What the catalogue doesn't know is counted all the same.
    QuveloContent unknown;
    unknown.id = reward.id;
    AccountSync::Outdate();
    Extensions::SetCount(content ? *content : unknown, int32_t(owned));
}

// The key is a string of its own because the texts behind the caller's view needn't outlive the
// wait. Either way the promise is given something, so whoever waits gets an answer.
engine::Routine DescribeContent(Reward reward, std::string key,
                                engine::Promise<Reward::View> described) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(reward.id);
    if (!content) {
        Debug::LogWarning("Nobody knows the reward " + reward.id + ": " + content.Error().text);
        described.Give(content.Error());
        co_return;
    }
    described.Give(Reward::View{"quvelo", content->thumbnail, content->title,
                                WorldLocalization::Get(key, content->title, reward.won)});
}

}  // namespace

Reward Reward::Of(const qwpb::CashItem& cash) {
    return {cash.cashid(), cash.changedcash(), cash.cash(), true};
}

Reward Reward::Of(const qwpb::InventoryItem& item) {
    const auto& changed = item.changed();
    // Some servers give coins like items.
    bool isCash = IsAccountCurrency(engine::Text::Lower(changed.item()));
    // The id keeps the server's spelling; only the comparison is done in lower case.
    return {changed.item(), changed.count(), item.count(), isCash};
}

void Reward::Take() const {
    if (id.empty()) return;
    if (!isCash) {
        engine::Dispatcher::Start(Own(*this));
    } else {
        // With a balance of 100, 20 won and no total, 120 is set.
        Balance::Set(id, total > 0 ? total : Balance::Of(id) + won);
    }
}

engine::Answer<Reward::View> Reward::Describe(const Texts& texts) const {
    std::string lower = engine::Text::Lower(id);
    if (lower == Balance::Coin) {
        return engine::Result(View{"coin", "", WorldLocalization::Get("COMMON_COIN"),
                                   WorldLocalization::Get(texts.coin, won)});
    }
    if (lower == Balance::Vokk) {
        return engine::Result(View{"vokk", "", WorldLocalization::Get("COMMON_VOKK"),
                                   WorldLocalization::Get(texts.vokk, won)});
    }
    // Must come before the lookups below, or an unknown currency would be searched for among the
    // items.
    if (isCash) return engine::Result<View>(engine::Error{"unknown currency " + id});
    if (auto item = MasterData::Item::Get(id)) {
        std::string name = item->GetName();
        return engine::Result(
            View{"world", item->thumb, name, WorldLocalization::Get(texts.item, name, won)});
    }
    // Only this last case answers later; the ones above have their result at once.
    engine::Promise<View> described;
    engine::Dispatcher::Start(DescribeContent(*this, std::string(texts.content), described));
    return described.Answer();
}

}  // namespace QuveloWorld
