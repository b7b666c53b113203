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

    void OnLateFrame() override;

protected:
    engine::Rect Seen() const override;
};

/// What somebody has just said. It goes by itself.
class ChatBubble : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> text;
    engine::Ref<QuveloUIAnimation> appearance;

    void Say(const std::string& message);
    void Hush();

    void OnLateFrame() override;

protected:
    engine::Rect Seen() const override;
    bool IsThere() const override;

private:
    double until_ = 0;
    bool isSaying_ = false;
};

/// What somebody is busy with, else that they speak.
class StateIcon : public Hovering {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Picture> icon;
    engine::Event<> pressed;

    /// Null for what needs no icon.
    static const char* PictureOf(qwpb::RoomPlayer_Busy busy, bool speaks);
    /// Null hides it. `isButton`: a touch does something.
    void Show(const char* picture, bool isButton = false);
    void OnClick() { pressed.Raise(); }

protected:
    engine::Rect Seen() const override;
    bool IsButton() const override { return isButton_; }

private:
    bool isButton_ = false;
};

}  // namespace VezeZurozu::Net
