/*
 * Times runs over a jumping course by the server's clock and pays for them. A room's owner chooses
 * the course, a start is stored in the user's Trainee, and End turns it into milliseconds for
 * Judge. Judge updates the user's record and the world record, pays new stars and lets Count move
 * the week's quests on. Quest rewards are asked for separately, first for each quest and then for
 * the whole group.
 */
#include <algorithm>
#include <cmath>
#include <optional>

#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/JumpUser.h"
#include "servers/room/Purse.h"

using engine::Error;
using engine::RpcStatus;
using RoomEvents::Event;

namespace {

constexpr const char* map = "map/Game_JumpTraining";

/// The courses of the built-in content: each star pays once.
struct Course {
    std::string_view key;
    /// For bronze it is enough to arrive.
    double silver;
    double gold;
};
constexpr Course courses[] = {{"blue_1", 18, 12}, {"blue_2", 14, 9}, {"red_1", 20, 13}};
// For bronze, silver and gold, in the order in which Judge tries the stars.
constexpr int coins[] = {10, 20, 50};
/// Nobody gets there so soon without cheating.
constexpr int64_t leastMilliseconds = 3000;

/// The week's quests: clears of a course, or one in so many seconds.
struct Quest {
    std::string_view id;
    std::string_view course;
    int clears;
    double seconds;
    int coins;
};
// With clears above 0 a quest counts each run of its course, however slow; with 0 it takes a
// single run within its seconds. So train_1 needs three clears of blue_1, and train_2 one of
// blue_2 in at most 60 seconds.
constexpr Quest quests[] = {{"train_1", "blue_1", 3, 0, 30}, {"train_2", "blue_2", 0, 60, 60}};
constexpr const char* group = "week_1";
constexpr int coinsForAll = 200;

struct Best {
    std::string user;
    int64_t milliseconds = 0;
};
/// Which course a room has.
struct Chosen {
    // The first course, blue_1, until the owner chooses another.
    std::string_view course = courses[0].key;
};
/// Of a user. It outlives the room.
struct Trainee {
    // Set only while a run is going on; End and a change of course clear it.
    std::optional<double> start;
    /// Of the last run, for who asks again since the answer was lost.
    std::optional<qwpb::ResEndJumpPractice> outcome;
    // The keys are views into `courses`, whose text lasts as long as the program, so they stay
    // valid when the room is gone.
    std::map<std::string_view, qwpb::JumpPracticeUserInfo> records;
    qwpb::JumpTrainingQuestInfo quests;

    static Trainee& Of(const Rooms::Member& member) { return member.user->Note<Trainee>(); }
};

// Kept with the rooms as a whole and not in one of them, so runs in different rooms compete for
// the same record.
std::map<std::string_view, Best>& WorldRecords(Rooms& rooms) {
    return rooms.notes.Note<std::map<std::string_view, Best>>();
}

template <typename Event>
void Describe(Rooms& rooms, std::string_view course, Event& event) {
    // Adds an empty entry for a course that nobody has finished, which is then told with no name
    // and a time of 0.
    const Best& best = WorldRecords(rooms)[course];
    event.set_maplevel(std::string(course));
    event.set_worldrecordusername(best.user);
    event.set_worldrecodetime(best.milliseconds);
    event.set_seasoncleartime(Rooms::EndOf(Rooms::week));
}

qwpb::DivisionEvent Announce(Rooms& rooms, const Rooms::Member& member) {
    qwpb::DivisionEvent event = Event(qwpb::ET_JumpPracticeMap, member.account);
    Describe(rooms, rooms.Of(member).Note<Chosen>().course, *event.mutable_jumppractice());
    return event;
}

// --- Quests ----------------------------------------------------------------------------------------

qwpb::JumpTrainingQuestInfo& QuestsOf(Trainee& user) {
    // A new user's reset time is 0, so his list is filled in the same way as after the end of a
    // week. Clearing also drops the counts and the marks of paid rewards; callers must come
    // through here, or they would see last week's.
    if (Rooms::Now() < user.quests.seasoncleartime()) return user.quests;
    user.quests.Clear();
    user.quests.set_groupid(group);
    user.quests.set_seasoncleartime(Rooms::EndOf(Rooms::week));
    for (const Quest& quest : quests)
        user.quests.add_questlist()->set_questid(std::string(quest.id));
    return user.quests;
}

// At least one clear is needed, also where the table says 0: train_2 is done at a count of 1.
bool IsClear(const Quest& quest, int count) { return count >= std::max(quest.clears, 1); }

void Count(Rooms& rooms, Rooms::Member& member, std::string_view course, double seconds) {
    Trainee& user = Trainee::Of(member);
    for (qwpb::JumpTrainingQuest& told : *QuestsOf(user).mutable_questlist()) {
        // Always found, because QuestsOf fills the list from the same table.
        const Quest& quest = *std::ranges::find(quests, told.questid(), &Quest::id);
        bool counts = quest.course == course && (quest.clears > 0 || seconds <= quest.seconds);
        // A finished quest stops counting, so train_1 stays at 3 and sends no more events.
        if (!counts || IsClear(quest, told.cnt())) continue;
        told.set_cnt(told.cnt() + 1);
        qwpb::DivisionEvent event = Event(qwpb::ET_ChangeJumpPracticeQuestStatus, member.account);
        *event.mutable_changejumpqueststatus()->mutable_quest() = told;
        rooms.TellOnly(member.account, event);
    }
}

const ServerFeature weeklyQuests([](Rooms& rooms) {
    rooms.On(QWorld::GetJumpTrainingQuest, [](Rooms::Member& member, const auto&) {
        qwpb::ResGetJumpTrainingQuest response;
        *response.mutable_quest() = QuestsOf(Trainee::Of(member));
        return response;
    });
    rooms.On(QWorld::GetJumpTrainingQuestReward,
             [](Rooms::Member& member,
                const auto& request) -> Rooms::Result<qwpb::ResGetJumpTrainingQuestReward> {
                 Trainee& user = Trainee::Of(member);
                 auto& info = QuestsOf(user);
                 const Quest* quest = std::ranges::find(quests, request.questid(), &Quest::id);
                 auto told = std::ranges::find(info.questlist(), request.questid(),
                                               &qwpb::JumpTrainingQuest::questid);
                 // Due when the quest is in the table and in this week's list, is cleared and
                 // wasn't paid yet. The tests for the end come first, since IsClear reads both
                 // entries.
                 bool isDue = quest != std::end(quests) && told != info.questlist().end() &&
                              IsClear(*quest, told->cnt()) &&
                              std::ranges::count(info.completequestlist(), request.questid()) == 0;
                 if (!isDue) return Error{ServerCodes::weeklyQuestNotDone, RpcStatus::Unknown};
                 info.add_completequestlist(request.questid());
                 qwpb::ResGetJumpTrainingQuestReward response;
                 *response.mutable_cash() = Pay(member, "coin", quest->coins);
                 response.set_completequest(request.questid());
                 return response;
             });
    rooms.On(QWorld::GetJumpTrainingQuestTotalReward,
             [](Rooms::Member& member,
                const auto& request) -> Rooms::Result<qwpb::ResGetJumpTrainingQuestTotalReward> {
                 Trainee& user = Trainee::Of(member);
                 auto& info = QuestsOf(user);
                 // Comparing the sizes is enough, since a quest enters the completed list only
                 // once, when its own reward is paid. Clearing all quests without collecting their
                 // rewards doesn't suffice.
                 bool isDue = request.questgroupid() == info.groupid() && !info.totalreward() &&
                              info.completequestlist_size() == info.questlist_size();
                 if (!isDue) return Error{ServerCodes::weeklyQuestsNotDone, RpcStatus::Unknown};
                 info.set_totalreward(true);
                 qwpb::ResGetJumpTrainingQuestTotalReward response;
                 *response.mutable_cash() = Pay(member, "coin", coinsForAll);
                 response.set_questgroupid(info.groupid());
                 return response;
             });
});

// --- Runs ------------------------------------------------------------------------------------------

void AddOutcome(qwpb::ResEndJumpPractice& response, qwpb::JumpPracticeClearState state) {
    response.add_clearinfo()->set_clearstate(state);
}

/// Writes what the run was worth into the user's record.
void Judge(Rooms& rooms, Rooms::Member& member, const Course& course, int64_t milliseconds,
           qwpb::ResEndJumpPractice& response) {
    Trainee& user = Trainee::Of(member);
    qwpb::JumpPracticeUserInfo& record = user.records[course.key];
    Best& best = WorldRecords(rooms)[course.key];
    // A time of 0 means that there is none yet, so the first run over a course is a record.
    bool isWorldRecord = best.milliseconds == 0 || milliseconds < best.milliseconds;
    bool isBest = record.clearhighscore() == 0 || milliseconds < record.clearhighscore();
    AddOutcome(response, isWorldRecord ? qwpb::JPWorldRecord
                         : isBest      ? qwpb::JPMyRecord
                                       : qwpb::JPNone);
    record.set_mapid(std::string(course.key));
    record.set_clearcnt(record.clearcnt() + 1);
    record.set_cleartime(milliseconds);
    if (isBest) record.set_clearhighscore(milliseconds);
    double seconds = double(milliseconds) / 1000;
    // On blue_1 a run of 15 seconds earns bronze and silver (at most 18) but not gold (at most
    // 12), which is 10 + 20 = 30 coins the first time.
    const bool earned[] = {true, seconds <= course.silver, seconds <= course.gold};
    for (int i = 0; i < 3; ++i) {
        // Relies on the values for silver and gold following bronze directly.
        auto star = qwpb::JumpPracticeClearState(qwpb::JPClearStarBronze + i);
        // A star in the record was paid before. A later run of 11 seconds on blue_1 would thus
        // bring only gold and its 50 coins.
        if (!earned[i] || std::ranges::count(record.clearstate(), int(star)) > 0) continue;
        record.add_clearstate(star);
        // Must come before the payment, which is written into the last outcome in the list.
        AddOutcome(response, star);
        *response.mutable_clearinfo()->rbegin()->mutable_cash() = Pay(member, "coin", coins[i]);
    }
    *response.mutable_userinfo() = record;
    if (isWorldRecord) {
        // Replaced before the event is filled, because Describe reads the same entry.
        best = {member.name, milliseconds};
        qwpb::DivisionEvent event = Event(qwpb::ET_JumpPracticeWorldRecord, member.account);
        Describe(rooms, course.key, *event.mutable_jumpworldrecord());
        rooms.Tell(event);
    }
    Count(rooms, member, course.key, seconds);
}

Rooms::Result<qwpb::ResEndJumpPractice> End(Rooms& rooms, Rooms::Member& member) {
    Trainee& user = Trainee::Of(member);
    // The last answer is given again without judging, so a repeated request neither pays nor
    // counts twice.
    if (!user.start && user.outcome) return *user.outcome;
    if (!user.start) return Error{"no run", RpcStatus::FailedPrecondition};
    auto milliseconds = int64_t((Rooms::Now() - *user.start) * 1000);
    // Cleared before the time is checked, so a run refused at 2999 milliseconds is over and can't
    // be ended again later with a longer time.
    user.start.reset();
    if (milliseconds < leastMilliseconds) return Error{ServerCodes::runRefused, RpcStatus::Unknown};
    qwpb::ResEndJumpPractice response;
    std::string_view chosen = rooms.Of(member).Note<Chosen>().course;
    // Always found, as a room's course is only ever set from this table.
    Judge(rooms, member, *std::ranges::find(courses, chosen, &Course::key), milliseconds, response);
    user.outcome = response;
    return response;
}

const ServerFeature practice([](Rooms& rooms) {
    rooms.OnEntered([&rooms](Rooms::Member& member) {
        if (rooms.Of(member).info.mapcode() != map) return;
        member.stream.Send(Announce(rooms, member));
    });
    rooms.On(QWorld::GetJumpPracticeUserInfo, [](Rooms::Member& member, const auto&) {
        const JumpUser& owned = JumpUser::Of(member);
        qwpb::ResGetJumpPracticeUserInfo response;
        // Holds only courses that the user has finished, since Judge is what adds a record.
        for (const auto& [course, record] : Trainee::Of(member).records) {
            *response.add_userinfo() = record;
        }
        *response.mutable_itemlist() = {owned.items.begin(), owned.items.end()};
        response.set_jumpcoin(owned.coins);
        response.set_eventcrowncoin(owned.eventCoins);
        *response.mutable_clearstep() = {owned.eventRewards.begin(), owned.eventRewards.end()};
        return response;
    });
    rooms.On(QWorld::SetJumpPracticeKiosk,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResSetJumpPracticeKiosk> {
                 Rooms::Room& room = rooms.Of(member);
                 const Course* course =
                     std::ranges::find(courses, request.maplevel(), &Course::key);
                 if (room.info.owner() != member.account || course == std::end(courses)) {
                     return Error{"can't be chosen", RpcStatus::FailedPrecondition};
                 }
                 // Takes the view from the table and not from the request, whose text doesn't
                 // outlive the call.
                 room.Note<Chosen>().course = course->key;
                 // End looks the course up when the run is over, so a run begun before the change
                 // would be judged by the new course's times.
                 for (Rooms::Member* each : rooms.In(member.room)) Trainee::Of(*each).start.reset();
                 rooms.Tell(Announce(rooms, member));
                 return qwpb::ResSetJumpPracticeKiosk();
             });
    // The clock of the server counts, whatever the device says.
    rooms.On(QWorld::StartJumpPractice, [](Rooms::Member& member, const auto&) {
        double now = Rooms::Now();
        Trainee::Of(member).start = now;
        // Otherwise End could answer with the run before, once a change of course has cleared the
        // start.
        Trainee::Of(member).outcome.reset();
        qwpb::ResStartJumpPractice response;
        response.set_startpracticetime(now);
        return response;
    });
    rooms.On(QWorld::EndJumpMapPractice,
             [&rooms](Rooms::Member& member, const auto&) { return End(rooms, member); });
});

}  // namespace
