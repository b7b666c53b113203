/*
 * Gathers helpers that worlds and parties both use: a retry, the room's clock, language-dependent
 * codes, the lookup of the official account, and effects from the pool. The language table feeds
 * both the link code and the support id, and that id is the key under which accounts are cached.
 * Callers who ask for the same id while a lookup runs share its one request and are told together
 * when it ends. Effects run as a routine that waits for the pool, shows the object and, if wished,
 * hands it back.
 */
#include "module/app/room-common/Misc.h"

#include <algorithm>
#include <list>

#include "engine/animation/ClipPlayer.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/app/room-common/RoomController.h"

namespace VezeZurozu::Net {

using engine::Routine;
using engine::SceneObject;

namespace {

// `name` must match the text of `QuveloService::Language()` exactly; `code` goes out through
// `LanguageCode`, `support` through `GetOfficialAccountSupportCode`.
struct Language {
    std::string_view name;
    std::string_view code;
    std::string_view support;
};
constexpr std::string_view usualSupport = "5daf100074231e4aaca42198";
constexpr Language languages[] = {
    {"Korean", "kr", "5d75af3c3f02311115c77f6b"},
    {"Japanese", "jp", "5daf0f66a049c43aaa014594"},
    {"Chinese", "zh", "5daf0fad278d3043530f1561"},
    {"ChineseSimplified", "ch", "5daf0fad278d3043530f1561"},
    {"ChineseTraditional", "en", "5daf0fad278d3043530f1561"},
    {"English", "en", usualSupport},
    {"Russian", "ru", usualSupport},
    {"Thai", "th", usualSupport},
    {"Spanish", "es", usualSupport},
    {"Indonesian", "id", usualSupport},
    {"Portuguese", "pt", usualSupport},
    {"Italian", "it", usualSupport},
};
// Null for a language that isn't in the table, so both callers bring their own fallback.
const Language* Present() {
    const auto* found = std::ranges::find(languages, QuveloService::Language(), &Language::name);
    return found == std::end(languages) ? nullptr : found;
}

// One for each support id asked for. `account` keeps the last result while a new lookup runs, and
// `callback` holds those who wait for its end.
struct OfficialAccountCache {
    std::string userId;
    Misc::Account account = {};
    bool isLoading = false;
    std::vector<std::function<void(const Misc::Account&)>> callback = {};
};
/// Who is being looked up outlives a clearing.
engine::Global<std::list<std::shared_ptr<OfficialAccountCache>>> officialAccounts;

// Holds the loader by shared pointer, so it can finish after the list has been cleared. A failed
// answer, or one without exactly one user, leaves the account empty, and the waiting callbacks
// hear that too.
Routine GetCreatorInfo(std::shared_ptr<OfficialAccountCache> loader) {
    auto answer = co_await Quvelo::Services::QuveloServiceManager::GetUsersInfo({loader->userId});
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    loader->account.reset();
    if (found && found->users.size() == 1) loader->account = found->users[0];
    loader->isLoading = false;
    // The callbacks are moved out and `isLoading` is already false, so one that asks again from
    // here joins an emptied list and starts a new lookup.
    for (const auto& call : std::exchange(loader->callback, {})) call(loader->account);
}

}  // namespace

// The action may run twice, so whatever it did before throwing must bear being repeated.
// Exceptions not derived from `std::exception` pass through to the caller.
void Misc::RetryActionOnException(const std::function<void()>& action, std::string_view logHeader) {
    if (!action) return;
    try {
        return action();
    } catch (const std::exception&) {
        // Told only if it happens again.
    }
    try {
        action();
    } catch (const std::exception& error) {
        Debug::Log("[RetryOnException][" + std::string(logHeader) + "] Failed => " + error.what());
    }
}

double Misc::ServerTime() {
    auto* room = engine::Scenes::First<RoomController>();
    return room && room->streamDispatcher ? room->streamDispatcher->serverTime().Now()
                                          : Net::ServerTime::LocalNow();
}

std::string_view Misc::LanguageCode() {
    const Language* language = Present();
    return language ? language->code : "en";
}

std::string_view Misc::GetReportTypeString(qwpb::ReportType reportType) {
    // Ordered by the enum's values: 2 gives the third name. A negative value turns into a huge
    // index and so gets the fallback, like 4.
    constexpr std::string_view names[] = {"일반대화", "1:1대화", "맵신고", "방공지"};
    auto index = size_t(reportType);
    return index < std::size(names) ? names[index] : "미지정";
}

// --- The official account --------------------------------------------------------------------------

std::string_view Misc::GetOfficialAccountSupportCode() {
    const auto& settings = QuveloRuntimeSettings::Active();
    // The mode is checked before the region, and the region before the language, so the language
    // counts only for a global service that isn't in-house.
    if (settings.runtimeMode == QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE)
        return "5c3ef2a8f7ae1c87f0bbf224";
    if (settings.region != QuveloRuntimeSettings::ServiceRegion::Global)
        return "5daf9922a3fc6506eb207234";
    if (const Language* language = Present()) return language->support;
    Debug::LogError(QuveloService::Language() +
                    "에 대한 공식 계정 서포트 코드가 지정되지 않았습니다.");
    return usualSupport;
}

void Misc::GetOfficialAccount(std::function<void(const Account&)> result) {
    std::string code(GetOfficialAccountSupportCode());
    auto& accounts = *officialAccounts;
    auto found =
        std::ranges::find_if(accounts, [&](const auto& each) { return each->userId == code; });
    if (found == accounts.end()) {
        found = accounts.insert(found, std::make_shared<OfficialAccountCache>());
        (*found)->userId = code;
    }
    // An own reference, because `result` may call `ClearOfficialAccount` and empty the list while
    // this is still at work.
    std::shared_ptr<OfficialAccountCache> cache = *found;
    bool isFirst = !std::exchange(cache->isLoading, true);
    // Queued even when the account is known, which is why such a caller hears twice: now and after
    // the lookup. The lookup starts last, with the callback already in the queue.
    if (result) cache->callback.push_back(result);
    if (result && cache->account) result(Account(cache->account));
    if (isFirst) engine::Dispatcher::Start(GetCreatorInfo(cache));
}

void Misc::ClearOfficialAccount() {
    // A running lookup still holds its cache and would call these later; emptied, it ends
    // silently.
    for (const auto& cache : *officialAccounts) cache->callback.clear();
    officialAccounts->clear();
}

// --- Effects ---------------------------------------------------------------------------------------

float Misc::GetParticleDuration(SceneObject* root) {
    float longest = 0;
    if (!root) return longest;
    for (const auto* particles : root->GetAllBelow<engine::Particles>(true))
        longest = std::max(longest, particles->duration);
    for (const auto* player : root->GetAllBelow<engine::ClipPlayer>(true)) {
        for (const auto& clip : player->clips) {
            if (clip) longest = std::max(longest, clip->length);
        }
    }
    return longest;
}

Routine Misc::PlayEffect(std::string key, engine::Ref<SceneObject> parent, float delay,
                         bool autoDestroy, std::function<void(SceneObject&)> onLoad,
                         std::function<void()> onComplete) {
    if (delay > 0) co_await engine::Seconds(delay);
    // Shared with the pool's callback, which may come after this routine has stopped waiting.
    struct Wish {
        engine::Ref<SceneObject> effect;
        bool isOver = false;
    };
    auto wish = std::make_shared<Wish>();
    using enum E_OBJECT_POOL_DESTROY_OPTION;
    ObjectPool::Get(
        key,
        [wish](SceneObject* made) {
            // Nobody waits for a late one.
            if (wish->isOver) return ObjectPool::Return(made);
            wish->effect = made;
        },
        parent.Get(), CHECK_LIMIT, CHECK_LIMIT);
    // Waits a second at most. After that `isOver` makes the callback return a late object to the
    // pool, and the caller is told that it's over.
    double until = engine::Time::Now() + 1;
    co_await engine::While([&] { return !wish->effect && engine::Time::Now() < until; });
    wish->isOver = true;
    if (!wish->effect) {
        if (onComplete) onComplete();
        co_return;
    }
    wish->effect->SetActive(true);
    if (onLoad) onLoad(*wish->effect);
    if (!autoDestroy) co_return;
    // An effect of 0.4 seconds stays for 1, one of 2.5 for its full 2.5.
    co_await engine::Seconds(std::max(1.0F, GetParticleDuration(wish->effect.Get())));
    ObjectPool::Return(wish->effect.Get());
    if (onComplete) onComplete();
}

}  // namespace VezeZurozu::Net
