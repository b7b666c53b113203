/*
 * Plays a room for LookAt: looks are chosen by the user or pushed as events, then read back from
 * the avatars' IKController and from the last LookAt request at the server. The tests cover how a
 * look begins and ends, by a tap, in a private talk, when its target leaves and when an avatar is
 * built again.
 */
#include "module/app/world/people/LookAt.h"

#include "module/app/room-common/TouchArea.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/testing/Complaints.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

class LookAtTest : public WorldTest {
protected:
    LookAtTest() { UseContainer<PlainContainer, IKController>(); }
    // Null means nobody. The user has to be in the room with an IKController, since neither is
    // checked.
    static engine::SceneObject* SeenBy(const std::string& user) {
        return WorldPlayerRegistry::Get(user)->Get<IKController>()->lookAtTarget.Get();
    }
    // Takes the way of other people's looks, through the LookAtEvent handler instead of
    // LookAtSelectedUser.
    void PushLook(const std::string& user, const std::string& target, qwpb::EnumLookDetail detail) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_LookAt);
        event.set_sender(user);
        event.mutable_lookat()->set_target(target);
        event.mutable_lookat()->set_detail(detail);
        Push(event);
    }

    // Declared before look, so that the touch area exists when LookAt::Init searches the scene for
    // it.
    VezeZurozu::Net::TouchArea& touches = world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
    LookAt& look = scene.Add<LookAt>();
};

TEST_F(LookAtTest, TheRoomSeesWhomTheUserLooksAtAndTheUserWhereOthersLook) {
    Begin();
    for (const char* user : {"me", "ann", "bob"}) Come(user);
    look.LookAtSelectedUser("ann");
    EXPECT_EQ(server.Last(QWorld::LookAt).target(), "ann");
    EXPECT_TRUE(SeenBy("me"));
    look.LookAtSelectedUser("");
    EXPECT_EQ(server.Last(QWorld::LookAt).target(), "");
    EXPECT_FALSE(SeenBy("me"));

    // A tap on nobody ends the look into a camera only: the eyes stay where a profile turned them.
    look.LookAtSelectedUser("ann");
    touches.OnHit.Raise(nullptr);
    EXPECT_TRUE(SeenBy("me"));
    look.LookAtSelectedUser("ann", true);
    touches.OnHit.Raise(nullptr);
    EXPECT_FALSE(SeenBy("me"));

    PushLook("ann", "bob", qwpb::ELD_Face);
    EXPECT_TRUE(SeenBy("ann"));
    // Also when the two have begun to talk in private meanwhile, where nobody begins to look elsewhere.
    WorldFlags::Set(isOneToOne, true);
    PushLook("ann", "", qwpb::ELD_Nothing);
    EXPECT_FALSE(SeenBy("ann"));
    // Has both a target and a detail, so it counts as a beginning and is dropped; the one before
    // had neither and passed.
    PushLook("ann", "bob", qwpb::ELD_Face);
    EXPECT_FALSE(SeenBy("ann"));
}

TEST_F(LookAtTest, WhoeverLeavesTakesTheirCameraAlong) {
    Begin();
    for (const char* user : {"me", "ann"}) Come(user);
    look.LookAtSelectedUser("ann", true);
    EXPECT_TRUE(look.IsLookingIntoCamera("ann"));
    // OnFrame finds that the target is gone from the registry and ends the look, which also sends
    // the empty target.
    Leave("ann");
    EXPECT_FALSE(look.IsLookingIntoCamera());
    EXPECT_EQ(server.Last(QWorld::LookAt).target(), "");
    // The record was erased with the look, so coming back doesn't draw the user's eyes again.
    Come("ann");
    EXPECT_FALSE(SeenBy("me"));
}

/// Whoever is alone has no server that knows of it.
TEST_F(LookAtTest, AGlanceThatNobodyHearsOfIsNoFault) {
    auto& complaints = scene.Add<Complaints>();
    Begin();
    Come("me");
    look.LookAtSelectedUser("");
    Lose();
    EXPECT_EQ(complaints.heard, std::vector<std::string>());
}

TEST_F(LookAtTest, WhoHasLookedAwayStaysSoHoweverOftenTheAvatarIsBuilt) {
    Begin();
    Come("ann");
    qwpb::DivisionEvent list;
    list.set_eventtype(qwpb::ET_Players);
    // Bob arrives already looking at ann, so this goes through OnPlayer and not through the event.
    qwpb::RoomPlayer& bob = *list.mutable_roomplayerlist()->add_players();
    bob.set_accountid("bob");
    bob.set_quvelometa("{}");
    bob.mutable_lookat()->set_target("ann");
    bob.mutable_lookat()->set_detail(qwpb::ELD_Face);
    Push(list);
    EXPECT_TRUE(SeenBy("bob"));
    PushLook("bob", "", qwpb::ELD_Nothing);
    // OnPlayer alone reads the look from the player's state. Neither a new avatar nor the next
    // frame may bring it back once the event has erased the record.
    look.OnAvatar(*WorldPlayerRegistry::Get("bob"));
    world.Step();
    EXPECT_FALSE(SeenBy("bob"));
}

}  // namespace
}  // namespace QuveloWorld
