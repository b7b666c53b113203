/*
 * Holds the field tables of the purchase records, the weekday rule for currency packages and the
 * requests that need more than a declaration in the header. For a purchase in the phone's store,
 * the receipt is first unpacked into signed data and signature, and both then go to the service
 * for confirmation. A WeChat purchase skips the unpacking and shares the same confirming request.
 */
#include "module/QUVELO.API/economy/PurchaseRequests.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/economy/ReadOrUnknown.h"

using Package = QuveloCurrencyPackageModelBase;

ENGINE_RECORD(QuveloPaymentModel, totalBuyCoin, coin, totalBuyVokk, vokk)
ENGINE_RECORD(QuveloIAPOrders, productId, transactionId, price)
ENGINE_RECORD(QuveloInAppPurchaseBase, orderList)
ENGINE_DERIVED(QuveloWechatPayment, QuveloInAppPurchaseBase, success, errors, prepays)
ENGINE_RECORD(QuveloCarePackageModel, availableSec, product)
ENGINE_RECORD(QuveloCurrencyModel, currency)
ENGINE_RECORD(QuveloRandomBoxModel, cooked, randomBoxOid)
ENGINE_RECORD(QuveloRandomBoxResponseModel, coin, vokk, openSuccess)
ENGINE_ENUM(Package::CurrencyPackageType, Unknown, General, FirstDayPackage, StarterPackage,
            DayPackage)
ENGINE_DERIVED(QuveloCurrencyPackageModelBase, FilterableContent, type, code, header, title,
               description, timeFormat, thumbnail, storeProductType, productType, priceTier, price,
               costPrice, displayPrice, displayPayInfo, vokk, bonusVokk, coin, bonusCoin, slot,
               badge, days, backgroundImage, roundBadgeColor, roundBadgeDescription,
               bonusDescription)
ENGINE_DERIVED(QuveloCurrencyPackageModel, QuveloCurrencyPackageModelBase, reference)
ENGINE_RECORD(QuveloCurrencyPackage, currencyPackages)

Package::CurrencyPackageType Package::PackageType() const {
    return ReadOrUnknown<CurrencyPackageType>(type);
}

// Fields that aren't assigned here keep their defaults. Besides the card's looks these are type,
// price, the cost and display prices, the FilterableContent part and reference. A new field in the
// base has to be added by hand if it should carry over.
QuveloCurrencyPackageModel::QuveloCurrencyPackageModel(const Package& source) {
    code = source.code;
    header = source.header;
    title = source.title;
    description = source.description;
    timeFormat = source.timeFormat;
    thumbnail = source.thumbnail;
    storeProductType = source.storeProductType;
    productType = source.productType;
    priceTier = source.priceTier;
    vokk = source.vokk;
    bonusVokk = source.bonusVokk;
    coin = source.coin;
    bonusCoin = source.bonusCoin;
    slot = source.slot;
    badge = source.badge;
    days = source.days;
}

bool QuveloCurrencyPackageModel::IsValid() const {
    // The order must follow DayOfWeek, which counts from Sunday as 0, so Monday is names[1].
    constexpr const char* names[] = {"sun", "mon", "tue", "wed", "thu", "fri", "sat"};
    std::string_view today = names[engine::Date::Now().DayOfWeek()];
    return days.empty() || std::ranges::any_of(days, [today](const std::string& day) {
               return engine::Text::Equal(day, today, engine::LetterCase::Any);
           });
}

namespace Quvelo::Services::QuveloServiceManager {

GoogleIAPData GoogleIAPData::Read(std::string_view receipt) {
    // An unreadable receipt becomes an empty value here. It then has no usable Payload and ends in
    // the same warning as a bad payload.
    auto read = engine::Json::Parse(receipt).ValueOr({});
    auto payload = engine::Json::Parse(read["Payload"].Text());
    // Text such as "5" is valid JSON too, so parsing alone isn't enough; the fields exist only in
    // an object.
    if (payload && payload->IsObject()) {
        return {std::string((*payload)["json"].Text()),
                std::string((*payload)["signature"].Text())};
    }
    // Receipts are secrets.
    engine::Log::Warning("Could not parse receipt");
    return {};
}

namespace {
// Both kinds of purchase go out under "params" of one request; the platform inside tells them
// apart.
QuveloServiceRequest<QuveloInAppPurchaseBase> Confirm(const RequestParameters& purchase) {
    return Send<QuveloInAppPurchaseBase>(
        {.request = "InAppPurchaseRequest", .parameters = {{"params", purchase}}});
}
}  // namespace

QuveloServiceRequest<QuveloInAppPurchaseBase> InAppPurchaseRequest(const GoogleIAPData& receipt) {
    return Confirm({{"platform", QuveloService::Platform()},
                    {"signature", receipt.inAppDataSignature},
                    {"signedData", receipt.inAppPurchaseData}});
}
QuveloServiceRequest<QuveloInAppPurchaseBase> InAppPurchaseRequestWithWecahtPay(
    const std::string& prepayId) {
    // The prepay id takes the place of the signature, and no signed data is sent.
    return Confirm({{"platform", "wechat"}, {"signature", prepayId}});
}

QuveloServiceRequest<QuveloRandomBoxModel> CookRandomBoxRequest(
    int64_t expire, bool afterPurchase, const std::optional<std::string>& relatedId) {
    // Without a relatedId the field is still sent, as null.
    return Send<QuveloRandomBoxModel>(
        {.request = "CookRandomBoxRequest",
         .parameters = {{"expire", expire},
                        {"occurrenceType", afterPurchase ? "AFTER_PURCHASE_CURRENCY_PACKAGE"
                                                         : "BEFORE_PURCHASE_CURRENCY_PACKAGE"},
                        {"relatedId", relatedId}}});
}

}  // namespace Quvelo::Services::QuveloServiceManager
