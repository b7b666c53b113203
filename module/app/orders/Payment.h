#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.API/economy/PurchaseRequests.h"
#include "module/app/orders/Orders.h"

/// What the service sells for coins and vokks. Nothing else sends payments.
struct Payment {
    struct Item {
        std::string id;
        /// As the service is told of it.
        Quvelo::Services::RequestParameters order;
    };
    struct Result {
        Orders::End end = Orders::End::Unknown;
        /// The service's word. After a lost one it is no success, and what the user owns is known already.
        QuveloServiceRequest<QuveloPaymentModel> answer;
    };

    std::vector<Item> items;
    int count = 1;
    std::string origin = "MAIN";
    std::string place;
    /// See `Orders::One`.
    bool isFetched = false;

    /// Balances are right afterwards.
    static engine::RoutineOf<Result> Make(Payment payment);
};
