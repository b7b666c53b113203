/*
 * Checks what reaches the services, using a recorder that writes each call as a line into a list
 * of the test. One test covers filtering, the order of calls and the conversion of amounts, the
 * other the time an object is active.
 */
#include "module/QUVELO.API/QuveloAnalytics.h"

#include "engine/testing/TestWorld.h"

namespace {

using Lines = std::vector<std::string>;

class Recorder : public IQuveloAnalytics {
public:
    explicit Recorder(Lines& told) : told_(told) {}
    void CustomEvent(const std::string& name, const engine::Json& data, AnalyticsType) override {
        told_.push_back(name + data.Write());
    }
    void OnPay(const Payment& payment, AnalyticsType) override {
        told_.push_back("paid " + std::to_string(payment.amount));
    }
    void AppendDuration(const std::string& name, float duration, AnalyticsType) override {
        told_.push_back(name + " " + std::to_string(int(duration)));
    }

private:
    // The recorder is handed over to QuveloAnalytics, so its lines are kept in the test's own
    // list, where they can be compared.
    Lines& told_;
};

TEST(QuveloAnalytics, TellsEveryServiceWhatSaysSomething) {
    engine::TestWorld world;
    Lines told;
    // Nobody is there to hear it yet, so it must leave no line.
    QuveloAnalytics::CustomEvent("unheard");
    QuveloAnalytics::Add(std::make_unique<Recorder>(told));
    QuveloAnalytics::Add(std::make_unique<Recorder>(told));
    QuveloAnalytics::CustomEvent("e",
                                 *engine::Json::Parse(R"({"a":null,"b":"","c":"NULL","d":0})"));
    QuveloAnalytics::OnPay({.amount = 12});
    // Each call arrives twice, once for each recorder. "NULL" is dropped whatever its case, while
    // 0 stays because it says something.
    EXPECT_EQ(told, (Lines{R"(e{"d":0})", R"(e{"d":0})", "paid 1200", "paid 1200"}));
}

TEST(QuveloAnalytics, MeasuresHowLongSomethingIsSeen) {
    engine::TestWorld world;
    Lines told;
    QuveloAnalytics::Add(std::make_unique<Recorder>(told));
    auto& shop = world.Create("Shop");
    shop.Add<QuveloAnalyticsComponent>([](auto& measure) { measure.enableCheckDuration = true; });
    world.Step(0.25);
    // Becoming inactive ends the measurement. No durationKey is set, so the object's name is told.
    shop.SetActive(false);
    EXPECT_EQ(told, Lines{"Shop 250"});
}

}  // namespace
