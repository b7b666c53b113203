/*
 * Offers daily quests and achievements from a fixed table, counts what a user has done and pays
 * the rewards. Progress is in the user's `Day`, which `Find` joins with the matching offer.
 * SetQuest counts up, SetQuestCompleted marks a quest whose count is reached, and GetReward pays
 * it once, through `Reward`, into the purse or as coins of the event. Those coins in turn open the
 * steps of GetEventReward. Achievements start over each day as well, since they share the same
 * `Day`.
 */
#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Purse.h"

namespace {

/// The quests of the built-in content: how often each has to be done, and what it brings.
struct Offer {
    std::string_view id;
    /// "daily", or a category of achievements.
    std::string_view category;
    std::string_view group;
    int count;
    /// A currency, an item, an event, or nothing.
    std::string_view reward;
    // Counted in whatever `reward` names: coins, vokk, pieces of the item or coins of the event.
    int amount;
};
constexpr Offer offers[] = {
    {"quest_hello", "daily", "daily", 3, "coin", 50},
    {"quest_jump", "daily", "daily", 10, "item_superjump", 2},
    {"quest_rest", "daily", "daily", 2, "event_park", 20},
    {"quest_treat", "daily", "daily", 1, "event_park", 15},
    {"park_hello", "park", "park_start", 1, "", 0},
    {"park_rest", "park", "park_start", 1, "coin", 30},
    {"park_jump", "park", "park_start", 5, "item_superjump", 1},
    {"park_ride", "park", "park_more", 1, "", 0},
    {"park_photo", "park", "park_more", 1, "item_balloon", 1},
    {"park_secret", "park", "park_more", 1, "vokk", 3},
};
/// Which group comes after which.
constexpr std::string_view groups[] = {"park_start", "park_more"};
/// How many coins of the event each of its rewards takes.
constexpr int steps[] = {10, 30, 60, 100};
constexpr const char* event = "event_park";

/// What a user has done of them.
struct Day {
    // Tells which day this belongs to, by the end of that day.
    double ends = 0;
    // The keys are views of the ids in `offers`, which last as long as the program. A view of a
    // request's id would dangle after the call.
    std::map<std::string_view, qwcommonpb::Quest> quests;
    int32_t eventCoins = 25;
    std::vector<int32_t> received;

    static Day& Of(const Rooms::Member& member) {
        Day& day = member.user->Note<Day>();
        // A new day replaces everything at once: counts, completed and rewarded marks, coins of
        // the event and the steps received. References into the former day's quests are invalid
        // from then on.
        if (day.ends != Rooms::EndOf(Rooms::day)) day = {.ends = Rooms::EndOf(Rooms::day)};
        return day;
    }
};

struct Found {
    const Offer* offer = nullptr;
    qwcommonpb::Quest* quest = nullptr;
    explicit operator bool() const { return offer != nullptr; }
    // Must not be asked of an empty `Found`, whose pointers are null; the handlers look at that
    // first.
    bool IsClear() const { return quest->cnt() >= offer->count; }
};

Found Find(Rooms::Member& member, const Offer& offer) {
    // Creates the quest with a count of 0 when it is first asked for, so lists also show what
    // nobody has begun. The pointer stays valid when others are added, because a map doesn't move
    // its entries.
    qwcommonpb::Quest& quest = Day::Of(member).quests[offer.id];
    quest.set_questid(std::string(offer.id));
    return {&offer, &quest};
}
/// Nothing for one that isn't offered.
Found Find(Rooms::Member& member, const std::string& id) {
    const Offer* offer = std::ranges::find(offers, id, &Offer::id);
    return offer == std::end(offers) ? Found() : Find(member, *offer);
}

qwpb::EventCoin Coins(const Day& day) {
    qwpb::EventCoin coins;
    coins.set_eventid(event);
    coins.set_coin(day.eventCoins);
    coins.mutable_receivereward()->Add(day.received.begin(), day.received.end());
    return coins;
}

void Reward(Rooms::Member& member, const Offer& offer, qwpb::ResGetReward& response) {
    std::string reward(offer.reward);
    // The event has to be told apart before the last branch, which takes whatever is left for a
    // currency. With quest_rest, 25 coins become 45, and the answer tells both 45 and the change
    // of 20.
    if (reward == event) {
        Day& day = Day::Of(member);
        day.eventCoins += offer.amount;
        *response.mutable_coin()->mutable_coin() = Coins(day);
        response.mutable_coin()->set_changecoin(offer.amount);
    } else if (reward.starts_with("item_")) {
        *response.mutable_item() = Give(member, reward, offer.amount);
    } else if (!reward.empty()) {
        *response.mutable_cash() = Pay(member, reward, offer.amount);
    }
}

/// The groups one after the other: the next one begins when all of the former is completed.
qwpb::ResGetAchievement Achievements(Rooms::Member& member, const std::string& category) {
    qwpb::ResGetAchievement response;
    response.set_enddt(Rooms::EndOf(Rooms::day));
    for (std::string_view group : groups) {
        qwpb::AchievementGroup told;
        told.set_group(std::string(group));
        for (const Offer& offer : offers) {
            if (offer.category != category || offer.group != group) continue;
            // Goes by the mark that SetQuestCompleted sets, not by the count: an achievement with
            // its full count is still being done until the client has reported it.
            const qwcommonpb::Quest& quest = *Find(member, offer).quest;
            *(quest.completed() ? told.add_completed() : told.add_doing()) = quest;
        }
        bool isDone = told.doing().empty();
        // A group without offers in this category would otherwise pass for completed. For "daily"
        // every group is skipped, and the answer has none.
        if (isDone && told.completed().empty()) continue;
        *(isDone ? response.add_completed() : response.add_doing()) = told;
        // For "park", park_start is told alone at first. Once its three achievements are completed
        // it moves to the completed groups, and park_more appears as the one being done.
        if (!isDone) break;
    }
    return response;
}

const ServerFeature quests([](Rooms& rooms) {
    rooms.On(QWorld::GetQuest, [](Rooms::Member& member, const auto&) {
        qwpb::ResGetQuest response;
        response.set_timeexpire(Rooms::EndOf(Rooms::day));
        response.set_questgroupid("daily");
        for (const Offer& offer : offers) {
            if (offer.category == "daily") *response.add_quest() = *Find(member, offer).quest;
        }
        *response.add_eventcoin() = Coins(Day::Of(member));
        return response;
    });
    rooms.On(QWorld::GetAchievement,
             [](Rooms::Member& member, const qwpb::ReqGetAchievement& request) {
                 return Achievements(member, request.category());
             });
    rooms.On(QWorld::SetQuest, [](Rooms::Member& member, const qwpb::ReqSetQuest& request) {
        qwpb::ResSetQuest response;
        Found found = Find(member, request.questid());
        if (!found) return response;
        // Stops at what is asked: a fourth greeting leaves quest_hello at 3.
        found.quest->set_cnt(std::min(found.quest->cnt() + 1, found.offer->count));
        *response.mutable_quest() = *found.quest;
        return response;
    });
    rooms.On(QWorld::SetQuestCompleted,
             [](Rooms::Member& member, const qwpb::ReqSetQuestCompleted& request) {
                 qwpb::ResSetQuestCompleted response;
                 Found found = Find(member, request.quest());
                 if (!found || !found.IsClear()) return response;
                 found.quest->set_completed(true);
                 *response.mutable_quest() = *found.quest;
                 return response;
             });
    rooms.On(QWorld::GetReward, [](Rooms::Member& member, const qwpb::ReqGetReward& request) {
        qwpb::ResGetReward response;
        Found found = Find(member, request.questid());
        // Unknown, already rewarded or not done yet: the answer stays empty, without an error.
        // Whether the quest was marked as completed doesn't matter here.
        if (!found || found.quest->reward() || !found.IsClear()) return response;
        found.quest->set_reward(true);
        *response.mutable_quest() = *found.quest;
        Reward(member, *found.offer, response);
        return response;
    });
    rooms.On(QWorld::GetAsset, [](Rooms::Member& member, const qwpb::ReqGetAsset& request) {
        qwpb::ResGetAsset response;
        response.set_assetid(request.assetid());
        if (request.assetid() == event) response.set_count(Day::Of(member).eventCoins);
        return response;
    });
    rooms.On(QWorld::GetEventReward,
             [](Rooms::Member& member, const qwpb::ReqGetEventQuestReward& request)
                 -> Rooms::Result<qwpb::ResGetEventQuestReward> {
                 Day& day = Day::Of(member);
                 // The step has to be one of `steps`, be reached and not be received yet. Coins
                 // are compared but not spent: the 25 of the start are enough for step 10, and
                 // with 45 step 30 is due as well.
                 bool isDue = request.eventid() == event && day.eventCoins >= request.step() &&
                              std::ranges::count(steps, request.step()) > 0 &&
                              std::ranges::count(day.received, request.step()) == 0;
                 if (!isDue)
                     return engine::Error{ServerCodes::questNotDone, engine::RpcStatus::Unknown};
                 day.received.push_back(request.step());
                 return qwpb::ResGetEventQuestReward();
             });
    // Gifts of notices.
    rooms.On(QWorld::EventReward, [](const Rooms::Member&, const qwpb::ReqEventReward&) {
        return qwpb::ResEventReward();
    });
});

}  // namespace
