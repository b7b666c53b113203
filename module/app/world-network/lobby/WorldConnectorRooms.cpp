/*
 * Stores what the world's scene needs in NativePreference and leads the user from the choice of a
 * room to that scene. Creating, entering and finding a room write their records first and then end
 * in MoveScene, which leaves the lobby before it opens the world. A shared Joining goes along from
 * the start to the change of the scene and is asked on the way whether the entry is still wanted.
 */
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net::World {

using engine::RpcStatus;

namespace {

template <typename T>
std::optional<T> Stored(const engine::Key& key) {
    // Text that isn't a JSON object gives nullopt, the empty text included, which is what
    // SetSelectedMapInfo writes to clear its record.
    auto json = engine::Json::Parse(NativePreference::GetString(key));
    if (!json || !json->IsObject()) return std::nullopt;
    return engine::FromJson<T>(*json);
}

}  // namespace

// --- What the world's scene reads ------------------------------------------------------------------

std::string Connector::selectedMapKey() {
    return NativePreference::GetString(StringKey::SELECTED_MAP);
}
void Connector::SetSelectedMapKey(const std::string& key) {
    NativePreference::SetString(StringKey::SELECTED_MAP, key);
}

std::optional<WorldMapInfo> Connector::selectedMapInfo() {
    return Stored<WorldMapInfo>(StringKey::MAP_INFO);
}
void Connector::SetSelectedMapInfo(const std::optional<WorldMapInfo>& info, bool isWish) {
    // Who has accepted an invitation, or wanted to come back after a lost line, may have turned back on the way there.
    // What he chooses now counts.
    if (info && isWish) {
        SetInvitationData({});
        NetworkErrorsBase::ForgetRoom("worldunload");
    }
    NativePreference::SetString(StringKey::MAP_INFO, info ? engine::ToJson(*info).Write() : "");
}

std::optional<WorldReferrerInfo> Connector::referrerInfo() {
    return Stored<WorldReferrerInfo>(StringKey::REFERER);
}
std::string Connector::ReferrerRegion() {
    auto referrer = referrerInfo();
    return referrer ? referrer->region : std::string();
}
void Connector::SetReferrerInfo(const WorldReferrerInfo& info) {
    NativePreference::SetString(StringKey::REFERER, engine::ToJson(info).Write());
    // Each new referrer restarts the clock of the entry, so EnterStartTime counts from the last
    // SetReferrerInfo.
    NativePreference::SetFloat(StringKey::ENTER_START_TIME,
                               static_cast<float>(engine::Time::Real()));
}
float Connector::EnterStartTime() {
    return NativePreference::GetFloat(StringKey::ENTER_START_TIME);
}

float Connector::DownloadStartTime() {
    return NativePreference::GetFloat(StringKey::DOWNLOAD_START_TIME);
}
void Connector::SetDownloadStartTime(float time) {
    NativePreference::SetFloat(StringKey::DOWNLOAD_START_TIME, time);
}
float Connector::DownloadEndTime() {
    return NativePreference::GetFloat(StringKey::DOWNLOAD_END_TIME);
}
void Connector::SetDownloadEndTime(float time) {
    NativePreference::SetFloat(StringKey::DOWNLOAD_END_TIME, time);
}

std::vector<QuveloFollowUser> Connector::invites() {
    std::vector<QuveloFollowUser> users;
    auto json = engine::Json::Parse(NativePreference::GetString(StringKey::INVITES));
    // Text that can't be parsed counts as no guests, as does the empty text that SetInvites writes
    // for an empty list.
    if (!json) return users;
    for (const engine::Json& user : *json) {
        users.push_back(engine::FromJson<QuveloFollowUser>(user));
    }
    return users;
}
void Connector::SetInvites(const std::vector<QuveloFollowUser>& users) {
    engine::Json list = engine::Json::List();
    for (const QuveloFollowUser& user : users) list.Add(engine::ToJson(user));
    NativePreference::SetString(StringKey::INVITES, users.empty() ? "" : list.Write());
}

// --- Rooms -----------------------------------------------------------------------------------------

void Connector::GetRooms(const std::string& subject, const std::string& mapKey,
                         std::function<void(const std::vector<qwcommonpb::RoomInfo>&)> completed) {
    // Without a lobby completed is not called, and a failed request has no handler here either, so
    // a caller can't rely on hearing back.
    if (status_ != Status::Connected || !streamDispatcher) return;
    SetSelectedMapKey(mapKey);
    // The stored key keeps the caller's wish for all maps, while the server gets an empty filter
    // for it.
    streamDispatcher->rpcManager()
        .GetRoomList(subject, IsAllMaps(mapKey) ? "" : mapKey)
        .Then(lobby_, [completed = std::move(completed)](const qwpb::ResSearchRoom& found) {
            completed({found.rooms().begin(), found.rooms().end()});
        });
}

void Connector::CreateRoom(const NewRoom& wish) {
    auto joining = std::make_shared<Joining>();
    // Stops before anything is stored, so a refused version leaves the former records as they
    // were.
    if (!CheckMapVersion(wish.minVersion)) return;
    SetInvites(wish.invited);
    // Captured by value, since AfterConnecting may run this after CreateRoom has returned. No room
    // is created here: the record only tells the world's scene which kind to create.
    auto create = [this, wish, joining] {
        using Type = WorldMapInfo::ENTER_ROOM_TYPE;
        const StreamDispatcher::NewRoom& room = wish.room;
        SetSelectedMapInfo(WorldMapInfo{
            .type = wish.isPublic ? Type::CREATE_PUBLIC_ROOM : Type::CREATE_SECRET_ROOM,
            .maxUserCount = room.maxUserCount,
            .roomTitle = room.title,
            .tags = room.tags,
            .mapType = room.mapType,
            .mapCode = room.mapCode,
            .customMapId = room.customMapId,
            .enableSpectator = room.enableSpectator});
        SetSelectedMapKey(room.mapCode);
        // Without a map code the former referrer and its start time stay.
        if (!room.mapCode.empty()) Refer(ReferrerType::CREATE, wish.isRecently);
        MoveScene(joining);
    };
    engine::Dispatcher::Start(AfterConnecting(create), *this);
}

void Connector::Refer(ReferrerType type, bool isRecently) {
    SetReferrerInfo({.region = serverSetting ? serverSetting->Region() : "",
                     .fromLobby = true,
                     .type = type,
                     .isPortrait = true,
                     .isRecently = isRecently});
}

void Connector::EnterRoom(const std::string& address, const std::string& division,
                          qwcommonpb::RoomPlayType_Enum playType, const std::string& minVersion,
                          std::shared_ptr<Joining> joining) {
    if (!CheckMapVersion(minVersion)) return;
    auto enter = [=, this] {
        // Guests of an earlier CreateRoom must not come along. A stored invitation goes too,
        // through SetSelectedMapInfo.
        SetInvites({});
        SetSelectedMapInfo(
            WorldMapInfo{.address = address, .division = division, .playType = playType});
        MoveScene(joining);
    };
    engine::Dispatcher::Start(AfterConnecting(enter), *this);
}

void Connector::QuickEnterRoom(const qwcommonpb::RoomOption& option, ReferrerType referrer,
                               std::function<void(bool)> onResult) {
    engine::Dispatcher::Start(FindRoom(option, referrer, std::move(onResult), true), *this);
}

void Connector::QuickEnterTutorialRoom(std::function<void(bool)> onResult) {
    constexpr auto classRoom = "map/ClassRoomA";
    qwcommonpb::RoomOption option;
    option.set_access(qwcommonpb::RA_Public);
    option.set_maptype(qwcommonpb::MapType_Enum_Official);
    option.set_mapcode(classRoom);
    option.set_maxusercount(LobbyFeatures::Now().roomCapacity(classRoom));
    option.set_enablespectator(true);
    engine::Dispatcher::Start(FindRoom(option, ReferrerType::QUICK, std::move(onResult), false),
                              *this);
}

// Finds a room and goes on through EnterRoom. onResult gets false when there is no lobby or no
// valid room, and true when a room was found. True doesn't promise the entry: the user may have
// given up by then, and EnterRoom still checks the room's version. With checks false it neither
// connects the lobby nor shows a cover.
engine::Routine Connector::FindRoom(qwcommonpb::RoomOption option, ReferrerType referrer,
                                    std::function<void(bool)> onResult, bool checks) {
    auto joining = std::make_shared<Joining>();
    auto answer = [&joining, &onResult](bool found) {
        // Who hears that there is no room waits no longer.
        if (!found) joining->GoOn();
        onResult(found);
    };
    bool connected = !checks || co_await CheckAndConnect();
    if (!connected || !streamDispatcher) co_return answer(false);
    std::optional<WishCover> cover;
    if (checks && joining->IsWanted()) cover.emplace("Connector:QuickEnterRoom");
    auto room = co_await streamDispatcher->QuickEnterRoom(option);
    // The cover goes before onResult runs, so it doesn't lie over what the caller shows then.
    cover.reset();
    // A request can succeed and yet bring no valid division; that counts as not found.
    bool found = room && StreamDispatcherBase::IsValidDivisionID(room->divisionid());
    answer(found);
    // The search has asked whom the user blocks. At home that may change before the next one.
    if (!found || !joining->IsWanted()) co_return BlockUserRegistry::Reset();
    SetSelectedMapKey(room->mapcode());
    Refer(referrer);
    // The search has pointed there. A lobby that comes back on the way would point elsewhere.
    EnterRoom(streamDispatcher->rpcManager().address(), room->divisionid(),
              qwcommonpb::RoomPlayType_Enum_Player, room->minversion(), joining);
}

void Connector::MoveScene(std::shared_ptr<Joining> joining) {
    // Only one entry may be under way, so the former one ends first, even if the new one turns out
    // to be unwanted itself.
    if (auto former = std::exchange(going_, joining)) former->End();
    if (!joining->IsWanted()) return joining->End();
    // Shared, because either of the two callbacks of Disconnect has to take it away.
    auto overlay = std::make_shared<Loading::LoadingScope>("MoveScene:Disconnect");
    auto enter = [overlay, joining] {
        overlay->Dispose();
        auto stay = [] { WorldLobby::Instance().ConnectWorld(WorldLobby::Flags()); };
        // Asked again, since leaving takes time and the user may have turned back meanwhile. The
        // lobby has been left by now, so staying means connecting to it anew.
        if (!joining->IsWanted()) {
            joining->End();
            return stay();
        }
        auto* avatar = MainAvatar::MainContext();
        // A hidden one would never finish to dress.
        if (avatar && avatar->IsContentLoading() && !avatar->Object().Active()) {
            avatar->Object().SetActive(true);
        }
        // Who would rather keep what isn't saved is in the lobby again.
        Links::OpenWithUrl("quvelo://worldload/enter", true, [stay, shellWaits = joining->GoOn()] {
            // GoOn ran when this callback was built, before the link was opened; only its result
            // is used here, to tell the shell that nobody is coming.
            if (shellWaits) NativeProxyWorld::CancelWorldJoin();
            stay();
        });
    };
    // When the exit fails, the cover and the entry end as well and the world isn't opened.
    Disconnect(enter, [overlay, joining](const RpcStatus& status) {
        overlay->Dispose();
        joining->End();
        WarnOfExit(status);
    });
}

}  // namespace VezeZurozu::Net::World
