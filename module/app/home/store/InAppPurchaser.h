#pragma once

#include "engine/base/Answer.h"
#include "module/QUVELO.API/economy/PurchaseRequests.h"
#include "module/app/bridge/NativeProxyPurchasing.h"
#include "module/app/popup/Popup.h"

/// What can be sold, once the catalogue and the shell's store are ready.
class InAppPurchaseInitializer {
public:
    static bool IsInitialized();
    struct Patience {
        double seconds = 8;
        std::string message = "PURCHASE_IAP_AOS_ERR";
        /// A list that is loaded meanwhile and must be there, too.
        std::string cards = {};
    };
    /// False when it takes longer: the user was told, and the screen closes.
    static engine::RoutineOf<bool> WaitInitialize(engine::Ref<Popup> screen, Patience patience);
    /// Tells the user that the store can't be had, and closes the screen.
    static engine::Routine TellFailure(engine::Ref<Popup> screen,
                                       std::string message = "PURCHASE_IAP_AOS_ERR");
    /// Null for an unknown one.
    static const QuveloCurrencyPackageModel* GetCurrencyPackage(std::string_view code);
    /// "$-" when the shell has none.
    static std::string GetPrice(const std::string& code);
    /// 24 hours since the last one; 3 minutes in test modes.
    static bool CanOneDayPackagePurchase(std::string_view code);
    /// Whether that time has passed since then, in milliseconds since 1970 UTC.
    static bool IsAfterDay(int64_t created);
    /// The store isn't the real one.
    static bool IsTestMode();
};

/// Buys something in the shell's store.
class InAppPurchaser {
public:
    struct Outcome {
        bool isSuccess = false;
        PurchaseFailureReason reason = PurchaseFailureReason::Unknown;
    };
    /// With overlay, message, new balances and the shell's sync, whether or not anybody still waits for it.
    static engine::Answer<Outcome> Purchase(std::string code);
};
