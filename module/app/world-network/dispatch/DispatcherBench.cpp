/*
 * Measures DispatchFrame in a room that is entered the normal way but over a channel without a
 * network. Room installs the channel, enters, and steps the world until the stream for the entry
 * is open. The benchmarks then push encoded events into that stream's listener with the clock
 * paused and time the frame that hands them out. The stream is kept in a static, so only one Room
 * may exist at a time.
 */
#include <benchmark/benchmark.h>

#include "engine/world/World.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/BlockUserRegistry.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

// What the connection costs the main thread. An idle frame may take 20 us, 1,000 events 2 ms, and 60 players who
// move 20 times a second 500 us a frame.

namespace {

using namespace VezeZurozu::Net;

/// Takes what is sent and lets the benchmark push events.
class Line : public engine::Channel {
public:
    struct Stream : engine::RpcStream {
        explicit Stream(Listener hears) : listener(std::move(hears)) {}
        bool Write(std::string) override { return true; }
        void CloseWrites() override {}
        void Cancel() override {}
        Listener listener;
    };

    engine::ChannelState State() const override { return engine::ChannelState::Ready; }
    // The answer is there at once and holds an empty reply, so the calls made on the way into the
    // room need no server.
    engine::Answer<engine::RpcReply> Call(std::string, std::string, const engine::RpcHeaders&,
                                          double) override {
        return engine::Result<engine::RpcReply>(engine::RpcReply());
    }
    std::shared_ptr<engine::RpcStream> Open(std::string method,
                                            engine::RpcStream::Listener listener,
                                            const engine::RpcHeaders&) override {
        auto stream = std::make_shared<Stream>(std::move(listener));
        // Other streams may be opened too; only the one for the entry is the line that events are
        // pushed into.
        if (method.ends_with("Enter")) entered = stream;
        return stream;
    }
    void Close() override {}

    static inline std::shared_ptr<Stream> entered;
};

struct Room {
    Room() {
        // Has to be in place before EnterRoom, so that the manager gets this channel and not a
        // real one.
        RpcManagerBase::MakeChannel() = [](auto&&...) { return std::make_unique<Line>(); };
        BlockUserRegistry::Set({});
        dispatcher->serverSetting = engine::Make<ServerSetting>();
        dispatcher->OnEnable();
        dispatcher->EnterRoom("", "room", qwcommonpb::RoomPlayType_Enum_Player, {}, {});
        // The entry runs as a routine over several frames, so the world has to be stepped until
        // the stream appears, at most 100 times.
        for (int frames = 0; !Line::entered && frames < 100; ++frames) world.Step();
        Line::entered->listener.opened();
        // Takes in the opening before any clock runs.
        dispatcher->DispatchFrame();
    }
    // Without this the next Room would find the old stream, skip its wait and push into a line
    // that its dispatcher does not hear.
    ~Room() { Line::entered.reset(); }

    engine::World world{{.draws = false}};
    engine::Shared<World::StreamDispatcher> dispatcher = engine::Make<World::StreamDispatcher>();
};

std::string MoveOf(int player) {
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Move);
    event.set_sender("player" + std::to_string(player));
    event.mutable_movedata()->mutable_global()->set_x(1);
    // A period of 0.05 seconds fits 20 moves a second.
    event.mutable_movedata()->set_period(0.05F);
    return Wire::Encode(event);
}

void IdleFrame(benchmark::State& state) {
    Room room;
    for (auto _ : state) room.dispatcher->DispatchFrame();
}

void ThousandEvents(benchmark::State& state) {
    Room room;
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_LevelUpAnimalRescueAnimal);
    // Marks the message as present though nothing in it is filled in.
    event.mutable_levelupequipanimal();
    std::string bytes = Wire::Encode(event);
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < 1000; ++i) Line::entered->listener.received(bytes);
        state.ResumeTiming();
        room.dispatcher->DispatchFrame();
    }
}

/// At 60 frames a second each of them moves in every third one.
void SixtyPlayersMove(benchmark::State& state) {
    Room room;
    auto* moves = room.dispatcher->QueryEvent<World::MoveEvent>();
    double sum = 0;
    // Adds up the positions so that there is a listener with work to do and a result that the
    // compiler has to keep.
    moves->handler.Add(engine::Always(),
                       [&](auto, const MoveSample& sample, double) { sum += sample.world.x; });
    std::vector<std::string> players;
    std::vector<std::string> events;
    for (int i = 0; i < 60; ++i) {
        players.push_back("player" + std::to_string(i));
        events.push_back(MoveOf(i));
    }
    int frame = 0;
    for (auto _ : state) {
        state.PauseTiming();
        // The start goes 1, 2, 0 and round again. In the first frame players 1, 4, 7 up to 58
        // move, 20 of the 60, and after three frames each has moved once.
        for (size_t i = size_t(++frame % 3); i < 60; i += 3)
            Line::entered->listener.received(events[i]);
        state.ResumeTiming();
        room.dispatcher->DispatchFrame();
        // Asked for each player in each frame, also for the 40 without a new move, and counted in
        // the time.
        for (const std::string& player : players) moves->RaiseNextEvent(player);
    }
    benchmark::DoNotOptimize(sum);
}

BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);
BENCHMARK(ThousandEvents)->Unit(benchmark::kMicrosecond);
BENCHMARK(SixtyPlayersMove)->Unit(benchmark::kMicrosecond);

}  // namespace
