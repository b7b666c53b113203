/*
 * Tests the cards from the reading of their rows to the views and links, in a world whose network
 * and shell give prepared answers. Put fills a list directly from JSON, ShowCards puts a
 * controller for it on the screen, and Cell reaches the views that it made. Time passes through
 * world.Run, which lets routines, countdowns and delayed removals go on before the results are
 * compared.
 */
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/home/cards/CardViews.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/cards/FullSwipeCard.h"
#include "module/app/home/cards/QuveloCardModelCollectionViewCell.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

class CardsTest : public HomeTest {
protected:
    // Joins the titles in their order, so one string checks both choice and order. "none" tells an
    // unknown list from an empty one, which gives "".
    static std::string Titles(const std::optional<Card::List>& cards) {
        if (!cards) return "none";
        std::string titles;
        for (const auto& card : *cards) titles += card->title;
        return titles;
    }
    void Put(const std::string& id, std::string_view json) {
        Card::SetCards(id, Card::ParseCards(json));
    }
    // Counts among the active cells, not the rows. A wrong index or a view of another type throws
    // and fails the test.
    template <typename T>
    T& Cell(CardsController& list, size_t i) {
        return dynamic_cast<T&>(*list.ActiveCells().at(i));
    }
};

// The first answer is an error, so the list stays uninitialized and the notice's button has to ask
// again. The row of type "nobody's" has no template and is dropped, while "FULL" finds its own in
// spite of the capitals.
TEST_F(CardsTest, AListIsLoadedOnceAndAgainAfterAFailure) {
    world.http.Answer("https://api/v2/cards/home", engine::HttpResponse{.status = 500});
    CardsController& list = ShowCards("home");
    world.Run(0.1);
    EXPECT_FALSE(Card::IsInitialized("home"));
    Answer("v2/cards/home", R"({"cards": [{"type": "FULL", "title": "A"}, {"type": "nobody's"}]})");
    Click(*list.why->again);
    world.Run(0.1);
    EXPECT_EQ(Titles(list.Cards()), "A");
    EXPECT_FALSE(list.why->Active());
    ShowCards("home");
    // The failed request and the repeated one; showing the list a second time sends none.
    EXPECT_EQ(Sent("v2/cards/home"), 2U);
}

TEST_F(CardsTest, OnlyWhatIsValidIsGiven) {
    int64_t now = engine::Time::UtcMs();
    // An offset of 0 writes the date 0, which sets no limit: A has two of them and is given.
    // Others are milliseconds from now, so B begins in a second, C ended a second ago and D has a
    // second left.
    auto row = [now](const char* title, int64_t from, int64_t to) {
        return engine::Format(R"({{"title": "{0}", "startDate": {1}, "endDate": {2}}})", title,
                              from ? now + from : 0, to ? now + to : 0);
    };
    Put("a", "[" + row("A", 0, 0) + "," + row("B", 1000, 0) + "," + row("C", 0, -1000) + "," +
                 row("D", 0, 1000) +
                 R"(, {"title": "E", "endDate": 9000000000000000000}, 5, {"title": "F"}])");
    world.Expect("a card can't be read: 5");
    EXPECT_EQ(Titles(Card::GetCards("a")), "AD");
    // Once "Global_a" exists it answers for "a" in place of the rows above, and isn't mixed with
    // them.
    Put("Global_a", R"([{"title": "G"}])");
    EXPECT_EQ(Titles(Card::GetCards("a")), "G");
    EXPECT_EQ(Titles(Card::GetCards("b")), "none");

    // With three slots the card for a further one, A, is left out; with two it is given. C is left
    // out both times, as its one package is for sale on no day. B shows that the case of
    // "referenceType" doesn't matter.
    User().maxCharacterSlot = 3;
    Put("shop",
        R"([{"title": "A", "type": "IAPSlot", "referenceType": "currencyPackages", "references": [{}, {}]},
                    {"title": "B", "type": "iap", "referenceType": "CURRENCYPACKAGES", "references": [{}, {}]},
                    {"title": "C", "type": "iap", "referenceType": "currencyPackages", "references": [{"days": ["never"]}]}])");
    EXPECT_EQ(Titles(Card::GetCards("shop")), "B");
    User().maxCharacterSlot = 2;
    EXPECT_EQ(Titles(Card::GetCards("shop")), "AB");
}

// The step is 3 times the number of the call, modulo the five things, and each turn starts from
// the order that the last one left. First 3 % 5 = 3 makes "deabc" of "abcde", then 6 % 5 = 1 makes
// "eabcd" of that.
TEST_F(CardsTest, ShufflingGoesOnByGrowingSteps) {
    auto cards = Card::ParseCards(R"([{"referenceType": "cards", "references":
        [{"id": "a"}, {"id": "b"}, {"id": "c"}, {"id": "d"}, {"id": "e"}]}])");
    auto& card = dynamic_cast<ReferenceableCard<QuveloCardModel>&>(*cards[0]);
    auto ids = [&card] {
        std::string all;
        for (const auto& each : card.references) all += each->id;
        return all;
    };
    card.Shuffle(3);
    EXPECT_EQ(ids(), "deabc");
    card.Shuffle(3);
    EXPECT_EQ(ids(), "eabcd");
}

TEST_F(CardsTest, LinksKeepTheirTextAndGetWhereTheyWereFound) {
    struct Case {
        const char* card;
        const char* link;
        const char* event;
    };
    // Place and tag are added to the link, with "&" in the tag written as %26 so that it doesn't
    // split the query. A query that is there keeps its exact text, and the additions go before the
    // "#". The party game's link stays as it is. The event is the row's key or else "card_" and
    // the type; it is missing if the link asks for that, or if nothing is opened.
    const Case cases[] = {
        {R"("type": "full", "primaryButtonLink": "https://x")",
         "https://x?hashTag=a%26b&place=home", "card_full"},
        {R"("eventKey": "e", "primaryButtonLink": "https://x?t=a%26b+c#end")",
         "https://x?t=a%26b+c&hashTag=a%26b&place=home#end", "e"},
        {R"("header": "PARTY GAME", "type": "full", "primaryButtonLink": "https://x")", "https://x",
         "card_full"},
        {R"("primaryButtonLink": "https://x?ignoreCardBaseAnalytics=TRUE")",
         "https://x?ignoreCardBaseAnalytics=TRUE&hashTag=a%26b&place=home", ""},
        {R"("primaryButtonLink": "file:///etc/passwd")", "", ""},
        {R"("type": "full")", "", ""}};
    std::string event;
    // The listener's owner is QuveloAnalytics, so it reports the name through a reference to the
    // test's own string.
    struct Listener : IQuveloAnalytics {
        explicit Listener(std::string& event) : event(event) {}
        void CustomEvent(const std::string& name, const engine::Json&, AnalyticsType) override {
            event = name;
        }
        std::string& event;
    };
    QuveloAnalytics::Add(std::make_unique<Listener>(event));
    CardsController& list = ShowCards("");
    list.Place = "home";
    list.HashTag = "a&b";
    world.shell.Answer("isShowing", false);
    for (const Case& each : cases) {
        auto cards = Card::ParseCards("[{" + std::string(each.card) + "}]");
        // Takes away the calls made so far, so that the loop below sees those of this case.
        world.shell.Calls();
        event.clear();
        OpenCard(*cards[0], &list);
        std::string opened;
        for (const std::string& call : world.shell.Calls()) {
            // The searched text, quote included, is 15 characters long: the link begins right
            // after it and ends before the last quote of the call.
            size_t begin = call.find("onOpenWithUrl(\"");
            if (begin != std::string::npos)
                opened = call.substr(begin + 15, call.rfind('"') - begin - 15);
        }
        EXPECT_EQ(opened, each.link);
        EXPECT_EQ(event, each.event);
    }
}

// Runs the same two rows through three templates. The first row has texts and links for its second
// and third button, the second has neither.
TEST_F(CardsTest, EachButtonOfACardLeadsWhereItsLinkDoes) {
    world.shell.Answer("isShowing", false);
    for (const char* type : {"full", "advertisement", "iaplegalnotice"}) {
        Put("home", engine::Format(R"([
            {{"type": "{0}", "title": "x", "description": "y", "secondaryButton": "Later",
              "secondaryButtonLink": "https://b", "tertiaryButton": "More", "tertiaryButtonLink": "https://c"}},
            {{"type": "{0}", "title": "x"}}])",
                                   type));
        CardsController& list = ShowCards("home");
        // Unfolds the notice.
        Cell<CardBase>(list, 0).OnPrimaryButtonClick();
        world.Run(0.1);
        // Fetched again after the click, since the list may have given the row another cell in the
        // meantime.
        auto& card = Cell<CardBase>(list, 0);
        EXPECT_EQ(card.tertiaryButtonText->text, "More");
        world.shell.Calls();
        Click(*card.tertiaryButton);
        // A template may do without this button. Then the check below expects that its link was
        // not opened.
        if (card.secondaryButton) Click(*card.secondaryButton);
        std::string opened = engine::Text::Join(world.shell.Calls(), " ");
        EXPECT_TRUE(opened.contains("https://c")) << type;
        EXPECT_EQ(opened.contains("https://b"), bool(card.secondaryButton)) << type;
        // The second row has no text for its third button, so the button must be hidden.
        EXPECT_FALSE(Cell<CardBase>(list, 1).tertiaryButton->Active()) << type;
        // Hides this round's list before the next type fills "home" anew.
        list.Object().SetActive(false);
    }
}

// Scrolls down, then lets the second row grow to 1000 and go away. Both changes resize the list,
// and the scroll position must still be 2000 afterwards.
TEST_F(CardsTest, TheListKeepsItsPlaceWhenACardGoesOrGrows) {
    std::string rows = "[";
    for (int i = 0; i < 20; ++i) rows += R"({"type": "full", "title": "x"},)";
    // Each row ends with a comma; the last comma becomes the closing bracket.
    rows.back() = ']';
    Put("home", rows);
    CardsController& list = ShowCards("home");
    list.SetScrollPosition(2000);
    auto card = list.Cards()[1];
    list.SetCardHeight(card, 1000);
    world.Run(0.1);
    EXPECT_FLOAT_EQ(list.GetCellViewSize(list, 1), 1000);
    list.RemoveCard(card);
    // RemoveCard acts in the next frame, so the 19 rows can be counted after this.
    world.Run(0.1);
    EXPECT_EQ(list.Cards().size(), 19U);
    EXPECT_FLOAT_EQ(list.ScrollPosition(), 2000);
}

TEST_F(CardsTest, EachKindShowsWhatItsRowHas) {
    // Five seconds more than two hours, so that the time the test itself takes doesn't turn the
    // text into "1 h 59 min left".
    int64_t end = engine::Time::UtcMs() + 2 * 3600 * 1000 + 5000;
    Put("home", engine::Format(R"([
        {{"type": "header", "header": "TODAY", "title": "What others wear", "endDate": {0}}},
        {{"type": "full", "title": "A very long title that leaves no room for anything else on the card",
          "description": "한국어로 쓴 설명", "thumbnail": "https://pictures/maps/PosterEvening.png", "primaryButton": "Go",
          "secondaryButton": "Another day", "tertiaryButton": "More", "thumbnailSize": {{"width": 16, "height": 9}}, "primaryButtonLink": "quvelo://a"}},
        {{"type": "header", "title": "People", "description": "Those who are new here", "secondaryButtonLink": "refresh",
          "primaryButton": "See all of them", "thumbnail": "https://pictures/clothes/HAT_02.png"}},
        {{"type": "fullswipe", "referenceType": "cards", "references": [
            {{"id": "1", "title": "First", "header": "NEW", "thumbnail": "https://pictures/clothes/OUTFIT_1.png"}},
            {{"id": "2", "title": "Second", "thumbnail": "https://pictures/clothes/OUTFIT_2.png", "primaryButton": "Look"}}]}},
        {{"type": "advertisement", "title": "An advert", "thumbnail": "https://pictures/clothes/OUTFIT_3.png"}},
        {{"type": "fullswipe", "referenceType": "cards", "references": [{{"endDate": 1}}]}}])",
                               end));
    FullSwipeCardPage::SetLastSeenCards({"2"});
    CardsController& list = ShowCards("home");
    // Six rows, five cards: the last one's single reference ended long ago, and its view refuses a
    // card without valid ones.
    ASSERT_EQ(list.Cards().size(), 5U);
    EXPECT_FLOAT_EQ(list.GetCellViewSize(list, 0), 160);
    // The list is 750 wide; less 72 for the sides that leaves 678 for the 16 by 9 picture, and 40
    // is the gap.
    EXPECT_FLOAT_EQ(list.GetCellViewSize(list, 1), 678.0F * 9 / 16 + 40);
    EXPECT_FLOAT_EQ(list.GetCellViewSize(list, 2), 132);
    EXPECT_EQ(Cell<HeaderCard>(list, 0).primaryButtonText->text, "2 h 0 min left");
    // Card "2" was marked as seen above, and the pages begin at the first one, which wasn't.
    EXPECT_EQ(Cell<FullSwipeCard>(list, 3).picker->CurrentPageIndex(), 0);
    ExpectLook("cards", "Cards");
}

// The end is 1.5 seconds away and the world runs for 4, so the countdown goes on past it. The time
// left would be negative by then, but is held at zero.
TEST_F(CardsTest, TimeThatIsUpStaysAtZero) {
    Put("home", engine::Format(R"([{{"type": "header", "title": "x", "endDate": {0}}}])",
                               engine::Time::UtcMs() + 1500));
    CardsController& list = ShowCards("home");
    world.Run(4);
    EXPECT_EQ(Cell<HeaderCard>(list, 0).primaryButtonText->text, "0 s left");
}

// Of the ids "0" to "30" the last is one too many. It is dropped, and the other thirty keep their
// order.
TEST_F(CardsTest, TheFirstThirtySeenCardsAreRemembered) {
    std::vector<std::string> ids;
    for (int i = 0; i < 31; ++i) ids.push_back(std::to_string(i));
    FullSwipeCardPage::SetLastSeenCards(ids);
    ids.pop_back();
    EXPECT_EQ(FullSwipeCardPage::LastSeenCards(), ids);
}

// Both links ask for the phone's own browser, but just the web page is handed to the device; the
// link into the application isn't. `opened` collects every address, so a second one would show up
// in the comparison. The "+" in the query must arrive unchanged.
TEST_F(CardsTest, ABannerMayLeadOutOfTheApplication) {
    std::string opened;
    engine::Device::Opened().Add(engine::Always(), [&](const std::string& url) { opened += url; });
    auto& cell = screen.Add<QuveloCardModelCollectionViewCell>(
        [this](auto& made) { made.thumbnailImage = screen.Add<engine::Picture>(); });
    for (const char* link : {"https://a/?b=c+d", "quvelo://a"}) {
        QuveloCardModel card;
        card.options = R"({"useNativeBrowser": "true"})";
        card.primaryButtonLink = link;
        cell.SetData(std::make_shared<const QuveloCardModelBase>(card));
        cell.OnButtonClick();
    }
    EXPECT_EQ(opened, "https://a/?b=c+d");
}

}  // namespace
