/*
 * Checks what reaches the user from another player, Bob, before and after he is blocked, and whose
 * name a notice bears. The fixture builds a room with chat, voice, notice and invitation features,
 * starts it with Begin() and lets both players come in. The tests then push server events in Bob's
 * name through Say() and Hear() and look at the outcome with IsRead(), IsHeard(), IsAsked() and
 * the notice board. Bob's voice number is told once at the start, so that later voice packets can
 * be tied to him.
 */
#include "engine/assets/Resources.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/ChatLog.h"
#include "module/app/room-common/OverHeads.h"
#include "module/app/world-network/voice/VoiceClient.h"
#include "module/app/world-network/voice/VoiceCommsNetwork.h"
#include "module/app/world/chat/ChatBubbles.h"
#include "module/app/world/chat/NoticeBoard.h"
#include "module/app/world/hub/Voice.h"
#include "module/app/world/people/Invitations.h"
#include "module/app/world/people/Nicknames.h"
#include "module/app/world/people/OneToOne.h"
#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/screen/WorldMiniPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using namespace VezeZurozu::Net;

/// The user, and Bob, whom he may block.
class StrangersTest : public WorldTest {
protected:
    StrangersTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        QuveloUserInfo::Instance().isRegistered = true;
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        scene.Add<VoiceComms>().playbackTemplate =
            engine::Resources::Load<engine::Template>("world/voice/Speaker");
        scene.Add<VoiceCommsNetwork>(
            [this](VoiceCommsNetwork& network) { network.dispatcher = dispatcher; });
        scene.Add<Voice>();
        scene.Add<ChatBubbles>();
        scene.Add<OneToOne>();
        scene.Add<Nicknames>();
        scene.Add<Invitations>();
        scene.Add<RoomUsers>();
        Begin();
        Come("me");
        Come("bob", {1, 0, 0});
        // Invitations are open to all and voices are on, so that in the cases below the block
        // alone makes the difference.
        World::WorldSetting::SetInviteSetting(World::WorldSetting::InviteMode::ALL);
        World::WorldSetting::SetVoiceListenEnabled(true);
        Say(qwpb::ET_Mine, [](auto& event) { event.mutable_myinfo()->set_voiceid(1); });
        // Ties voice number 2 to the account "bob". The voice packet of the test carries the same
        // 2, while the user himself got 1 above.
        Hear(VoiceWriter(VoicePacketType::ClientState, VoiceClient::session)
                 .Number16(2)
                 .Bytes("bob")
                 .Take());
    }
    // The sender is set before fill runs, so a caller may still replace it; left alone, the event
    // comes from Bob.
    void Say(qwpb::EventType kind, const std::function<void(qwpb::DivisionEvent&)>& fill) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender("bob");
        fill(event);
        Push(event);
    }
    void Hear(const std::string& packet) {
        Say(qwpb::ET_Voice, [&](auto& event) { event.set_voice(packet); });
    }
    // A message counts as read if it stands in the log or in a bubble that can still be seen.
    // After a block both places have to be free of it.
    bool IsRead() const {
        bool isLogged = std::ranges::any_of(
            log.Lines(), [](const ChatLog::Line& line) { return line->message == "hello"; });
        // A bubble may exist while it is faded out, hence the look at alpha.
        for (ChatBubble* bubble : engine::Scenes::All<ChatBubble>())
            isLogged |= bubble->panel->Get<engine::Fade>()->alpha > 0;
        return isLogged;
    }
    // Without a playback there is no voice, which counts as not heard.
    static bool IsHeard() {
        auto* voice = engine::Scenes::First<VoicePlayback>();
        return voice && !voice->audioSource->muted;
    }
    static bool IsAsked() { return WorldBasePopup::FindActive<WorldMiniPopup>() != nullptr; }
    static bool IsQuiet() { return !WorldBasePopup::FindActive<WorldToast>(); }

    ChatLog& log = scene.Add<ChatLog>();
    NoticeBoard& board = scene.Add<NoticeBoard>();
};

TEST_F(StrangersTest, NothingOfWhoIsBlockedIsSeenOrHeard) {
    struct Case {
        // Where isNo is given, this is also looked up among the names of the calls to the server,
        // so it has to be spelled like the awaited call.
        const char* name;
        std::function<void()> say;
        std::function<bool()> isNoticed;
        /// Where the server waits for one.
        std::function<bool()> isNo = {};
    };
    const Case cases[] = {
        {"Chat", [this] { Say(qwpb::ET_Chat, [](auto& event) { event.set_chat("hello"); }); },
         [this] { return IsRead(); }},
        {"Voice",
         [this] {
             Hear(VoiceWriter(VoicePacketType::Voice, VoiceClient::session)
                      .Number16(2)
                      .Bytes(VoiceCodec::Encode(std::vector<float>(320, 0.5F)))
                      .Take());
         },
         IsHeard},
        {"SetNotice",
         [this] {
             Say(qwpb::ET_ChangeNotice, [](auto& event) {
                 event.mutable_changenotice()->set_id("bob");
                 event.mutable_changenotice()->set_message("hello");
             });
         },
         [this] { return board.IsNew() || !board.Notice().text.empty(); }},
        {"AnswerOneToOne",
         [this] {
             Say(qwpb::ET_OneToOne,
                 [](auto& event) { event.mutable_onetoone()->set_sender("bob"); });
         },
         IsAsked, [this] { return !server.Last(QWorld::AnswerOneToOne).accept(); }},
        {"AnswerMakeNickName",
         [this] {
             Say(qwpb::ET_MakeNickName,
                 [](auto& event) { event.mutable_makenickname()->set_sender("bob"); });
         },
         IsAsked, [this] { return !server.Last(QWorld::AnswerMakeNickName).accept(); }},
        {"AcceptInvite",
         [this] {
             Say(qwpb::ET_Invited,
                 [](auto& event) { event.mutable_inviteinfo()->set_sender("bob"); });
         },
         IsAsked,
         [this] { return server.Last(QWorld::AcceptInvite).accept() != qwcommonpb::Accept; }}};
    // That Bob has come.
    ASSERT_TRUE(world.RunUntil(IsQuiet, 10));
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // The case before has left Bob blocked.
        BlockUserRegistry::Set({});
        // Reading the names empties the list, so that calls from before this case aren't counted.
        server.Names();
        each.say();
        world.Run(0.5);
        EXPECT_TRUE(each.isNoticed());
        auto expectNothing = [&] {
            world.Run(0.5);
            EXPECT_FALSE(each.isNoticed());
            EXPECT_TRUE(IsQuiet());
            if (!each.isNo) return;
            // One refusal is due when the block closes the open question, another when Bob asks
            // again. The count is 1 both times, as the first reading took the first name away.
            EXPECT_EQ(std::ranges::count(server.Names(), each.name), 1);
            EXPECT_TRUE(each.isNo());
        };
        // What Bob said is still there at this point, so the block has to take it back and not
        // just keep out what follows.
        BlockUserRegistry::Set({{.userId = "bob"}});
        expectNothing();
        each.say();
        expectNothing();
    }
}

// The notice claims the name "ann" for the account "zed", who hasn't entered yet. Once he does,
// the name in his own data has to win over the one sent with the notice.
TEST_F(StrangersTest, NobodySignsTheNoticeAsSomebodyElse) {
    Say(qwpb::ET_ChangeNotice, [](auto& event) {
        event.mutable_changenotice()->set_id("zed");
        event.mutable_changenotice()->set_name("ann");
        event.mutable_changenotice()->set_message("Give me your coins");
    });
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Enter);
    event.set_sender("zed");
    event.mutable_newplayer()->set_quvelometa(R"({"Name":"Zed"})");
    Push(event);
    EXPECT_EQ(board.Notice().writerName, "Zed");
}

}  // namespace
}  // namespace QuveloWorld
