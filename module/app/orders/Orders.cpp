#include "module/app/orders/Orders.h"

#include <algorithm>
#include <map>
#include <memory>

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"

using End = Orders::End;
using Things = Orders::Things;

namespace {

// --- What is open ----------------------------------------------------------------------------------

constexpr int64_t minute = 60'000;
constexpr int64_t day = 24 * 60 * minute;
const engine::HeldKey book("OPEN_ORDERS");
/// So long the user waits for what becomes of an order, in seconds.
constexpr double patience = 20;

/// Of a thing that is ordered, or owed.
struct OpenOrder {
    /// What there was of it, and how many more were ordered.
    engine::Json before;
    int32_t count = 0;
    /// What is owed counts for good.
    std::optional<int64_t> until;
    bool isOwed = false;
};
/// By the things' names.
using Book = std::map<std::string, OpenOrder, std::less<>>;

Book Open() {
    const auto stored = engine::Json::Parse(NativePreference::GetString(book)).ValueOr({});
    Book open = engine::FromJson<Book>(stored);
    std::erase_if(open, [](const auto& entry) {
        return entry.second.until && *entry.second.until <= engine::Time::UtcMs();
    });
    return open;
}
Things NamesOf(const engine::Json& things) {
    Things names;
    for (auto [name, before] : things.Members()) names.emplace_back(name);
    return names;
}
void Keep(const Book& open) { NativePreference::SetString(book, engine::ToJson(open).Write()); }

void Forget(const Things& things) {
    Book open = Open();
    for (const std::string& thing : things) open.erase(thing);
    Keep(open);
}
void KeepOwed(const Things& things) {
    Book open = Open();
    for (const std::string& thing : things) open[thing] = {.isOwed = true};
    Keep(open);
}

// --- One that is under way -------------------------------------------------------------------------

/// Lives as long as somebody waits for the end.
struct Caller {
    std::optional<End> end;
    std::optional<Loading::LoadingScope> cover;
};

/// Of whichever told something last: several would lie on each other.
engine::Global<engine::Ref<Toast>> told;

struct Run {
    Orders::One order;
    std::weak_ptr<Caller> caller;
    engine::Ref<Toast> notice;
    bool isLooking = false;
    /// Longer than anybody waits for an answer.
    bool isLate = false;
    /// Ask at once.
    bool isWanted = false;
    Retry nextLook;
    Retry nextTry;
    engine::Scope scope;

    explicit Run(Orders::One made) : order(std::move(made)) {}
    ~Run() { HideNotice(); }
    Run(const Run&) = delete;

    void Tell(std::string key, double seconds) {
        if (*told) engine::Destroy((*told)->Object());
        // Of what isn't bought in other words.
        if (!order.covers || order.insists) key += "_USE";
        Toast* toast = Toast::Show(Toast::Type::Info, Localization::Get(key));
        if (!toast) return;
        toast->duration = float(seconds);
        notice = *toast;
        *told = notice;
    }
    void HideNotice() {
        if (notice) engine::Destroy(notice->Object());
        notice = nullptr;
    }
    /// The user has tapped once more.
    void Hurry() {
        isWanted = true;
        if (isLooking) Tell("ORDER_LOOKING", 2);
    }
    void Uncover() const {
        if (auto waiting = caller.lock()) waiting->cover.reset();
    }
    engine::Routine Pause(Retry* next) {
        isWanted = false;
        co_await engine::While([this, next] { return !isWanted && next->Waiting(); });
    }
    /// However slow the frames are.
    void AfterReal(double seconds, const std::function<void()>& call) {
        engine::WatchOnce(
            scope,
            [until = engine::Time::Real() + seconds] { return engine::Time::Real() >= until; },
            std::identity(), [call](bool) { call(); });
    }
    void BeginLooking() {
        if (std::exchange(isLooking, true)) return;
        if (order.insists) Uncover();
        AfterReal(1, [this] { Tell("ORDER_LOOKING", patience); });
        AfterReal(patience, [this] {
            isLate = true;
            Uncover();
            Tell("ORDER_UNKNOWN", 4);
        });
    }
};
using RunPtr = std::shared_ptr<Run>;
engine::OfUser<std::map<std::string, std::weak_ptr<Run>, std::less<>>> runs;

/// One that is for any of these things; expired when there is none.
std::weak_ptr<Run> UnderWay(const engine::Json& things) {
    for (auto [thing, before] : things.Members()) {
        const auto found = runs->find(thing);
        if (found != runs->end() && !found->second.expired()) return found->second;
    }
    return {};
}

engine::RoutineOf<Things> Look(RunPtr run, engine::Json before) {
    run->BeginLooking();
    while (run->order.look) {
        auto come = co_await run->order.look(before);
        if (come) co_return std::move(*come);
        co_await run->Pause(&run->nextLook);
    }
    co_return Things();
}

/// What earlier orders for the same things have come to: these aren't `left`. Nothing when there are still some.
engine::RoutineOf<std::optional<End>> EndEarlier(RunPtr run, std::shared_ptr<Things> left) {
    const Book open = Open();
    engine::Json asked = engine::Json::Object();
    Things come;
    bool isOther = false;
    for (const std::string& thing : *left) {
        const auto entry = open.find(thing);
        if (entry == open.end()) continue;
        if (entry->second.isOwed) {
            come.push_back(thing);
        } else {
            asked.Set(thing, entry->second.before);
            isOther |= entry->second.count != run->order.count;
        }
    }
    if (asked.Size() > 0) {
        Things found = co_await Look(run, asked);
        isOther &= !found.empty();
        std::ranges::move(found, std::back_inserter(come));
    }
    Forget(come);
    std::erase_if(*left, [&come](const std::string& thing) {
        return std::ranges::find(come, thing) != come.end();
    });
    if (!left->empty()) co_return std::nullopt;
    if (run->order.isFetched) KeepOwed(come);
    if (!isOther) co_return End::Come;
    // So many weren't wanted now.
    Toast::Show(Toast::Type::Success, Localization::Get("ORDER_CAME"));
    co_return End::Unknown;
}

/// Nothing when it hasn't come, though nobody has refused it.
engine::RoutineOf<std::optional<End>> MakeNow(RunPtr run, Things things) {
    engine::Json before = engine::Json::Object();
    for (const std::string& thing : things) before.Set(thing, run->order.things[thing]);
    auto keep = [run, before](int64_t length) {
        if (!run->order.isKept) return;
        Book open = Open();
        for (auto [thing, value] : before.Members()) {
            open[std::string(thing)] = {.before = value,
                                        .count = run->order.count,
                                        .until = engine::Time::UtcMs() + length};
        }
        Keep(open);
    };
    keep(day);
    // The application may end before the answer.
    NativePreference::Save();
    End end = co_await run->order.make(things);
    if (end == End::Refused) Forget(things);
    if (end != End::Unknown) co_return end;
    Things come = co_await Look(run, before);
    if (!come.empty()) co_return End::Come;
    // It may still do so: whoever tries again soon looks once more.
    keep(minute);
    co_return std::nullopt;
}

engine::Routine Go(RunPtr run) {
    const Orders::One& order = run->order;
    auto left = std::make_shared<Things>(NamesOf(order.things));
    std::optional<End> end = co_await EndEarlier(run, left);
    // Nothing is paid behind anybody's back.
    if (!end && (!run->isLate || order.insists)) end = co_await MakeNow(run, *left);
    while (!end && order.insists) {
        co_await run->Pause(&run->nextTry);
        end = co_await MakeNow(run, *left);
    }
    auto caller = run->caller.lock();
    if (end == End::Come && order.isFetched) {
        KeepOwed(*left);
    } else if (end == End::Come && caller) {
        // Who hears nothing of it tries again: then it is found.
        Forget(*left);
    }
    if (caller) caller->end = end.value_or(End::Refused);
}

}  // namespace

ENGINE_RECORD(OpenOrder, before, count, until, isOwed)

engine::RoutineOf<End> Orders::Make(Orders::One order) {
    const double began = engine::Time::Real();
    // Several taps may wait here: the first one goes on, and the others find it.
    for (auto other = UnderWay(order.things); !other.expired(); other = UnderWay(order.things)) {
        other.lock()->Hurry();
        if (!other.lock()->caller.expired()) co_return End::Unknown;
        // Nobody hears of that one any more: it becomes an earlier one.
        co_await engine::Until([&other] { return other.expired(); });
        if (!order.insists && engine::Time::Real() - began > patience) co_return End::Unknown;
    }
    auto caller = std::make_shared<Caller>();
    if (order.covers) caller->cover.emplace();
    auto run = std::make_shared<Run>(std::move(order));
    run->caller = caller;
    for (const std::string& thing : NamesOf(run->order.things)) (*runs)[thing] = run;
    const std::weak_ptr<Run> underWay = run;
    engine::Dispatcher::Start(Go(std::move(run)), engine::TheUser());
    // It ends without a word when the user logs out.
    co_await engine::Until([&] { return caller->end || underWay.expired(); });
    co_return caller->end.value_or(End::Unknown);
}

End Orders::EndOf(const QuveloServiceRequestBase& answer) {
    if (answer.isSuccess()) return End::Come;
    return IsUnanswered(answer) ? End::Unknown : End::Refused;
}

bool Orders::MayBePaid(const std::string& thing) { return Open().contains(thing); }
bool Orders::IsOwed(const std::string& thing) { return Open()[thing].isOwed; }
void Orders::Arrived(const std::string& thing) { Forget({thing}); }
void Orders::Owe(const std::string& thing) { KeepOwed({thing}); }
