/*
 * Builds the requests to the world's server and keeps statistics of how long they took. Most calls
 * are generated from WorldCalls.inc, which the header reads for declarations and this file for
 * definitions. The calls written out by hand fill in the region or device grade, teach
 * KnownServers the addresses in their answers, or need a longer deadline. Initialize must come
 * first, since it sets the region and grade that these requests send.
 */
#include "module/app/world-network/rpc/WorldRpcManager.h"

#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "engine/base/Type.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_TYPE(VezeZurozu::Net::World::RpcManager, "VezeZurozu.Net.World.RpcManager")

namespace VezeZurozu::Net::World {

namespace {

const engine::HeldKey settings("VezeZurozu.Net.World.RpcManager.settings");

// Appends behind what the list already holds. List is a repeated field whose Add returns a pointer
// to a new element, so this fits strings and messages, not plain numbers.
template <typename List, typename Values>
void Add(List* list, const Values& values) {
    for (const auto& value : values) *list->Add() = value;
}

// Makes the one server that an answer names known, for answers that lead to a single room.
template <typename Response>
void LearnServer(const Response& response) {
    KnownServers::Learn(response.serveraddress());
}

/// An object that names no state to return to stays as it is.
qwcommonpb::WorldObjectType SharedType(const std::string& nextState) {
    // With "closed" as the next state the object is a WO_TimeLimitObject; with "" a
    // WO_ChangeableObject.
    return nextState.empty() ? qwcommonpb::WO_ChangeableObject : qwcommonpb::WO_TimeLimitObject;
}

// Ignores case: "asset" and "ASSET" are the same. Whatever else comes, even an empty text, counts
// as Daily.
qwpb::ReqGetEventQuestReward::EventType RewardType(const std::string& type) {
    return engine::Text::Upper(type) == "ASSET" ? qwpb::ReqGetEventQuestReward::Asset
                                                : qwpb::ReqGetEventQuestReward::Daily;
}

}  // namespace

RpcManager::RpcManager() : RpcManagerBase("world", settings.Text()) {}

void RpcManager::Initialize(const ServerSetting& server) {
    // Comes first, because region is a member of the base and is stored in the preferences right
    // below.
    RpcManagerBase::Initialize(server);
    deviceGrade = static_cast<qwcommonpb::DeviceGrade_Enum>(QuveloSystemInfo::Grade());
    engine::Preferences::SetText(Quvelo::Services::QuveloServiceManager::RegionKey, region);
    // Starting from the opposite ends of the range, the first time measured replaces both.
    minResponseTime = std::numeric_limits<float>::max();
    maxResponseTime = std::numeric_limits<float>::lowest();
    maxResponseTimeRpc.clear();
    total_ = 0;
    count_ = 0;
}

void RpcManager::OnReplied(const std::string& label, float seconds) {
    minResponseTime = std::min(minResponseTime, seconds);
    // A tie keeps the earlier label. After Honk with 0.5 seconds, Chat with 0.5 changes nothing,
    // while one with 0.6 would take over both the time and the label.
    if (seconds > maxResponseTime) {
        maxResponseTime = seconds;
        maxResponseTimeRpc = label;
    }
    total_ += seconds;
    ++count_;
}

RequestStream<qwpb::ReqMove> RpcManager::Move(StreamEnded ended) {
    return Open(QCommon::Move, std::move(ended));
}
RequestStream<qwpb::ReqVoice> RpcManager::Voice(StreamEnded ended) {
    return Open(QCommon::Voice, std::move(ended));
}

// The trailing arguments become the statements that fill q. The label goes to Call, which hands
// errors and timing on under that name.
#define NAMED(label, name, service, call, arguments, ...)                         \
    UnaryResult<decltype(::service::call)::Response> RpcManager::name arguments { \
        decltype(::service::call)::Request q;                                     \
        __VA_ARGS__;                                                              \
        return Call(::service::call, q, label);                                   \
    }
// The label is the service's name for the call, not the method's: GetRetryShooting is reported as
// "RetryShooting". It has to be stringized here, before the name is passed on.
#define CALL(name, service, call, ...) NAMED(#call, name, service, call, __VA_ARGS__)
// The empty label keeps a call out of the response times, as with Exit.
#define PLAIN(...) NAMED("", __VA_ARGS__)
#include "module/app/world-network/rpc/WorldCalls.inc"

UnaryResult<qwpb::ResSearchRoom> RpcManager::GetRoomList(Text subject, Text map) {
    qwpb::ReqSearchRoom q;
    q.add_mapcodes(map);
    q.set_title(subject);
    q.set_region(region);
    auto result = Call(QWorld::SearchRoom, q, "SearchRoom");
    // Handlers can be added to one result more than once, so the caller still gets the whole
    // answer. This one is bound to scope_ and is registered before the caller can add its own.
    result.Then(scope_, [](const qwpb::ResSearchRoom& response) {
        // Each room listed may be on another server, so all of their addresses are learned, not
        // just that of a room later entered.
        for (const auto& room : response.rooms()) KnownServers::Learn(room.address());
    });
    return result;
}

UnaryResult<qwpb::ResQuickEnterRoom> RpcManager::QuickEnterRoom(
    const qwcommonpb::RoomOption& option) {
    qwpb::ReqQuickEnterRoom q;
    q.set_region(region);
    *q.mutable_option() = option;
    // Taken from the system by Initialize; before that it is the zero value.
    q.set_devicegrade(deviceGrade);
    auto result = Call(QWorld::QuickEnterRoom, q, "QuickEnterRoom");
    result.Then(scope_, LearnServer<qwpb::ResQuickEnterRoom>);
    return result;
}

UnaryResult<qwpb::ResPortal> RpcManager::EnterPortal(const qwcommonpb::RoomOption& option,
                                                     Text portalId,
                                                     qwcommonpb::ScreenMode orientation) {
    qwpb::ReqPortal q;
    q.set_region(region);
    *q.mutable_option() = option;
    q.set_screenmode(orientation);
    q.set_instanceid(portalId);
    auto result = Call(QWorld::Portal, q, "Portal");
    // Learned as soon as the answer comes, so that the address is known when the user is sent
    // there.
    result.Then(scope_, LearnServer<qwpb::ResPortal>);
    return result;
}

UnaryResult<qwpb::ResSharePicture> RpcManager::SharePicture(Text imageBytes) {
    qwpb::ReqSharePicture q;
    // The same request with share unset ends the sharing, which is what StopSharePicture sends.
    q.set_share(true);
    q.set_picture(imageBytes);
    return Call(QWorld::SharePicture, q, "SharePicture", 60);
}

}  // namespace VezeZurozu::Net::World
