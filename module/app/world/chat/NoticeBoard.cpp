/*
 * Takes in the room's title, owner, tags and notice from the room's events and raises changed
 * whenever readers should look again. A whole room goes through OnRoom, which ends in OnNotice; a
 * changed notice goes to OnNotice directly. The notice is kept as it came, and Notice() applies
 * blocks and current names at each reading. Write only asks the server and changes nothing here.
 * NoticeMark follows changed to switch its dot.
 */
#include "module/app/world/chat/NoticeBoard.h"

#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/chat/WorldRoomNoticeController.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::NoticeBoard, "QuveloWorld.NoticeBoard")
ENGINE_COMPONENT(QuveloWorld::NoticeMark, "QuveloWorld.NoticeMark", dot)

namespace QuveloWorld {

void NoticeBoard::Init() {
    WorldButtonBind::Pressed("RoomTitle").Add(*this, [this] { Open(); });
    // A block leaves notice_ as it is, since Notice() checks for blocks when it is read. Listeners
    // only need to read again.
    BlockUserRegistry::Changed().Add(*this, [this](const std::string&, bool) { changed.Raise(); });
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) OnRoom(*room);
    });
    Channel<ChangeNoticeEvent>()->handler.Add(
        *this, [this](const std::string&, const RoomNotice& notice) { OnNotice(notice); });
    // This event carries no notice, yet IsOwner and IsInherited both depend on the owner, so
    // changed is raised here too.
    Channel<World::ChangeOwnerEvent>()->handler.Add(*this, [this](const std::string& owner) {
        owner_ = owner;
        changed.Raise();
    });
}

void NoticeBoard::OnRoom(const qwcommonpb::RoomInfo& room) {
    title_ = room.title();
    owner_ = room.owner();
    tags_.clear();
    for (const std::string& tag : room.tags()) {
        // Rooms that are made without a keyword have an empty one.
        if (!tag.empty()) tags_ += (tags_.empty() ? "#" : " #") + tag;
    }
    const auto& notice = room.divisionnotice();
    // Comes last because OnNotice raises changed: by then title, owner and tags must be the new
    // ones.
    OnNotice({.writerId = notice.id(), .writerName = notice.name(), .text = notice.message()});
}

void NoticeBoard::OnNotice(RoomNotice notice) {
    bool isRead = WorldBasePopup::FindActive<WorldRoomNoticeController>() != nullptr;
    // A broken connection tells it again.
    if (notice.text != notice_.text) isNew_ = !isRead && !notice.text.empty();
    // Only after the comparison, which needs the old text. The same text from another writer
    // replaces the writer but doesn't count as new.
    notice_ = std::move(notice);
    changed.Raise();
}

RoomNotice NoticeBoard::Notice() const {
    // An empty notice also makes IsNew and IsInherited false, as both ask for this text.
    if (BlockUserRegistry::IsBlocked(notice_.writerId)) return {};
    RoomNotice notice = notice_;
    // What stands beside the text is the writer's own word.
    auto* users = Find<IRoomUsers>();
    if (const auto* writer = users ? users->GetRoomUser(notice.writerId) : nullptr)
        notice.writerName = writer->userName;
    return notice;
}

// Before the first room has come in owner_ is empty, and then nobody is the owner.
bool NoticeBoard::IsOwner() const { return !owner_.empty() && Account::IsMe(owner_); }
bool NoticeBoard::IsInherited() const {
    return !Notice().text.empty() && notice_.writerId != owner_;
}

void NoticeBoard::Open() {
    if (WorldFlags::Is(isGameMode)) return;
    auto* popup = WorldBasePopup::Create<WorldRoomNoticeController>();
    if (!popup) return;
    popup->Open();
    // Reached only when the panel was made, so a press during a game leaves the notice new.
    isNew_ = false;
    changed.Raise();
}

void NoticeBoard::Write(const std::string& text) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->SetNotice(QuveloUserInfo::Instance().NameWithoutEmoji(), text)
        .Then(*this, [](const auto&) {}, OnRpcException(Account::id()));
}

void NoticeMark::OnStart() {
    auto* board = RoomController::Find<NoticeBoard>();
    if (!board) return dot->SetActive(false);
    auto show = [this, board] { dot->SetActive(board->IsNew()); };
    board->changed.Add(*this, show);
    // changed tells only of later changes, so the dot is set once by hand.
    show();
}

}  // namespace QuveloWorld
