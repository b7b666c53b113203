/*
 * Tests the social features of a party by playing the server and the user against real components.
 * Most tests add the features to the scene, call Enter to join, and then let others come, speak
 * and leave through events pushed into the stream. They check what the views show, what the log
 * holds or which calls reached the fake server. Time passes only when a test runs or steps the
 * world, so waits in the tests are exact spans and not real delays. PartyLook at the end checks
 * the look of whole screens instead.
 */
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/hub/RoomEntry.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/party/social/Capture.h"
#include "module/app/party/social/GameChatInputController.h"
#include "module/app/party/social/GameChatLogController.h"
#include "module/app/party/social/GameNameChatController.h"
#include "module/app/party/social/GameRoomUsersController.h"
#include "module/app/party/social/Invitations.h"
#include "module/app/party/social/Settings.h"
#include "module/app/party/social/SignUp.h"
#include "module/app/party/social/Voice.h"
#include "module/app/party/testing/PartyTest.h"
#include "module/app/room-common/ChatLog.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world/chat/WorldChatLogController.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldMiniPopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/ScreenTest.h"

using namespace QuveloParty;
using QuveloWorld::WorldButtonBind;
using VezeZurozu::Net::ChatLog;

namespace {

using Lines = std::vector<std::string>;

// Adds to PartyTest what several tests here share: chat from other users, the log as plain text, a
// count of visible views, a camera, and an answer to the search for rooms.
class SocialTest : public PartyTest {
protected:
    // Works for the user too, with "me" as sender. The half second that runs afterwards counts in
    // tests that measure how long something stays.
    void Say(const std::string& user, const std::string& message) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender(user);
        event.set_chat(message);
        Push(event);
        world.Run(0.5);
    }
    // Lines without a user id come out as the bare message, the others as "ann: hello", so one
    // comparison checks author, text and order.
    Lines Log() const {
        Lines lines;
        for (const auto& line : scene.Get<ChatLog>()->Lines()) {
            lines.push_back(line->userId.empty() ? line->message
                                                 : line->userId + ": " + line->message);
        }
        return lines;
    }
    /// For who enters by the feature that chooses rooms.
    void FindMatches() {
        // Whoever searches for a room gets the one called "match", with nothing but its id filled
        // in.
        server.Answer(QParty::SearchGameRoom, [](const auto&) {
            qwpb::ResSearchGameRoom found;
            found.mutable_gameroom()->set_id("match");
            return found;
        });
    }
    template <typename T>
    static int Seen() {
        // A view counts when its canvas is enabled and its panel has no fade or one above zero.
        // Views that exist but are hidden do not count, so 0 does not mean that they are gone.
        int seen = 0;
        for (T* view : engine::Scenes::All<T>()) {
            auto* fade = view->panel->template Get<engine::Fade>();
            bool isSeen = view->Object().template Get<engine::Canvas>()->Enabled();
            seen += isSeen && (!fade || fade->alpha > 0);
        }
        return seen;
    }
    // Called first by the tests of what stands over the heads, so that a main camera is there
    // before GameNameChatController is added.
    void Look() {
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
    }
};

TEST_F(SocialTest, EverybodyIsListedOnceAndStaysKnown) {
    auto& users = scene.Add<GameRoomUsersController>();
    Enter();
    Come("ann", 1);
    // The same id in capitals must not make a second entry beside "ann".
    Come("ANN", 1);
    Come("bob", 2);
    constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
    EXPECT_EQ(users.Users(player), Lines({"ann", "bob"}));
    EXPECT_EQ(users.Count(player), 3);
    EXPECT_TRUE(users.Figure("ann"));
    Leave("ann");
    EXPECT_EQ(users.Users(player), Lines({"bob"}));
    EXPECT_FALSE(users.Figure("ann"));
    // Asked after she has left, and in yet another spelling: the list and the figure are gone, but
    // her record can still be found.
    ASSERT_TRUE(users.GetRoomUser("Ann"));
}

TEST_F(SocialTest, WhatIsSaidStandsOverHeadsAndInTheLogUnlessItsAuthorIsBlocked) {
    Look();
    scene.Add<ChatLog>();
    scene.Add<GameNameChatController>();
    Enter();
    Come("ann", 1);
    Come("bob", 2);
    Say("ann", "hello");
    EXPECT_EQ(Seen<ChatBubble>(), 1);
    // A checked reference to ann's bubble, which turns false once the bubble is destroyed. The end
    // of the test uses it to tell hidden from gone.
    engine::Ref bubble = engine::Scenes::First<ChatBubble>();
    world.Run(4);
    // The second message starts the time anew. At the next check 9 s have passed since "hello" but
    // 4.5 s since "again", and the bubble is still up; one second later, at 5.5 s, it is not.
    Say("ann", "again");
    world.Run(4);
    EXPECT_EQ(Seen<ChatBubble>(), 1);
    world.Run(1);
    EXPECT_EQ(Seen<ChatBubble>(), 0);
    Say("me", "hi");
    // Blocking also works backwards: "hello" and "again" were said before it, yet the log below
    // holds no line of ann's.
    BlockUserRegistry::Add({.userId = "ann"});
    Say("ann", "spam");
    Say("bob", "hey");
    EXPECT_EQ(Log(), Lines({"me: hi", "bob: hey"}));
    // Bob spoke half a second ago, so his bubble is still up when the setting goes off and has to
    // vanish at the next step.
    GameSetting::SetChatBubbleEnabled(false);
    world.Step();
    EXPECT_EQ(Seen<ChatBubble>(), 0);
    // Switching bubbles off merely hides them. Ann's object lasts until she leaves.
    EXPECT_TRUE(bubble);
    Leave("ann");
    EXPECT_FALSE(bubble);
}

TEST_F(SocialTest, NamesAreSeenWhenTheUserAndTheGameWantIt) {
    Look();
    scene.Add<GameNameChatController>();
    Enter();
    Come("ann", 1);
    // Sets the user's wish and the game's switch, lets one step pass for the tags to follow, and
    // counts the visible ones. Both must be on; the 2 are the user's own tag and ann's.
    auto seen = [this](bool user, bool game) {
        GameSetting::SetNameEnabled(user);
        PartySwitches::Now().showPlayerName.SetValue(game);
        world.Step();
        return Seen<NameTag>();
    };
    EXPECT_EQ(seen(true, true), 2);
    EXPECT_EQ(seen(false, true), 0);
    EXPECT_EQ(seen(true, false), 0);
    EXPECT_EQ(seen(false, false), 0);
    EXPECT_EQ(seen(true, true), 2);
    Leave("ann");
    world.Step();
    EXPECT_EQ(Seen<NameTag>(), 1);
}

/// Speaks when the test says so.
class FakeVoice : public PartyFeature, public IPartyVoice {};

TEST_F(SocialTest, WhoLeavesWhileSpeakingLeavesNoMarkToTheNext) {
    auto& slot = world.Create("Slot").Add<PartyPlayerSlotView>();
    slot.voice = world.Create("Speaks");
    auto& hud = world.Create("Hud").Add<PartyHUDView>();
    // The index in the list is the player's place: nothing at 0, and the slot under test at 1,
    // where first ann and then bob sit.
    hud.slotList = {nullptr, slot};
    scene.Add<GameStateController>([&hud](GameStateController& added) { added.hud = hud; });
    auto& voice = scene.Add<FakeVoice>();
    Enter();
    Come("ann", 1);
    voice.onSpeaking.Raise("ann", true);
    EXPECT_TRUE(slot.voice->Active());
    Leave("ann");
    // The end of speaking is reported after ann has gone, when it can no longer be relied on to
    // clear her slot. Bob takes the same place and must find the mark off.
    voice.onSpeaking.Raise("ann", false);
    Come("bob", 1);
    EXPECT_FALSE(slot.voice->Active());
}

TEST_F(SocialTest, WhoIsBusyAndSpeaksShowsThatHeIsBusy) {
    Look();
    scene.Add<GameNameChatController>();
    auto& voice = scene.Add<FakeVoice>();
    Enter();
    Come("ann", 1);
    // The name of the picture now shown, or "" if there is no icon or it is hidden. The step comes
    // first so that the icon can follow the last event.
    auto picture = [this] {
        world.Step();
        auto* icon = engine::Scenes::First<StateIcon>();
        return icon && icon->isShown ? icon->icon->texture->name : "";
    };
    auto become = [this](qwpb::RoomPlayer_Busy busy) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangeStatus);
        event.set_sender("ann");
        event.set_busystatus(busy);
        Push(event);
    };
    EXPECT_EQ(picture(), "");
    voice.onSpeaking.Raise("ann", true);
    EXPECT_EQ(picture(), "microphone");
    // Being busy goes before speaking. Ann has not stopped speaking meanwhile, so the microphone
    // comes back as soon as she is idle.
    become(qwpb::RoomPlayer_Busy_B_Selfie);
    EXPECT_EQ(picture(), "selfie");
    become(qwpb::RoomPlayer_Busy_B_Idle);
    EXPECT_EQ(picture(), "microphone");
    voice.onSpeaking.Raise("ann", false);
    EXPECT_EQ(picture(), "");
    // A voice signal can name somebody who is not in the room; it must neither fail nor show on
    // ann.
    voice.onSpeaking.Raise("stranger", true);
    EXPECT_EQ(picture(), "");
}

TEST_F(SocialTest, TheLogTellsWhoComesAndHowTheRoundsGo) {
    scene.Add<ChatLog>();
    scene.Add<GameChatLogController>();
    auto& rounds = scene.Add<Rounds>();
    Enter();
    Come("ann", 1);
    Push(qwpb::ET_PartyGameStartCountdown);
    Push(qwpb::ET_PartyGameStopCountdown);
    Leave("ann");
    // Four events, four lines: ann comes, the countdown starts, it stops, ann leaves.
    EXPECT_EQ(Log().size(), 4);
    // Raised with false, the result adds one line within 0.6 s and another by 2.6 s. Raised with
    // true it adds a single one, even after 3 s.
    rounds.onShowPartyGameResult.Raise({}, false);
    world.Run(0.6);
    EXPECT_EQ(Log().size(), 5);
    world.Run(2);
    EXPECT_EQ(Log().size(), 6);
    rounds.onShowPartyGameResult.Raise({}, true);
    world.Run(3);
    EXPECT_EQ(Log().size(), 7);
}

TEST_F(SocialTest, TheLogNumbersARoundThatASlowDeviceHasNotLoaded) {
    scene.Add<ChatLog>();
    scene.Add<GameChatLogController>();
    scene.Add<Rounds>();
    Enter();
    Come("ann", 1);
    qwpb::DivisionEvent next;
    next.set_eventtype(qwpb::ET_WaitingForPartyGameStart);
    next.mutable_partygameinfo()->set_currentround(2);
    next.mutable_partygameinfo()->set_totalround(3);
    // Goes straight into the stream, and the result is pushed right behind it, so that the test
    // itself leaves no time in between for loading round 2.
    server.Stream(QCommon::Enter).Push(next);
    qwpb::DivisionEvent ranks;
    ranks.set_eventtype(qwpb::ET_PartyGameResult);
    ranks.mutable_partygameresult()->add_items()->set_accountid("ann");
    Push(ranks);
    world.Run(0.6);
    // The result event carries no round number. The 2 can come only from the announcement before
    // it, although that round was never seen to load.
    EXPECT_EQ(Log().back(), Localization::Get("QG_ChattingLog_Round_Result", 2));
}

TEST_F(SocialTest, GuestsReadOnceWhyTheyCanNotWrite) {
    scene.Add<SignUp>();
    scene.Add<GameChatInputController>();
    Enter();
    // Presses the chat button, types, confirms, and returns the names of the calls that reached
    // the server. Reading the names once beforehand drops the older ones, such as those made on
    // entering.
    auto write = [this](const std::string& text) {
        (void)server.Names();
        WorldButtonBind::Pressed("ChatInput").Raise();
        engine::Keyboard::Type(text);
        engine::Keyboard::End(engine::Keyboard::State::Done);
        world.Run(0.1);
        return server.Names();
    };
    auto toasts = [] { return engine::Scenes::All<Toast>().size(); };
    EXPECT_EQ(write("hello"), Lines());
    EXPECT_EQ(write("hello"), Lines());
    // Both tries lie within the 2.4 s in which SignUp keeps silent, so the second adds no toast.
    EXPECT_LE(toasts(), 1);
    QuveloUserInfo::Instance().isRegistered = true;
    // Blank text is not sent at all, and the text that is sent loses the spaces around it.
    EXPECT_EQ(write("  "), Lines());
    EXPECT_EQ(write(" hello "), Lines({"Chat"}));
    EXPECT_EQ(server.Last(QCommon::Chat).msg(), "hello");
}

TEST_F(SocialTest, TheKeyboardGoesWithTheBarInWhichOneWrites) {
    using State = GameStateController::State;
    auto& states = scene.Add<GameStateController>();
    scene.Add<GameChatInputController>();
    Enter();
    // Both ways out of the countdown must close the keyboard: into a game, and into a state that
    // stands for none. Returning to COUNT_DOWN at the start of the loop makes the bar usable again
    // for the second pass.
    for (State next : {State::READY, State::MAX}) {
        states.ChangeGameState(State::COUNT_DOWN);
        WorldButtonBind::Pressed("ChatInput").Raise();
        EXPECT_EQ(engine::Keyboard::Now(), engine::Keyboard::State::Visible);
        states.ChangeGameState(next);
        EXPECT_EQ(engine::Keyboard::Now(), engine::Keyboard::State::Hidden);
    }
}

TEST_F(SocialTest, PartiesHaveSettingsOfTheirOwn) {
    scene.Add<Settings>();
    // Set before entering, so this is the setting for worlds. Inside the party the name is still
    // on, since the party's value is its own.
    GameSetting::SetNameEnabled(false);
    Enter();
    EXPECT_TRUE(GameSetting::NameEnabled());
    EXPECT_EQ(GameSetting::InviteSetting(), GameSetting::InviteMode::ALL);
    // The party's value is stored under a key of its own, as 2 for off and 1 for on, which keeps
    // both apart from the 0 given for a missing entry.
    NativePreference::SetInt("PartyNameEnabled", 2);
    EXPECT_FALSE(GameSetting::NameEnabled());
    GameSetting::SetNameEnabled(true);
    EXPECT_EQ(NativePreference::GetInt("PartyNameEnabled", 0), 1);
    // Destroying the controller ends the party and its features, and with Settings::Term the
    // worlds' value is in force again: still off.
    scene.Get<GameController>()->Destroy();
    EXPECT_FALSE(GameSetting::NameEnabled());
    // Leaves the worlds' setting switched on for whatever test comes next.
    GameSetting::SetNameEnabled(true);
}

// Listens to the statistics and keeps the final status that Voice reports. It writes into the
// test's own string because the object itself is handed over to QuveloAnalytics.
struct Statistics : IQuveloAnalytics {
    explicit Statistics(std::string& told) : told(told) {}
    void CustomEvent(const std::string& name, const engine::Json& data, AnalyticsType) override {
        // A later event of this name overwrites an earlier one, so the test sees what was reported
        // last.
        if (name == "partygame.voicechat.setting") told = data["finalstatus"].AsText();
    }
    std::string& told;
};

TEST_F(SocialTest, StatisticsHearAtTheEndWhetherTheUserListenedToTheParty) {
    std::string told;
    QuveloAnalytics::Add(std::make_unique<Statistics>(told));
    world.shell.Answer("checkPermission", "allowed");
    // In worlds.
    GameSetting::SetVoiceListenEnabled(false);
    scene.Add<Settings>();
    scene.Add<QuveloParty::Voice>();
    Enter();
    // Voice must report while the party's settings still hold. Were they given back first, it
    // would read the worlds' value, which is off, and tell "off".
    scene.Get<GameController>()->Destroy();
    EXPECT_EQ(told, "on");
    GameSetting::SetVoiceListenEnabled(true);
}

TEST_F(SocialTest, TheButtonThatTakesAPictureIsNotOnIt) {
    scene.Add<QuveloParty::Capture>();
    Enter();
    auto& button = world.Create("Camera");
    button.Add<WorldButtonBind>();
    world.Step();
    WorldButtonBind::Pressed("Camera").Raise();
    // Checked without a step in between: the button has to be invisible as soon as the press is
    // handled, and it returns with the next step.
    EXPECT_EQ(button.Get<engine::Fade>()->alpha, 0);
    world.Step();
    EXPECT_EQ(button.Get<engine::Fade>()->alpha, 1);
}

/// Notes that it is to begin anew.
class FakeEntry : public RoomEntry {
public:
    int restarts = 0;
    // Does not call the base class, so the party under test goes on and the test can count how
    // often it would have been left.
    void Restart() override { ++restarts; }
};

TEST_F(SocialTest, OnlyWhoAgreesFollowsAnInvitation) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("party/screen"));
    FindMatches();
    world.http.Answer("GetUsersInfo", std::string("{}"));
    auto& invitations = scene.Add<Invitations>();
    auto& entry = scene.Add<FakeEntry>();
    Enter();
    // The colon of the server's address is escaped in the link: "game.test:1" becomes
    // "game.test%3A1". The link to a world below also says whether to play or to watch.
    EXPECT_EQ(invitations.GenerateInviteURL(),
              "quvelo://gameload/invite?r=kr&s=game.test%3A1&d=party1");
    qwpb::InviteInfo toWorld;
    toWorld.set_toserveraddr("game.test:5");
    toWorld.set_toroomid("room1");
    toWorld.set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(invitations.LinkToWorld(toWorld),
              "quvelo://worldload/invite?r=kr&s=game.test%3A5&d=room1&p=Spectator");
    // Sends an invitation from ann to "party2" and returns the question that is open half a second
    // later, or null if the user was not asked.
    auto ask = [this] {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Invited);
        event.set_sender("ann");
        event.mutable_inviteinfo()->set_sender("ann");
        event.mutable_inviteinfo()->set_toserveraddr("game.test:1");
        event.mutable_inviteinfo()->set_toroomid("party2");
        Push(event);
        world.Run(0.5);
        return QuveloWorld::WorldBasePopup::FindActive<QuveloWorld::WorldMiniPopup>();
    };
    // With FOLLOWING she is turned away, as nothing here makes the user follow her. With ALL she
    // still is while she is blocked.
    GameSetting::SetInviteSetting(GameSetting::InviteMode::FOLLOWING);
    EXPECT_FALSE(ask());
    GameSetting::SetInviteSetting(GameSetting::InviteMode::ALL);
    BlockUserRegistry::Set({{.userId = "ann"}});
    EXPECT_FALSE(ask());
    BlockUserRegistry::Set({});
    auto* question = ask();
    ASSERT_TRUE(question);
    question->OnCancel();
    world.Run(0.5);
    EXPECT_FALSE(Party::Connector::TakeInvitationData());
    ASSERT_TRUE(ask());
    // Leaving the question unanswered for 11 s counts as a refusal: no invitation is kept and
    // nothing restarts.
    world.Run(11);
    EXPECT_FALSE(Party::Connector::TakeInvitationData());
    EXPECT_EQ(entry.restarts, 0);
    question = ask();
    ASSERT_TRUE(question);
    question->OnConfirm();
    world.Run(0.5);
    EXPECT_EQ(entry.restarts, 1);
    // Agreeing does two things: it restarts the entry, and it leaves the invitation for the
    // connector, with the invited room's id as the division.
    auto invitation = Party::Connector::TakeInvitationData();
    ASSERT_TRUE(invitation);
    EXPECT_EQ(invitation->division, "party2");
}

TEST_F(SocialTest, WhoWantsToPlayAgainStaysHoweverLongTheServerThinks) {
    FindMatches();
    auto& choice = world.Create("Choice").Add<PartyReplayView>();
    auto& states = scene.Add<GameStateController>([&choice](GameStateController& added) {
        added.replay = {choice};
        added.replayView = choice;
    });
    scene.Add<Rounds>();
    auto& entry = scene.Add<FakeEntry>();
    Enter();
    Push(qwpb::ET_WaitingForReplayPartyGame);
    ASSERT_TRUE(choice.onTimeout);
    world.Run(3);
    // The user chooses 3 s into the question, and 8 more seconds pass with no answer from the
    // server. At 11 s in all, the timeout must not send him to another room, since he has chosen
    // to stay.
    states.OnClickReplay();
    world.Run(8);
    EXPECT_EQ(entry.restarts, 0);
}

TEST_F(SocialTest, TheQuestionAboutAnotherRoundKnowsWhatIsGoingOn) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("party/screen"));
    FindMatches();
    auto& choice = world.Create("Choice").Add<PartyReplayView>();
    choice.replayButton = world.Create("Again").Add<engine::Button>();
    // The callback gives the controller its replay objects while it is being added, before Enter
    // lets the party begin.
    scene.Add<GameStateController>([&choice](GameStateController& added) {
        added.replay = {choice};
        added.replayView = choice;
    });
    scene.Add<Rounds>();
    auto& entry = scene.Add<FakeEntry>();
    Enter();
    Come("ann", 1);
    Push(qwpb::ET_WaitingForReplayPartyGame);
    EXPECT_TRUE(choice.replayButton->interactable);
    // Another round needs somebody else in the room. The button has to follow arrivals and
    // departures while the question is already on the screen.
    Leave("ann");
    EXPECT_FALSE(choice.replayButton->interactable) << "with whom?";
    Come("bob", 1);
    EXPECT_TRUE(choice.replayButton->interactable);
    // With this popup open the time for the answer runs out, yet the entry must not restart behind
    // the user's back.
    QuveloWorld::WorldSystemPopup::Create({.text = "Leave the party?"})->Open();
    world.Run(11);
    EXPECT_EQ(entry.restarts, 0) << "the user is about to leave";
}

// Checks whole screens by their look, built from the real templates of the features and without a
// server.
class PartyLook : public QuveloWorld::ScreenTest {};

TEST_F(PartyLook, BetweenTheGamesThereIsRoomToTalk) {
    auto& scene = world.Create("Party");
    for (const char* feature : {"GameStateController", "ChatLog", "GameRoomUsersController"}) {
        engine::Instantiate(
            *engine::Resources::Load<engine::Template>(std::string("party/features/") + feature),
            &scene);
    }
    scene.Add<GameController>();
    world.Step();
    auto& log = *scene.GetBelow<ChatLog>();
    using Type = GameChatLog::Type;
    using Color = GameChatLog::MessageColor;
    // Chosen to strain the layout: a shortened name, a message long enough to wrap, Korean, Arabic
    // running from right to left, and the colours of joining, system and chat lines.
    const GameChatLog lines[] = {
        {.type = Type::Join,
         .colorType = Color::Join,
         .message = "Maximilian A… has joined the party."},
        {Type::OtherChat, Color::Message, "Who has won the last one? I was far too slow again!",
         "a", "Maximilian A…"},
        {Type::FollowingChat, Color::Message, "저요! 한 판 더 해요", "b", "은지 해변 소풍"},
        {Type::MyChat, Color::Message, "مرحبا بالجميع", "me", "مريم"},
        {.type = Type::System,
         .colorType = Color::System,
         .message = "The next game is about to start!"}};
    for (const GameChatLog& line : lines) log.AddMessage(line);
    auto& states = *scene.GetBelow<GameStateController>();
    states.ChangeGameState(GameStateController::State::SEARCHING);
    world.Run(0.5);
    ExpectLook("module/app/party/social", "Lobby");
    states.ChangeGameState(GameStateController::State::REPLAY);
    world.Run(0.5);
    ExpectLook("module/app/party/social", "Replay");

    engine::Screen::SetSize(750, 1334);
    Turn(true);
    // Nine more copies of the long message fill the log, so that the box is measured at its full
    // height on the small screen.
    for (int i = 0; i < 9; ++i) log.AddMessage(lines[1]);
    states.ChangeGameState(GameStateController::State::SEARCHING);
    world.Run(0.5);
    engine::Rect box =
        engine::UiRect::Find(*scene.GetBelow<QuveloWorld::WorldChatLogController>()->box)->Box();
    constexpr float stands = 389;
    // It is the far edge of the box that counts: a y of 20 with a height of 360 would pass at 380,
    // while a height of 370 would fail at 390.
    EXPECT_LT(box.y + box.height, stands) << "on a short phone it covers them";
}

}  // namespace
