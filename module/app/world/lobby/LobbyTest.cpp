/*
 * Tests the lobby in two parts, both against prepared HTTP answers. LobbyTest opens single popups,
 * works their controls and compares what they show and answer, partly with stored looks.
 * LobbyWaysTest puts a Lobby, a map and a room that merely counts its exits into a scene and
 * follows the whole way through the panels. Answers have to be prepared before the step that asks
 * for them, and the world has to run for a while before a result can be seen.
 */
#include "module/app/world/lobby/Lobby.h"

#include "engine/device/Clipboard.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/lobby/WorldMenuMapInfoController.h"
#include "module/app/world/lobby/WorldSelectKeywordPopupController.h"
#include "module/app/world/people/WorldSelectInviteUsersPopupController.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

/// The lobby's screens, and a service that knows some maps and rooms.
class LobbyTest : public ScreenTest {
protected:
    // Everything the popups ask for is prepared here. A test replaces single answers by giving the
    // same address again.
    LobbyTest() {
        auto& settings = QuveloRuntimeSettings::Active();
        settings.runtimeMode = QuveloRuntimeSettings::RuntimeServiceMode::REAL;
        settings.worldAPIHost = "worlds";
        settings.worldWebHost = "https://w/x";
        QuveloService::hosts().API = "https://a";
        LiveConfig config;
        config.name = "live";
        // The tests name subjects and keywords by their places, counted from 0: subject 1 is the
        // long one about games, and keywords 0 and 2 are fun and music. There are eight keywords,
        // so 7 is the last place.
        config.subjects = config.globalSubjects = {
            "Small talk", "Games and other things that take long", "친구 사귀기"};
        config.hashTag = config.globalHashTag = {"fun",  "quiet", "music", "a very long keyword",
                                                 "jump", "축구",  "art",   "pets"};
        config.Save("worlds");
        // In general a room can have 5, 10 or 30 places, on map/Hill only 10 or 30, and the
        // warning stands at 10. map/Cave is disabled but still described. Several tests below
        // depend on just these numbers.
        world.http.Answer("https://a/world/contents?platform=" + QuveloService::Platform() +
                              "&version=" + QuveloService::Version() +
                              "&language=English&link=true",
                          R"({"background": [
            {"resourceIDs": ["map/Park"], "displayName": "Park", "flag": "NEW"},
            {"resourceIDs": ["map/Cave"], "displayName": "Secret cave", "disable": true},
            {"resourceIDs": ["map/Beach"], "displayName": "A beach with a long name", "flag": "EVENT",
             "dates": ["2024.02.01", "2024.06.30"], "keywords": ["fun", "water", "축구"],
             "description": "Soft sand, warm water, and a lighthouse that one can climb. Bring your friends, or find some here."},
            {"resourceIDs": ["map/Hill"], "displayName": "언덕"}],
            "settings": [{"displayName": "roomCapacityOptions", "resourceIDs": ["5", "10", "30"]},
                         {"displayName": "customRoomCapacityOptions:map/Hill", "resourceIDs": ["10", "30"]},
                         {"displayName": "defaultRoomCapacity", "resourceIDs": ["10","10","10","10","10","10"]},
                         {"displayName": "warningRoomCapacity", "resourceIDs": ["10","10","10","10","10","10"]}]})");
        Say("maps/official/popular/get", "");
        Say("maps/custom/popular/get", "");
        Say("maps/favorite/get", "");
        // map/Beach is both an official map and a recent one, which lets a test tell the tabs'
        // choices apart.
        Say("maps/recent-visited/get", R"({"mapCode":"map/Beach"})");
        // map/Beach has five votes for it and five against. map/Cave isn't among them, so its
        // count begins at 0.
        Say("maps/sub-infos/get",
            R"({"mapCode":"map/Park","like":9,"hate":1,"recentVisitors":12345},
            {"mapCode":"map/Beach","like":5,"hate":5,"visitors":1234567,"recentVisitors":77},{"mapCode":"map/Hill"})");
        auto loading = engine::Dispatcher::Start(WorldContents::Load());
        // The maps have to be loaded before a test opens a popup that looks them up.
        world.RunUntil([&loading] { return loading.Done(); });
    }
    void KnowFriends() {
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        // The player follows two users, has no followers, and the list of those online is empty.
        world.http.Answer("https://api.test", R"({"isSuccess":true,"followerUsers":[],
            "followingUsers":[{"userId":"ben","name":"Ben"},{"userId":"eunji","name":"은지"}]})");
        world.http.Answer("https://w/x/b/users/online/get", R"({"isSuccess":true,"infos":[]})");
    }
    void Say(const std::string& route, const std::string& maps) {
        // The caller gives just the inner objects, separated by commas. Without any, the service
        // answers successfully with an empty list.
        world.http.Answer("https://w/x/b/" + route, R"({"isSuccess":true,"maps":[)" + maps + "]}");
    }
    template <typename T>
    T& Open(WorldBasePopup::LAYER layer = WorldBasePopup::LAYER::POPUP) {
        return *WorldBasePopup::Create<T>(layer);
    }
    engine::SceneObject& Part(const WorldBasePopup& popup, std::string_view path) {
        return *popup.Object().Child(path);
    }
    void Tap(const WorldBasePopup& popup, std::string_view path) {
        ScreenTest::Tap(Part(popup, path));
        // Gives the popup time to react, so that a test can look at the result right after the
        // tap.
        world.Run(0.5);
    }
};

constexpr auto menu = WorldBasePopup::LAYER::MENU;
constexpr const char* folder = "module/app/world/lobby";

// Fills in the whole form, with friends, subject, keywords and watching, and then checks that each
// choice arrives in the answer.
TEST_F(LobbyTest, ARoomIsMadeAsTheLastOneWas) {
    KnowFriends();
    auto& popup = Open<WorldCreateRoomPopupController>(menu);
    popup.Show("map/Beach");
    auto wish = popup.Ask();
    world.Run(0.5);
    popup.PickFriends();
    world.Run(0.5);
    auto* friends = WorldBasePopup::FindActive<WorldSelectInviteUsersPopupController>();
    ASSERT_TRUE(friends);
    // The friends are chosen one after the other in their own popup, and are counted again as two
    // invitations at the end.
    for (const char* user : {"ben", "eunji"}) {
        friends->OnSelection(user);
        world.Run(0.6);
    }
    friends->OnConfirm();
    world.Run(0.5);
    ExpectLook(folder, "CreateRoom");
    popup.choices->subject = 1;
    // The order is kept: places 2 and 0 come back as "music fun", not in the order of the list.
    popup.choices->keywords = {2, 0};
    popup.choices->Refresh();
    popup.choices->observation->SetOn(true);
    // Nobody may watch in a secret room.
    Tap(popup, "Panel/Answer/Secret");
    // The refused tap gives no answer, so the same wish can still be fulfilled. The back key
    // dismisses the notice before the public room is tried.
    EXPECT_TRUE(wish.Waiting());
    WorldPopupUIController::Instance()->OnBackKeyDown();
    world.Run(0.5);
    Tap(popup, "Panel/Answer/Public");
    auto made = wish.Take();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->room.roomTitle, "Games and other things that take long");
    EXPECT_EQ(made->room.tags, "music fun");
    EXPECT_EQ(made->room.mapCode, "map/Beach");
    // 10 places aren't above the warning of 10, so no question about a crowd came in between.
    EXPECT_EQ(made->room.maxUserCount, 10);
    EXPECT_TRUE(made->room.enableSpectator);
    EXPECT_EQ(made->invites.size(), 2U);
}

// The saved setting wins over the map that is passed to Show().
TEST_F(LobbyTest, ARoomHasAsManyPlacesAsTheLastOne) {
    World::RoomCreateSetting::Save({.MapCode = "map/Hill", .MaxUserIndex = 1});
    auto& popup = Open<WorldCreateRoomPopupController>(menu);
    popup.Show("map/Beach");
    popup.Open();
    world.Run(0.5);
    // Place 1 of map/Hill's own 10 and 30 is 30. Among the general 5, 10 and 30 it would be 10, so
    // the number also shows whose list was used.
    EXPECT_EQ(popup.choices->MaxUserCount(), 30);
}

// Declining the question about a crowd leads back to the form instead of ending it.
TEST_F(LobbyTest, WhoMindsACrowdCanStillChooseFewer) {
    World::RoomCreateSetting::Save({.MapCode = "map/Hill", .MaxUserIndex = 1});
    auto& popup = Open<WorldCreateRoomPopupController>(menu);
    popup.Show("map/Beach");
    auto wish = popup.Ask();
    world.Run(0.5);
    Tap(popup, "Panel/Answer/Public");
    // The saved choice means 30 places on map/Hill, which is above the warning of 10, so the tap
    // brings up a question first.
    ASSERT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
    WorldPopupUIController::Instance()->OnBackKeyDown();
    world.Run(0.5);
    ASSERT_TRUE(wish.Waiting());
    // Place 0 on map/Hill is 10, which isn't above the warning. The second tap therefore answers
    // the wish without another question.
    popup.choices->capacity = 0;
    Tap(popup, "Panel/Answer/Public");
    auto made = wish.Take();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->room.maxUserCount, 10);
}

// Several maps can be chosen here, beginning with one that was chosen before.
TEST_F(LobbyTest, MapsAreChosenInTabs) {
    auto& popup = Open<WorldSelectMapPopupController>();
    popup.Show({.codes = {"map/Beach"}}, true);
    auto choice = popup.Ask();
    world.Run(0.5);
    ExpectLook(folder, "SelectMap");
    popup.Select(MapInfoRegistry::Instance().GetMapInfo("map/Park"));
    Tap(popup, "Panel/Tabs/Recent");
    // map/Beach is among the recent maps too, but its choice belongs to the tab where it was made.
    EXPECT_FALSE(popup.IsSelected("map/Beach"));
    Tap(popup, "Panel/Tabs/Official");
    popup.OnConfirm();
    // Both choices have outlived the visit to the other tab. map/Beach, chosen first, comes first,
    // although the service lists map/Park before it.
    EXPECT_EQ(choice.Take()->codes, (std::vector<std::string>{"map/Beach", "map/Park"}));
}

TEST_F(LobbyTest, ThreeKeywordsAreTheMost) {
    auto& popup = Open<WorldSelectKeywordPopupController>();
    // Kept when there were more of them.
    popup.Show(WorldLobby::TheConnector().keywords(), {20, 21, 22}, true);
    auto choice = popup.Ask();
    world.Run(0.5);
    popup.OnConfirm();
    // None of the places 20 to 22 exists among the eight keywords, so confirming gives no answer
    // yet. The back key then clears the way for a real choice.
    EXPECT_TRUE(choice.Waiting());
    world.Run(0.5);
    WorldPopupUIController::Instance()->OnBackKeyDown();
    world.Run(0.5);
    // 1, 3 and 5 fill the three places, so 0 is turned away as a fourth. The second 3 takes that
    // one back, and 7 gets the free place, which leaves 1, 5 and 7.
    for (int place : {1, 3, 5, 0, 3, 7}) popup.Toggle(place);
    ExpectLook(folder, "SelectKeyword");
    popup.OnConfirm();
    EXPECT_EQ(choice.Take(), (std::vector{1, 5, 7}));
}

// The saved search holds only the map's code. Its name has to come from the service again before
// the panel can show it.
TEST_F(LobbyTest, ASearchOnAMapByUsersIsTheSameAfterAStart) {
    NativePreference::SetString("searchfilterdata", R"({"IsOfficial":false,"MapCodes":["own"]})");
    // The code is among the favorites, but only the next answer knows the name. There the
    // description is a JSON text inside a JSON string, hence the doubled quoting.
    Say("maps/favorite/get", R"({"mapCode":"own"})");
    world.http.Answer("https://w/x/b/maps/custom/code/get", R"({"isSuccess":true,"infos":[
        {"info":"{\"fields\":{\"code\":\"own\",\"name\":\"My hill\",\"createTime\":\"2024-01-02\",\"modifiedTime\":\"2024-01-02\",\"publishedTime\":\"2024-01-02\"},\"publishedAt\":\"x\"}"}]})");
    auto& search = Open<WorldSearchRoomPopupController>(menu);
    search.Show();
    search.Open();
    world.Run(0.5);
    EXPECT_EQ(search.mapText->text, "My hill");
}

TEST_F(LobbyTest, RoomsAreFoundTheFullestFirst) {
    auto& search = Open<WorldSearchRoomPopupController>(menu);
    search.Show();
    auto wish = search.Ask();
    world.Run(0.5);
    ExpectLook(folder, "SearchRoom");
    Tap(search, "Panel/Answer/Search");
    ASSERT_TRUE(wish.Take());

    // Five rooms come back. One has no id, and another stands on a map that neither the list nor
    // the next answer describes.
    world.http.Answer("https://w/x/b/rooms/search", R"({"isSuccess":true,"rooms":[
        {"id":"1","title":"Small talk","playerCount":3,"maxUserCount":10,"mapCode":"map/Park","tags":["fun"],
         "owner":"ann"},
        {"id":"2","title":"Games and other things that take long","playerCount":30,"maxUserCount":30,"mapCode":"map/Beach",
         "tags":["a very long keyword","jump"],"enableSpectator":true,"maxSpectatorCount":5,"spectatorCount":2,
         "owner":"dov"},
        {"title":"without an id"},
        {"id":"4","title":"Its map was deleted","playerCount":1,"maxUserCount":10,"mapCode":"gone","owner":"ann"},
        {"id":"3","title":"친구 사귀기","playerCount":7,"maxUserCount":10,"mapCode":"map/Hill","owner":"ann"}]})");
    world.http.Answer("https://w/x/b/maps/custom/code/get", R"({"isSuccess":true,"infos":[]})");
    // One request for all.
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test",
                      R"({"isSuccess":true,"users":[{"userId":"ann","name":"Ann"},
        {"userId":"dov","name":"Somebody with quite a long name of his own"}]})");
    auto& result = Open<WorldSearchRoomResultController>(menu);
    result.Show(*wish.Take());
    auto chosen = result.Ask();
    world.Run(0.5);
    ExpectLook(folder, "SearchRoomResult");
    // Rooms 1, 2 and 3 stay. The number says nothing of their order, which is seen only in the
    // stored look above.
    EXPECT_EQ(result.list->Count(), 3);
    // Stands for a tap on an entry. The id is enough to recognize the room in the answer.
    result.Take({.id = "2"});
    EXPECT_EQ(chosen.Take()->id, "2");
}

// Follows one vote through its changes on a page, then opens two more pages for maps that are
// known less well.
TEST_F(LobbyTest, TheMapsPageTellsOfItAndTakesTheUsersVote) {
    world.http.Answer("https://w/x/b/maps/like/get", R"({"isSuccess":true,"Type":2})");
    world.http.Answer("https://w/x/b/maps/like/vote", R"({"isSuccess":true})");
    qwcommonpb::RoomInfo room;
    room.set_mapcode("map/Beach");
    auto& page = Open<WorldMenuMapInfoController>(menu);
    page.Show(room);
    page.Open();
    world.Run(0.6);
    EXPECT_EQ(page.mapTitleText->text, "A beach with a long name");
    // Five of ten votes are for the map.
    EXPECT_EQ(page.mapLikeRateText->text, "50%");
    ExpectLook(folder, "MapInfo");
    // A vote moves from one side to the other, and can be taken back.
    page.OnClickLike();
    world.Run(0.1);
    // Six for and four against: the user's vote was among those against and has moved. An
    // additional vote would have made it 6 of 11, or 55%.
    EXPECT_EQ(page.mapLikeRateText->text, "60%");
    page.OnClickLike();
    world.Run(0.1);
    // The same button takes the vote back, which leaves five for and four against.
    EXPECT_EQ(page.mapVoteCountText->text, "9");
    // One that isn't counted is told.
    world.http.Answer("https://w/x/b/maps/like/vote", engine::HttpResponse{.status = 500});
    page.OnClickLike();
    world.Run(0.5);
    // Counted, this vote would have made it 10. The service failed, so the number is 9 again and a
    // toast tells the user.
    EXPECT_EQ(page.mapVoteCountText->text, "9");
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldToast>());
    std::string copied;
    engine::Clipboard::Copied().Add(page, [&](const std::string& text) { copied = text; });
    page.OnClickMapID();
    EXPECT_EQ(copied, "");

    // A map that the service doesn't describe is called as its room.
    room.set_mapcode("map/Game_Jump");
    room.set_title("Jump tower");
    auto& unknown = Open<WorldMenuMapInfoController>(menu);
    unknown.Show(room);
    unknown.Open();
    EXPECT_EQ(unknown.mapTitleText->text, "Jump tower");

    // Portals lead to maps that no list shows. They are described and voted on all the same.
    world.http.Answer("https://w/x/b/maps/like/vote", R"({"isSuccess":true})");
    room.set_mapcode("map/Cave");
    // The failing answer had to be replaced first, as it would hold for this page's vote too.
    auto& hidden = Open<WorldMenuMapInfoController>(menu);
    hidden.Show(room);
    hidden.Open();
    world.Run(0.6);
    EXPECT_EQ(hidden.mapTitleText->text, "Secret cave");
    EXPECT_EQ(hidden.mapVoteCountText->text, "0");
    hidden.OnClickLike();
    world.Run(0.1);
    EXPECT_EQ(hidden.mapVoteCountText->text, "1");
    // The user's own vote is the only one here, so one of one is for the map.
    EXPECT_EQ(hidden.mapLikeRateText->text, "100%");
}

TEST_F(LobbyTest, ARoomTellsWhoIsThere) {
    auto& popup = Open<WorldJoinRoomPopup>();
    popup.Show({.id = "2",
                .title = "Games and other things that take long",
                .tags = {"jump", "fun"},
                .mapCode = "map/Beach",
                .playerCount = 7,
                .maxUserCount = 30,
                .enableSpectator = true,
                .spectatorCount = 2,
                .maxSpectatorCount = 5});
    // Watching is offered and only 2 of its 5 places are taken, so the tap below is answered with
    // that way.
    auto way = popup.Ask();
    world.Run(0.5);
    ExpectLook(folder, "JoinRoom");
    Tap(popup, "Panel/Answer/Watch");
    EXPECT_EQ(way.Take()->way, JoinWay::Watch);
}

// --- Ways into other rooms -------------------------------------------------------------------------

/// The room that is left.
class FakeRoom : public WorldFeature, public IWorldRoom {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override { return &info; }
    // Only counts. The function passed in isn't called, so the test's scene stays and can be
    // looked at afterwards.
    void ExitRoom(std::function<void()>) override { ++exits; }
    int exits = 0;
    qwcommonpb::RoomInfo info;
};

class LobbyWaysTest : public WorldTest {
protected:
    // The members below are made before this body runs, so the room, the map and the lobby are
    // already in the scene when Begin() is called. The screen has to be there as well, since the
    // popups need it.
    LobbyWaysTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        auto& settings = QuveloRuntimeSettings::Active();
        settings.runtimeMode = QuveloRuntimeSettings::RuntimeServiceMode::REAL;
        settings.worldWebHost = "https://w";
        world.http.Answer("https://w/b/maps/recent-visited/get", R"({"isSuccess":true,"maps":[]})");
        Begin();
    }
    template <typename T>
    T* Find() {
        // Popups come only after the lobby's routine has gone on, so the world runs until one is
        // there and then a little longer for it to settle.
        world.RunUntil([] { return WorldBasePopup::FindActive<T>() != nullptr; });
        world.Run(0.5);
        return WorldBasePopup::FindActive<T>();
    }

    // Lobby finds this one as the present room, both to read its record and to leave it.
    FakeRoom& room = scene.Add<FakeRoom>();
    ReadyMap& map = scene.Add<ReadyMap>();
    Lobby& lobby = scene.Add<Lobby>();
};

// Makes a room twice in the same scene, at first without a server and then with one.
TEST_F(LobbyWaysTest, ANewRoomIsWrittenDownWhenItsServerIsKnown) {
    using VezeZurozu::Net::ServiceLayer;
    using VezeZurozu::Net::World::Connector;
    using Kind = WorldMapInfo::ENTER_ROOM_TYPE;
    // Somebody's invitation led here, maybe to another region.
    Connector::SetSelectedMapInfo(WorldMapInfo{.division = "shared"});
    Connector::SetReferrerInfo({.type = ReferrerType::INVITE_SHARE});
    for (bool isThere : {false, true}) {
        // The first round gets an error and the second an address. The lobby asks for it after the
        // popup has been answered.
        ServiceLayer::Now().getServer = [isThere](auto&&...) {
            return isThere ? engine::Answer<std::string>("new.test:1")
                           : engine::Answer<std::string>(engine::Error{"closed"});
        };
        lobby.CreateRoom();
        auto* popup = Find<WorldCreateRoomPopupController>();
        ASSERT_TRUE(popup);
        popup->CreatePublicRoom();
        world.Run(1);
        // Without a server the user stays, and so does the selection "shared". With one, the
        // single exit is counted and the new room's selection has no division.
        EXPECT_EQ(room.exits, isThere);
        EXPECT_EQ(Connector::selectedMapInfo()->division, isThere ? "" : "shared");
    }
    EXPECT_EQ(Connector::selectedMapInfo()->type, Kind::CREATE_PUBLIC_ROOM);
    EXPECT_EQ(Connector::referrerInfo()->type, ReferrerType::CREATE);
}

// The list may be old by the time a room is chosen, so the join popup asks for the room again.
TEST_F(LobbyWaysTest, AFoundRoomIsLookedAtOnceMoreBeforeItIsEntered) {
    auto say = [this](const std::string& rooms) {
        world.http.Answer("https://w/b/rooms/search",
                          R"({"isSuccess":true,"rooms":[)" + rooms + "]}");
    };
    const std::string found =
        R"({"id":"1","serverAddress":"far.test:2","playerCount":1,"maxUserCount":5})";
    say(found);
    lobby.FindRoom();
    Find<WorldSearchRoomPopupController>()->OnClickSearchRoom();
    // The list took the answer with the room in it. From here on each change of the answer reaches
    // the refresh in the join popup.
    auto* result = Find<WorldSearchRoomResultController>();
    ASSERT_TRUE(result);
    // It has closed meanwhile: back to the list.
    say("");
    result->Take({.id = "1"});
    ASSERT_TRUE(Find<WorldJoinRoomPopup>());
    auto* notice = Find<WorldSystemPopup>();
    ASSERT_TRUE(notice);
    notice->OnConfirm();
    // Whatever else the service tells of, that room is meant.
    say(R"({"id":"2","serverAddress":"other.test:3","playerCount":9,"maxUserCount":9},)" + found);
    // Join() has given false after the notice, so FindOne() has made a new list.
    result = Find<WorldSearchRoomResultController>();
    ASSERT_TRUE(result);
    result->Take({.id = "1"});
    Find<WorldJoinRoomPopup>()->OnConfirm();
    world.Run(1);
    EXPECT_EQ(room.exits, 1);
    // The chosen entry had only an id, so the address can only have come from the refresh. Room 2
    // stood first in that answer and was full, yet it wasn't taken.
    EXPECT_EQ(VezeZurozu::Net::World::Connector::selectedMapInfo()->address, "far.test:2");
}

// Tells the two ways of leaving the list apart: the user's step back and being closed by something
// else.
TEST_F(LobbyWaysTest, WhatTakesTheListsPlaceStaysThere) {
    world.http.Answer("https://w/b/rooms/search", R"({"isSuccess":true,"rooms":[]})");
    for (bool turnsBack : {false, true}) {
        lobby.FindRoom();
        auto* search = Find<WorldSearchRoomPopupController>();
        ASSERT_TRUE(search);
        search->OnClickSearchRoom();
        auto* result = Find<WorldSearchRoomResultController>();
        ASSERT_TRUE(result);
        // OnCancel() answers with a room without an id, which leads back to the search.
        // ClosePanels() leaves no answer at all, and the way ends there.
        turnsBack ? result->OnCancel() : WorldPopupUIController::ClosePanels();
        world.Run(1);
        EXPECT_EQ(WorldBasePopup::FindActive<WorldSearchRoomPopupController>() != nullptr,
                  turnsBack);
    }
}

// The popup can't learn the map's id while requests are held, so MakeOne() has to take it from the
// present room.
TEST_F(LobbyWaysTest, ANewRoomIsMadeOnTheUsersMapWhileTheServiceIsSilent) {
    using VezeZurozu::Net::World::Connector;
    // The room's code has to equal the loader's map, which the popup begins with. Otherwise the
    // lobby wouldn't fill in the id.
    room.info.set_mapcode(map.mapName());
    room.info.set_maptype(qwcommonpb::MapType_Enum_Custom);
    room.info.set_mapid("park-7");
    world.http.Hold();
    lobby.CreateRoom();
    auto* popup = Find<WorldCreateRoomPopupController>();
    ASSERT_TRUE(popup);
    popup->CreatePublicRoom();
    world.Run(1);
    ASSERT_EQ(room.exits, 1);
    // The id and the kind of map are those set on the room above.
    EXPECT_EQ(Connector::selectedMapInfo()->customMapId, "park-7");
    EXPECT_EQ(Connector::selectedMapInfo()->mapType, qwcommonpb::MapType_Enum_Custom);
}

// Goes both ways while requests get no answer: first making a room, then finding one.
TEST_F(LobbyWaysTest, NobodyWaitsForAServiceThatIsSilent) {
    world.http.Hold();
    // A new room can be made at once. What the user has chosen stays when the service speaks after all.
    lobby.CreateRoom();
    auto* maker = Find<WorldCreateRoomPopupController>();
    ASSERT_TRUE(maker);
    maker->ChooseMap("map/Mine");
    world.http.Answer("https://w/b/maps/recent-visited/get",
                      R"({"isSuccess":true,"maps":[{"mapCode":"map/Other"}]})");
    // The late answer suggests map/Other after the user has already chosen map/Mine.
    world.http.Release(0);
    world.Run(0.5);
    std::string chosen;
    for (const auto& slot : maker->mapSlots) {
        // The codes of all marked slots are strung together, so a second mark would make the text
        // longer and fail the test as well.
        if (slot->selection->Active()) chosen += slot->Code();
    }
    EXPECT_EQ(chosen, "map/Mine");
    maker->OnCancel();
    world.Run(0.5);

    // The list can be left and asked again, and a room opens with what is known of it.
    lobby.FindRoom();
    Find<WorldSearchRoomPopupController>()->OnClickSearchRoom();
    auto* result = Find<WorldSearchRoomResultController>();
    ASSERT_TRUE(result);
    // The list must not lock the screen while its request is still unanswered.
    EXPECT_FALSE(Loading::HasLoading());
    // The entry brings its title, address and size along, because the refresh in the join popup
    // won't be answered here. These are what the popup shows and what the lobby enters with.
    result->Take({.id = "1", .title = "Games", .serverAddress = "far.test:2", .maxUserCount = 5});
    auto* popup = Find<WorldJoinRoomPopup>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->subjectTitleLabel->text, "Games");
    popup->OnConfirm();
    world.Run(1);
    EXPECT_EQ(room.exits, 1);
}

}  // namespace
}  // namespace QuveloWorld
