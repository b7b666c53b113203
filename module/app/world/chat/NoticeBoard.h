#pragma once

#include <string>

#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Keeps what the room's owner has written for everybody, and shows it behind the room's title.
class NoticeBoard : public WorldFeature {
public:
    /// Of the room, beside its notice.
    const std::string& Title() const { return title_; }
    const std::string& Tags() const { return tags_; }
    /// Without a text there is none, and whom the user blocks hasn't written any. Who is here is called as over his head.
    RoomNotice Notice() const;
    /// Another one than the user has read.
    bool IsNew() const { return isNew_ && !Notice().text.empty(); }
    bool IsOwner() const;
    /// The notice is by somebody who owned the room before.
    bool IsInherited() const;
    engine::Event<> changed;

    void Open();
    /// Everybody hears of it, the user too.
    void Write(const std::string& text);

    void OnRoom(const qwcommonpb::RoomInfo& room);
    void Init() override;

private:
    void OnNotice(RoomNotice notice);

    std::string title_;
    std::string tags_;
    std::string owner_;
    RoomNotice notice_;
    bool isNew_ = false;
};

/// Beside something of the screen: seen while there is a notice to read.
class NoticeMark : public engine::Component {
public:
    engine::Ref<engine::SceneObject> dot;

    void OnStart() override;
};

}  // namespace QuveloWorld
