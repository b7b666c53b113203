/*
 * Turns events about members and the room into what listeners are told. Identity builds the part
 * of a RoomMember that lists and arrivals share, and the world's channels add place, mode and
 * items. ReadAhead may parse a list's avatars on another thread; Avatar then takes them from a
 * store under a lock, or parses the text itself. Some channels also keep state, such as the room
 * or the voice id, until Close.
 */
#include "module/app/world-network/events/MemberEvents.h"

#include <mutex>
#include <unordered_map>

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/events/ChannelRow.h"
#include "module/app/world-network/events/Nowhere.h"

using namespace VezeZurozu::Net;

CHANNEL_OF_BOTH(ExitEvent)
CHANNEL_OF_BOTH(LocalPlayerEvent)
CHANNEL_OF_BOTH(RoomInfoEvent)
CHANNEL_OF_BOTH(ChangeOwnerEvent)
CHANNEL_OF_BOTH(ChangeStatusEvent)
CHANNEL_OF_BOTH(PauseEvent)
ENGINE_COMPONENT(ChangeProfileEvent, "VezeZurozu.Net.ChangeProfileEvent")
ENGINE_COMPONENT(ChangeNickNameEvent, "VezeZurozu.Net.ChangeNickNameEvent")
ENGINE_COMPONENT(ChangeNoticeEvent, "VezeZurozu.Net.ChangeNoticeEvent")

// --- Members ---------------------------------------------------------------------------------------

namespace {

/// Avatars of the latest list by their text, each for one member.
struct Avatars {
    // Guards read, which the reading thread fills while channels take from it.
    std::mutex lock;
    // A multimap, since two members may wear the same avatar text and each takes an entry of its
    // own. Failed readings are kept as empty values, so they are not tried again.
    std::unordered_multimap<std::string, std::optional<Quvelo::QuveloMetadata>> read;
};
Avatars& ReadAvatars() {
    // A reading thread may still run at the end of the program.
    static auto* avatars = new Avatars();
    return *avatars;
}

std::optional<Quvelo::QuveloMetadata> Avatar(const std::string& text) {
    Avatars& avatars = ReadAvatars();
    std::unique_lock guard(avatars.lock);
    auto found = avatars.read.find(text);
    // Extracting removes the entry, so a second telling of the same list parses its texts anew.
    if (found != avatars.read.end()) return std::move(avatars.read.extract(found).mapped());
    // Parsing happens outside the lock, so that it does not hold up the other thread.
    guard.unlock();
    return Quvelo::Foreign::Avatar(text);
}

/// What listed members and those who come in are both told with.
template <typename Message>
RoomMember Identity(const std::string& id, const Message& message) {
    // Works for listed and for arriving players because both messages name these fields alike.
    // Mode, position and items are left to the caller.
    RoomMember member;
    member.id = id;
    member.metadata = Avatar(message.quvelometa());
    member.thumbnail = Quvelo::Foreign::Picture(message.thumbnail());
    member.profile = message.profilemessage();
    member.quveloCode = message.quvelocode();
    member.isOfficialAccount = message.isofficial();
    member.badge = Quvelo::Foreign::Picture(message.badge());
    member.slot = message.partygameslot();
    return member;
}

template <typename Message>
void SetWorldItems(RoomMember& member, const Message& message) {
    member.jumpGameItem = message.towerofhellitem();
    member.animalRescueId = message.equipanimalrescue().animalid();
    member.animalRescueLevel = message.equipanimalrescue().level();
}

RoomMember Listed(const qwpb::RoomPlayer& player, qwcommonpb::RoomPlayType_Enum mode) {
    RoomMember member = Identity(player.accountid(), player);
    member.mode = mode;
    // An unset position would read as 0,0,0, a real place, so its absence is marked with nowhere.
    member.position = player.has_pos() ? StreamEvent::ToVector3(player.pos()) : nowhere;
    member.rotation = StreamEvent::ToVector3(player.angle());
    member.attachObjectId = player.attachobject();
    // The list carries only item ids; the end time till is known just for those who come in.
    for (const std::string& item : player.itemactivated()) member.itemActivated.push_back({item});
    SetWorldItems(member, player);
    member.status = player.busystatus();
    // A copy, so that the state stays valid after the event is gone.
    member.state = std::make_shared<const qwpb::RoomPlayer>(player);
    return member;
}

}  // namespace

void RoomMember::ReadAhead(const qwpb::DivisionEvent& event) {
    if (event.eventtype() != qwpb::ET_Players) return;
    // Filled without the lock, as parsing many avatars takes time; only the swap at the end needs
    // it.
    decltype(Avatars::read) read;
    const qwpb::RoomPlayers& list = event.roomplayerlist();
    for (const auto* members : {&list.players(), &list.spectators()}) {
        for (const qwpb::RoomPlayer& member : *members) {
            const std::string& text = member.quvelometa();
            read.emplace(text, Quvelo::Foreign::Avatar(text));
        }
    }
    std::lock_guard guard(ReadAvatars().lock);
    // The swap also discards what nobody took from the previous list. Those entries die with the
    // local map, after the guard declared later has released the lock.
    ReadAvatars().read.swap(read);
}

WORLD_CHANNEL(PlayerEvent, qwpb::ET_Players) {
    const qwpb::RoomPlayers& list = event.roomplayerlist();
    // The counts are set before the first telling, so listeners already find them up to date.
    playerCount = list.players_size();
    observerCount = list.spectators_size();
    auto tell = [&](const auto& players, qwcommonpb::RoomPlayType_Enum mode) {
        for (const qwpb::RoomPlayer& player : players) {
            RoomMember member = Listed(player, mode);
            // The member lives only for this call; a listener that wants to keep it must copy it.
            Tell(member.id, member.id, &member, event.ts(), false);
        }
    };
    tell(list.players(), qwcommonpb::RoomPlayType_Enum_Player);
    tell(list.spectators(), qwcommonpb::RoomPlayType_Enum_Spectator);
    // Closes the list with a null member and true, even when the list was empty or absent.
    Tell(event.sender(), event.sender(), nullptr, event.ts(), true);
}

// Only players are told, without position or items, and no end follows the last one.
PARTY_CHANNEL(PlayerEvent, qwpb::ET_Players) {
    for (const qwpb::RoomPlayer& player : event.roomplayerlist().players()) {
        RoomMember member = Identity(player.accountid(), player);
        member.status = player.busystatus();
        Tell(member.id, member, event.ts());
    }
}

RoomMember World::EnterEvent::CreatePlayer(const std::string& id,
                                           qwcommonpb::RoomPlayType_Enum mode,
                                           const qwpb::NewRoomPlayer& player) {
    RoomMember member = Identity(id, player);
    member.mode = mode;
    member.position = player.has_spawnpos() ? ToVector3(player.spawnpos()) : nowhere;
    member.rotation = ToVector3(player.spawnangle());
    member.attachObjectId = player.attachobjectid();
    for (const qwpb::ActivatedItem& item : player.itemsactivated().items()) {
        member.itemActivated.push_back({item.item(), item.till()});
    }
    SetWorldItems(member, player);
    return member;
}

WORLD_CHANNEL(EnterEvent, qwpb::ET_Enter, qwpb::ET_EnterSpectator) {
    bool plays = event.eventtype() == qwpb::ET_Enter;
    RoomMember member = CreatePlayer(
        event.sender(),
        plays ? qwcommonpb::RoomPlayType_Enum_Player : qwcommonpb::RoomPlayType_Enum_Spectator,
        plays ? event.newplayer() : event.newspectator());
    Tell(member.id, member, event.ts());
}

PARTY_CHANNEL(EnterEvent, qwpb::ET_Enter) {
    Tell(event.sender(), Identity(event.sender(), event.newplayer()), event.ts());
}

// Builds the event of the user's own arrival in the shape the enter channels take, so the avatar
// goes out as JSON and is parsed again when the event is raised.
qwpb::DivisionEvent EnterEventBase::CreateEvent(const Quvelo::QuveloMetadata& metadata,
                                                const std::string& thumbnail) {
    qwpb::DivisionEvent event;
    event.set_sender(Account::id());
    event.set_eventtype(qwpb::ET_Enter);
    event.mutable_newplayer()->set_quvelometa(metadata.ToJSON());
    event.mutable_newplayer()->set_thumbnail(thumbnail);
    return event;
}

CHANNEL_ROW(ExitEventBase, qwpb::ET_Exit, qwpb::ET_Self_Exit) {
    Tell(event.sender(), event.sender(), event.banishreason());
}

CHANNEL_ROW(LocalPlayerEventBase, qwpb::ET_Mine) {
    // Stored before telling and cut to 16 bits; Close puts NoVoice back.
    voiceId = static_cast<uint16_t>(event.myinfo().voiceid());
    Tell(event.sender(), voiceId);
}
void LocalPlayerEventBase::Close() {
    StreamEventHandler::Close();
    voiceId = NoVoice;
}

// --- The room --------------------------------------------------------------------------------------

CHANNEL_ROW(RoomInfoEventBase, qwpb::ET_RoomInfo) {
    // An event without a room leaves the kept one, which is then told again.
    if (event.has_room()) room = std::make_shared<const qwcommonpb::RoomInfo>(event.room());
    // A listener may close the channel.
    auto told = room;
    // The local share keeps the room alive through the telling even if Close sets the member to
    // null. Before any room is known, listeners get null.
    Tell(event.sender(), told.get());
}
void RoomInfoEventBase::Close() {
    StreamEventHandler::Close();
    room = nullptr;
}
void World::RoomInfoEvent::Take(const qwpb::DivisionEvent& event) {
    // The id is saved before the listeners are told. Without the check, an event lacking a room
    // would overwrite the saved id with an empty one.
    if (event.has_room())
        NativePreference::SetString(StringKey::CURRENT_ROOM_ID, event.room().id());
    RoomInfoEventBase::Take(event);
}
void Party::RoomInfoEvent::Take(const qwpb::DivisionEvent& event) {
    if (event.has_room())
        NativePreference::SetString(StringKey::CURRENT_ROOM_ID, event.room().id());
    RoomInfoEventBase::Take(event);
}

// The sender serves only as the key here; listeners are told the new owner alone.
CHANNEL_ROW(ChangeOwnerEventBase, qwpb::ET_ChangeOwner) { Tell(event.sender(), event.owner()); }
CHANNEL_ROW(ChangeStatusEventBase, qwpb::ET_ChangeStatus) {
    Tell(event.sender(), event.sender(), event.busystatus());
}
CHANNEL_ROW(PauseEventBase, qwpb::ET_Pause) { Tell(event.sender(), event.pausemessage()); }
CHANNEL_ROW(ChangeProfileEvent, qwpb::ET_ChangeProfile) {
    Tell(event.sender(), event.sender(), event.profilemessage());
}
CHANNEL_ROW(ChangeNickNameEvent, qwpb::ET_ChangeNickName) {
    const auto& name = event.changednickname();
    Tell(event.sender(), event.sender(), {.maker = name.makerid(), .name = name.nickname()});
}
CHANNEL_ROW(ChangeNoticeEvent, qwpb::ET_ChangeNotice) {
    const auto& notice = event.changenotice();
    // Unset fields arrive as empty strings, so the notice is told in any case.
    Tell(event.sender(), event.sender(),
         {.writerId = notice.id(), .writerName = notice.name(), .text = notice.message()});
}
