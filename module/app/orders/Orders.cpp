#include "module/app/orders/Orders.h"

#include <algorithm>
#include <map>
#include <memory>

#include "engine/base/Enum.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/orders/AccountSync.h"

using End = Orders::End;
using Found = Orders::Found;
using Kind = Orders::Kind;
using Things = Orders::Things;
using Word = Orders::Word;

ENGINE_ENUM(Orders::Kind, Purchase, Fetched, Use, Prize)

namespace {

// --- What is open ----------------------------------------------------------------------------------

constexpr int64_t day = 24 * 60 * 60'000;
constexpr int unauthorized = 401;

/// The service's own no. Whoever gives up on it, and somebody else's page, say nothing of what has happened.
bool Refuses(const QuveloServiceRequestBase& answer) {
    constexpr int timeout = 408, tooMany = 429, gone = 499;
    const engine::Json& told = answer.Json();
    const int status = answer.Status();
    const bool isClients = status >= 400 && status < 500;
    const bool isUnsure = status == timeout || status == tooMany || status == gone;
    return status == unauthorized || !answer.ErrorCode().empty() ||
           told["errorCode"].AsInt() != 0 || told["isSuccess"].Kind() == engine::JsonKind::Bool ||
           (told.IsObject() && isClients && !isUnsure);
}
const engine::HeldKey book("OPEN_ORDERS");

/// Of a thing that is ordered, or owed.
struct OpenOrder {
    /// What there was of it, and how many more were ordered.
    engine::Json before;
    int32_t count = 0;
    /// "" for those of earlier versions.
    std::string kind;
    /// What is owed counts for good.
    std::optional<int64_t> until;
    bool isOwed = false;
    /// What is owed may have been given by a call whose answer is lost.
    bool wasAsked = false;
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
/// The application may end at any time. Tells once it is on the disk, or that it can't be.
engine::Answer<> Keep(const Book& open) {
    NativePreference::SetString(book, engine::ToJson(open).Write());
    return NativePreference::Save();
}
void Forget(const Things& things) {
    Book open = Open();
    size_t known = 0;
    for (const std::string& thing : things) known += open.erase(thing);
    if (known > 0) Keep(open);
}
void KeepOwed(const Things& things) {
    Book open = Open();
    for (const std::string& thing : things) open[thing] = {.isOwed = true};
    Keep(open);
}

Things NamesOf(const engine::Json& things) {
    Things names;
    for (auto [name, before] : things.Members()) names.emplace_back(name);
    return names;
}

// --- One that is under way -------------------------------------------------------------------------

/// So long the user waits for the end, in seconds from the tap.
constexpr double patience = 20;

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
    /// Another one than who made it, who alone has heard the answer.
    bool isInherited = false;
    /// It was made before the application began: only its end is missing.
    bool isOld = false;
    /// By `Time::Real`; 0 as long as no answer was.
    double lostAt = 0;
    /// Longer than anybody waits for an answer.
    bool isLate = false;
    /// The phone is full.
    bool hasNoRoom = false;
    /// The user has asked for it once more.
    bool isWanted = false;
    Retry next;
    engine::Scope clock;
    engine::Ref<Toast> notice;

    explicit Run(Orders::One made) : order(std::move(made)) {}
    ~Run() { HideNotice(); }
    Run(const Run&) = delete;

    bool IsPaid() const { return order.kind == Kind::Purchase || order.kind == Kind::Fetched; }
    bool IsPrize() const { return order.kind == Kind::Prize; }

    /// False once the user has gone back, or nobody waits any more: what hasn't gone out by then doesn't.
    bool IsAwaited() const {
        if (!IsPaid()) return !isLate;
        const auto waiting = caller.lock();
        return waiting && waiting->cover && waiting->cover->IsThere();
    }

    /// Of what isn't paid there is another text.
    void Tell(const std::string& key, double seconds, Toast::Type type = Toast::Type::Info) {
        Show(IsPaid() ? key : key + "_USE", seconds, type);
    }
    void Show(const std::string& key, double seconds, Toast::Type type) {
        if (*told) engine::Destroy((*told)->Object());
        Toast* toast = Toast::Show(type, Localization::Get(key));
        if (!toast) return;
        toast->duration = float(seconds);
        *told = *toast;
        // How it has ended stays.
        notice = type == Toast::Type::Info ? *told : engine::Ref<Toast>();
    }
    void HideNotice() {
        if (notice) engine::Destroy(notice->Object());
        notice = nullptr;
    }
    /// However slow the frames are.
    void AfterReal(double seconds, const std::function<void()>& call) {
        engine::WatchOnce(
            clock,
            [until = engine::Time::Real() + seconds] { return engine::Time::Real() >= until; },
            std::identity(), [call](bool) { call(); });
    }
    /// From the tap on.
    std::shared_ptr<Caller> BeginWaiting() {
        constexpr double soon = 2;
        auto waiting = std::make_shared<Caller>();
        caller = waiting;
        isLate = false;
        if (IsPaid()) waiting->cover.emplace();
        clock.Restart();
        AfterReal(soon, [this] { Tell("ORDER_LOOKING", patience - soon); });
        AfterReal(patience, [this] {
            isLate = true;
            if (auto still = caller.lock()) still->cover.reset();
            Tell("ORDER_UNKNOWN", 4);
        });
        return waiting;
    }
    void Hurry() {
        isWanted = true;
        Tell("ORDER_LOOKING", 2);
    }
    /// Short, as long as somebody looks at a cover.
    engine::Routine Pause() {
        constexpr double longest = 3;
        const double until = engine::Time::Real() + longest;
        co_await engine::While([this, until] {
            const bool isOver = IsPaid() && !isLate && engine::Time::Real() >= until;
            return next.Waiting() && !isWanted && !isOver;
        });
        isWanted = false;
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

engine::Answer<> KeepAsked(const Orders::One& order) {
    Book open = Open();
    for (auto [thing, before] : order.things.Members()) {
        open[std::string(thing)] = {.before = before,
                                    .count = order.count,
                                    .kind = engine::EnumName(order.kind),
                                    .until = engine::Time::UtcMs() + day};
    }
    return Keep(open);
}

/// Looks until there is a proof.
engine::RoutineOf<End> Prove(RunPtr run) {
    constexpr double enough = 60;
    while (run->order.look) {
        const double asked = engine::Time::Real();
        const Found found = co_await run->order.look(run->order.things);
        if (!found.come.empty()) co_return End::Come;
        if (found.word == Word::No) break;
        if (found.word == Word::Silence) {
            run->lostAt = engine::Time::Real();
        } else if (found.word == Word::Yes && asked >= run->lostAt + enough) {
            co_return End::NotCome;
        }
        co_await run->Pause();
    }
    co_return End::Open;
}

/// What the service gives once.
engine::RoutineOf<End> AskForPrize(RunPtr run) {
    const Orders::One& order = run->order;
    bool wasLost = order.wasAsked;
    while (true) {
        const Word word = co_await order.make(NamesOf(order.things));
        if (word == Word::Yes || (word == Word::Given && wasLost)) {
            AccountSync::Outdate();
            co_return End::Come;
        }
        wasLost |= word == Word::Silence;
        // What has never left the phone can't have been given.
        if (!wasLost) co_return word == Word::Unsent ? End::NotCome : End::Refused;
        if (order.look && !(co_await order.look(order.things)).come.empty()) co_return End::Come;
        if (word == Word::No || word == Word::Given) co_return End::Refused;
        co_await run->Pause();
    }
}

/// What there is now; nothing as soon as nobody waits for it.
engine::RoutineOf<std::optional<engine::Json>> LookBefore(RunPtr run) {
    using Told = std::optional<engine::Json>;
    auto told = std::make_shared<Told>();
    auto take = [](engine::RoutineOf<Told> look, std::shared_ptr<Told> told) -> engine::Routine {
        *told = co_await look;
    };
    const auto looking = engine::Dispatcher::Start(
        take(run->order.before(NamesOf(run->order.things)), told), engine::TheUser());
    co_await engine::While([&] { return !looking.Done() && run->IsAwaited(); });
    co_return run->IsAwaited() ? *told : std::nullopt;
}

/// What there was, and how many more are wanted.
engine::Json Wanting(int count, const engine::Json& before) {
    engine::Json things = engine::Json::Object();
    for (auto [thing, then] : before.Members())
        things.Set(thing, engine::Json(then).Set("count", count));
    return things;
}

engine::RoutineOf<End> Send(RunPtr run) {
    if (run->IsPrize()) co_return co_await AskForPrize(run);
    Orders::One& order = run->order;
    if (order.before) {
        auto before = co_await LookBefore(run);
        if (!before) co_return End::NotCome;
        order.things = Wanting(order.count, *before);
        if (order.things.Size() == 0) co_return End::Come;
    }
    // What isn't on the disk would be paid again after a new start.
    run->hasNoRoom = !co_await KeepAsked(order);
    if (run->hasNoRoom || !run->IsAwaited()) co_return End::NotCome;
    const Word word = co_await order.make(NamesOf(order.things));
    switch (word) {
        case Word::Yes:
            AccountSync::Outdate();
            // Who hasn't heard the answer doesn't know what has come.
            if (order.look && (run->isInherited || run->caller.expired()))
                co_await order.look(order.things);
            co_return End::Come;
        case Word::No:
        case Word::Given: co_return End::Refused;
        case Word::Unsent: co_return End::NotCome;
        case Word::Silence: break;
    }
    run->lostAt = engine::Time::Real();
    co_return co_await Prove(run);
}

engine::Routine Go(RunPtr run) {
    End end = run->isOld ? co_await Prove(run) : co_await Send(run);
    const auto caller = run->caller.lock();
    // The reason is lost with who would have told it.
    if (end == End::Refused && (!caller || run->isInherited)) end = End::NotCome;
    const bool isFetched = run->order.kind == Kind::Fetched;
    if (end == End::Come && isFetched) {
        KeepOwed(NamesOf(run->order.things));
    } else if (end != End::Open) {
        Forget(NamesOf(run->order.things));
    }
    run->clock.Restart();
    run->HideNotice();
    if (end == End::NotCome && run->hasNoRoom) {
        run->Show("COMMON_FAIL_SAVE_FULL", 4, Toast::Type::Warning);
    } else if (end == End::NotCome && run->IsPaid() && run->lostAt != 0) {
        // It may still be booked.
        run->Tell("ORDER_NOT_FOUND", 4, Toast::Type::Warning);
    } else if (end == End::NotCome) {
        run->Tell("ORDER_NOT_PAID", 3, Toast::Type::Warning);
    } else if (end == End::Open && caller && !run->isLate) {
        run->Tell("ORDER_UNKNOWN", 4, Toast::Type::Warning);
    }
    if (end == End::Come && !caller)
        run->Tell(isFetched ? "ORDER_OWED" : "ORDER_CAME", 3, Toast::Type::Success);
    if (caller) caller->end = end;
}

std::weak_ptr<Run> Start(const RunPtr& run) {
    for (const std::string& thing : NamesOf(run->order.things)) (*runs)[thing] = run;
    engine::Dispatcher::Start(Go(run), engine::TheUser());
    return run;
}

/// One of an earlier start, which is looked for as `order` says; expired when there is none.
std::weak_ptr<Run> Revive(const Orders::One& order) {
    const Book open = Open();
    for (auto [thing, now] : order.things.Members()) {
        const auto entry = open.find(thing);
        if (entry == open.end()) continue;
        Orders::One old{.kind = order.kind, .count = entry->second.count, .look = order.look};
        old.things.Set(thing, entry->second.before);
        auto run = std::make_shared<Run>(std::move(old));
        run->isOld = true;
        // Nobody looks at a cover, unless somebody taps.
        run->isLate = true;
        const int64_t age = engine::Time::UtcMs() - (entry->second.until.value_or(0) - day);
        run->lostAt = engine::Time::Real() - double(age) / 1000;
        return Start(run);
    }
    return {};
}

}  // namespace

ENGINE_RECORD(OpenOrder, before, count, kind, until, isOwed, wasAsked)

engine::RoutineOf<End> Orders::Make(Orders::One order) {
    const double tapped = engine::Time::Real();
    bool isOther = false;
    for (const std::string& thing : NamesOf(order.things)) {
        if (!IsOwed(thing)) continue;
        if (order.kind != Kind::Fetched) Arrived(thing);
        order.things.Remove(thing);
    }
    while (order.things.Size() > 0) {
        auto earlier = UnderWay(order.things);
        if (earlier.expired()) earlier = Revive(order);
        auto run = earlier.lock();
        if (!run) break;
        run->Hurry();
        if (!run->caller.expired()) co_return End::Open;
        // Nobody hears of that one any more.
        run->isInherited = true;
        const auto caller = run->BeginWaiting();
        const Things things = NamesOf(run->order.things);
        const int count = run->order.count;
        run.reset();
        co_await engine::Until([&] { return caller->end || earlier.expired(); });
        if (caller->end != End::Come) co_return caller->end.value_or(End::Open);
        if (count != order.count) {
            // So many weren't wanted now.
            isOther = true;
            Toast::Show(Toast::Type::Success, Localization::Get("ORDER_CAME"));
        }
        for (const std::string& thing : things) order.things.Remove(thing);
    }
    if (order.things.Size() == 0) co_return isOther ? End::Open : End::Come;
    // Nothing is paid behind anybody's back.
    if (order.kind != Kind::Prize && engine::Time::Real() - tapped > patience) co_return End::Open;
    auto run = std::make_shared<Run>(std::move(order));
    const auto caller = run->BeginWaiting();
    const std::weak_ptr<Run> underWay = Start(run);
    run.reset();
    // It ends without a word when the user logs out.
    co_await engine::Until([&] { return caller->end || underWay.expired(); });
    co_return caller->end.value_or(End::Open);
}

void Orders::Resume() {
    for (const auto& [thing, entry] : Open()) {
        const auto kind = engine::ReadEnum<Kind>(entry.kind);
        // Others are looked for at the next tap, which knows how.
        if (!kind || !entry.before.Has("until")) continue;
        One order{.kind = *kind, .look = AccountSync::MoreOf};
        order.things.Set(thing, nullptr);
        if (UnderWay(order.things).expired()) Revive(order);
    }
}

Orders::Word Orders::WordOf(const QuveloServiceRequestBase& answer) {
    if (answer.isSuccess()) return Word::Yes;
    if (!answer.HasLeft()) return Word::Unsent;
    return !answer.isNetworkError() && Refuses(answer) ? Word::No : Word::Silence;
}

Orders::Word Orders::WordOfLook(const QuveloServiceRequestBase& answer) {
    if (answer.isSuccess()) return Word::Yes;
    return answer.Status() == unauthorized ? Word::No : Word::Silence;
}

bool Orders::MayBePaid(const std::string& thing) {
    const auto run = runs->find(thing);
    return (run != runs->end() && !run->second.expired()) || Open().contains(thing);
}
void Orders::Amend(const std::string& thing, const std::function<void(engine::Json&)>& amend) {
    auto change = [&amend](engine::Json before) {
        amend(before);
        return before;
    };
    const auto found = runs->find(thing);
    const auto run = found == runs->end() ? nullptr : found->second.lock();
    if (run) run->order.things.Set(thing, change(run->order.things[thing]));
    Book open = Open();
    const auto entry = open.find(thing);
    if (entry == open.end()) return;
    entry->second.before = change(entry->second.before);
    Keep(open);
}
bool Orders::IsOwed(const std::string& thing) {
    const Book open = Open();
    const auto entry = open.find(thing);
    return entry != open.end() && entry->second.isOwed;
}
void Orders::Arrived(const std::string& thing) { Forget({thing}); }
void Orders::Owe(const std::string& thing) { KeepOwed({thing}); }
bool Orders::Ask(const std::string& thing) {
    Book open = Open();
    const auto entry = open.find(thing);
    if (entry == open.end()) return false;
    const bool wasAsked = std::exchange(entry->second.wasAsked, true);
    if (!wasAsked) Keep(open);
    return wasAsked;
}
void Orders::Doubt(const std::string& thing) {
    Book open = Open();
    const auto entry = open.find(thing);
    if (entry == open.end()) return;
    if (entry->second.until) {
        open.erase(entry);
    } else {
        entry->second.until = engine::Time::UtcMs() + day;
        entry->second.wasAsked = false;
    }
    Keep(open);
}
