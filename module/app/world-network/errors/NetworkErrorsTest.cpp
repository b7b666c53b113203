/*
 * Drives the world and the party table through a Screen that turns what it is asked to do into
 * lines of text, and compares those lines with the expected ones. A failure goes in as an
 * RpcStatus; popups, toasts, analytics events and handled codes come back in the order in which
 * the table called for them. A test presses a button by calling the kept popup's onOK, and lets
 * time pass with the test world's Run.
 */
#include "engine/testing/TestWorld.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/errors/PartyNetworkErrors.h"
#include "module/app/world-network/errors/WorldNetworkErrors.h"

using namespace VezeZurozu::Net;

namespace {

using Lines = std::vector<std::string>;

/// Writes down what a table asks of its owner.
class Screen : public NetworkErrorsBase::IHandlers {
public:
    // In order of arrival, so a comparison with it checks the order of the calls as well as their
    // content.
    Lines record;
    // The latest one, kept whole so that a test can press its button later, even when the table
    // that showed it is gone.
    Popup popup;
    std::string room = "10.0.0.1:5000|room";
    // The answer of TryReconnect, which writes no line: a reconnection that begins can be told
    // only by what else is absent.
    bool reconnects = false;

    /// What happened since the last call.
    Lines Take() { return std::exchange(record, {}); }

    std::string unloadScene() const override { return "worldunload"; }
    std::string roomAddressAndId() const override { return room; }
    // Puts the requested length into the name, so the expected line also fixes the limit that the
    // table asks for: "eve" with 14 gives "eve/14".
    std::string GetUserName(const std::string& userId, bool, int maxLength) override {
        return userId + "/" + std::to_string(maxLength);
    }
    void OnReconnect() override { record.emplace_back("reconnect"); }
    void OnExit() override { record.emplace_back("exit"); }
    void OnBeforeExitToHome() override { record.emplace_back("home"); }
    // ",cancel" is added only when there is a label for a second button, so a line without it
    // means a popup with a single button.
    void OnSystemPopup(Popup shown) override {
        popup = std::move(shown);
        record.push_back("popup " + popup.title + "," + popup.text +
                         (popup.cancel.empty() ? "" : ",cancel"));
    }
    void OnToast(std::string_view type, const std::string& key,
                 const std::vector<engine::FormatValue>& parameters) override {
        record.push_back("toast " + std::string(type) + " " + key);
        // The toast's own line was added just above, so back() is that line and the parameters end
        // up on it.
        for (const auto& parameter : parameters) record.back() += " " + parameter.Text();
    }
    void OnErrorHandled(const std::string& code, const engine::RpcStatus&) override {
        record.push_back("handled " + code);
    }
    bool TryReconnect(const engine::RpcStatus&) override { return reconnects; }

    // The returned function holds a pointer to this screen, so the screen must outlive the table
    // that sends through it. The version is left out of the line, which keeps the expectations
    // independent of it.
    NetworkErrorsBase::AnalyticsSender Sender() {
        return [this](const std::string& event, const auto& parameters, int sinks) {
            EXPECT_EQ(sinks, 2);
            std::string line = event;
            for (const auto& [name, value] : parameters) {
                if (name != "version") line += " " + name + "=" + value;
            }
            record.push_back(line);
        };
    }
};

// Status 2 is gRPC's UNKNOWN; the server's own code, such as "10031", travels in the detail.
engine::RpcStatus Server(const std::string& detail) { return {2, detail, {}}; }
// Popup titles arrive as shown text, and here that is the key with "@" in front. The popup's text
// stays a bare key.
const std::string title = "@QW_Popup_ServerError_Title";

/// A table with the default entries on a screen in a room.
template <typename Errors>
struct Case {
    // Members are destroyed in reverse order, so the table goes first, while the screen it points
    // to still exists.
    engine::TestWorld world;
    Screen screen;
    Errors errors{screen, screen.Sender(), true};

    Case() { errors.SetDefaultHandling(); }
    // Forgets the last code after each call; otherwise a test that handles the same code twice in
    // a row would see nothing the second time.
    Lines Handle(const engine::RpcStatus& status, const NetworkErrorsBase::Circumstances& at = {}) {
        errors.HandleErrors(status, at);
        errors.ResetLastError();
        return screen.Take();
    }
};
using WorldCase = Case<World::NetworkErrors>;
using PartyCase = Case<Party::NetworkErrors>;

// The event of the world table, in the order in which SendErrorFerrow lists its pairs. The place
// is empty because the active scene has no name here.
std::string Beacon(const std::string& code, const std::string& rpc = "") {
    return "quveloworld.error errorcode=" + code + " place= language=en stage=INHOUSE rpc=" + rpc;
}

// What shows comes first, then the event, then the handled code. An unlisted server code such as
// 99999 falls back to the reconnection popup under its own number, whereas status 5, which has no
// entry, leaves no line at all. 10209 shows nothing but is still sent and reported, and so is
// 10017 without a user, whose toast has no name to give.
TEST(NetworkErrors, EveryCodeIsShownAsItsEntrySays) {
    WorldCase it;
    struct {
        engine::RpcStatus status;
        NetworkErrorsBase::Circumstances at;
        Lines expected;
    } const cases[] = {
        {Server("10031"),
         {},
         {"popup " + title + ",QW_Popup_ServerError_Acess", Beacon("10031"), "handled 10031"}},
        {Server("Stream removed"),
         {},
         {"popup " + title + ",QW_Popup_ServerError_Reconnect,cancel", Beacon("90009"),
          "handled 90009"}},
        {Server("99999"),
         {.rpc = "Invite"},
         {"popup " + title + ",QW_Popup_ServerError_Reconnect,cancel", Beacon("99999", "Invite"),
          "handled 99999"}},
        {{13, "", {}},
         {},
         {"popup " + title + ",QW_Popup_ServerError_Reconnect,cancel", Beacon("90100"),
          "handled 90100"}},
        {{4, "", {}},
         {},
         {"popup " + title + ",QW_Popup_ServerError_Reconnect,cancel", Beacon("90006"),
          "handled 90006"}},
        {{5, "", {}}, {}, {}},
        {Server("10210"),
         {},
         {"popup ,QW_Shooting_System_SeasonEnd_NoReward", Beacon("10210"), "handled 10210"}},
        {Server("10119"),
         {},
         {"popup @QW_ALERT_WAIT,QW_Popup_Lobby_BannedWord", Beacon("10119"), "handled 10119"}},
        {Server("10062"),
         {},
         {"popup " + title + ",QW_Popup_NotEnoughSpace", Beacon("10062"), "handled 10062"}},
        {Server("10209"), {}, {Beacon("10209"), "handled 10209"}},
        {Server("10134"),
         {},
         {"toast normal QW_Toast_Disable_ItemGet_Exceed", Beacon("10134"), "handled 10134"}},
        {Server("10017"),
         {.userId = "eve"},
         {"toast normal QW_Toast_Already_Inroom eve/14", Beacon("10017"), "handled 10017"}},
        {Server("10017"), {}, {Beacon("10017"), "handled 10017"}},
        {Server("10167"),
         {.text = "own text"},
         {"popup " + title + ",own text", Beacon("10167"), "handled 10167"}},
    };
    for (const auto& [status, at, expected] : cases) {
        EXPECT_EQ(it.Handle(status, at), expected) << status.code << " " << status.detail;
    }
}

TEST(NetworkErrors, ABurstOfOneFailureShowsOnce) {
    WorldCase it;
    auto shows = [&](const engine::RpcStatus& status) {
        it.errors.HandleErrors(status);
        return !it.screen.Take().empty();
    };
    EXPECT_TRUE(shows(Server("10134")));
    // One second is below MIN_TIME of 1.2, so the repeated code is dropped.
    it.world.Run(1);
    EXPECT_FALSE(shows(Server("10134")));
    EXPECT_TRUE(shows(Server("10017")));
    // Only the latest code is remembered. 10017 has taken the place of 10134, which therefore
    // shows again without any wait.
    EXPECT_TRUE(shows(Server("10134")));
    // 1.3 seconds is beyond MIN_TIME, so the same code counts as new.
    it.world.Run(1.3);
    EXPECT_TRUE(shows(Server("10134")));
    it.errors.ResetLastError();
    EXPECT_TRUE(shows(Server("10134")));
    // What has no code of its own may be something else each time.
    EXPECT_TRUE(shows({13, "", {}}));
    EXPECT_TRUE(shows({13, "", {}}));
}

// HandleErrors would answer both statuses with the reconnection popup; as refusals they become an
// error toast. Each is refused twice with no time between, and a single set of lines comes out.
TEST(NetworkErrors, AFailedCallOfALivingRoomIsToldAndNotedOnce) {
    WorldCase it;
    const std::pair<engine::RpcStatus, std::string> cases[] = {{Server("99999"), "99999"},
                                                               {{14, "", {}}, "90008"}};
    for (const auto& [status, code] : cases) {
        for (int i = 0; i < 2; ++i) it.errors.HandleRefusal(status, {.rpc = "Invite"});
        EXPECT_EQ(it.screen.Take(), (Lines{"toast error COMMON_ERROR_TEMPORAL",
                                           Beacon(code, "Invite"), "handled " + code}));
    }
    // The entry of 10048 asks about reconnecting, yet a refusal remains a toast, and the caller's
    // text takes the place of the general one.
    it.errors.HandleRefusal(Server("10048"), {.text = "own text"});
    EXPECT_EQ(it.screen.Take().front(), "toast error own text");
}

TEST(NetworkErrors, ASilentReconnectionShowsAndTellsNobodyElse) {
    WorldCase it;
    it.screen.reconnects = true;
    // Not allowed by the world's properties.
    EXPECT_EQ(it.Handle(Server("90202")).size(), 3U);
    // With the flag on and a reconnection that begins, neither popup nor event is left, just the
    // handled code. The three lines before and after are popup, event and handled code.
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(
            R"({"json":{"useReconnectAndroid":{"real":true,"rc":true,"inhouse":true}}})");
    };
    EXPECT_EQ(it.Handle(Server("90202")), Lines{"handled 90202"});
    // Permission alone isn't enough: when the screen starts no reconnection, the popup comes back.
    it.screen.reconnects = false;
    EXPECT_EQ(it.Handle(Server("90202")).size(), 3U);
}

TEST(NetworkErrors, TheRoomIsKeptOnlyForAReentry) {
    WorldCase it;
    it.Handle(Server("90009"));
    // OK of 90009 is ReenterRoom, which keeps the room through the Dispose that follows, for the
    // next table to take.
    it.screen.popup.onOK();
    EXPECT_EQ(it.screen.Take(), Lines{"reconnect"});
    it.errors.Dispose();

    World::NetworkErrors next(it.screen, {}, false);
    auto room = next.TakeCachedRoom();
    ASSERT_TRUE(room);
    EXPECT_EQ(room->host + " " + room->id, "10.0.0.1:5000 room");
    EXPECT_FALSE(next.TakeCachedRoom());

    // Leaving through ExitRoom drops the room that was cached just before.
    next.CacheRoom();
    next.ExitRoom();
    EXPECT_FALSE(next.TakeCachedRoom());
    // A room must be exactly an address and an id: three parts give nothing.
    it.screen.room = "a|b|c";
    next.CacheRoom();
    EXPECT_FALSE(next.TakeCachedRoom());
    // Well formed this time, but no reentry was chosen, so Dispose drops it, although this table
    // was made with false.
    it.screen.room = "a|b";
    next.CacheRoom();
    next.Dispose();
    EXPECT_FALSE(World::NetworkErrors(it.screen, {}, false).TakeCachedRoom());
}

// The screen outlives the table and still holds its popup. The last check covers two things at
// once: the disposed table handles another failure without a line, and pressing OK after its
// destruction reaches nobody.
TEST(NetworkErrors, APopupThatOutlivesItsTableDoesNothing) {
    engine::TestWorld world;
    Screen screen;
    {
        World::NetworkErrors errors(screen, {}, false);
        errors.SetDefaultHandling();
        errors.HandleErrors(Server("90009"));
        errors.Dispose();
        screen.Take();
        errors.HandleErrors(Server("90009"));
    }
    screen.popup.onOK();
    EXPECT_EQ(screen.Take(), Lines());
}

TEST(NetworkErrors, AnInvalidAccountIsForgottenBeforeItIsTold) {
    WorldCase it;
    Account::CreateMetadata("world", "token", "region");
    // 10031 is the row marked resetsAccount, so handling it also removes the stored metadata.
    it.Handle(Server("10031"));
    EXPECT_FALSE(Account::HasMetadata("world"));
}

TEST(NetworkErrors, AServerThatBeganAnewIsEnteredWithANewToken) {
    WorldCase it;
    Account::CreateMetadata("world", "of the old server", "region");
    it.errors.HandleErrors({engine::RpcStatus::Unavailable, "", {}});
    it.screen.Take();
    // Unauthenticated has no row in the world table, so the popup comes from the handling of
    // entries. The token is dropped as well, so OK doesn't enter with the old one.
    it.errors.HandleEntryFailure({engine::RpcStatus::Unauthenticated, "no token", {}}, "Enter");
    EXPECT_FALSE(Account::HasMetadata("world"));
    EXPECT_EQ(it.screen.Take().front(),
              "popup " + title + ",QW_Popup_ServerError_Reconnect,cancel");
}

TEST(PartyNetworkErrors, EveryWayOutLeadsHome) {
    PartyCase it;
    EXPECT_EQ(it.Handle(Server("10100")),
              (Lines{"popup " + title + ",QG_Popup_ServerMsg_CheckServer",
                     "quveloparty.error errorcode=10100 round=none", "handled 10100"}));
    // The row of 10100 names ExitRoom, which the party overrides to go home: hence "home" and not
    // "exit".
    it.screen.popup.onOK();
    EXPECT_EQ(it.screen.Take(), Lines{"home"});

    // The round is read when the event is sent, so a change after the table was built shows up in
    // it.
    it.errors.currRound = "3";
    EXPECT_EQ(it.Handle(Server("10002")),
              (Lines{"popup " + title + ",QG_Popup_ServerError_Move,cancel",
                     "quveloparty.error errorcode=10002 round=3", "handled 10002"}));
    it.screen.popup.onOK();
    EXPECT_EQ(it.screen.Take(), Lines{"reconnect"});
}

}  // namespace
