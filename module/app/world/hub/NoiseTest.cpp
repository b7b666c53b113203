/*
 * Floods a visit with random events, answers its calls with random content or not at all, and
 * checks that the user is still in the room with ground below them. Noise fills the messages,
 * often with the words listed here, so that ids fit real users and things. Moves sorts out the
 * events that may rightly end the stay, and AnyAnswer builds a reply of the type that the call
 * expects.
 */
#include "module/app/world-network/testing/Noise.h"

#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

using VezeZurozu::Net::Noise;

/// Users, things of the playground, items, vehicles, gestures, and where nobody should lead others.
constexpr const char* words[] = {"me",
                                 "me",
                                 "bob",
                                 "bob",
                                 "carl",
                                 "dora",
                                 "nobody",
                                 "v1",
                                 "cart",
                                 "scooter",
                                 "item_bubbles",
                                 "item_giant",
                                 "ANI_FLAP",
                                 "Hair",
                                 "@HAR_01",
                                 "/Benches/Left",
                                 "/Range/Booth",
                                 "/Mannequins/Picnic#0",
                                 "/Ground",
                                 "/Bridge",
                                 "/Duel",
                                 "/SkiJump",
                                 "playground",
                                 "playground_right",
                                 "{}",
                                 "{\"a\":",
                                 "STATE:RIDE",
                                 "REQUEST_SYNC",
                                 "OTHER_SELFIE",
                                 "ACTION:QW_POSE_01",
                                 "0.5",
                                 "2026-01-01",
                                 "file:///etc/passwd"};

// The call is passed just for its type, from which the compiler derives the Response to fill.
template <typename Request, typename Response>
std::string AnyAnswer(Noise& noise, const ServiceCall<Request, Response>& /*call*/) {
    Response response;
    noise.Fill(response);
    return Wire::Encode(response);
}
// Finds the type for a path known only at run time. Services.inc is included with CALL defined as
// an if, which makes one comparison for each call listed there, while STREAM expands to nothing. A
// path that isn't listed gets an empty answer.
std::string AnyAnswer(Noise& noise, const std::string& path) {
#define CALL(service, name, request, response) \
    if (path == service::name.path) return AnyAnswer(noise, service::name);
#define STREAM(...)
#include "module/app/world-protocol/Services.inc"
#undef CALL
#undef STREAM
    return "";
}

/// What rightly leads the user out, or makes somebody else of him.
bool Moves(const qwpb::DivisionEvent& event) {
    static const std::set always = {qwpb::ET_Self_Exit, qwpb::ET_RoomInfo, qwpb::ET_Pause,
                                    qwpb::ET_Portal, qwpb::ET_PortalArrived,
                                    // Their pictures aren't here.
                                    qwpb::ET_DigTreasure, qwpb::ET_SpawnTreasure};
    static const std::set own = {qwpb::ET_Exit, qwpb::ET_Enter, qwpb::ET_EnterSpectator,
                                 qwpb::ET_ChangePlayType};
    // Some events name the user as the sender, a change of play type names them by account.
    // ET_Exit from "bob" is let through to the test, ET_Exit from "me" is left out.
    bool isOwn = event.sender() == "me" || event.changeplaytype().accountid() == "me";
    return always.contains(event.eventtype()) || (isOwn && own.contains(event.eventtype()));
}

TEST(Noise, TakesNobodyOutOfTheRoom) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    Noise noise(1, words);
    // Lives outside the loop, so that a call is dealt with once: answered, or lost for good.
    size_t answered = 0;
    for (int i = 0; i < 1500; ++i) {
        qwpb::DivisionEvent event = noise.Event();
        if (Moves(event)) continue;
        visit.server->Stream(QCommon::Enter).Push(event);
        // Up to three events arrive between two frames, so they also meet a state that hasn't
        // settled yet.
        if (i % 3 == 0) visit.world.Step(0.05);
        for (; answered < visit.server->calls.size(); ++answered) {
            // A copy, for an answer may lead to further calls, and a growing list could move its
            // elements. The loop asks for the size again each time and takes those in too.
            auto call = visit.server->calls[answered];
            bool isLost = noise.random.Range(0, 3) == 0;
            if (!isLost) call.promise.Give(engine::RpcReply{{}, AnyAnswer(noise, call.path)});
        }
    }
    // Ten quiet seconds, in which what the noise has started can come to an end.
    for (int i = 0; i < 100; ++i) visit.world.Step(0.1);
    ASSERT_TRUE(visit.IsInRoom());
    // Whoever was thrown off the map is back after some seconds, however busy the machine is.
    EXPECT_TRUE(visit.Until([&] {
        return CharacterMovementBase::GroundBelow(visit.avatar->Object().Position()).has_value();
    }));
}

}  // namespace
}  // namespace QuveloWorld
