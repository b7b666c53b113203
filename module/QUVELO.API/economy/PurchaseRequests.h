#pragma once

#include <optional>

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/FilterableContent.h"

struct QuveloSubscription;
struct QuveloTeenPurchaseAmountModel;

struct QuveloPaymentModel {
    int32_t totalBuyCoin = 0;
    /// What is left, like `vokk`.
    int32_t coin = 0;
    int32_t totalBuyVokk = 0;
    int32_t vokk = 0;
};

struct QuveloIAPOrders {
    std::string productId;
    std::string transactionId;
    int32_t price = 0;
};
struct QuveloInAppPurchaseBase {
    std::vector<QuveloIAPOrders> orderList;
};
struct QuveloWechatPayment : QuveloInAppPurchaseBase {
    std::vector<std::string> success;
    std::vector<std::string> errors;
    std::vector<std::string> prepays;
};

/// What is offered to a user for a while.
struct QuveloCarePackageModel {
    /// Seconds.
    int32_t availableSec = 0;
    std::string product;
};

struct QuveloCurrencyModel {
    int32_t currency = 0;
};

struct QuveloRandomBoxModel {
    bool cooked = false;
    std::string randomBoxOid;
};
struct QuveloRandomBoxResponseModel {
    int32_t coin = 0;
    int32_t vokk = 0;
    bool openSuccess = false;
};

/// Currency that the store sells.
class QuveloCurrencyPackageModelBase : public FilterableContent {
public:
    enum class CurrencyPackageType : uint8_t {
        Unknown,
        General,
        FirstDayPackage,
        StarterPackage,
        DayPackage
    };

    std::string type;
    std::string code;
    std::string header;
    std::string title;
    std::string description;
    std::string timeFormat;
    std::string thumbnail;
    std::string storeProductType;
    /// "NonConsumable" can be bought once.
    std::string productType;
    int32_t priceTier = 0;
    int32_t price = 0;
    std::string costPrice;
    std::string displayPrice;
    std::string displayPayInfo;
    int32_t vokk = 0;
    int32_t bonusVokk = 0;
    int32_t coin = 0;
    int32_t bonusCoin = 0;
    int32_t slot = 0;
    std::string badge;
    /// "sun", "mon"; none for every day.
    std::vector<std::string> days;
    std::string backgroundImage;
    std::string roundBadgeColor;
    std::string roundBadgeDescription;
    std::string bonusDescription;

    CurrencyPackageType PackageType() const;
};

class QuveloCurrencyPackageModel : public QuveloCurrencyPackageModelBase {
public:
    QuveloCurrencyPackageModel() = default;
    /// With what the package is and gives, without how its card looks.
    explicit QuveloCurrencyPackageModel(const QuveloCurrencyPackageModelBase& source);

    /// Offered in its place to those who have it.
    std::optional<QuveloCurrencyPackageModelBase> reference;

    /// On its days of the week, whatever its dates say.
    bool IsValid() const override;
};

struct QuveloCurrencyPackage {
    std::vector<QuveloCurrencyPackageModel> currencyPackages;
};

/// Paying with coins, confirming what the phone's store has sold, and the boxes around it.
namespace Quvelo::Services::QuveloServiceManager {

/// What the phone's store has signed; empty when the receipt can't be read.
struct GoogleIAPData {
    std::string inAppPurchaseData;
    std::string inAppDataSignature;

    static GoogleIAPData Read(std::string_view receipt);
};

/// The things with "itemCode" and "qty", then the origin, place, category of the shop and model.
constexpr Request<QuveloPaymentModel(std::vector<RequestParameters>, Maybe<Text>, Maybe<Text>,
                                     Maybe<Text>, Maybe<Text>)>
    PaymentRequest{"PaymentRequest_v3",
                   {"itemOrders",
                    {"itemOrigin", Or{"\"MAIN\""}},
                    {"place", Or{"\"\""}},
                    {"shopCategory", Or{"\"\""}},
                    {"modelId", Or{"\"\""}}}};
/// The bundle, the origin and the things' codes.
constexpr Request<QuveloPaymentModel(Text, Text, Texts)> PaymentBundleRequest{
    "PaymentBundleRequest_v2",
    {{"bundleId", Value{1}}, {"itemIds", Value{3}}, {"itemOrigin", Value{2}}}};

QuveloServiceRequest<QuveloInAppPurchaseBase> InAppPurchaseRequest(const GoogleIAPData& receipt);
QuveloServiceRequest<QuveloInAppPurchaseBase> InAppPurchaseRequestWithWecahtPay(
    const std::string& prepayId);
constexpr Request<QuveloSubscription()> InAppSubscriptionListRequest{
    "InAppSubscriptionListRequest"};

constexpr Request<QuveloCarePackageModel(Maybe<bool>)> FindUserCareProduct{
    "FindUserCareProduct", {{"ignoreSilent", Or{"false"}}}};
constexpr Request<QuveloTeenPurchaseAmountModel()> FindDovTeenPurchaseAmountRequest{
    "FindDovTeenPurchaseAmountRequest"};
/// The answer's "nextSlotProduct" is the code of a package.
constexpr Request<void()> ItemFindNextSlotRequest{"ItemFindNextSlotRequest"};

QuveloServiceRequest<QuveloRandomBoxModel> CookRandomBoxRequest(
    int64_t expire, bool afterPurchase, const std::optional<std::string>& relatedId = {});
constexpr Request<QuveloRandomBoxResponseModel(Text)> OpenRandomBoxRequest{"OpenRandomBoxRequest",
                                                                           {"randomBoxOid"}};

}  // namespace Quvelo::Services::QuveloServiceManager
