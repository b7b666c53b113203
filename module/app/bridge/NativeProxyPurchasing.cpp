/*
 * Takes purchases and the opening of the coin shop to the shell and brings the outcome back.
 * `Purchase` stores the buyer's two callbacks under the product and then calls the shell; the
 * answer goes through `PurchaseCallback` to `Finish`, which removes the entry and lets one of the
 * callbacks be called. The shop instead keeps a single callback, which each opening replaces.
 */
#include "module/app/bridge/NativeProxyPurchasing.h"

#include <map>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/host-bridge/NativeProxy.h"

using engine::Log;
using Plugins::NativeRenderer::NativeProxy;
using Reason = PurchaseFailureReason;

// --- Purchases -------------------------------------------------------------------------------------

namespace {

const NativeProxy purchasing("purchasing.NativeProxyPurchasing", [](engine::ShellHandler&) {});

struct CallbackContainer {
    std::function<void()> callbackSuccess;
    std::function<void(Reason)> callbackFailed;
};
/// By product, until the shell answers.
engine::OfUser<std::map<std::string, CallbackContainer>> callbackStack;

// An empty price from the shell is replaced by `unknown`, so that callers have something to
// display.
std::string PriceOf(const char* method, const std::string& productId, const char* unknown) {
    auto price = purchasing.Call(method, productId).To<std::string>();
    return price.empty() ? unknown : price;
}

// The entry is taken out before the buyer is told, so a callback may buy the same product again at
// once; with the entry still there, `Purchase` would refuse that as pending. An answer for which
// there is no entry only shows a toast and is logged.
void Finish(const std::string& productId, const std::function<void(CallbackContainer&)>& tell) {
    auto pending = callbackStack->extract(productId);
    if (pending.empty()) {
        constexpr const char* text = "productId not exist in dictionary(callbackDict)!";
        Toast::Show(Toast::Type::Error, text);
        return Log::Error(text);
    }
    tell(pending.mapped());
}

/// The answer names its product; if nobody can read it, it is that of the one asked for.
void PurchaseCallback(const std::string& productId, const std::string& json) {
    Log::Info("callback : " + json);
    // Also covers exceptions thrown by the buyer's callbacks: they are logged and the loading
    // screens hidden, and nothing is passed on to the shell.
    try {
        // Text that isn't JSON becomes an empty value, which names no product and so ends in the
        // branch below.
        engine::Json answer = engine::Json::Parse(json).ValueOr({});
        std::string product(answer["productId"].Text());
        if (product.empty()) {
            Log::Error("the store's answer can't be read");
            Loading::HideAllLoading();
            // It may have been paid.
            return Finish(productId, [](auto& buyer) {
                buyer.callbackFailed(Reason::ExistingPurchasePending);
            });
        }
        // Goes by the product in the answer, even if it isn't the one this callback was made for.
        Finish(product, [&answer](CallbackContainer& buyer) {
            if (answer["isSuccess"].AsBool()) return buyer.callbackSuccess();
            // The shell's number is the position in the enum, 4 for `UserCancelled`, so the order
            // in the header must not change.
            buyer.callbackFailed(Reason(answer["failureReason"].AsInt()));
        });
    } catch (const std::exception& error) {
        Log::Error(error.what());
        Loading::HideAllLoading();
    }
}

}  // namespace

bool NativeProxyPurchasing::IsInitialized() { return purchasing.Call("isInitialized").To<bool>(); }
bool NativeProxyPurchasing::IsChildLimited() {
    return purchasing.Call("isChildLimited").To<bool>();
}
std::string NativeProxyPurchasing::GetPrice(const std::string& productId) {
    return PriceOf("getPrice", productId, "-");
}
std::string NativeProxyPurchasing::GetDisplayPrice(const std::string& productId) {
    return PriceOf("getDisplayPrice", productId, "$-");
}

void NativeProxyPurchasing::Purchase(const std::string& productId,
                                     std::function<void()> callbackSuccess,
                                     std::function<void(Reason)> callbackFailed) {
    if (callbackStack->contains(productId)) {
        Log::Error("productId already exist in dictionary(callbackDict)!");
        // It may have been paid: nobody is told that nothing was bought.
        return callbackFailed(Reason::ExistingPurchasePending);
    }
    // Stored before the shell is called: an answer that came during the call would otherwise find
    // no entry.
    callbackStack->emplace(
        productId, CallbackContainer{std::move(callbackSuccess), std::move(callbackFailed)});
    try {
        purchasing.Call("purchase", productId,
                        purchasing.Answer("onPurchase", [productId](const std::string& json) {
                            PurchaseCallback(productId, json);
                        }));
    } catch (...) {
        // The call failed, so no answer is expected. If the entry stayed, later attempts to buy
        // this product would be refused as pending. The caller learns of it by the exception, not
        // by `callbackFailed`.
        callbackStack->erase(productId);
        throw;
    }
}

// --- The shop for coins ----------------------------------------------------------------------------

namespace {
const NativeProxy creditShop("purchasing.creditshop.NativeProxyCreditShop",
                             [](engine::ShellHandler& handler) {
                                 handler.On("open", [](int32_t /*position*/) {
                                     Log::Error("This method is deprecated after v3.3.0.");
                                 });
                             });
engine::OfUser<std::function<void()>> shopClosed;
}  // namespace

// An empty callback is allowed; closing the shop then has no effect here.
void NativeProxyCreditShop::Open(CreditShopInitialPosition initialPositionType,
                                 const std::string& place, std::function<void()> onClosedCallback) {
    *shopClosed = std::move(onClosedCallback);
    Log::Info("NativeProxyCreditShop.Open()");
    creditShop.Call("openCreditShop", int32_t(initialPositionType), place,
                    creditShop.Answer("onClosed", [] {
                        // Calls a copy, so that the callback may open the shop again and thereby
                        // replace the stored function while it is still running.
                        if (auto closed = *shopClosed) closed();
                    }));
}

bool NativeProxyCreditShop::IsInstallApplication(const std::string& className) {
    return creditShop.Call("isInstallApplication", className).To<bool>();
}
