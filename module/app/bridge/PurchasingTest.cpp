/*
 * Tests how purchases are matched with the store's answers, how they end when the store misbehaves
 * and what an unknown price looks like. The fixture plays the store: it keeps the handler passed
 * with each purchase, and the tests answer through it when they choose. Every outcome is appended
 * to one string, so a single comparison checks order, number and reason.
 */
#include "module/app/bridge/NativeProxyPurchasing.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace {

using Values = std::span<const engine::ShellValue>;

class PurchasingTest : public testing::Test {
protected:
    PurchasingTest() {
        // Only records the buyer and returns an empty value, so a purchase stays open until Answer
        // is called.
        world.shell.Answer("purchase", [this](Values values) {
            buyers[values[0].To<std::string>()] =
                values[1].To<std::shared_ptr<engine::ShellHandler>>();
            return engine::ShellValue();
        });
    }
    void Buy(const std::string& product) {
        NativeProxyPurchasing::Purchase(
            product, [this, product] { told += product + " "; },
            [this, product](PurchaseFailureReason reason) {
                // A failure adds the reason's number to the product, as in "b4 "; a success adds
                // the bare name, as in "a ".
                told += product + std::to_string(int(reason)) + " ";
            });
    }
    void Answer(const std::string& buyer, const std::string& json) {
        buyers[buyer]->FromShell("onPurchase", {json});
        world.Step();
    }

    engine::TestWorld world;
    std::map<std::string, std::shared_ptr<engine::ShellHandler>> buyers;
    /// Each product with why it wasn't sold.
    std::string told;
};

TEST_F(PurchasingTest, EachAnswerFindsItsBuyer) {
    Buy("a");
    Buy("b");
    world.Expect("productId already exist");
    Buy("a");
    // The product that it names counts.
    Answer("a", R"({"productId":"b","isSuccess":false,"failureReason":4})");
    Answer("b", R"({"productId":"a","isSuccess":true})");
    Answer("b", R"({"productId":"a","isSuccess":true})");
    // The second purchase of "a" is refused while the first is open, giving "a1"; then "b" fails
    // with 4 and "a" succeeds. The repeated success adds nothing, as that purchase is already
    // settled.
    EXPECT_EQ(told, "a1 b4 a ");
    Buy("b");
    world.Expect("productId not exist");
    Answer("b", R"({"productId":"c","isSuccess":true})");
    EXPECT_EQ(told, "a1 b4 a ");
}

TEST_F(PurchasingTest, AProductCanBeBoughtAgainWhateverTheStoreDoes) {
    world.Expect("can't be read");
    for (const char* broken : {"", "sold!", "{}"}) {
        Buy("a");
        // Put up before the answer, so the check below shows that even an unreadable answer takes
        // the loading display away.
        auto waiting = Loading::Create("store");
        Answer("a", broken);
        EXPECT_FALSE(Loading::HasLoading());
    }
    EXPECT_EQ(told, "a1 a1 a1 ");
    world.shell.Answer("purchase", [](Values) -> engine::ShellValue {
        throw engine::ShellError("the store is closed");
    });
    EXPECT_THROW(Buy("a"), engine::ShellError);
    // The second attempt must reach the store and throw again. Had the first left its purchase
    // open, this one would be refused as a duplicate and add another "a1".
    EXPECT_THROW(Buy("a"), engine::ShellError);
    EXPECT_EQ(told, "a1 a1 a1 ");
}

TEST_F(PurchasingTest, UnknownPricesAreDashes) {
    EXPECT_EQ(NativeProxyPurchasing::GetPrice("a"), "-");
    EXPECT_EQ(NativeProxyPurchasing::GetDisplayPrice("a"), "$-");
    world.shell.Answer("getPrice", "9.90");
    EXPECT_EQ(NativeProxyPurchasing::GetPrice("a"), "9.90");
}

}  // namespace
