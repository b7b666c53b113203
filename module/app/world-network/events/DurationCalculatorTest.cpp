/*
 * Runs DurationCalculator on a test world's clock and checks the names and milliseconds it
 * reports. A Recorder registered with the analytics writes each report into a list; room events
 * and pauses are played in by hand. The second test checks that the last stretch is reported
 * before another component sends the statistics at quit.
 */
#include "module/app/world-network/events/DurationCalculator.h"

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {
namespace {

using Lines = std::vector<std::string>;

class Recorder : public IQuveloAnalytics {
public:
    explicit Recorder(Lines& told) : told_(told) {}
    void AppendDuration(const std::string& name, float duration, AnalyticsType) override {
        told_.push_back(name + " " + std::to_string(std::lround(duration)));
    }

private:
    // Not owned: the list must live as long as the recorder may be called.
    Lines& told_;
};

TEST(DurationCalculator, ReportsEachStretchButNoPause) {
    engine::TestWorld world;
    QuveloRuntimeSettings::Active().APIHost = "http://api";
    world.http.Answer("http://api", R"({"isSuccess":true})");
    Lines told;
    QuveloAnalytics::Add(std::make_unique<Recorder>(told));
    auto rooms = engine::Make<World::RoomInfoEvent>();
    auto dispatcher = engine::Make<World::StreamDispatcher>();
    dispatcher->events = {rooms};
    // The dispatcher is set in this callback because OnCreate looks up the room event there and
    // does not subscribe without it.
    auto& meter = world.Create("Meter").Add<DurationCalculator>(
        [&](DurationCalculator& made) { made.worldDispatcher = dispatcher; });
    auto enter = [&](qwcommonpb::RoomType type, const char* map) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_RoomInfo);
        event.mutable_room()->set_type(type);
        event.mutable_room()->set_mapcode(map);
        event.mutable_room()->set_id(map);
        rooms->Raise(event);
    };
    world.Step();
    // The extra half millisecond keeps the cut to whole milliseconds from giving 1999.
    world.Run(2.0005);
    meter.SendDuration();
    // Time in the lobby goes to the analytics only, not to the server's counter.
    EXPECT_TRUE(world.http.Requests().empty());
    world.Run(1);
    // A new id restarts the clock, so the second just spent in the lobby is never reported.
    enter(qwcommonpb::Secret, "beach");
    world.Run(2);
    // The line was broken for a moment.
    enter(qwcommonpb::Secret, "beach");
    world.Run(1.0005);
    meter.OnPause(true);
    ASSERT_EQ(world.http.Requests().size(), 1U);
    // 2 and 1.0005 seconds make one stretch of 3000, because the same id came again in between.
    EXPECT_EQ(world.http.Requests()[0].body, R"({"count":3000,"counterCode":"world.playtime"})");
    world.Run(60);
    // Reports nothing while paused; the 60 seconds are dropped when the pause ends.
    meter.SendDuration();
    meter.OnPause(false);
    world.Run(1);
    enter(qwcommonpb::Lobby, "");
    world.Run(4.0005);
    // OnDestroy reports the last 4 seconds.
    engine::DestroyNow(meter.Object());
    EXPECT_EQ(told,
              (Lines{"WidthLobby|none 2000", "PrivateRoom|beach 3000", "WidthLobby|beach 4000"}));
}

/// Sends the statistics at the application's end, and was there first.
class Sender : public engine::Component {
public:
    std::function<void()> send;
    void OnQuit() override { send(); }
};

TEST(DurationCalculator, TheLastStretchIsAmongWhatIsSentAtTheEnd) {
    Lines told;
    // Both lists stand outside the block, because the reports arrive while the world is being torn
    // down.
    Lines sent;
    {
        engine::TestWorld world;
        QuveloAnalytics::Add(std::make_unique<Recorder>(told));
        world.Create("Application").Add<Sender>([&](Sender& sender) {
            // Copies the list at quit. The sender was created first, so only the meter's lower
            // Order gets its report in before this.
            sender.send = [&] { sent = told; };
        });
        world.Create("Meter").Add<DurationCalculator>();
        world.Step();
        world.Run(2.0005);
    }
    EXPECT_EQ(sent, Lines{"WidthLobby|none 2000"});
}

}  // namespace
}  // namespace VezeZurozu::Net
