/*
 * These tests cover the screens on which a booth is found and its members are picked: the grid of
 * booths, the search popup, the member popup and searches given by an address. The fixture fills
 * the shared catalogue with twenty booths whose properties follow from their numbers, so the
 * expected lists can be worked out by arithmetic. A test that needs another catalogue sets it
 * before it opens the screen. Popups open and close over some frames, hence the world runs after
 * each such step.
 */
#include "engine/device/Screen.h"
#include "engine/ui/Label.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/booth/BoothController.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/camera/testing/CameraTest.h"

namespace {

using Lines = std::vector<std::string>;

// The number decides everything. The remainder by 3 gives the type and the number of people, and
// the parity gives shot and keyword. Booth 7 is a photo for two, seen close up, under "sea"; booth
// 6 is a video for one, seen in full, under "party". Changing a rule here changes the expected
// lists in the tests below.
QuveloBoothContent MakeBooth(int number) {
    QuveloBoothContent booth;
    booth.id = booth.title = "BOOTH_" + std::to_string(number);
    booth.type = number % 3 == 0 ? "video" : "photo";
    booth.maxUserCount = 1 + number % 3;
    booth.visibility = {"booth"};
    booth.cameraType = {number % 2 == 0 ? "full" : "closeup"};
    booth.content = QuveloContent::Default(booth.id, {number % 2 == 0 ? "party" : "sea"});
    return booth;
}

class BoothScreensTest : public CameraTest {
protected:
    BoothScreensTest() {
        QuveloBoothContents booths;
        booths.keywords = {"party", "sea"};
        for (int i = 0; i < 20; ++i) booths.contents.push_back(MakeBooth(i));
        QuveloBoothContents::Set(booths);
    }
    void ExpectLook(const std::string& name) {
        CameraTest::ExpectLook("module/app/camera/booth", name);
    }
    /// Of the cells that show a booth.
    engine::Scope owner;
    // Gives the cells in their order: the number of the booth, cut out after the six letters of
    // "BOOTH_", or "-" for a cell that shows none, such as a place covered by a large booth. The
    // cast is unchecked, so the grid may hold no other kind of cell.
    static Lines Shown(BoothGridCollectionView& grid) {
        Lines ids;
        for (auto* cell : grid.Object().Get<Quvelo::UI::CollectionView>()->ActiveCells()) {
            const auto& booth = static_cast<BoothGridCollectionViewCell*>(cell)->Data();
            ids.push_back(booth ? booth->id.substr(6) : "-");
        }
        return ids;
    }
};

TEST_F(BoothScreensTest, TwoOfTwelveBoothsAreTwiceAsLarge) {
    auto& grid = *Open<BoothController>().boothGridCollectionView;
    auto& list = *grid.Object().Get<Quvelo::UI::CollectionView>();
    // A large booth takes four places. Five booths are one large and four small ones, 4 + 4 = 8,
    // and twelve hold two large ones, 2 * 4 + 10 = 18. The thirteenth starts the pattern again
    // with 4 more. The twentieth is large too but adds just 2 as the last one: 18 + 4 + 6 + 2 =
    // 30.
    for (auto [booths, cells] : {std::pair(0, 0), {5, 8}, {12, 18}, {13, 22}, {20, 30}, {24, 36}}) {
        std::vector<ContentsUtils::Booth> some(size_t(booths),
                                               std::make_shared<QuveloBoothContent>());
        grid.SetContents(some);
        EXPECT_EQ(grid.GetNumberOfCells(list), cells) << booths;
    }
}

TEST_F(BoothScreensTest, ALargeBoothAtTheEndIsSeenWhole) {
    auto& grid = *Open<BoothController>().boothGridCollectionView;
    auto way = [&grid](size_t booths) {
        grid.SetContents(
            std::vector<ContentsUtils::Booth>(booths, std::make_shared<QuveloBoothContent>()));
        return grid.Object().Get<Quvelo::UI::CollectionView>()->ScrollSize();
    };
    // One more stands beside its lower half.
    const float whole = way(21);
    // The twentieth booth is large and reaches one row below the last counted cell. The scroll
    // size has to include that row, so a twenty-first booth, which fits into it, adds nothing.
    EXPECT_FLOAT_EQ(way(20), whole);
    EXPECT_LT(way(19), whole);
}

TEST_F(BoothScreensTest, ALargeBoothIsChosenWhereverItIsTouched) {
    auto& grid = *Open<BoothController>().boothGridCollectionView;
    Loaded();
    Lines chosen;
    grid.cellClick = [&chosen](auto&, const auto& booth) { chosen.push_back(booth->id); };
    // Its own place and those that it covers.
    for (size_t place : {0U, 1U, 3U, 4U}) {
        // The grid is three cells wide, so a large booth at place 0 also covers 1, 3 and 4. Each
        // of these cells is touched at its own centre, and each touch has to report the same
        // booth.
        const auto& cell = grid.Object().Get<Quvelo::UI::CollectionView>()->ActiveCells()[place];
        engine::Vector2 middle = engine::UiRect::Find(cell->Object())->Local().Center();
        world.Touch(engine::Vector2(cell->Object().PointToWorld({middle, 0})));
    }
    EXPECT_EQ(chosen, Lines(4, "BOOTH_0"));
}

TEST_F(BoothScreensTest, BoothsAreListedSearchedAndOpened) {
    auto& screen = Open<BoothController>();
    ExpectLook("Booths");
    // Index 1 is the first keyword, "party", which the even booths carry. The first and the eighth
    // of them, 0 and 14, are shown large, hence the dashes after and below them.
    screen.keywordCollectionView->SetSelectedIndex(1);
    world.Run(0.1);
    EXPECT_EQ(Shown(*screen.boothGridCollectionView),
              (Lines{"0", "-", "2", "-", "-", "4", "6", "8", "10", "12", "14", "-", "16", "-", "-",
                     "18"}));

    screen.Search();
    world.Run(0.5);
    auto& search = *dynamic_cast<BoothSearchController*>(Popup::ActivePopup());
    // Asks for two people and a close-up. Two people means a remainder of 1 by 3 and close-up
    // means odd, which leaves 1, 7, 13 and 19.
    search.userToggles[1]->SetOn(true);
    search.shotToggles[0]->SetOn(true);
    world.Run(0.1);
    ExpectLook("Search");
    search.Search();
    world.Run(0.5);
    EXPECT_EQ(Shown(*screen.searchResultGridCollectionView),
              (Lines{"1", "-", "7", "-", "-", "13", "19"}));
    EXPECT_EQ(screen.searchKeywordCollectionView->Keywords(), (Lines{"2", "Face"}));

    screen.Back();
    EXPECT_TRUE(screen.listPanel->Active()) << "first back to the list";
    // With "one person" on, the results replace the list. With it off the search filters nothing,
    // and the list has to be there instead.
    for (bool isForOne : {true, false}) {
        screen.Search();
        world.Run(0.5);
        auto& again = *dynamic_cast<BoothSearchController*>(Popup::ActivePopup());
        again.userToggles[0]->SetOn(isForOne);
        again.Search();
        world.Run(0.5);
        EXPECT_NE(screen.listPanel->Active(), isForOne) << "who looks for nothing sees the list";
    }
    // The editor is replaced by a function that notes what it was asked to open and returns null,
    // so the test ends at the wish and no real editor is needed.
    std::string opened;
    *NativeProxyBoothEditor::Editor = [&opened](const NativeProxyBoothEditor::Wish& wish) {
        opened = wish.content.id + " " + wish.characters.at(0).userId;
        return nullptr;
    };
    Tell("openCharacterSelector", "onOpenCharacterSelectorCallback",
         [](auto) { return R"({"characters":[{"userId":"me"}]})"; });
    screen.boothGridCollectionView->Object()
        .Get<Quvelo::UI::CollectionView>()
        ->ActiveCells()[0]
        ->OnClick({});
    world.Run(0.1);
    EXPECT_EQ(opened, "BOOTH_0 me");
}

TEST_F(BoothScreensTest, ACatalogueWithoutKeywordsHasOneTab) {
    QuveloBoothContents booths;
    booths.contents.push_back(MakeBooth(1));
    QuveloBoothContents::Set(booths);
    auto& screen = Open<BoothController>();
    screen.Search();
    world.Run(0.5);
    // Nothing is switched on and there are no keywords to choose, so the search counts as asking
    // for everything and the one booth stays listed.
    dynamic_cast<BoothSearchController*>(Popup::ActivePopup())->Search();
    world.Run(0.5);
    EXPECT_EQ(Shown(*screen.boothGridCollectionView).at(0), "1");
    screen.keywordCollectionView->SetSelectedIndex(1);
    world.Run(0.1);
    EXPECT_EQ(Shown(*screen.boothGridCollectionView), Lines());
}

TEST_F(BoothScreensTest, MembersAreChosenInTheirOrderUntilTheBoothIsFull) {
    // User "c" has no characterId and must not be listed, although bookmarked. User "a" is
    // bookmarked as well as a friend and must appear once, under the bookmarks.
    world.http.Answer("https://api/PhotoBoothFriendsRequest", R"({"isSuccess":true,
        "myCharacters":[{"userId":"me","characterId":"1","name":"Mina"},
                        {"userId":"me","characterId":"2","name":"Mina at the beach","isActive":true}],
        "friendCharacters":[{"userId":"a","characterId":"3","name":"Joon"},
                            {"userId":"b","characterId":"4","name":"A friend with a rather long name indeed"},
                            {"userId":"c","name":"Nobody"}]})");
    world.http.Answer(
        "https://api/FollowingBookmarkListRequest",
        R"({"isSuccess":true,"followingBookmarkUsers":[{"userId":"a"},{"userId":"c"}]})");
    auto* popup = TemplateFactory::Instantiate<BoothMemberSelectController>();
    popup->content.maxUserCount = 2;
    std::vector<QuveloPhotoBoothCharacter> chosen;
    popup->OnPopupClosed()->Add(owner, [&] { chosen = popup->Result; });
    popup->Open();
    world.Run(0.5);
    world.Settle();
    world.Run(0.2);
    // Rows that show no member, the titles, are written as "|". The places in this string, counted
    // from 0, are the rows tapped below: 1 and 2 are the user's avatars, 4 is Joon.
    std::string rows;
    for (auto* cell : popup->charactersCollectionView->ActiveCells()) {
        auto* member = dynamic_cast<BoothMemberView*>(cell);
        rows += member ? member->Data().characterId + " " : "| ";
    }
    ASSERT_EQ(rows, "| 1 2 | 3 | 4 ")
        << "marked friends stand only there, those without an avatar nowhere";
    auto tap = [popup](size_t row) {
        popup->charactersCollectionView->ActiveCells()[row]->OnClick({});
    };
    // Avatar 2 is active and so chosen from the start. Row 4 adds avatar 3, which fills the booth,
    // and the tap on row 1 must then be ignored.
    tap(4);
    tap(1);
    world.Run(0.1);
    EXPECT_EQ(popup->titleText->text, "Avatars 2/2") << "who is active takes part at first";
    ExpectLook("Members");
    // Dropping avatar 2 frees a place, and avatar 1 takes it. The result is in order of choice, 3
    // and then 1, not in the order of the rows, and index gives the place in it.
    tap(2);
    tap(1);
    popup->Save();
    world.Run(0.5);
    ASSERT_EQ(chosen.size(), 2);
    EXPECT_EQ(chosen[0].characterId + chosen[1].characterId, "31");
    EXPECT_EQ(chosen[1].index, 1);
}

TEST_F(BoothScreensTest, WhoActsLikeTheUserIsChosenByTheUser) {
    auto* popup = TemplateFactory::Instantiate<BoothMemberSelectController>();
    popup->content.maxUserCount = 1;
    popup->useActionMode = true;
    popup->Open();
    world.Run(0.5);
    world.Settle();
    world.Run(0.2);
    EXPECT_EQ(popup->charactersCollectionView->ActiveCells().size(), 3)
        << "a warning, a title and the user's avatar";
    EXPECT_FALSE(popup->saveButton->Active());
}

TEST_F(BoothScreensTest, AnAddressCanAskForBooths) {
    // The second flag stands for two people, and no booth has a knee shot. What is left is even
    // with a remainder of 1 by 3: 4, 10 and 16. The words come as keywords, people, then shots
    // from near to far, and "FULL" shows that case doesn't matter.
    auto search = BoothSearch::SearchContents(
        *engine::Url::Parse("quvelo://booth?userCount=0|1&cameraType=knee|FULL&keywords=party"));
    EXPECT_EQ(search.booths.size(), 3);
    EXPECT_EQ(search.activeKeywords, (Lines{"party", "2", "Knees", "Whole"}));

    // Who names no number of people takes any.
    search = BoothSearch::SearchContents(*engine::Url::Parse("quvelo://booth?keywords=party"));
    EXPECT_EQ(search.booths.size(), 10);
    EXPECT_EQ(search.activeKeywords, Lines{"party"});
}

}  // namespace
