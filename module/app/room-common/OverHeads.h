#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/world-protocol/Forward.h"

// What stands over the heads of those in a room. Templates: content/world/over/.

namespace VezeZurozu::Net {

struct RoomMember;

/// Somebody's name over the head, and below it the nickname that others gave.
class NameTag : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> name;
    engine::Ref<engine::Label> nick;
    engine::Ref<engine::Picture> badge;
    engine::Ref<engine::Label> rank;

    void Show(const RoomMember& member);
    /// Tells whom the user follows or blocks.
    void ShowColor(const std::string& user);
    void SetNickName(const std::string& text);
    /// 0 for none; the first three are medals.
    void SetRank(int place);
    /// Design units; 0 while it isn't seen.
    float Height() const;
    /// In this frame so much stands on it, which is to be seen as well.
    void Carry(float height);

    void OnLateFrame() override;

protected:
    engine::Rect Seen() const override;

private:
    float carried_ = 0;
    uint64_t carriedAt_ = 0;
};

/// Something that stands on a name tag, or on the head while there is none.
class AboveName : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<NameTag> tag;

    void OnLateFrame() override;

protected:
    engine::Rect Seen() const override;
    virtual bool IsThere() const { return isShown; }
};

/// What somebody has just said. It goes by itself.
class ChatBubble : public AboveName {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<QuveloUIAnimation> appearance;

    void Say(const std::string& message);
    void Hush();

    void OnLateFrame() override;

protected:
    bool IsThere() const override { return isSaying_; }

private:
    double until_ = 0;
    bool isSaying_ = false;
};

/// What somebody is busy with, else that they speak.
class StateIcon : public AboveName {
public:
    engine::Ref<engine::Picture> icon;
    engine::Event<> pressed;

    /// Null for what needs no icon.
    static const char* PictureOf(qwpb::RoomPlayer_Busy busy, bool speaks);
    /// Null hides it.
    void Show(const char* picture);
    void OnClick() { pressed.Raise(); }
};

}  // namespace VezeZurozu::Net
