/*
 * Keeps what each user has rescued and answers the requests that read or change it. The state is a
 * Rescuer noted on the user, which every handler fetches through Rescuer::Of. Clearing sections
 * moves a save point and pays coins; reaching the goal raises the clear count, which in turn opens
 * the next area and makes mileage rewards due. Coins are spent on levels, and the ridden animal is
 * copied into the member's player record whenever it changes.
 */
#include "servers/room/Rankings.h"

using RoomEvents::Event;

namespace {

/// The areas of the built-in map: their sections, and the animal that waits at the end.
struct Area {
    std::string_view key;
    // StepOf reads a single digit, so no request could reach the goal of an area with more than 9
    // sections.
    int sections;
    std::string_view animal;
};
// The order counts: an area opens once the one before it has been cleared, and the first is open
// from the start.
constexpr Area areas[] = {{"Area_1", 5, "animal_giraffe"}, {"Area_2", 5, "animal_turtle"}};
constexpr int coinsForSection = 10;
constexpr int coinsForGoal = 100;
/// How often an area is cleared for a reward, and what that is.
struct Mileage {
    // Area and clears together pick a row. The clears are also the step that a request names and
    // the mark kept in mileagestep.
    std::string_view area;
    int clears;
    int coins;
};
constexpr Mileage mileage[] = {{"Area_1", 1, 50},
                               {"Area_1", 3, 100},
                               {"Area_1", 5, 200},
                               {"Area_2", 1, 80},
                               {"Area_2", 3, 150}};
/// What the next level costs.
constexpr int prices[] = {0, 100, 200};

/// What somebody has rescued. It outlives the room.
struct Rescuer {
    int coins = 0;
    std::map<std::string, qwpb::AnimalRescueClearInfo> areas;
    // From the animal's id to its level, which begins at 1.
    std::map<std::string, int> animals;
    // Holds its own copy of the level, so a level-up has to change both. An empty id means that
    // nobody is ridden.
    qwpb::EquipAnimal ridden;
    // Over all areas together, unlike the clearcnt of each; this total goes to the rankings.
    int clears = 0;

    /// Nobody can open an area that isn't told of.
    Rescuer() {
        // The member of the same name hides the table, hence the leading colons.
        for (const Area& area : ::areas) {
            auto& info = areas[std::string(area.key)];
            info.set_area(std::string(area.key));
            info.set_section("Section_1");
        }
    }
    static Rescuer& Of(const Rooms::Member& member) { return member.user->Note<Rescuer>(); }
};

// "Section_3" gives 3. Anything else, such as "Section_12" or "Section_0", gives 0, which lies
// below every save point and so changes nothing in Clear.
int StepOf(const std::string& section) {
    std::string number = section.starts_with("Section_") ? section.substr(8) : "";
    return number.size() == 1 && number[0] >= '1' && number[0] <= '9' ? number[0] - '0' : 0;
}

// Adds the amount and reports both numbers: with 30 coins and an amount of 100, cash is 130 and
// changedcash is 100.
qwpb::CashItem PayRescue(Rescuer& rescuer, int amount) {
    rescuer.coins += amount;
    qwpb::CashItem cash;
    cash.set_cashid("rescue_coin");
    cash.set_cash(rescuer.coins);
    cash.set_changedcash(amount);
    return cash;
}

// The caller has checked that the area is open. In an area of five sections, going one by one,
// steps 2, 3 and 4 pay 10 each and step 5 pays 100, so a run brings 130; step 1 is the starting
// save point and pays nothing. Without progress the response stays as it was.
void Clear(Rooms& rooms, const Rooms::Member& member, const Area& area, int step,
           qwpb::ResClearAnimalRescue& response) {
    Rescuer& rescuer = Rescuer::Of(member);
    auto& info = rescuer.areas[std::string(area.key)];
    int reached = StepOf(info.section());
    // With five sections the goal counts from save point 4, as 4 + 1 is 5; from save point 3 it is
    // ignored.
    if (step >= area.sections) {
        // From the last save point on.
        if (reached + 1 < area.sections) return;
        // The next run starts over, so its sections pay again.
        info.set_section("Section_1");
        info.set_clearcnt(info.clearcnt() + 1);
        Rankings::Report(rooms, member, Rankings::Game::Rescue, ++rescuer.clears);
        *response.mutable_cash() = PayRescue(rescuer, coinsForGoal);
        std::string animal(area.animal);
        // Later clears must not set an animal that has gained levels back to 1.
        if (rescuer.animals.contains(animal)) return;
        rescuer.animals[animal] = 1;
        response.mutable_item()->mutable_changed()->set_item(animal);
        response.mutable_item()->mutable_changed()->set_count(1);
    } else if (step > reached) {
        // Moving the save point along with the payment keeps a repeated request from being paid
        // twice.
        info.set_section("Section_" + std::to_string(step));
        *response.mutable_cash() = PayRescue(rescuer, coinsForSection);
    }
}

const ServerFeature rescue([](Rooms& rooms) {
    // The rescuer outlives the room but the player record has to be filled again on each coming.
    rooms.OnComing([](Rooms::Member& member) {
        *member.player.mutable_equipanimalrescue() = Rescuer::Of(member).ridden;
    });
    rooms.On(QWorld::GetRescueAnimalUserInfo, [](const Rooms::Member& member, const auto&) {
        const Rescuer& rescuer = Rescuer::Of(member);
        qwpb::ResGetAnimalRescueUserInfo response;
        *response.mutable_equipanimal() = rescuer.ridden;
        response.set_coin(rescuer.coins);
        for (const auto& [key, info] : rescuer.areas) *response.add_areainfo() = info;
        for (const auto& [animal, level] : rescuer.animals) {
            response.add_animals()->set_id(animal);
            // The last element is the one that the line above has added.
            response.mutable_animals()->rbegin()->set_level(level);
        }
        return response;
    });
    rooms.On(QWorld::ClearRescueAnimal, [&rooms](const Rooms::Member& member,
                                                 const qwpb::ReqClearAnimalRescue& request) {
        qwpb::ResClearAnimalRescue response;
        Rescuer& rescuer = Rescuer::Of(member);
        const Area* area = std::ranges::find(areas, request.area(), &Area::key);
        // Area_2 needs a clear of Area_1. The tests stand in this order so that neither the end
        // nor the place before the first area is read.
        bool isOpen = area != std::end(areas) &&
                      (area == areas || rescuer.areas[std::string((area - 1)->key)].clearcnt() > 0);
        if (!isOpen) return response;
        // The area's state is sent back even if the step brought nothing, so the client learns
        // which save point counts.
        Clear(rooms, member, *area, StepOf(request.section()), response);
        *response.mutable_areainfo() = rescuer.areas[request.area()];
        return response;
    });
    rooms.On(QWorld::EquipRescueAnimal, [&rooms](Rooms::Member& member,
                                                 const qwpb::ReqEquipAnimal& request) {
        Rescuer& rescuer = Rescuer::Of(member);
        auto animal = rescuer.animals.find(request.animalid());
        // Asking for the animal that is already ridden means getting off. This has to be compared
        // before the id is cleared below.
        bool getsOff = rescuer.ridden.animalid() == request.animalid();
        rescuer.ridden.Clear();
        if (animal != rescuer.animals.end() && !getsOff) {
            rescuer.ridden.set_animalid(animal->first);
            rescuer.ridden.set_level(animal->second);
        }
        *member.player.mutable_equipanimalrescue() = rescuer.ridden;
        qwpb::DivisionEvent event = Event(qwpb::ET_ChangeAnimalRescueEquip, member.account);
        *event.mutable_equipanimal()->mutable_equipanimal() = rescuer.ridden;
        rooms.Tell(event);
        return qwpb::ResEquipAnimal();
    });
    rooms.On(QWorld::LevelUpRescueAnimal,
             [&rooms](Rooms::Member& member, const qwpb::ReqLevelUpAnimalRescue& request)
                 -> Rooms::Result<qwpb::ResLevelUpAnimalRescue> {
                 Rescuer& rescuer = Rescuer::Of(member);
                 auto animal = rescuer.animals.find(request.animalid());
                 // The level is the index of the price for the next one: from 1 to 2 costs 100,
                 // from 2 to 3 costs 200. Level 3 equals the size of the table and is the last.
                 // The size is tested before the price is read.
                 bool canPay = animal != rescuer.animals.end() &&
                               size_t(animal->second) < std::size(prices) &&
                               rescuer.coins >= prices[animal->second];
                 if (!canPay) return engine::Error{"30000", engine::RpcStatus::Unknown};
                 // Takes the price at the old level and raises the level afterwards.
                 rescuer.coins -= prices[animal->second++];
                 if (rescuer.ridden.animalid() == animal->first) {
                     rescuer.ridden.set_level(animal->second);
                     *member.player.mutable_equipanimalrescue() = rescuer.ridden;
                 }
                 qwpb::DivisionEvent event =
                     Event(qwpb::ET_LevelUpAnimalRescueAnimal, member.account);
                 event.mutable_levelupequipanimal()->set_animalid(animal->first);
                 event.mutable_levelupequipanimal()->set_level(animal->second);
                 rooms.Tell(event);
                 qwpb::ResLevelUpAnimalRescue response;
                 response.set_animalid(animal->first);
                 response.set_level(animal->second);
                 response.set_coin(rescuer.coins);
                 return response;
             });
    rooms.On(QWorld::GetAnimalRescueMileageReward,
             [](const Rooms::Member& member, const qwpb::ReqGetMileageReward& request) {
                 qwpb::ResGetMileageReward response;
                 auto& known = Rescuer::Of(member).areas;
                 auto found = known.find(request.area());
                 // Looking up with find keeps an unknown area from being added to the map.
                 if (found == known.end()) return response;
                 auto& info = found->second;
                 auto reward = std::ranges::find_if(mileage, [&](const Mileage& each) {
                     return each.area == request.area() && each.clears == request.step();
                 });
                 // Each step is paid once. After three clears of Area_1 steps 1 and 3 are due,
                 // while step 5 has to wait for the fifth clear.
                 bool isDue = reward != std::end(mileage) && info.clearcnt() >= reward->clears &&
                              std::ranges::count(info.mileagestep(), reward->clears) == 0;
                 if (isDue) {
                     info.add_mileagestep(reward->clears);
                     *response.mutable_cash() = PayRescue(Rescuer::Of(member), reward->coins);
                 }
                 *response.mutable_step() = info.mileagestep();
                 return response;
             });
});

}  // namespace
