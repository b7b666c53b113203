/*
 * Lists the offered quests to a room member, counts the steps done and pays coins once for each
 * finished quest. Progress and coins lie in the member's Day note. The handlers reach a quest
 * through Find, which makes its entry on first use.
 */
#include <algorithm>
#include <chrono>

#include "module/app/world-protocol/room/Rooms.h"

namespace {

/// The quests of the built-in content, and how often each has to be done.
struct Offer {
    const char* id;
    int count;
};
constexpr Offer offers[] = {{"quest_hello", 3}, {"quest_jump", 10}};
constexpr int coinsForEach = 50;

/// A user's, as long as he is in the room.
struct Day {
    std::map<std::string, qwcommonpb::Quest> quests;
    int64_t coins = 0;
};

/// Null for one that isn't offered.
qwcommonpb::Quest* Find(Rooms::Member& member, const std::string& id) {
    // Checked before the map is touched: the lookup below creates an entry for whatever id it is
    // given, and the id comes from the request.
    if (std::ranges::none_of(offers, [&](const Offer& offer) { return offer.id == id; })) {
        return nullptr;
    }
    // A new entry starts blank, hence the id is set each time. Entries of a std::map don't move,
    // so the returned pointer stays good when other quests are added.
    qwcommonpb::Quest& quest = member.Note<Day>().quests[id];
    quest.set_questid(id);
    return &quest;
}

// Only for an id that Find has accepted, because the search result is used without a check for the
// end.
int Wanted(const std::string& id) {
    return std::ranges::find(offers, id, [](const Offer& offer) { return std::string(offer.id); })
        ->count;
}

const RoomFeature quests([](Rooms& rooms) {
    rooms.On(QWorld::GetQuest, [](Rooms::Member& member, const auto&) {
        using namespace std::chrono;
        qwpb::ResGetQuest response;
        auto now = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
        constexpr int64_t day = 86400;
        // The next midnight in UTC. For now = 129600 the division gives 1, so the result is 2 *
        // 86400 = 172800; exactly at midnight it is a full day ahead.
        response.set_timeexpire(double((now / day + 1) * day));
        response.set_questgroupid("daily");
        for (const Offer& offer : offers) *response.add_quest() = *Find(member, offer.id);
        return response;
    });
    rooms.On(QWorld::SetQuest, [](Rooms::Member& member, const qwpb::ReqSetQuest& request) {
        qwpb::ResSetQuest response;
        qwcommonpb::Quest* quest = Find(member, request.questid());
        if (!quest) return response;
        // Stops at the goal: quest_hello counts 1, 2, 3 and then stays at 3.
        quest->set_cnt(std::min(quest->cnt() + 1, Wanted(request.questid())));
        *response.mutable_quest() = *quest;
        return response;
    });
    rooms.On(QWorld::GetReward, [](Rooms::Member& member, const qwpb::ReqGetReward& request) {
        qwpb::ResGetReward response;
        qwcommonpb::Quest* quest = Find(member, request.questid());
        // The reward flag makes the payment happen once. An unknown, paid or unfinished quest gets
        // an empty response, and the coins stay as they are.
        if (!quest || quest->reward() || quest->cnt() < Wanted(request.questid())) return response;
        quest->set_reward(true);
        int64_t& coins = member.Note<Day>().coins;
        coins += coinsForEach;
        *response.mutable_quest() = *quest;
        response.mutable_cash()->set_cashid("coin");
        // The new total, while changedcash is the step: after the second rewarded quest they are
        // 100 and 50.
        response.mutable_cash()->set_cash(coins);
        response.mutable_cash()->set_changedcash(coinsForEach);
        return response;
    });
});

}  // namespace
