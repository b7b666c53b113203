/*
 * Plays seats through against a test server that stands for the room. A tap, a jump or a move must
 * send a request, which the tests read from the server, and Sit then pushes the room's answer,
 * which is what seats or frees an avatar. Places and players come in different orders, since
 * either may be there first. Calls of server.Names() whose result is dropped clear away earlier
 * requests, so that the next count starts from zero.
 */
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/area/seat/SeatActions.h"
#include "module/app/world/area/seat/WorldActionObjectArea.h"
#include "module/app/world/area/seat/WorldObjectActivator.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/ReadyMap.h"

namespace QuveloWorld {
namespace {

class SeatTest : public MapTest {
protected:
    /// The room says that somebody sits there now; "": nowhere.
    void Sit(const std::string& user, const std::string& place) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_SetActionObject);
        event.set_sender(user);
        event.set_actionobjectid(place);
        Push(event);
    }
    // Asks the avatar's own seat and not the feature's list, so it shows that somebody was really
    // seated and not just noted. A seat whose place is gone gives "" too.
    static std::string PlaceOf(const std::string& user) {
        auto* seat = CharacterSeat::Of(user);
        return seat && seat->place ? seat->place->name : "";
    }
    /// One that must be bought; the catalogue knows "QW_AC_SWING".
    engine::SceneObject& PlaceSwing(const std::string& id) {
        // The catalogue gets this one content whatever id the swing asks for, so a swing with
        // another id stays unknown.
        ShowCatalogue(world, R"({"contents":[{"id":"QW_AC_SWING"}]})");
        return PlaceText(
            R"({"name": "Swing", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "WorldActionPaidObjectArea", "actionObjectSetting": {"type": "WorldActionObjectSetting", "action": "x"},
             "id": ")" +
            id + "\"}]}");
    }
    // No test names it, but without it a tap finds no feature to ask and nobody handles what Sit
    // pushes.
    ActionObjects& seats = scene.Add<ActionObjects>();
};

TEST_F(SeatTest, WhoTapsABenchSitsOnceTheRoomSaysSoAndNobodyElseCanTapIt) {
    auto& benches = *Place("Benches");
    auto& left = *benches.Child("Left");
    Begin();
    Come("me", {-0.6F, 0, 0.6F});
    Come("ann", {0.6F, 0, 0.6F});
    world.Run(0.1);
    ASSERT_TRUE(Tap(left));
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "/Benches/Left");
    // The request alone seats nobody.
    EXPECT_EQ(PlaceOf("me"), "");
    Sit("ann", "/Benches/Left");
    EXPECT_EQ(PlaceOf("ann"), "Left");
    EXPECT_FALSE(Tap(left));
    EXPECT_TRUE(Tap(*benches.Child("Right")));
    // One taken bench leaves the flame off; it is on in the step after both are taken.
    EXPECT_FALSE(benches.Child("Flame")->Active());
    Sit("me", "/Benches/Right");
    world.Step();
    EXPECT_TRUE(benches.Child("Flame")->Active());
    Sit("ann", "");
    EXPECT_EQ(PlaceOf("ann"), "");
    // She came to z 0.6, so 0.5 shows that getting up has put her somewhere.
    EXPECT_NEAR(WorldPlayerRegistry::Get("ann")->object->Position().z, 0.5, 0.01);
    // Goes from one bench straight to the other: Set has to leave the first by itself.
    Sit("me", "/Benches/Left");
    EXPECT_EQ(PlaceOf("me"), "Left");
    Leave("ann");
    // Somebody who leaves the room must not stay behind among those near a bench.
    EXPECT_FALSE(benches.Child("Right")->Get<WorldObjectArea>()->Users().contains("ann"));
}

TEST_F(SeatTest, WhoComesLaterSeesThemSitAlsoWhenTheMapComesLast) {
    Begin();
    Come("me", {5, 0, 0});
    Come("ann", {5, 0, 5});
    Sit("ann", "/Benches/Left");
    // The place isn't there yet, so only its id is noted. Placing the benches then seats her
    // without another event.
    EXPECT_EQ(PlaceOf("ann"), "");
    auto& benches = *Place("Benches");
    EXPECT_EQ(PlaceOf("ann"), "Left");
    DestroyNow(benches);
    world.Step();
    // No place is left to get up from here, so Set has to destroy the seat itself.
    Sit("ann", "");
    EXPECT_EQ(PlaceOf("ann"), "");
}

TEST_F(SeatTest, WhoIsntLetGoAsksAgain) {
    // OnFrame asks the movement controller whether the user wants to get up, so this test needs an
    // avatar that has one.
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Place("Benches");
    Begin();
    auto& character = *Come("me").Get<CharacterMovementController>();
    Sit("me", "/Benches/Left");
    server.Names();
    character.TryJumpAction();
    // The first request gets lost.
    for (double seconds : {1, 5}) {
        world.Run(seconds);
        EXPECT_EQ(std::ranges::count(server.Names(), "ActionObject"), 1);
    }
}

TEST_F(SeatTest, WhoIsTakenElsewhereGetsUpFirst) {
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Place("Benches");
    Begin();
    Come("me");
    Sit("me", "/Benches/Left");
    auto& stage = world.Create("Stage");
    stage.SetPosition({9, 0, 0});
    TakeUserTo(&stage);
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "");
    // The request got no answer until now. With it the user must arrive at the stage, at x 9, and
    // not stay beside the bench.
    Sit("me", "");
    world.Step();
    EXPECT_NEAR(WorldPlayerRegistry::Local()->object->Position().x, 9, 0.1);
}

TEST_F(SeatTest, WhoBeginsAnewGetsUpFirst) {
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    scene.Add<ReadyMap>();
    // The benches stand far from the start, so that x 0 at the end can only mean a new beginning
    // and not an exit of the bench.
    Place("Benches", {9, 0, 0});
    Begin();
    Come("me");
    Sit("me", "/Benches/Left");
    RespawnUser();
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "");
    Sit("me", "");
    world.Run(0.1);
    EXPECT_NEAR(WorldPlayerRegistry::Local()->object->Position().x, 0, 0.1);
}

TEST_F(SeatTest, TheFirstOfSeveralLeads) {
    auto& benches = *Place("Benches");
    auto* left = benches.Child("Left")->Get<WorldActionObjectArea>();
    auto* right = benches.Child("Right")->Get<WorldActionObjectArea>();
    benches.Add<WorldActionCombiner>([&](auto& combiner) { combiner.areas = {*left, *right}; });
    // Calls the areas directly, without a room or avatars, since only the order of coming matters.
    left->OnSetAction("ann", true);
    right->OnSetAction("bob", true);
    // Hearing of bob twice must change nothing about who leads.
    right->OnSetAction("bob", true);
    EXPECT_EQ(left->GetActionState("ann"), "ACTION:QW_AC_SIT");
    // Whoever comes second gets the leader's name along with the action. Once ann has gone, bob is
    // the first and does the plain action.
    EXPECT_EQ(right->GetActionState("bob"), "COMBINE_ACTION:QW_AC_SIT:ann");
    left->OnSetAction("ann", false);
    EXPECT_EQ(right->GetActionState("bob"), "ACTION:QW_AC_SIT");
}

TEST_F(SeatTest, WhoSatThereBeforeTheMapCameLeads) {
    Begin();
    Come("me");
    Come("ann");
    Sit("ann", "/Benches/Left");
    auto& benches = *Place("Benches");
    // Added when ann already sits, so it has to find her in the areas and can't rely on hearing
    // her come.
    auto& combiner = benches.Add<WorldActionCombiner>([&](auto& added) {
        for (const char* name : {"Left", "Right"}) {
            added.areas.emplace_back(benches.Child(name)->Get<WorldActionObjectArea>());
        }
    });
    EXPECT_EQ(combiner.leadPlayer(), "ann");
}

TEST_F(SeatTest, ATaggedZoneEndsTheRideForTheUserOnly) {
    auto& map = PlaceText(
        R"({"name": "Map", "data": {"Sit": {"type": "WorldActionObjectSetting", "action": "x"}}, "children": [
        {"name": "Sledge", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "WorldActionObjectArea", "actionObjectSetting": "Sit"}]},
        {"name": "End", "tag": "ActionObjectExit", "at": [9, 0, 0], "components": [
            {"type": "Collider", "size": [2, 9, 2], "trigger": true},
            {"type": "WorldActionObjectAreaExit", "areaPoints": ["../Sledge#Collider"]}]}]})");
    auto& sledge = *map.Child("Sledge");
    Begin();
    for (const char* user : {"ann", "me"}) {
        Come(user).object->Add<WorldObjectActivator>();
        Sit(user, "/Map/Sledge");
        server.Names();
        // Carries the sledge and whoever rides it into the zone at x 9. For ann no request may go
        // out, for the user exactly one, as each client asks only for its own user.
        sledge.SetPosition({9, 0, 0});
        world.Run(0.1);
        EXPECT_EQ(server.Names().size(), user == std::string("me") ? 1U : 0U);
        sledge.SetPosition({0, 0, 0});
        Sit(user, "");
    }
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "");
    // Whoever was near when the zone switched the place off has to come back to reach it.
    Walk("me", {0, 0, 0});
    EXPECT_TRUE(Tap(sledge));
    const auto& end = *map.Child("End")->Get<WorldActionObjectAreaExit>();
    end.ActivateArea(false);
    world.Run(0.1);
    EXPECT_FALSE(Tap(sledge));
    // At x 5 the user is outside the sphere of radius 2, so switching the place on isn't enough
    // for a tap; walking back in is.
    Walk("me", {5, 0, 0});
    end.ActivateArea(true);
    world.Run(0.1);
    EXPECT_FALSE(Tap(sledge));
    Walk("me", {0, 0, 0});
    EXPECT_TRUE(Tap(sledge));
}

TEST_F(SeatTest, AScriptMakesAPlaceOfItsObject) {
    auto& map = PlaceText(
        R"({"name": "Map", "data": {"Lie": {"type": "ActionActionObject", "offset": [0, 1, 0],
            "actionObjectSetting": {"type": "WorldActionObjectSetting", "action": "x"}}},
        "components": [{"type": "DoActionOnTriggerArea", "actions": ["Lie"]}, {"type": "Collider", "kind": "Sphere", "radius": 2}]})");
    Begin();
    Come("me");
    world.Run(0.2);
    ASSERT_TRUE(Tap(map));
    // The path of the object and the name of the action, joined by a comma as GetPath does.
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "/Map,Lie");
    Sit("me", "/Map,Lie");
    // The script names no point of its own, so the object itself is the place.
    EXPECT_EQ(PlaceOf("me"), "Map");
    EXPECT_FALSE(map.Get<WorldObjectArea>()->IsFree());
    // The place goes with the map while the user still sits there, and getting up must remove the
    // seat all the same.
    DestroyNow(map);
    Sit("me", "");
    EXPECT_FALSE(CharacterSeat::Of("me"));
}

TEST_F(SeatTest, WhatMustBeBoughtIsThereOnceTheCatalogueKnowsIt) {
    OpenContent(world);
    auto& swing = PlaceSwing("QW_AC_SWING");
    auto& unknown = PlaceSwing("nothing");
    Begin();
    Come("me");
    world.Run(0.2);
    // The catalogue doesn't know its content, so the whole object is off.
    EXPECT_FALSE(unknown.Active());
    server.Names();
    ASSERT_TRUE(Tap(swing));
    // The tap counts, but it leads to a trial and the room hears nothing of it.
    EXPECT_EQ(std::ranges::count(server.Names(), "ActionObject"), 0);
    // One piece is enough for IsBought, so the same tap now sends the request.
    QuveloAccountUser::SetItemQuantity("QW_AC_SWING", 1);
    ASSERT_TRUE(Tap(swing));
    EXPECT_EQ(server.Last(QWorld::ActionObject).objectid(), "/Swing");
}

TEST_F(SeatTest, WhatMustBeBoughtIsTakenForWhoComesLater) {
    Begin();
    Come("me");
    Come("ann");
    // She sits there before the swing exists; it has to take her in when it comes, though its
    // content must first be found in the catalogue.
    Sit("ann", "/Swing");
    auto& swing = PlaceSwing("QW_AC_SWING");
    world.Run(0.2);
    EXPECT_EQ(PlaceOf("ann"), "Swing");
    // The place is hers from then on, as if she had sat down after it came, and is free again once
    // she gets up.
    EXPECT_FALSE(Tap(swing));
    Sit("ann", "");
    EXPECT_TRUE(Tap(swing));
}

}  // namespace
}  // namespace QuveloWorld
