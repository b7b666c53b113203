#pragma once

#include <functional>
#include <string>

/// Why the shell's store sold nothing.
enum class PurchaseFailureReason : int32_t {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown,
    ChildPaymentNotAgreed,
    PurchaserClearlyCanceled
};

/// Sells the user coins through the shell's store.
class NativeProxyPurchasing {
public:
    static bool IsInitialized();
    /// Whether a child's account may buy only so much.
    static bool IsChildLimited();
    static std::string GetPrice(const std::string& productId);
    static std::string GetDisplayPrice(const std::string& productId);

    /// One at a time for each product: another one fails at once.
    static void Purchase(const std::string& productId, std::function<void()> callbackSuccess,
                         std::function<void(PurchaseFailureReason)> callbackFailed);
};

/// Where the shell's shop opens.
enum class CreditShopInitialPosition : int32_t { None, Coin, Vokk, Slot };

class NativeProxyCreditShop {
public:
    /// Whoever opened it last hears each time that it has closed.
    static void Open(CreditShopInitialPosition initialPositionType, const std::string& place,
                     std::function<void()> onClosedCallback);
    static bool IsInstallApplication(const std::string& className);
};
