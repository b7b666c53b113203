#pragma once

#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/dispatch/Entries.h"

namespace VezeZurozu::Net {

/// A dispatcher with the connection of its kind, which lives as long as the process or until `Dispose`.
template <typename Manager>
class StreamDispatcherOf : public StreamDispatcherBase {
public:
    using StreamDispatcherBase::StreamDispatcherBase;

    /// The connection in use, made when there is none.
    Manager& rpcManager() const {
        if (!Static<Manager>::IsCreated()) {
            Static<Manager>::Create(std::make_shared<Manager>());
            Static<Manager>::Instance()->Initialize(*serverSetting);
        }
        return *Static<Manager>::Instance();
    }

    void Dispose() override {
        search_.Restart();
        StreamDispatcherBase::Dispose();
        // Who leaves still tells the room, and ends the connection then.
        if (!IsLeaving()) Static<Manager>::Dispose();
    }
    void Leave() override {
        if (!IsInRoom() || !Static<Manager>::IsCreated()) return Dispose();
        search_.Restart();
        StreamDispatcherBase::Dispose();
        SetLeaving(engine::Dispatcher::Start(TellRoom()));
    }

protected:
    engine::Channel& RoomChannel() override { return rpcManager().channel(); }
    void SendLog(const std::string& id, int value) override {
        if (auto* rpc = Static<Manager>::Instance()) rpc->VariantLog(id, value);
    }
    /// Points the connection to the server of a room and ends one that leads elsewhere. Text that is no address
    /// means the present server.
    engine::RoutineOf<engine::Result<>> GoTo(std::string address, std::string serverType) {
        if (ServerAddress::Parse(address) && address != rpcManager().address() &&
            !co_await MayGoTo(address, serverType)) {
            co_return engine::Error{"unknown server", engine::RpcStatus::Unknown};
        }
        auto moved = rpcManager().ChangeAddress(address);
        if (!moved) co_return moved.Error();
        // The old room went with its connection.
        if (rpcManager().ShutdownOutdated()) EndStream();
        co_return engine::Nothing();
    }
    /// The search for a room ends with the connection, not with an entry.
    const engine::Scope& Search() const { return search_; }

private:
    static engine::Routine TellRoom() {
        // Nobody waits for a server that says nothing.
        constexpr double patience = 5;
        auto told = Static<Manager>::Instance()->Exit();
        co_await engine::While([&told, until = engine::Time::Real() + patience] {
            return told.Waiting() && engine::Time::Real() < until;
        });
        Static<Manager>::Dispose();
    }

    engine::Scope search_;
};

}  // namespace VezeZurozu::Net
