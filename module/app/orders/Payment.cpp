#include "module/app/orders/Payment.h"

#include <algorithm>
#include <memory>

#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/orders/AccountSync.h"

using End = Orders::End;
using Things = Orders::Things;

namespace {

using Result = std::shared_ptr<Payment::Result>;

engine::RoutineOf<End> Send(Payment payment, Things things, Result result) {
    std::vector<Quvelo::Services::RequestParameters> orders;
    for (const Payment::Item& item : payment.items) {
        if (std::ranges::find(things, item.id) != things.end()) orders.push_back(item.order);
    }
    auto answer = co_await Quvelo::Services::QuveloServiceManager::PaymentRequest(
        orders, payment.origin, payment.place);
    const End end = Orders::EndOf(answer);
    auto paid = end == End::Come ? answer.Value() : nullptr;
    // What can't be read says nothing, either.
    if (end == End::Unknown || (end == End::Come && !paid)) co_return End::Unknown;
    result->answer = answer;
    if (paid) {
        QuveloUserInfo::Instance().coin = paid->coin;
        QuveloUserInfo::Instance().vokk = paid->vokk;
    }
    co_return end;
}

}  // namespace

engine::RoutineOf<Payment::Result> Payment::Make(Payment payment) {
    auto result = std::make_shared<Payment::Result>();
    Orders::One order{
        .count = payment.count, .look = AccountSync::MoreOf, .isFetched = payment.isFetched};
    for (const Item& item : payment.items) order.things.Set(item.id, AccountSync::Now(item.id));
    order.make = [payment, result](Things things) {
        return Send(payment, std::move(things), result);
    };
    result->end = co_await Orders::Make(std::move(order));
    co_return *result;
}
