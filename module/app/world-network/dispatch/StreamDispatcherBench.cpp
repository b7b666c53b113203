/*
 * Times single frames of a dispatcher whose stream is opened directly, without tokens or a wait
 * for the world. Frame and Members encode their events once; Dispatch feeds them to the stream,
 * times only DispatchFrame and reports an error when the average is over the limit. The stream is
 * a static that each newly opened one replaces, so events go to the dispatcher made last.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/world/World.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {
namespace {

/// A server without a network, whose stream the benchmark feeds.
class Server : public engine::Channel {
public:
    class Stream : public engine::RpcStream {
    public:
        explicit Stream(Listener heard) : listener(std::move(heard)) {}
        bool Write(std::string) override { return true; }
        void CloseWrites() override {}
        void Cancel() override {}
        Listener listener;
    };
    static inline std::shared_ptr<Stream> stream;

    engine::ChannelState State() const override { return engine::ChannelState::Ready; }
    engine::Answer<bool> Connect(double) override { return engine::Result<bool>(true); }
    engine::Answer<engine::RpcReply> Call(std::string, std::string, const engine::RpcHeaders&,
                                          double) override {
        return engine::Result<engine::RpcReply>(engine::RpcReply());
    }
    std::shared_ptr<engine::RpcStream> Open(std::string, engine::RpcStream::Listener listener,
                                            const engine::RpcHeaders&) override {
        return stream = std::make_shared<Stream>(std::move(listener));
    }
    void Close() override {}
};

/// Enters without asking for tokens.
class Dispatcher : public World::StreamDispatcher {
public:
    // The order matters: the channels must exist before the entry begins, and EnterStream must
    // have opened the stream before it can be reported as open. The last frame takes in the
    // opening, so that it is not measured later.
    Dispatcher() {
        OnEnable();
        BeginEntry({});
        EnterStream({});
        Server::stream->listener.opened();
        DispatchFrame();
    }
    // EnterStream reaches this override although it runs during construction, because it is called
    // from this class's own constructor, when the server member already exists.
    engine::Channel& RoomChannel() override { return server_; }
    // Drops reports, so that their cost does not count as part of a frame.
    void SendLog(const std::string&, int) override {}

private:
    Server server_;
};

qwpb::DivisionEvent Event(qwpb::EventType type, int sender) {
    qwpb::DivisionEvent event;
    event.set_eventtype(type);
    event.set_sender("player" + std::to_string(sender));
    return event;
}

/// One frame after the events have come; an error when it takes longer than so many microseconds on average.
void Dispatch(benchmark::State& state, const std::vector<std::string>& events, double limit) {
    // Made once per run, outside the loop, so the entry is not part of the time.
    auto dispatcher = engine::Make<Dispatcher>();
    using Clock = std::chrono::steady_clock;
    std::chrono::duration<double, std::micro> spent{};
    for (auto _ : state) {
        // Arrival happens before the clock is read and is left out.
        for (const std::string& event : events) Server::stream->listener.received(event);
        auto began = Clock::now();
        dispatcher->DispatchFrame();
        std::chrono::duration<double, std::micro> frame = Clock::now() - began;
        spent += frame;
        // The library wants seconds here: 500 microseconds become 0.0005.
        state.SetIterationTime(frame.count() / 1e6);
    }
    // The average decides, so a single slow frame among many fast ones does not fail the run.
    if (spent.count() / static_cast<double>(state.iterations()) > limit) {
        state.SkipWithError("the frame waits for the room");
    }
}

/// Events that nobody listens to. The arguments: how many, and the limit.
void Frame(benchmark::State& state) {
    engine::World world({.draws = false});
    world.Step();
    std::vector<std::string> events;
    for (int i = 0; i < state.range(0); ++i) {
        qwpb::EventType types[] = {qwpb::ET_Chat, qwpb::ET_ChangeStatus, qwpb::ET_Move,
                                   qwpb::ET_LevelUpAnimalRescueAnimal};
        // As 60 is a multiple of 4, each sender keeps one type: player0 always chats, player1
        // always changes status, player2 always moves.
        events.push_back(Wire::Encode(Event(types[i % 4], i % 60)));
    }
    Dispatch(state, events, static_cast<double>(state.range(1)));
}
// The pairs are events per frame and microseconds allowed, so an idle frame has 20 and a thousand
// events have 2000. The limit in Dispatch uses the same clock readings as the manual time.
BENCHMARK(Frame)
    ->Args({0, 20})
    ->Args({20, 500})
    ->Args({1000, 2000})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

/// A hundred members at once, each with the description of an avatar.
void Members(benchmark::State& state) {
    engine::World world({.draws = false});
    world.Step();
    qwpb::DivisionEvent event = Event(qwpb::ET_Players, 0);
    // Built once, but each of the hundred members carries a full copy, so its size counts a
    // hundred times in the event.
    std::string avatar = Quvelo::QuveloMetadata::CreateDefault().ToJSON();
    for (int i = 0; i < 100; ++i) {
        qwpb::RoomPlayer& player = *event.mutable_roomplayerlist()->add_players();
        player.set_accountid("player" + std::to_string(i));
        player.set_quvelometa(avatar);
    }
    // All members come in a single event, and the frame that takes it may last 10 milliseconds.
    Dispatch(state, {Wire::Encode(event)}, 10'000);
}
BENCHMARK(Members)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace VezeZurozu::Net
