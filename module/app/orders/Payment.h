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
        /// One can't have more of it: whoever has it by now, perhaps from another device, pays nothing.
        bool isOnce = false;
    };
    struct Result {
        Orders::End end = Orders::End::Open;
        /// The service's word, for whoever has waited for it. Without one that is no success: what the user owns is known
        /// already.
        QuveloServiceRequest<QuveloPaymentModel> answer;
        /// All of it was there already.
        bool hadAll = false;
    };

    std::vector<Item> items;
    int count = 1;
    std::string origin = "MAIN";
    std::string place;
    Orders::Kind kind = Orders::Kind::Purchase;

    /// Balances are right afterwards.
    static engine::RoutineOf<Result> Make(Payment payment);
};
