/*
 * Turns a payment into an order of three steps and lets Orders::Make run them: look at what is
 * there before, send the request, and prove a lost answer by finding more than before. The steps
 * share one result, which they fill in as they go and which Make returns once the end is known.
 */
#include "module/app/orders/Payment.h"

#include <algorithm>
#include <memory>

#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/orders/AccountSync.h"

using Things = Orders::Things;
using Word = Orders::Word;

namespace {

using Result = std::shared_ptr<Payment::Result>;

/// The service also lists what there is none of any more.
bool IsHad(const std::string& id) {
    // An item listed with quantity 0 and no date isn't had; one with a date is, even at quantity
    // 0.
    const auto* item = QuveloAccountUser::GetMyItem(id);
    return item && (item->qty > 0 || item->expiringDate > 0);
}

/// What there is now of each, but for those that aren't sold any more to whoever has them.
engine::RoutineOf<std::optional<engine::Json>> LookBefore(Payment payment, Things ids,
                                                          Result result) {
    auto things = co_await AccountSync::ThingsOf(std::move(ids));
    // Nothing could be looked up: the empty value is passed on and `hadAll` stays false.
    if (!things) co_return things;
    for (const Payment::Item& item : payment.items) {
        if (item.isOnce && IsHad(item.id)) things->Remove(item.id);
    }
    result->hadAll = things->Size() == 0;
    co_return things;
}

engine::RoutineOf<Word> Send(Payment payment, Things things, Result result) {
    std::vector<Quvelo::Services::RequestParameters> orders;
    for (const Payment::Item& item : payment.items) {
        // What LookBefore has removed is missing from `things`, so an item that can't be had twice
        // isn't ordered again.
        if (std::ranges::find(things, item.id) != things.end()) orders.push_back(item.order);
    }
    auto answer = co_await Quvelo::Services::QuveloServiceManager::PaymentRequest(
        orders, payment.origin, payment.place);
    const Word word = Orders::WordOf(answer);
    // A refusal is kept for the caller to read; after Silence the result has no answer.
    if (word == Word::No) result->answer = answer;
    if (word != Word::Yes) co_return word;
    auto paid = answer.Value();
    // What can't be read says nothing, either.
    if (!paid) co_return Word::Silence;
    result->answer = answer;
    QuveloUserInfo::Instance().coin = paid->coin;
    QuveloUserInfo::Instance().vokk = paid->vokk;
    co_return Word::Yes;
}

}  // namespace

engine::RoutineOf<Payment::Result> Payment::Make(Payment payment) {
    // Shared, because the steps below hold it as well and fill it in from their own routines.
    auto result = std::make_shared<Payment::Result>();
    Orders::One order{.kind = payment.kind, .count = payment.count, .look = AccountSync::MoreOf};
    order.before = [payment, result](Things ids) {
        return LookBefore(payment, std::move(ids), result);
    };
    // Only the names are known yet; LookBefore finds out the amounts.
    for (const Item& item : payment.items) order.things.Set(item.id, nullptr);
    order.make = [payment, result](Things things) {
        return Send(payment, std::move(things), result);
    };
    result->end = co_await Orders::Make(std::move(order));
    co_return *result;
}
