/*
 * Opens the world shop, tells the room while the user is in it, and carries purchases from the
 * question to the new item count. A purchase runs as a routine: it may ask the user, checks the
 * price against the balance in MayPay, then orders through Pay or, for packages, PayPackage.
 * Refusals go through Refuse, which shows a message where one is due and passes a code on. Callers
 * hear of the end through Bought, where an empty string means success; a purchase dropped before
 * it is ordered doesn't call it. The flag isBusy_ is shared by opening and closing the shop.
 */
#include "module/app/world/shop/WorldShopController.h"

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/home/store/WorldInAppPurchaseController.h"
#include "module/app/master-data/Items.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/orders/Payment.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/events/Channel.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/BuyAttachObjectPopup.h"
#include "module/app/world/shop/CoinAlertPopup.h"
#include "module/app/world/shop/ShopGoods.h"
#include "module/app/world/shop/WorldShopPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldShopController, "QuveloWorld.WorldShopController")

namespace QuveloWorld {

using VezeZurozu::Net::Extensions;

namespace {

// Given to Bought when a purchase fails without a code of its own, because an empty one would read
// as success.
constexpr const char* serverError = "30000";
/// The service has told it.
constexpr const char* tooLittleMoney = "33204";
// Used when a payment reports that everything in it was owned already.
constexpr const char* noMoreOfIt = "33205";

/// One of the service's orders.
Quvelo::Services::RequestParameters OrderOf(const QuveloContent& content, int count, bool isList) {
    // In a list, a thing with fixed terms is ordered for its shortest one, always once, whatever
    // the count. Things without such a term take the general form below, as do purchases outside a
    // list.
    const auto* term = content.shortestFixedTerm();
    if (isList && term) {
        return {{"fixedTerm", term->fixedTerm},
                {"itemCode", content.id},
                {"listPrice", term->price},
                {"qty", 1}};
    }
    return {
        {"itemCode", content.id}, {"category", engine::EnumName(content.property)}, {"qty", count}};
}

}  // namespace

void WorldShopController::Init() {
    WorldButtonBind::Pressed("Shop").Add(*this, [this] { EnterShopPopup(); });
}

// --- The shop itself -------------------------------------------------------------------------------

void WorldShopController::EnterShopPopup(const std::string& contentId) {
    // Needs a room, no shop open already and the isCameraOff flag. The busy flag is set only once
    // the popup exists, as otherwise a failed creation would keep the shop shut for good.
    bool hasRoom = Static<World::RpcManager>::Instance();
    if (!hasRoom || isBusy_ || !WorldFlags::Is(isCameraOff)) return;
    auto* popup = WorldBasePopup::Create<WorldShopPopup>(WorldBasePopup::LAYER::MENU);
    if (!popup) return;
    isBusy_ = true;
    popup->selectedContentId = contentId;
    popup->Open();
    TellRoom();
}

void WorldShopController::TellRoom() {
    auto* server = Static<World::RpcManager>::Instance();
    // Both handlers are empty on purpose of flow: the shop opens without waiting for the answer,
    // and a failure changes nothing here.
    if (server) server->ShopBusy(true).Then(*this, [](const auto&) {}, [](const auto&...) {});
}

void WorldShopController::OnShopClosed() {
    // Takes the flag down and lets a second close pass without another message.
    if (!std::exchange(isBusy_, false)) return;
    using Closed = VezeZurozu::Net::Sent<qwpb::ResShopBusy>;
    // Lost, it goes once more, unless the user is in the shop again by then.
    auto tell = [this] {
        auto* server = Static<World::RpcManager>::Instance();
        // Looks at isBusy_ at each sending, so that a late "closed" can't follow the "open" of a
        // new visit. An empty Sent means there is nothing to send.
        return server && !isBusy_ ? Closed(server->ShopBusy(false)) : Closed();
    };
    AskSurely(*this, tell, nullptr, [](const auto&...) {});
}

void WorldShopController::OpenInAppPurchasePopup(bool vokk) {
    if (!QuveloRuntimeSettings::Active().canInAppPurchase) return;
    auto* lobby = World::Connector::instance();
    // NeedRegistration is a callback that may be unset, hence the test before the call. When it
    // returns true, the store stays shut.
    if (lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
    using Store = WorldInAppPurchaseController;
    Store::Open(vokk ? Store::TAB::VOKK : Store::TAB::COIN);
}

// --- Money -----------------------------------------------------------------------------------------

void WorldShopController::Price::Add(const QuveloContent& content, float amount) {
    (content.isVokk ? vokks : coins) += amount;
}

// Having exactly the price is enough: 100 against a balance of 100 lacks nothing, 101 does.
bool WorldShopController::Price::LacksVokks() const {
    return vokks > float(Balance::Of(Balance::Vokk));
}
bool WorldShopController::Price::LacksCoins() const {
    return coins > float(Balance::Of(Balance::Coin));
}

// Asks for the account's newest state only if the known balance seems too small. The price comes
// as a function because that answer may also show that something is already owned or paid, which
// makes the rest cheaper.
engine::RoutineOf<bool> WorldShopController::MayPay(std::function<Price()> price) {
    if (price().LacksVokks() || price().LacksCoins()) {
        constexpr double patience = 5;
        auto loading = Loading::Create();
        auto asking = Start([]() -> engine::Routine { co_await AccountSync::Ask(); }());
        // Waits for the answer, but at most five seconds of real time. After that the check goes
        // on with whatever balance is known.
        co_await engine::While([&asking, until = engine::Time::Real() + patience] {
            return !asking.Done() && engine::Time::Real() < until;
        });
        // The user has gone back.
        if (!loading.IsThere()) co_return false;
    }
    co_return CanPay(price());
}

// Not a mere test: when money is lacking it also starts the offer to get more. If both kinds are
// short, vokks are offered first.
bool WorldShopController::CanPay(const Price& price) {
    const bool lacksVokks = price.LacksVokks();
    const bool lacksCoins = price.LacksCoins();
    if (lacksVokks || lacksCoins) Start(OfferMore(lacksVokks));
    return !lacksVokks && !lacksCoins;
}

engine::Routine WorldShopController::OfferMore(bool vokk) {
    auto alert = CoinAlertPopup::Ask(vokk);
    co_await alert;
    if (!alert.isCanceled()) OpenInAppPurchasePopup(vokk);
}

// An empty error gives a toast and passes "30000" on. "33204" shows nothing here and is passed on
// as it is; other codes are shown as an rpc error and passed on too.
void WorldShopController::Refuse(const Bought& bought, const std::string& error) {
    if (error.empty()) {
        // It has told no reason.
        WorldToast::Show(TOAST_PRESET::ERROR, "ORDER_NOT_PAID");
    } else if (error != tooLittleMoney) {
        OnRpcException()({engine::RpcStatus::Unknown, error, {}}, "Purchase");
    }
    if (bought) bought(error.empty() ? serverError : error);
}

// --- Things of the catalogue -----------------------------------------------------------------------

namespace {

/// Tells statistics of what was bought, then whoever wants to know.
IWorldShop::Bought Counted(const std::string& event, const engine::Json& data,
                           IWorldShop::Bought bought) {
    // The result replaces the caller's Bought, so it has to call it on failure as well; only the
    // statistics depend on success.
    return [event, data, bought = std::move(bought)](const std::string& error) {
        if (error.empty()) QuveloAnalytics::CustomEvent(event, data);
        if (bought) bought(error);
    };
}

}  // namespace

void WorldShopController::StartPurchase(const QuveloContent& content, int count, Question question,
                                        Bought bought) {
    // A count of zero or less ends here without a word to bought.
    if (count <= 0) return;
    const WorldSystemPopup::Content texts{.title = "QW_Gesture_Buy_Confirm",
                                          .text = "QW_Gesture_Buy_Complete",
                                          .confirm = "QW_Gesture_Buy",
                                          .cancel = "QW_COMMON_CONFIRM_CANCLE"};
    BuyConfirmPopup* popup = nullptr;
    if (question == Question::Gesture) {
        popup = BuyGestureConfirmPopup::Create(texts, content.price);
        if (popup) popup->SetPrice(content.price, content.isVokk);
        bought = Counted("qw_gesture_buy", engine::Json::Object().Set("gestureid", content.id),
                         std::move(bought));
    } else if (question == Question::ActionObject) {
        popup = BuyActionConfirmPopup::Create(texts, content);
    }
    // Without a popup only Question::None may go on. If a question was wanted but its popup
    // couldn't be made, nothing is bought unasked.
    if (popup || question == Question::None)
        Start(AskAndBuy(popup, content, count, std::move(bought)));
}

void WorldShopController::PurchaseAttachObject(const std::vector<std::string>& icons,
                                               const QuveloContent& content,
                                               std::function<engine::RoutineOf<bool>()> mayPay,
                                               Bought bought) {
    // What is owed already is neither asked about nor counted in the statistics again, but goes
    // straight on to mayPay and the payment.
    const bool isOwed = Orders::IsOwed(content.id);
    auto* popup = isOwed ? nullptr : BuyAttachObjectPopup::Create(icons, content);
    if (!popup && !isOwed) return;
    if (!isOwed) {
        bought = Counted("qw_stackable_buy",
                         engine::Json::Object().Set("id", content.id).Set("count", 1),
                         std::move(bought));
    }
    Start(
        AskAndBuy(popup, content, 1, std::move(bought), Orders::Kind::Fetched, std::move(mayPay)));
}

void WorldShopController::PurchaseVehicle(const QuveloContent& content, Bought bought) {
    Start(AskAndBuy(nullptr, content, 1, std::move(bought), Orders::Kind::Fetched));
}

// Goes in order through the question, the caller's own check and the money, and ends quietly at
// the first no. Content and callbacks are taken by value because the routine goes on after its
// starter has returned.
engine::Routine WorldShopController::AskAndBuy(BuyConfirmPopup* question, QuveloContent content,
                                               int count, Bought bought, Orders::Kind kind,
                                               std::function<engine::RoutineOf<bool>()> mayPay) {
    if (question) {
        const bool agrees = co_await question->Open();
        if (!agrees) co_return;
    }
    if (mayPay && !co_await mayPay()) co_return;
    Price price;
    // The whole price, not that of one piece: 50 for each and a count of 3 make 150.
    price.Add(content, content.price * float(count));
    const bool isOnce = kind == Orders::Kind::Purchase && ShopGoods::IsSoldOnce(content.id);
    // The money may be gone for it already.
    const auto open = [&] {
        const bool isHad = isOnce && QuveloAccountUser::GetItemQuantity(content.id) > 0;
        // A price of zero passes any balance that isn't negative, so an order that may be paid
        // already, or a thing sold once and owned, isn't stopped for lack of money. Pay still gets
        // the full price.
        return isHad || Orders::MayBePaid(content.id) ? Price() : price;
    };
    if (co_await MayPay(open))
        co_await Pay({content}, count, kind, false, price, std::move(bought));
}

void WorldShopController::StartPurchaseList(const std::vector<QuveloContent>& contents,
                                            Bought bought) {
    if (!contents.empty()) Start(PayList(contents, std::move(bought)));
}

// Only what is neither owned nor perhaps paid already adds to the price. Of things for 30, 20 and
// 10 with the second owned, 40 must be there; the order still names all three.
engine::Routine WorldShopController::PayList(std::vector<QuveloContent> contents, Bought bought) {
    const auto open = [&contents] {
        Price price;
        // For a while only, where it is sold so.
        for (const QuveloContent& content : contents) {
            if (!QuveloAccountUser::HasItem(content.id) && !Orders::MayBePaid(content.id))
                price.Add(content, content.shortestFixedTermPrice());
        }
        return price;
    };
    // Calls open again for Pay, since what is owned may have changed while MayPay waited.
    if (co_await MayPay(open))
        co_await Pay(contents, 1, Orders::Kind::Purchase, true, open(), std::move(bought));
}

// Makes one payment of all the contents and, when it has come, brings the counts up to date. The
// price doesn't go into the order; it only serves to offer more money after a refusal.
engine::Routine WorldShopController::Pay(std::vector<QuveloContent> contents, int count,
                                         Orders::Kind kind, bool isList, Price price,
                                         Bought bought) {
    Payment payment{.count = count, .origin = "WORLD", .place = "world", .kind = kind};
    auto isOnce = [&](const QuveloContent& content) {
        return isList || (kind == Orders::Kind::Purchase && ShopGoods::IsSoldOnce(content.id));
    };
    for (const QuveloContent& content : contents)
        payment.items.push_back({content.id, OrderOf(content, count, isList), isOnce(content)});
    auto paid = co_await Payment::Make(std::move(payment));
    if (paid.end == Orders::End::Refused) {
        const std::string code = paid.answer.ErrorCode();
        if (code == tooLittleMoney) {
            // Less than the phone has thought.
            co_await AccountSync::Ask();
            // CanPay starts the offer itself when the fresh balance is too small. If it finds
            // enough although the service has refused, the offer is started here, so there is one
            // either way. It is for vokks when the price holds no coins.
            if (CanPay(price)) Start(OfferMore(price.coins <= 0));
        }
        co_return Refuse(bought, code);
    }
    if (paid.end == Orders::End::NotCome && bought) bought(serverError);
    // Any end but Come stops here. Of those left, only NotCome has told bought anything.
    if (paid.end != Orders::End::Come) co_return;
    // Clothes are put on all the same.
    if (paid.hadAll && !isList) co_return Refuse(bought, noMoreOfIt);
    for (const QuveloContent& content : contents) {
        // Else the account has told it.
        if (!paid.answer.isSuccess()) break;
        int owned = isList ? 0 : QuveloAccountUser::GetItemQuantity(content.id);
        // SetCount takes the new total. Owning 2 and buying 3 gives 5, while a thing from a list
        // is set to the count itself, which PayList gives as 1.
        Extensions::SetCount(content, owned + count);
    }
    if (bought) bought("");
}

// --- Packages --------------------------------------------------------------------------------------

void WorldShopController::StartPurchasePackage(const std::string& packageKey, Bought bought) {
    Start(PayPackage(packageKey, std::move(bought)));
}

// An unknown package, content that isn't found or a missing room ends it without calling bought.
// The room is looked at after the search, as it may go away during that wait.
engine::Routine WorldShopController::PayPackage(std::string packageKey, Bought bought) {
    auto package = MasterData::ItemPackage::Get(packageKey);
    if (!package) co_return;
    auto content = co_await QuveloContentsExtention::FindContentAsync(package->item_id);
    if (!content || !Static<World::RpcManager>::Instance()) co_return;
    Price price;
    price.Add(*content, content->price * float(package->item_count));
    // The balance is only checked when no earlier order for this content may have been paid;
    // otherwise a lack of money would keep that order from being finished.
    if (!Orders::MayBePaid(content->id) && !co_await MayPay([price] { return price; })) co_return;
    Orders::One order{
        .before = AccountSync::ThingsOf, .count = package->item_count, .look = AccountSync::MoreOf};
    order.things.Set(content->id, nullptr);
    // Keeps its own copies of key and content, so that the call doesn't depend on the locals of
    // this routine.
    order.make = [packageKey, content = *content](const auto&) {
        return BuyPackage(packageKey, content);
    };
    const Orders::End end = co_await Orders::Make(std::move(order));
    // The order brings back only a word and no code, so the empty error leads Refuse to its toast
    // and to "30000".
    if (end == Orders::End::Refused) co_return Refuse(bought, "");
    // While the order is still open, bought isn't called, since neither success nor failure is
    // known.
    if (end != Orders::End::Open && bought) bought(end == Orders::End::Come ? "" : serverError);
}

// Sends the order once and puts the outcome in a word for Orders. Silence is kept apart from No
// because a lost call may have been carried out, whereas Unsent means that it never left.
engine::RoutineOf<Orders::Word> WorldShopController::BuyPackage(std::string packageKey,
                                                                QuveloContent content) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) co_return Orders::Word::Unsent;
    auto response = co_await server->BuyPackageItem(packageKey);
    if (!response) {
        co_return IsLost(CallFailure(response.Error())) ? Orders::Word::Silence : Orders::Word::No;
    }
    // These are what is left and owned now, also when that is nothing.
    const qwpb::CashItem& cash = response->cash();
    if (response->has_cash()) Balance::Set(cash.cashid(), cash.cash());
    // The count in the answer is already the total, so unlike in Pay nothing owned is added to it.
    if (response->has_item()) Extensions::SetCount(content, response->item().count());
    co_return Orders::Word::Yes;
}

}  // namespace QuveloWorld
