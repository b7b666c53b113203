#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace VezeZurozu::Net::World {

/// A value that is the same for everybody in the room. Whoever writes it tells the others. Main thread.
template <typename T>
class NetworkSyncVariable {
public:
    enum class MODE : int32_t { READ_ONLY, WRITE_ONLY, READ_AND_WRITE };

    /// Takes the room's value if it has one. One that is named with an account takes only what that user says.
    NetworkSyncVariable(std::string id, MODE mode);
    NetworkSyncVariable(const NetworkSyncVariable&) = delete;
    NetworkSyncVariable& operator=(const NetworkSyncVariable&) = delete;
    ~NetworkSyncVariable() { Dispose(); }

    const T& value() const { return value_; }
    operator const T&() const { return value_; }
    /// Whether that was a change; the first value is told in any case. False for who only reads.
    bool SetValue(T newValue);
    /// The value came from the room, or was set here.
    bool synced() const { return synced_; }
    /// The old one and the new one; not for what the room had already at the beginning.
    std::function<void(const T&, const T&)> OnChange;
    /// Hears no more. Whoever writes tells the room that it is gone.
    void Dispose();

private:
    void Take(const std::string& sender, const std::string& state);
    void Change(T newValue);
    void Send(const std::string& state) const;

    std::string id_;
    /// "" once it is gone.
    std::string packetId_;
    MODE mode_;
    T value_{};
    bool synced_ = false;
    bool hasSaid_ = false;
    engine::Scope listening_;
};

using BoolSyncVariable = NetworkSyncVariable<bool>;
using IntSyncVariable = NetworkSyncVariable<int32_t>;
using FloatSyncVariable = NetworkSyncVariable<float>;
using StringSyncVariable = NetworkSyncVariable<std::string>;
using Vector3SyncVariable = NetworkSyncVariable<engine::Vector3>;

extern template class NetworkSyncVariable<bool>;
extern template class NetworkSyncVariable<int32_t>;
extern template class NetworkSyncVariable<float>;
extern template class NetworkSyncVariable<std::string>;
extern template class NetworkSyncVariable<engine::Vector3>;

}  // namespace VezeZurozu::Net::World
