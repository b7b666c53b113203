/*
 * Keeps one value equal across a room by storing it as text under a shared object's id, made of
 * the type's name and the variable's id. The room's word comes in through SharedObjectRegistry and
 * Take; SetValue sends the new text and changes the own value at once, without waiting for the
 * room. Both ways end in Change, which calls OnChange. The registry has to exist before a variable
 * is made, or that variable never hears the room. Dispose stops listening and leaves a mark in
 * place of the value.
 */
#include "module/app/world/shared/NetworkSyncVariable.h"

#include <cmath>

#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/shared/SharedObjectRegistry.h"

namespace VezeZurozu::Net::World {

using QuveloWorld::SharedObjectRegistry;

namespace {

/// What it is called in the room.
template <typename T>
constexpr const char* typeName = "";
// Part of the id in the room: clients that use different names don't find each other's values,
// while variables of different types may share an id.
template <>
constexpr const char* typeName<bool> = "BoolSyncVariable";
template <>
constexpr const char* typeName<int32_t> = "IntSyncVariable";
template <>
constexpr const char* typeName<float> = "FloatSyncVariable";
template <>
constexpr const char* typeName<std::string> = "StringSyncVariable";
template <>
constexpr const char* typeName<engine::Vector3> = "Vector3SyncVariable";

// Stands in the room for a value whose writer has gone. Take passes over it, so readers keep the
// last value they had.
constexpr auto deleted = "!@DELETED@#";

template <typename T>
std::string Write(const T& value) {
    return StringParams::Create('|', value);
}
// {1, 2.5, -3} becomes "1|2.5|-3".
std::string Write(const engine::Vector3& value) {
    return StringParams::Create('|', value.x, value.y, value.z);
}

template <typename T>
bool Read(const std::string& text, T& value) {
    return StringParams::Parse(text, '|', value);
}
bool Read(const std::string& text, float& value) {
    return StringParams::Parse(text, '|', value) && std::isfinite(value);
}
// One check does for three: a NaN or infinity in any part leaves a sum that isn't finite, as
// infinity minus infinity is NaN.
bool Read(const std::string& text, engine::Vector3& value) {
    return StringParams::Parse(text, '|', value.x, value.y, value.z) &&
           std::isfinite(value.x + value.y + value.z);
}

// NaN counts as equal to NaN, or setting it again and again would each time be a change and be
// sent.
template <typename T>
bool IsSame(const T& a, const T& b) {
    if constexpr (std::floating_point<T>) return a == b || (a != a && b != b);
    return a == b;
}

}  // namespace

template <typename T>
NetworkSyncVariable<T>::NetworkSyncVariable(std::string id, MODE mode)
    : id_(std::move(id)), packetId_(SharedObjectRegistry::CreateId(typeName<T>, id_)), mode_(mode) {
    auto* registry = RoomController::Find<SharedObjectRegistry>();
    if (!registry) {
        Debug::LogWarning(
            "[NetworkSyncVariable:Constructor] SharedObjectRegistry is not created "
            "yet !!! (" +
            packetId_ + ")");
    }
    if (!registry || mode_ == MODE::WRITE_ONLY) return;
    // A state the room already has arrives within this call, before anyone can have set OnChange.
    // When the room has forgotten the object, a reader falls back to the empty value and a writer
    // sends its own again.
    registry->SetHandler(listening_, packetId_, [this](const QuveloWorld::SharedState& now) {
        // Who has said it says it again, for those who come later.
        if (now.isForgotten) return mode_ == MODE::READ_ONLY ? Change({}) : Send(Write(value_));
        Take(now.sender, now.state);
    });
}

template <typename T>
bool NetworkSyncVariable<T>::SetValue(T newValue) {
    if (mode_ == MODE::READ_ONLY) return false;
    bool isSame = IsSame(newValue, value_);
    synced_ = true;
    // What the room has told may be about to go: an older variable of that name takes it away at its end.
    bool isFirst = !std::exchange(hasSaid_, true);
    // Sent before Change, since OnChange may set yet another value, and the room has to get that
    // one last. A first SetValue(0) is sent although it changes nothing and returns false.
    if (isFirst || !isSame) Send(Write(newValue));
    if (!isSame) Change(std::move(newValue));
    return !isSame;
}

template <typename T>
void NetworkSyncVariable<T>::Take(const std::string& sender, const std::string& state) {
    if (state == deleted) return;
    // An id that is the account of somebody in the room belongs to that user: with "ann" present,
    // what "bob" says for "ann" is refused. An id such as "ship" is open to all.
    bool isSomebodyElses = id_ != sender && QuveloWorld::WorldPlayerRegistry::Get(id_);
    T newValue{};
    if (isSomebodyElses || !Read(state, newValue)) {
        return Debug::LogWarning("[NetworkSyncVariable:ParseSharedObject(" + sender + ", " +
                                 packetId_ + ", " + state + ") failed to parse !!");
    }
    synced_ = true;
    if (!IsSame(newValue, value_)) Change(std::move(newValue));
}

template <typename T>
void NetworkSyncVariable<T>::Change(T newValue) {
    T old = std::exchange(value_, std::move(newValue));
    auto tell = OnChange;  // it may set another one
    if (tell) tell(old, value_);
}

template <typename T>
void NetworkSyncVariable<T>::Send(const std::string& state) const {
    bool isInRoom = RoomController::Find<SharedObjectRegistry>() != nullptr;
    if (isInRoom && !packetId_.empty()) SetSharedObjectEvent::Send(packetId_, state, "", 0);
}

// The mark is sent while the id is still there; clearing the id then keeps the destructor from
// sending it a second time.
template <typename T>
void NetworkSyncVariable<T>::Dispose() {
    listening_.Restart();
    if (mode_ != MODE::READ_ONLY) Send(deleted);
    packetId_.clear();
}

// The members are defined here and not in the header, so a further type needs a line here as well
// as a name above.
template class NetworkSyncVariable<bool>;
template class NetworkSyncVariable<int32_t>;
template class NetworkSyncVariable<float>;
template class NetworkSyncVariable<std::string>;
template class NetworkSyncVariable<engine::Vector3>;

}  // namespace VezeZurozu::Net::World
