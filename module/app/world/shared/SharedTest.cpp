/*
 * Tests of the registry and of the variables built on it, from the room's side: events are pushed
 * as the server would send them, and what handlers hear is kept as "id=state", with " old" for
 * what isn't news. Share pushes a single change, TellRoom the full list after joining or
 * reconnecting. Heard empties the record, so each expectation covers only what came since the one
 * before.
 */
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/shared/NetworkSyncVariable.h"
#include "module/app/world/shared/SharedObjectRegistry.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

class SharedTest : public WorldTest {
protected:
    // Any time other than 0 makes the object a timed one, with "off" as its next state.
    static qwcommonpb::SharedObject Object(const std::string& id, const std::string& state,
                                           double until = 0) {
        qwcommonpb::SharedObject object;
        object.set_userid("ann");
        object.set_objectid(id);
        object.set_objectstate(state);
        object.set_nextobjectstate("off");
        object.set_type(until != 0 ? qwcommonpb::WO_TimeLimitObject
                                   : qwcommonpb::WO_ChangeableObject);
        object.set_expiretime(until);
        return object;
    }
    // The object always names "ann" as its user; for a single change the registry goes by the
    // event's sender instead.
    void Share(const std::string& id, const std::string& state, const std::string& sender = "ann") {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_SharedObject);
        event.set_sender(sender);
        *event.mutable_sharedobject() = Object(id, state);
        Push(event);
    }
    // The list is complete: what isn't in it counts as forgotten.
    void TellRoom(std::initializer_list<qwcommonpb::SharedObject> objects) {
        qwpb::DivisionEvent info;
        info.set_eventtype(qwpb::ET_RoomInfo);
        info.mutable_room()->set_id("room");
        for (const auto& object : objects) *info.mutable_room()->add_sharedobject() = object;
        Push(info);
    }
    void Listen(const engine::Tracked& owner, const std::string& id) {
        registry.SetHandler(owner, id, [this, id](const SharedState& now) {
            heard.push_back(id + "=" + now.state + (now.isOld ? " old" : ""));
        });
    }
    Lines Heard() { return std::exchange(heard, {}); }

    SharedObjectRegistry& registry = scene.Add<SharedObjectRegistry>();
    WorldQuestManager& quests = scene.Add<WorldQuestManager>();
    Lines heard;
};

TEST_F(SharedTest, ItMakesNoDifferenceWhetherTheRoomOrTheObjectCameFirst) {
    Begin();
    Share("T:a", "on");
    Share("T:a", "off");
    Share("T:b:c", "on");
    Share("T", "on");
    // Of the two states only the last is kept and told. The other two ids lack the single colon,
    // so nothing was stored for them.
    Listen(scene, "T:a");
    Listen(scene, "T:b:c");
    Listen(scene, "T");
    EXPECT_EQ(Heard(), Lines{"T:a=off old"});
    Share("T:a", "on");
    EXPECT_EQ(Heard(), Lines{"T:a=on"});
    auto& later = world.Create("Lamp");
    // An object has one handler, so from here on the lamp listens in place of the scene; once the
    // lamp is gone, nobody does.
    Listen(later, "T:a");
    EXPECT_EQ(Heard(), Lines{"T:a=on old"});
    DestroyNow(later);
    Share("T:a", "off");
    EXPECT_EQ(Heard(), Lines());
}

TEST_F(SharedTest, InventedNamesNeitherPileUpNorGetInTheWayOfRealOnes) {
    Begin();
    // Listening makes the entry before the flood, so the later news of the door gets in although
    // the map is full by then.
    Listen(scene, "T:door");
    qwpb::DivisionEvent info;
    info.set_eventtype(qwpb::ET_RoomInfo);
    info.mutable_room()->set_id("room");
    // One more than the limit, and the door already takes a place, so "T:10000" is dropped and its
    // listener hears nothing.
    for (int i = 0; i < 10'001; ++i) {
        *info.mutable_room()->add_sharedobject() = Object("T:" + std::to_string(i), "on");
    }
    Push(info);
    Listen(scene, "T:5");
    Listen(scene, "T:10000");
    Share("T:door", "open");
    EXPECT_EQ(Heard(), (Lines{"T:5=on old", "T:door=open"}));
}

TEST_F(SharedTest, AfterABrokenConnectionOnlyWhatChangedMeanwhileIsHeard) {
    Begin();
    for (const char* id : {"T:same", "T:changed", "T:timed"}) Listen(scene, id);
    Share("T:same", "on");
    Share("T:changed", "on");
    Heard();
    double now = dispatcher->serverTime().Now();
    // "same" is a repeat and stays silent. The time of "timed" ran out 5 seconds ago, so it
    // arrives as its next state, "off".
    TellRoom(
        {Object("T:same", "on"), Object("T:changed", "off"), Object("T:timed", "on", now - 5)});
    EXPECT_EQ(Heard(), (Lines{"T:changed=off old", "T:timed=off old"}));
    // What the room doesn't know any more is as it was placed: newcomers see it so.
    TellRoom({Object("T:timed", "on", now + 50)});
    // First comes what the list contains, then the forgotten ones in the order of their ids, with
    // an empty state.
    EXPECT_EQ(Heard(), (Lines{"T:timed=on old", "T:changed= old", "T:same= old"}));
    // The same list again is silent: equal state and time for the one, and the others are already
    // forgotten.
    TellRoom({Object("T:timed", "on", now + 50)});
    EXPECT_EQ(Heard(), Lines());
}

TEST_F(SharedTest, QuestsHearWhatTheUserHasSwitched) {
    Lines checked;
    quests.checked.Add(quests, [&](const std::string& type, const std::string& what) {
        checked.push_back(type + " " + what);
    });
    Begin();
    // Of the three only the last counts: the first is somebody else's doing, the second is no
    // switch or door.
    Share("WorldSwitchObjectArea:/Map/Lamp", "on", "ann");
    Share("IntSyncVariable:/Map/Lamp", "1", "me");
    Share("WorldSwitchObjectArea:/Map/Lamp", "off", "me");
    EXPECT_EQ(checked, Lines{"checkobjectcondition Lamp|off"});
}

TEST_F(SharedTest, AVariableIsTheSameForTheWholeRoom) {
    using World::FloatSyncVariable;
    using MODE = FloatSyncVariable::MODE;
    Begin();
    // With ann in the room, a variable named "ann" takes only what she says.
    Come("ann");
    // Collects what was sent to the server as "id=state", and clears the calls for the next look.
    auto asked = [this] {
        Lines lines;
        for (const auto& call : server.calls) {
            if (call.path != QWorld::SetSharedObject.path) continue;
            auto request = *Wire::Decode<qwpb::ReqSetShareObject>(call.request);
            lines.push_back(request.objectid() + "=" + request.objectstate());
        }
        server.calls.clear();
        return lines;
    };
    Lines changes;
    {
        FloatSyncVariable mine("me", MODE::WRITE_ONLY);
        // 0 is the value it starts with, so this is no change, yet the room is told. The repeated
        // 12.5 further down is not sent.
        EXPECT_FALSE(mine.SetValue(0));
        EXPECT_TRUE(mine.SetValue(12.5F));
        EXPECT_FALSE(mine.SetValue(12.5F));
        EXPECT_EQ(asked(), (Lines{"FloatSyncVariable:me=0", "FloatSyncVariable:me=12.5"}));
    }
    EXPECT_EQ(asked(), Lines{"FloatSyncVariable:me=!@DELETED@#"});
    // The room hasn't told yet that it is gone.
    Share("FloatSyncVariable:me", "12.5", "me");
    // Takes the 12.5 that the room still has. Setting the same value is no change but is sent all
    // the same, since the older variable's mark may yet wipe it out.
    FloatSyncVariable next("me", MODE::READ_AND_WRITE);
    EXPECT_FALSE(next.SetValue(12.5F));
    EXPECT_EQ(asked(), Lines{"FloatSyncVariable:me=12.5"});

    Share("FloatSyncVariable:ann", "7", "ann");
    FloatSyncVariable hers("ann", MODE::READ_ONLY);
    // The 7 was taken in the constructor, before this was set, so no "0>7" is recorded.
    hers.OnChange = [&](float old, float now) {
        changes.push_back(engine::Text::Of(old) + ">" + engine::Text::Of(now));
    };
    EXPECT_EQ(hers, 7);
    EXPECT_FALSE(hers.SetValue(1));
    // Only the first is a change: then come a repeat, two that are no usable numbers, and the mark
    // of a variable that is gone, which leaves the value alone.
    for (const char* state : {"3.25", "3.25", "abc", "NaN", "!@DELETED@#"}) {
        Share("FloatSyncVariable:ann", state, "ann");
    }
    Share("FloatSyncVariable:ann", "9", "bob");
    EXPECT_EQ(changes, Lines{"7>3.25"});

    World::Vector3SyncVariable place("ship", World::Vector3SyncVariable::MODE::READ_AND_WRITE);
    place.SetValue({1, 2.5F, -3});
    EXPECT_EQ(asked(), Lines{"Vector3SyncVariable:ship=1|2.5|-3"});
    // Two numbers are no vector, so this is refused. The next one is taken from ann, because
    // "ship" is nobody's account.
    Share("Vector3SyncVariable:ship", "1|2", "ann");
    Share("Vector3SyncVariable:ship", "4|5|6", "ann");
    EXPECT_EQ(place.value(), engine::Vector3(4, 5, 6));
}

}  // namespace
}  // namespace QuveloWorld
