/*
 * Plays the room's server and the web service against the outfit features, and checks who hears of
 * a change of clothes and when. In OutfitTest a Keep leads to a call to the room, and the test
 * pushes the FreezeDeco event that answers it before a save is due. MannequinTest does the same
 * with occupied points: a click only asks, and the pushed event moves the user. The ScreenTest
 * cases open the popups on the same small catalogue and check lists, buttons, prices and looks.
 */
#include "engine/base/Slow.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/Links.h"
#include "module/app/avatar/LookSave.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/outfit/Mannequins.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/outfit/WorldCoordiCollectionPopup.h"
#include "module/app/world/outfit/WorldCoordiPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/BuyMannequinItemPopup.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

// Later checks rest on these values: TOP_03 costs 60 in coins, DRS_00 has isVokk and adds its 12
// to a separate total, and HAT_00 is the one piece with a fixed term. An id that isn't listed here
// is unknown to the popups.
const std::string catalogue = R"({"contents":[
    {"id":"TOP_03","property":19,"title":"Denim jacket","price":60,"thumbnail":"clothes/TOP_03","keywords":["clothes"]},
    {"id":"BTM_01","property":20,"title":"Skirt","price":40,"thumbnail":"clothes/BTM_01","keywords":["clothes"]},
    {"id":"DRS_00","property":22,"title":"A summer dress with a very long name","price":12,"isVokk":true,"thumbnail":"clothes/DRS_00","keywords":["clothes"]},
    {"id":"SHO_02","property":21,"title":"Strap shoes","price":45,"thumbnail":"clothes/SHO_02","keywords":["clothes"]},
    {"id":"HAT_00","property":42,"title":"모자","price":20,"thumbnail":"clothes/HAT_00","isFixedTerm":true,
     "fixedTermItems":[{"price":5,"fixedTerm":7}],"keywords":["clothes"]}]})";

/// The user with a real avatar, in a room whose server the test plays.
class OutfitTest : public WorldTest {
protected:
    OutfitTest() {
        screen = engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        ShowCatalogue(world, catalogue);
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloAccountUser::Apply(R"({"user":{"userId":"me","characterId":"c"},"hasItems":[]})");
        UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarClothes>();
        Begin();
        Come("me");
        // The avatar loads over several frames. The tests start only when its own clothes are
        // known, or when the limit of 10 has passed.
        world.RunUntil([this] { return Clothes().Own().has_value(); }, 10);
    }
    // Looked up anew at each call and dereferenced unchecked, so "me" has to be in the room with
    // an AvatarClothes before it is used.
    AvatarClothes& Clothes() { return *WorldPlayerRegistry::Local<AvatarClothes>(); }
    /// As the room does with what the user asks for.
    void Tell(qwpb::EventType kind, const std::string& category, const std::string& item) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender("me");
        event.mutable_decoration()->set_category(category);
        event.mutable_decoration()->set_item(item);
        Push(event);
    }
    /// Since the last such question.
    int Asked(std::string_view name) {
        std::vector<std::string> names = server.Names();
        // Names are matched by their beginning: "Decorate" also counts "DecorateAndFreeze", while
        // "FreezeDeco" doesn't.
        return int(std::ranges::count_if(
            names, [name](const std::string& each) { return each.starts_with(name); }));
    }
    // Unlike Asked, this counts from the start of the test, and it counts requests, not successes.
    // A second save therefore shows as 2, and a failed one is included.
    int Saved() {
        return int(
            std::ranges::count_if(world.http.Requests(), [](const engine::HttpRequest& request) {
                return request.url.contains("SaveCharacterRequest");
            }));
    }

    engine::Ref<engine::SceneObject> screen;
    // Member initialisers run before the constructor's body, so both features are in the scene by
    // the time Begin() and Come("me") are called.
    Decorations& decorations = scene.Add<Decorations>();
    Outfits& outfits = scene.Add<Outfits>();
};

TEST_F(OutfitTest, WhatIsKeptIsSavedOnceTheRoomHasToldEverybody) {
    world.http.Answer("https://api.test/SaveCharacterRequest", R"({"isSuccess":true})");
    const Outfit outfit{.pieces = {{QuveloPropertyFlag::ClothesTop, "TOP_03"}}};
    outfits.Keep(outfit, false);
    world.Run(0.2);
    EXPECT_EQ(Asked("DecorateAndFreeze"), 1);
    // The room has been asked but hasn't answered, and the service must not know of the piece
    // before that.
    EXPECT_EQ(Saved(), 0);
    Tell(qwpb::ET_FreezeDeco, "ClothesTop", "TOP_03");
    world.Run(1);
    EXPECT_EQ(Saved(), 1);
    // Exactly one: the room's event must not add the piece a second time.
    EXPECT_EQ(std::ranges::count(Clothes().GetContentKeyList(), "TOP_03"), 1);

    // Lost on the way: the room hears it all the same.
    outfits.Keep({.pieces = {{QuveloPropertyFlag::ClothesBottom, "BTM_01"}}}, false);
    world.Run(0.2);
    Lose();
    world.Run(0.2);
    // The count began anew after the check above, so these are the lost call and its repetition.
    EXPECT_EQ(Asked("DecorateAndFreeze"), 2);
    Tell(qwpb::ET_FreezeDeco, "ClothesBottom", "BTM_01");
    world.Run(1);
    EXPECT_EQ(Saved(), 2);

    // Refused by the room: the service doesn't hear of it.
    outfits.Keep({.pieces = {{QuveloPropertyFlag::ClothesShoes, "SHO_02"}}}, false);
    world.Step();
    Refuse("10001");
    // Long enough for a repetition or a late save to show up. The total has to stay at the 2 from
    // before.
    world.Run(6);
    EXPECT_EQ(Saved(), 2);
}

TEST_F(OutfitTest, AnOlderOutfitIsNeverSavedAfterANewerOne) {
    std::string saved;
    world.http.Answer("https://api.test/SaveCharacterRequest", [&](const auto& request) {
        // Each request overwrites the last, so at the end this is the body of the newest save. It
        // arrives escaped, hence the Unescape before the ids are looked for.
        saved = engine::Url::Unescape(request.body);
        return engine::HttpResponse{.status = 200, .body = R"({"isSuccess":true})"};
    });
    // It is asked again after a second.
    int asked = 0;
    world.shell.Answer("getCharacterMetaWithRestoreProperties",
                       [&asked](std::span<const engine::ShellValue> values) {
                           // The first question gets "null", which holds the first outfit up; the
                           // second gets its own first argument back. The handler to be called is
                           // the last of the values.
                           const bool isNull = ++asked == 1;
                           values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                               "onGetMetaWithRestoreProperties",
                               {isNull ? "null" : values[0].To<std::string>()});
                           return engine::ShellValue();
                       });
    using Flag = QuveloPropertyFlag;
    outfits.Keep({.pieces = {{Flag::AccessoryHeadwear, "HAT_00"}}, .hasFixedTerms = true}, false);
    world.Run(0.2);
    Tell(qwpb::ET_FreezeDeco, "AccessoryHeadwear", "HAT_00");
    world.Run(0.2);
    // The room has confirmed the hat, but the "null" keeps its save waiting, so the next Keep
    // overtakes it.
    EXPECT_EQ(Saved(), 0);
    outfits.Keep({.pieces = {{Flag::ClothesTop, "TOP_03"}}}, false);
    world.Run(0.2);
    Tell(qwpb::ET_FreezeDeco, "ClothesTop", "TOP_03");
    world.Run(5);
    EXPECT_EQ(asked, 2);
    // The last save carries both pieces: the newer outfit was added to the waiting one, and
    // neither has undone the other.
    EXPECT_TRUE(saved.contains("HAT_00") && saved.contains("TOP_03")) << saved;
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(OutfitTest, WhatIsWornIsSavedOnceTheLineIsBack) {
    world.http.Answer("https://api.test/SaveCharacterRequest",
                      {.failure = engine::HttpResponse::Failure::Connection, .error = "no line"});
    outfits.Keep({.pieces = {{QuveloPropertyFlag::ClothesTop, "TOP_03"}}}, false);
    world.Run(0.2);
    Tell(qwpb::ET_FreezeDeco, "ClothesTop", "TOP_03");
    world.Run(1);
    // This is the attempt that failed.
    EXPECT_EQ(Saved(), 1);
    EXPECT_FALSE(Loading::HasLoading());
    // LookSave still has the piece although the service didn't take it, so the look isn't lost
    // with the failed request.
    EXPECT_EQ(LookSave::Worn()->Get(QuveloPropertyFlag::ClothesTop), "@TOP_03")
        << "the next room would undo it";
    // From here the service answers again. No further Keep follows, so the second request has to
    // be a repetition made without the user.
    world.http.Answer("https://api.test/SaveCharacterRequest", R"({"isSuccess":true})");
    world.Run(10);
    EXPECT_EQ(Saved(), 2);
}

TEST_F(OutfitTest, WhoKeepsWhatTheyWearAnywayDoesNotGoOnTryingIt) {
    world.http.Answer("https://api.test/SaveCharacterRequest", R"({"isSuccess":true})");
    Tell(qwpb::ET_FreezeDeco, "ClothesShoes", "SHO_02");
    // Another room knows nothing of that; its mannequin has the same shoes.
    Tell(qwpb::ET_Decorate, "ClothesShoes", "SHO_02");
    EXPECT_TRUE(decorations.TriesShoes("me"));
    // Empties the list of names, so that the count below begins with the Keep.
    server.Names();
    // Mannequins passes true as well when a visit ends with an outfit. The room is then asked for
    // FreezeDeco, where the tests that pass false expect DecorateAndFreeze.
    outfits.Keep({.pieces = {{QuveloPropertyFlag::ClothesShoes, "SHO_02"}}}, true);
    world.Run(0.2);
    EXPECT_EQ(Asked("FreezeDeco"), 1);
    Tell(qwpb::ET_FreezeDeco, "ClothesShoes", "SHO_02");
    world.Run(1);
    EXPECT_FALSE(decorations.TriesShoes("me"));
    // Two FreezeDeco events came in, but only the second answers a Keep, so there is one save.
    EXPECT_EQ(Saved(), 1);
}

TEST_F(OutfitTest, WhatIsOnlyTriedOnIsSeenByNobodyElseAndGone) {
    world.http.Answer("https://api.test/WishItemListRequest", R"({"isSuccess":true})");
    auto* popup = WorldBasePopup::Create<WorldCoordiPopup>();
    popup->Show({"TOP_03", "BTM_01"});
    auto choice = popup->Ask();
    world.Run(0.5);
    ASSERT_EQ(popup->list->Count(), 2);
    popup->UpdateSelected("TOP_03");
    // Loaded on the avatar by the popup itself, with no event from the room.
    EXPECT_TRUE(Clothes().IsTriedOn(QuveloPropertyFlag::ClothesTop));
    // Something else takes its place.
    popup->TakeAway();
    // Before the world is seen again.
    EXPECT_FALSE(Clothes().IsTriedOn(QuveloPropertyFlag::ClothesTop));
    world.Run(0.5);
    EXPECT_FALSE(choice.Take());
    // Because of the match by beginning, zero here rules out DecorateAndFreeze too.
    EXPECT_EQ(Asked("Decorate"), 0);
}

TEST_F(OutfitTest, WhatTheUserWearsIsKeptInAnotherColour) {
    world.http.Answer("https://api.test/SaveCharacterRequest", R"({"isSuccess":true})");
    Tell(qwpb::ET_FreezeDeco, "ClothesTop", "TOP_03#FF0000");
    server.Names();
    // The same id with another colour has to count as a change. If only "TOP_03" were compared,
    // the piece would seem to be worn already.
    outfits.Keep({.pieces = {{QuveloPropertyFlag::ClothesTop, "TOP_03#0000FF"}}}, false);
    world.Run(0.2);
    EXPECT_EQ(Asked("DecorateAndFreeze"), 1);
    // The event pushed at the start hasn't led to a save either, since no Keep came before it.
    EXPECT_EQ(Saved(), 0);
    Tell(qwpb::ET_FreezeDeco, "ClothesTop", "TOP_03#0000FF");
    world.Run(1);
    EXPECT_EQ(Saved(), 1);
}

TEST(Outfits, WhoGoesHomeWhileTheyLoadFindsThemSaved) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom() && visit.avatar->IsUpToDate(); }));
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    QuveloRuntimeSettings::SetAuthToken("token");
    QuveloAccountUser::Apply(R"({"user":{"userId":"me","characterId":"c"},"hasItems":[]})");
    for (const char* request : {"SaveCharacterRequest", "AccumUserCounterRequest"})
        visit.world.http.Answer(std::string("https://api.test/") + request,
                                R"({"isSuccess":true})");
    // Slow content keeps the shoes loading beyond the two short runs below, so the save is still
    // open when the user leaves the room.
    engine::Slow::Set(engine::Slow::Kind::Content, 2);
    RoomController::Find<Outfits>()->Keep(
        {.pieces = {{QuveloPropertyFlag::ClothesShoes, "SHO_03"}}}, false);
    visit.world.Run(0.2);
    qwpb::DivisionEvent kept;
    kept.set_eventtype(qwpb::ET_FreezeDeco);
    kept.set_sender("me");
    kept.mutable_decoration()->set_category("ClothesShoes");
    kept.mutable_decoration()->set_item("SHO_03");
    visit.Push(kept);
    visit.world.Run(0.2);
    auto isSaved = [&] {
        return std::ranges::any_of(visit.world.http.Requests(), [](const auto& request) {
            return request.url.contains("SaveCharacterRequest");
        });
    };
    EXPECT_FALSE(isSaved());
    Links::OpenWithUrl("quvelo://home", true);
    // The room has to be gone first. Only then does the last check show that the save outlives it.
    ASSERT_TRUE(visit.Until([] { return !RoomController::Present(); }));
    EXPECT_TRUE(visit.Until(isSaved));
}

// --- Mannequins ------------------------------------------------------------------------------------

class MannequinTest : public MapTest {
protected:
    MannequinTest() {
        screen = engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        ShowCatalogue(world, catalogue);
        Begin();
        Come("me", {0, 0, -2});
        Come("ann", {0, 0, 9});
        // The mannequins are placed after both players have come, and the run that follows gives
        // them time to be set up.
        corner = *Place("Mannequins");
        world.Run(0.5);
    }
    // The room's word on where somebody stands, not the user's own request. It reaches
    // Mannequins::Set for either player, and "" as the place means that the user has left.
    void Stand(const std::string& user, const std::string& place) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Mannequin);
        event.set_sender(user);
        event.set_mannequin(place);
        Push(event);
    }

    MasterData::WithTables tables{{"MannequinPackage"}};
    engine::Ref<engine::SceneObject> screen, corner;
    Decorations& decorations = scene.Add<Decorations>();
    Mannequins& mannequins = scene.Add<Mannequins>();
};

TEST_F(MannequinTest, WhoHasGoneIsNotTakenBackByALostCall) {
    corner->Child("Picnic")->Get<WorldMannequinObjectArea>()->OnClick();
    Stand("me", "/Mannequins/Picnic#0");
    world.Run(0.5);
    // A copy of the calls made during the visit, so that they can be answered late, when the user
    // has already cancelled.
    const auto visit = server.calls;
    WorldBasePopup::FindActive<WorldMannequinController>()->OnCancel();
    world.Run(0.5);
    // Only the calls for the place and the clothes are failed with a deadline, which makes
    // AskSurely send them once more.
    for (const auto& call : visit) {
        bool isWish =
            call.path == QWorld::OccupyMannequin.path || call.path == QWorld::Decorate.path;
        if (isWish)
            call.promise.Give(engine::RpcReply{{engine::RpcStatus::DeadlineExceeded, "", {}}, {}});
    }
    server.Names();
    world.Step();
    // One OccupyMannequin and three Decorate, one for each piece on this mannequin. All are
    // repeated with the newest wish: no place and nothing to put on.
    EXPECT_EQ(server.Names().size(), 4U);
    EXPECT_EQ(server.Last(QWorld::OccupyMannequin).mannequin(), "");
    EXPECT_FALSE(server.Last(QWorld::Decorate).equip());
}

TEST_F(MannequinTest, EachVisitorHasAPointAndTheUserTriesAllOfItOn) {
    auto& area = *corner->Child("Picnic")->Get<WorldMannequinObjectArea>();
    EXPECT_EQ(area.GetEmptyPoint(), 0);
    Stand("ann", "/Mannequins/Picnic#0");
    // Point 0 is ann's now, so the click below has to ask for "#1".
    EXPECT_EQ(area.GetEmptyPoint(), 1);
    area.OnClick();
    world.Step();
    EXPECT_EQ(server.Last(QWorld::OccupyMannequin).mannequin(), "/Mannequins/Picnic#1");

    Stand("me", "/Mannequins/Picnic#1");
    world.Run(0.5);
    EXPECT_TRUE(WorldFlags::Is(isMannequinMode));
    EXPECT_TRUE(CharacterSeat::Of("me"));
    // With ann on point 0 and the user on point 1 there is no room left.
    EXPECT_FALSE(area.IsFree());
    auto* panel = WorldBasePopup::FindActive<WorldMannequinController>();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->list->Count(), 3);
    // Nobody has tapped anything: opening the panel tries on all three pieces, and each goes
    // through TryOn to the room.
    EXPECT_EQ(std::ranges::count(server.Names(), "Decorate"), 3);

    // Given up: all of it comes off, and the user goes away.
    panel->OnCancel();
    world.Run(0.5);
    // TakeBack sends one call for each piece. Nothing was tried on before the visit, so each of
    // them takes something off.
    EXPECT_EQ(std::ranges::count(server.Names(), "Decorate"), 3);
    EXPECT_FALSE(server.Last(QWorld::Decorate).equip());
    EXPECT_EQ(server.Last(QWorld::OccupyMannequin).mannequin(), "");
    // Until this event the user is still seated, because Use("") only asks the room to let him go.
    Stand("me", "");
    EXPECT_FALSE(CharacterSeat::Of("me"));
    // One free point is enough: ann still stands on point 0.
    EXPECT_TRUE(area.IsFree());
    Stand("ann", "");
    EXPECT_EQ(area.GetEmptyPoint(), 0);
}

TEST_F(MannequinTest, WhatTheUserWishesForIsMarkedAtTheNextVisit) {
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    world.http.Answer("https://api.test/AddWishItemRequest", R"({"isSuccess":true})");
    auto visit = [this] {
        Stand("me", "/Mannequins/Picnic#0");
        world.Run(0.5);
        return WorldBasePopup::FindActive<WorldMannequinController>();
    };
    visit()->ToggleWish("SHO_02");
    world.Run(0.5);
    // Needed between the visits. Set ignores a place the user already has, so without this no
    // second panel would open.
    Stand("me", "");
    world.Run(0.5);
    EXPECT_TRUE(visit()->Find("SHO_02")->isWish);
}

TEST(WorldMannequinObjectSetting, IsOnShowBetweenItsDatesNineHoursAheadOfUtc) {
    engine::TestWorld world;  // 2024-01-01 00:00 UTC
    struct Case {
        const char *start, *end;
        bool isOnShow;
    };
    // The clock stands at 00:00 UTC, which is 09:00:00 in these dates. The start belongs to the
    // time on show, so 09:00:00 is in and 09:00:01 is still to come. The end doesn't, so 09:00:00
    // is over and 09:00:01 isn't. An empty date sets no limit.
    const Case cases[] = {{"", "", true},
                          {"2024-01-01 09:00:00", "", true},
                          {"2024-01-01 09:00:01", "", false},
                          {"", "2024-01-01 09:00:00", false},
                          {"", "2024-01-01 09:00:01", true}};
    for (const Case& row : cases) {
        WorldMannequinObjectSetting setting;
        setting.startDate = row.start;
        setting.endDate = row.end;
        EXPECT_EQ(setting.IsOnShow(), row.isOnShow) << row.start << " " << row.end;
    }
}

// --- Screens ---------------------------------------------------------------------------------------

TEST_F(ScreenTest, ClothesAreListedWithWhatTheyCost) {
    ShowCatalogue(world, catalogue);
    QuveloAccountUser::Apply(R"({"user":{"coin":500},"hasItems":[{"id":"BTM_01","qty":1}]})");
    // The word of their category is no name.
    QuveloService::hosts().API = "https://api.test";
    world.http.Answer("https://api.test/v2/contents/version", "{}");
    world.http.Answer("https://api.test/properties/CONTENTS_KEYWORD",
                      R"({"json":{"clothes":"Clothes"}})");
    engine::RoutineHandle words = engine::Dispatcher::Start(QuveloKeywords::Initialize());
    ASSERT_TRUE(world.RunUntil([&] { return words.Done(); }));
    auto* popup = WorldBasePopup::Create<WorldCoordiPopup>();
    popup->Show({"TOP_03", "BTM_01", "DRS_00", "SHO_02", "HAT_00", "unknown"});
    popup->Open();
    world.Run(0.7);
    world.Settle();
    // Six ids were given; "unknown" isn't in the catalogue and is left out.
    ASSERT_EQ(popup->list->Count(), 5);
    EXPECT_FALSE(popup->purchaseButton->interactable);
    popup->UpdateSelected("BTM_01");
    // The user owns BTM_01, so there is nothing to pay for.
    EXPECT_EQ(popup->purchaseButtonText->text, "Save");
    popup->UpdateSelected("TOP_03");
    popup->UpdateSelected("DRS_00");
    // The skirt is selected too but already owned. That leaves TOP_03 and DRS_00, whose prices of
    // 60 and 12 go into separate totals.
    EXPECT_EQ(popup->purchaseButtonText->text, "Buy 2");
    EXPECT_EQ(popup->needCoinCountText->text, "60");
    EXPECT_EQ(popup->needVokkCountText->text, "12");
    world.Run(3);
    ExpectLook("module/app/world/outfit", "Clothes");

    popup->Close();
    std::vector<QuveloContent> contents;
    // One piece for coins, one with isVokk and one with a fixed term, so the picture shows each
    // kind of price.
    for (const char* id : {"TOP_03", "DRS_00", "HAT_00"})
        contents.push_back(*QuveloContents::FindContent(id));
    BuyMannequinItemPopup::Ask(contents, true);
    world.Run(0.7);
    world.Settle();
    ExpectLook("module/app/world/outfit", "Buy");
}

TEST_F(ScreenTest, ClothesAreThereBeforeASilentServiceHasToldWhatIsWishedFor) {
    ShowCatalogue(world, catalogue);
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    // Held requests neither succeed nor fail, so the list has to be filled without waiting for
    // them.
    world.http.Hold();
    auto* clothes = WorldBasePopup::Create<WorldCoordiPopup>();
    clothes->Show({"TOP_03", "BTM_01"});
    clothes->Open();
    world.Run(0.5);
    EXPECT_EQ(clothes->list->Count(), 2);
    EXPECT_FALSE(Loading::HasLoading());
    clothes->Close();
    world.Run(0.5);
    // Nobody knows yet whether there are outfits.
    auto* saved = WorldBasePopup::Create<WorldCoordiCollectionPopup>();
    saved->Open();
    world.Run(0.5);
    // The list is empty here too, but its text must not say that there are no outfits while the
    // answer is pending.
    EXPECT_EQ(saved->list->empty->Get<WhyEmpty>()->text->text, "Just a moment");
}

TEST_F(ScreenTest, SavedOutfitsAreChosenByTheirPictures) {
    ShowCatalogue(world, catalogue);
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    QuveloAccountUser::Apply(R"({"user":{"userId":"me"}})");
    world.http.Answer("https://api.test/CharacterCoordiListRequest",
                      R"({"isSuccess":true,"coordiList":[
        {"coordiPic":"clothes/OUTFIT_1","coordi":{"items":["TOP_03","SHO_02"],"colors":[
            {"property":"clothestop","color":"000000"},{"property":"ClothesTop","color":"FF0000"}]}},
        {"coordiPic":"clothes/OUTFIT_2","coordi":{"items":["HAT_00"]}}]})");
    auto* popup = WorldBasePopup::Create<WorldCoordiCollectionPopup>();
    auto choice = popup->Ask();
    world.Run(0.7);
    EXPECT_FALSE(popup->equipButton->interactable);
    // Half an outfit would take the rest off.
    world.shell.Answer("isNullContent", true);
    // The shell doesn't know the contents and its search brings back an empty text, so the pieces
    // of the first outfit can't be found.
    world.shell.Answer("onFindContentsJson", [](std::span<const engine::ShellValue> values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onFindContentsJson",
                                                                             {""});
        return engine::ShellValue();
    });
    popup->list->Choose(0);
    world.Run(0.5);
    EXPECT_FALSE(popup->equipButton->interactable);
    // The failed choice is dropped altogether, not merely left without a button.
    EXPECT_EQ(popup->list->Chosen(), -1);
    world.Run(3);
    world.shell.Answer("isNullContent", false);
    // Its time is over.
    popup->list->Choose(1);
    world.Run(0.1);
    EXPECT_FALSE(popup->equipButton->interactable);
    // The same outfit that failed before. It has to be looked up anew, as the contents can be
    // found by now.
    popup->list->Choose(0);
    world.Run(3);
    world.Settle();
    ExpectLook("module/app/world/outfit", "Outfits");
    popup->OnConfirm();
    world.Run(0.5);
    auto outfit = choice.Take();
    ASSERT_TRUE(outfit);
    // Two colours are given for the top, and the result has the later one, FF0000. The shoes have
    // none, so their id stays without "#".
    EXPECT_EQ(outfit->pieces,
              (std::vector<Outfit::Piece>{{QuveloPropertyFlag::ClothesTop, "TOP_03#FF0000"},
                                          {QuveloPropertyFlag::ClothesShoes, "SHO_02"}}));
}

}  // namespace
}  // namespace QuveloWorld
