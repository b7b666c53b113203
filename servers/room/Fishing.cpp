/*
 * Runs fishing in a room: a member takes a spot, sets rod and bait, hooks a fish, lands or loses
 * it and shows it, and the room is told of each step. The Angler note holds how far somebody has
 * come, and Step carries the plain transitions between its states. Getting ready, judging the
 * catch and standing up have handlers of their own. A landed fish usually goes into Catches, which
 * stays with the user; the book's handlers read it to show pages and to pay each reward once.
 */
#include <algorithm>
#include <optional>

#include "engine/base/Random.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Purse.h"

using engine::Error;
using engine::RpcStatus;
using RoomEvents::Event;

namespace {

/// What swims in the ponds of the built-in content, with its length in centimetres.
struct Species {
    const char* key;
    double least;
    double most;
    /// How often it bites, compared with the others, and on which bait twice as often.
    int rate;
    const char* bait;
};
constexpr Species fishes[] = {{"fish_minnow", 6, 14, 30, "QW_ITEM_PASTEBAIT"},
                              {"fish_goldfish", 12, 30, 22, "QW_ITEM_PASTEBAIT"},
                              {"fish_perch", 18, 40, 18, "QW_ITEM_WORMBAIT"},
                              {"fish_carp", 25, 70, 14, "QW_ITEM_PASTEBAIT"},
                              {"fish_pike", 45, 110, 8, "QW_ITEM_WORMBAIT"},
                              {"fish_clownfish", 8, 18, 8, "QW_ITEM_LUREBAIT"},
                              {"fish_moonfish", 40, 90, 2, "QW_ITEM_LUREBAIT"},
                              {"fish_boot", 25, 30, 6, ""}};
// In rising order: Bite picks by index, and the grade reward finds its coins by the same place.
constexpr const char* grades[] = {"bronze", "silver", "gold"};
constexpr const char* usualRod = "QW_ITEM_BAMBOOROD";
constexpr const char* treasure = "item_stars";

// Draws a species by weight: the fish divide the total into stretches as long as their weights,
// and the draw is reduced fish by fish until it falls within one. With paste bait the weights are
// 60, 44, 18, 28, 8, 8, 2 and 6, together 174. A draw of 110 leaves 50 after the minnow and 6
// after the goldfish, so a perch bites.
qwpb::FishSpecies Bite(const std::string& bait) {
    auto weigh = [&](const Species& fish) { return bait == fish.bait ? fish.rate * 2 : fish.rate; };
    int total = 0;
    for (const Species& fish : fishes) total += weigh(fish);
    int left = engine::Random::Range(0, total);
    const Species* chosen = fishes;
    while (left >= weigh(*chosen)) left -= weigh(*chosen++);
    // Large ones are rare.
    double share = std::pow(double(engine::Random::Range(0.0F, 1.0F)), 2.0);
    qwpb::FishSpecies told;
    told.set_species(chosen->key);
    // The same share decides size and grade. A draw of 0.7 is squared to 0.49, which makes a perch
    // 18 + 22 * 0.49 = 28.78 centimetres long and silver. Gold needs a share above 0.75, so a draw
    // above about 0.87.
    told.set_size(chosen->least + (chosen->most - chosen->least) * share);
    told.set_grade(grades[share > 0.75 ? 2 : share > 0.35 ? 1 : 0]);
    return told;
}

/// Somebody at a spot.
struct Angler {
    // Goes from None to Ready, Set, Game, Show and back to Ready. Set can also fall back to Ready,
    // and StandUp returns to None from anywhere.
    qwpb::FishingPlayerStatus status = qwpb::FSP_None;
    // Empty for who isn't fishing. ReadyFishing compares it across the room, so clearing it is
    // what frees the spot.
    std::string spot;
    std::string rod;
    std::string bait;
    // Drawn when the game starts and kept until it is judged, so the result names the same fish
    // that the room was told of.
    qwpb::FishSpecies hooked;
    /// By the server's clock.
    double since = 0;
};

/// What somebody has caught; it outlives the room.
struct Catches {
    // By species key. An entry keeps the largest size and each grade once, with a mark when the
    // grade's reward was paid.
    std::map<std::string, qwpb::Collection> fish;
    // Numbers of the pages whose reward was paid.
    std::set<int32_t> pages;

    static Catches& Of(const Rooms::Member& member) { return member.user->Note<Catches>(); }
    /// Writes it into the collection, and into the result what is new there.
    void Collect(qwpb::FishingResult& result) {
        const qwpb::FishSpecies& species = result.species();
        qwpb::Collection& entry = fish[species.species()];
        // Both flags compare the catch with what was there, so they are set before the entry
        // changes. A first fish finds no item and size 0, and counts as new and as larger.
        result.set_newfish(entry.item().empty());
        result.set_updatesize(species.size() > entry.size());
        entry.set_item(species.species());
        entry.set_size(std::max(entry.size(), species.size()));
        const auto& had = entry.grade();
        // A grade that is there already isn't added again: a second entry would lack the mark of
        // the paid reward, and the reward could be had twice.
        bool isNew = std::ranges::none_of(
            had, [&](const auto& grade) { return grade.grade() == species.grade(); });
        result.set_newgrade(isNew);
        if (isNew) entry.add_grade()->set_grade(species.grade());
    }
};

Error Refused(const char* why) { return {why, RpcStatus::FailedPrecondition}; }

/// A step that the whole room hears of, allowed in one state only. `take` changes the angler and fills the event.
template <typename Request, typename Response>
void Step(Rooms& rooms, const ServiceCall<Request, Response>& call, qwpb::EventType kind,
          qwpb::FishingPlayerStatus from, qwpb::FishingPlayerStatus to,
          std::type_identity_t<
              std::function<void(Rooms::Member&, Angler&, const Request&, qwpb::DivisionEvent&)>>
              take) {
    // All but the rooms is captured by value, because the handler runs after Step has returned.
    rooms.On(call,
             [&rooms, kind, from, to, take](Rooms::Member& member,
                                            const Request& request) -> Rooms::Result<Response> {
                 auto& angler = member.Note<Angler>();
                 // Who asks again since the answer was lost has had the event.
                 if (angler.status == to && from != to) return Response();
                 if (angler.status != from) return Refused("not now");
                 qwpb::DivisionEvent event = Event(kind, member.account);
                 angler.status = to;
                 // The event's own time, which Judge later measures the game from.
                 angler.since = event.ts();
                 // Runs before the room is told, so what it writes into the event goes out with
                 // it. It may also change the angler, which is why the player's info is filled
                 // only afterwards.
                 take(member, angler, request, event);
                 auto& info = *member.player.mutable_fishingplayer();
                 info.set_spot(angler.spot);
                 info.set_status(to);
                 rooms.Tell(event);
                 return Response();
             });
}

// Decides what the hooked fish brings. The device's claim counts only when at least a second has
// passed since the game began: after 0.8 seconds the fish is lost, whatever was claimed. A draw of
// 0 then gives a star and leaves the book as it was, 1 and 2 collect the fish and pay 20 coins,
// and higher ones only collect it.
qwpb::FishingResult Judge(const Rooms::Member& member, const Angler& angler, bool claimsSuccess) {
    // Nobody lands one so soon.
    constexpr double least = 1;
    qwpb::FishingResult result;
    *result.mutable_species() = angler.hooked;
    result.set_success(claimsSuccess && Rooms::Now() - angler.since >= least);
    if (!result.success()) return result;
    Catches& catches = Catches::Of(member);
    int luck = engine::Random::Range(0, 10);
    if (luck == 0) {
        *result.mutable_item() = Give(member, treasure, 1);
        return result;
    }
    catches.Collect(result);
    constexpr int coins = 20;
    if (luck <= 2) *result.mutable_cash() = Pay(member, "coin", coins);
    return result;
}

// Ends fishing from any state. It also runs on a reset, for members who may not be fishing at all;
// those return early, so that no event is told for them.
void StandUp(Rooms& rooms, Rooms::Member& member) {
    auto& angler = member.Note<Angler>();
    if (angler.status == qwpb::FSP_None) return;
    qwpb::DivisionEvent event = Event(qwpb::ET_EndFishing, member.account);
    event.mutable_endfishing()->set_playerid(member.account);
    event.mutable_endfishing()->set_fishingspot(angler.spot);
    event.mutable_endfishing()->set_rod(angler.rod);
    // Comes after the event is filled, which takes the spot and the rod from the angler. It also
    // frees the spot for others.
    angler = {};
    member.player.clear_fishingplayer();
    rooms.Tell(event);
    rooms.EndBusy(member, qwpb::RoomPlayer_Busy_B_Fishing);
}

// --- The book --------------------------------------------------------------------------------------

/// What a page's last fish brings, and which fish are on it.
struct Page {
    int32_t number;
    std::vector<std::string> fish;
};
// The keys must match those in `fishes`. A page is full when Catches has an entry for each key, so
// one that no fish bears would put the page's reward out of reach.
const Page pages[] = {{1, {"fish_minnow", "fish_goldfish", "fish_carp", "fish_perch", "fish_boot"}},
                      {2, {"fish_pike", "fish_clownfish", "fish_moonfish"}}};

// Null for another section or an unknown number, so callers must test the result first.
const Page* FindPage(const std::string& section, int32_t number) {
    const Page* page = std::ranges::find(pages, number, &Page::number);
    return section == "fishing" && page != std::end(pages) ? page : nullptr;
}

const ServerFeature book([](Rooms& rooms) {
    rooms.On(QWorld::GetCollection,
             [](Rooms::Member& member, const qwpb::ReqGetCollection& request) {
                 Catches& catches = Catches::Of(member);
                 qwpb::ResGetCollection response;
                 const Page* page = FindPage(request.section(), request.page());
                 if (!page) return response;
                 for (const std::string& fish : page->fish) {
                     // Asks with contains first, because operator[] would add an empty entry for a
                     // fish that was never caught, and the page reward would then count it.
                     if (catches.fish.contains(fish)) *response.add_col() = catches.fish[fish];
                 }
                 response.set_pagereward(catches.pages.contains(page->number));
                 return response;
             });
    rooms.On(QWorld::GetCollectionGradeReward,
             [](Rooms::Member& member, const qwpb::ReqGetCollectionGradeReward& request)
                 -> Rooms::Result<qwpb::ResGetCollectionGradeReward> {
                 Catches& catches = Catches::Of(member);
                 auto fish = catches.fish.find(request.item());
                 if (fish == catches.fish.end())
                     return Error{ServerCodes::rewardNotDue, RpcStatus::Unknown};
                 for (auto& grade : *fish->second.mutable_grade()) {
                     // Passes over other grades and paid ones, so a second request for the same
                     // grade runs out of the loop and gets the error below.
                     if (grade.grade() != request.grade() || grade.reward()) continue;
                     grade.set_reward(true);
                     constexpr int coins[] = {10, 30, 100};
                     // Bronze is 0, silver 1 and gold 2, so gold brings 100 coins. The grade is
                     // always found, as Collect stores only what Bite took from this table.
                     auto place = std::ranges::find(grades, grade.grade()) - std::begin(grades);
                     qwpb::ResGetCollectionGradeReward response;
                     *response.mutable_cash() = Pay(member, "coin", coins[place]);
                     return response;
                 }
                 return Error{ServerCodes::rewardNotDue, RpcStatus::Unknown};
             });
    rooms.On(QWorld::GetCollectionPageReward,
             [](Rooms::Member& member, const qwpb::ReqGetCollectionPageReward& request)
                 -> Rooms::Result<qwpb::ResGetCollectionPageReward> {
                 Catches& catches = Catches::Of(member);
                 const Page* page = FindPage(request.section(), request.page());
                 // The null test comes first, since all_of reads the page.
                 bool isFull = page && std::ranges::all_of(page->fish, [&](const auto& fish) {
                                   return catches.fish.contains(fish);
                               });
                 if (!isFull) return Error{ServerCodes::rewardNotDue, RpcStatus::Unknown};
                 // The insertion tells whether the number was new, so it tests and marks in one
                 // step, before anything is paid.
                 if (!catches.pages.insert(page->number).second) {
                     return Error{ServerCodes::rewardTaken, RpcStatus::Unknown};
                 }
                 qwpb::ResGetCollectionPageReward response;
                 if (page->number == 1) {
                     *response.mutable_cash() = Pay(member, "coin", 100);
                     return response;
                 }
                 constexpr int stars = 5;
                 *response.mutable_item() = Give(member, treasure, stars);
                 return response;
             });
});

// --- At the water ----------------------------------------------------------------------------------

const ServerFeature fishing([](Rooms& rooms) {
    rooms.On(QWorld::ReadyFishing,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResReadyFishing> {
                 auto& angler = member.Note<Angler>();
                 const std::string& spot = request.fishingspot();
                 // The member's own spot is left out, so he can ask for it again.
                 bool isTaken = std::ranges::any_of(rooms.In(member.room), [&](auto* each) {
                     return each != &member && each->template Note<Angler>().spot == spot;
                 });
                 constexpr size_t longest = 200;
                 if (spot.empty() || spot.size() > longest || isTaken || member.watches) {
                     return Refused("taken");
                 }
                 // Replaces the whole angler, so no bait or fish from before remains. The usual
                 // rod stands until SetFishing names another.
                 angler = {.status = qwpb::FSP_Ready, .spot = spot, .rod = usualRod};
                 qwpb::DivisionEvent event = Event(qwpb::ET_ReadyFishing, member.account);
                 auto& told = *event.mutable_readyfishing();
                 told.set_playerid(member.account);
                 told.set_fishingspot(spot);
                 told.set_rod(angler.rod);
                 auto& info = *member.player.mutable_fishingplayer();
                 info.set_spot(spot);
                 info.set_status(angler.status);
                 *info.mutable_readyfishing() = told;
                 rooms.Tell(event);
                 // Lasts until StandUp ends it; the steps in between leave it alone.
                 rooms.SetBusy(member, qwpb::RoomPlayer_Busy_B_Fishing);
                 return qwpb::ResReadyFishing();
             });
    Step(rooms, QWorld::SetFishing, qwpb::ET_SettingFishing, qwpb::FSP_Ready, qwpb::FSP_Set,
         [](auto& member, Angler& angler, const qwpb::ReqSetFishing& request, auto& event) {
             angler.rod = request.rod();
             angler.bait = request.bait();
             // Drawn once on the server, so the whole room gets the same value.
             event.mutable_setfishing()->set_bite(engine::Random::Range(4, 9));
             event.mutable_setfishing()->set_rod(angler.rod);
             *member.player.mutable_fishingplayer()->mutable_setfishing() = event.setfishing();
         });
    // Costs no bait, since that is taken only when the game starts.
    Step(rooms, QWorld::CancelSetFishing, qwpb::ET_CancelSetFishing, qwpb::FSP_Set, qwpb::FSP_Ready,
         [](auto& member, Angler& angler, const auto&, auto& event) {
             event.mutable_cancelfishing();
             member.player.mutable_fishingplayer()->mutable_readyfishing()->set_rod(angler.rod);
         });
    // The fish is settled here, before the device reports how the game went. One bait is taken
    // now, so a lost fish costs it too.
    Step(rooms, QWorld::StartFishingGame, qwpb::ET_StartFishingMiniGame, qwpb::FSP_Set,
         qwpb::FSP_Game, [](auto& member, Angler& angler, const auto&, auto& event) {
             angler.hooked = Bite(angler.bait);
             auto& told = *event.mutable_startminigame();
             *told.mutable_species() = angler.hooked;
             told.set_rod(angler.rod);
             *told.mutable_item() = Give(member, angler.bait, -1);
             *member.player.mutable_fishingplayer()->mutable_startminigame() = told;
         });
    // The device says whether it has landed the fish; the server only sees how long that took.
    rooms.On(QWorld::EndFishingGame,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResEndFishingGame> {
                 auto& angler = member.Note<Angler>();
                 // Judged already: a repeated request gets its answer without a second draw,
                 // payment or event.
                 if (angler.status == qwpb::FSP_Show) return qwpb::ResEndFishingGame();
                 if (angler.status != qwpb::FSP_Game) return Refused("no fish");
                 qwpb::DivisionEvent event = Event(qwpb::ET_EndFishingMiniGame, member.account);
                 auto& told = *event.mutable_endminigame();
                 *told.mutable_rt() = Judge(member, angler, request.success());
                 told.set_rod(angler.rod);
                 // Follows a lost fish as well as a landed one, so EndFishingShow leads back to
                 // Ready in both cases.
                 angler.status = qwpb::FSP_Show;
                 auto& info = *member.player.mutable_fishingplayer();
                 info.set_status(angler.status);
                 *info.mutable_endminigame() = told;
                 rooms.Tell(event);
                 return qwpb::ResEndFishingGame();
             });
    // The angler keeps his spot and stays busy, so he can set the rod again without taking a place
    // anew.
    Step(rooms, QWorld::EndFishingShow, qwpb::ET_EndFishingShow, qwpb::FSP_Show, qwpb::FSP_Ready,
         [](auto& member, Angler& angler, const auto&, auto& event) {
             event.mutable_endfishingshow()->set_rod(angler.rod);
             member.player.mutable_fishingplayer()->mutable_readyfishing()->set_rod(angler.rod);
         });
    // Answers in the same way when the member isn't fishing, as StandUp then does nothing.
    rooms.On(QWorld::EndFishing, [&rooms](Rooms::Member& member, const auto&) {
        StandUp(rooms, member);
        return qwpb::ResEndFishing();
    });
    rooms.OnReset([&rooms](Rooms::Member& member) { StandUp(rooms, member); });
});

}  // namespace
