/*
 * Keeps the documents of the catalogue on the disk and in memory and renews them when the service
 * names another version. The first request for a document starts its load, which starts a renewal
 * beside it; the load stops waiting after a limit and falls back on the disk, while the renewal
 * goes on until it succeeds. Before it loads anything, a renewal waits for the one shared version
 * check, which marks outdated documents in `kept`. The mark goes only when a new document has been
 * saved, so it outlasts a restart.
 */
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Form.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

using Versions = QuveloContentVersions;
ENGINE_RECORD(QuveloContentVersions, booths, contents, cards, officialAccounts, setproducts,
              banners, keywords, prefernces, notices, currencyPackages, world, worldCamera,
              worldPopupEvents, advertisementKeys, dailyBonus, childPaymentAgreement, boothKeywords,
              version, language)

namespace {

using engine::Json;

// What `Initialize` does with an outdated document: `None` leaves it to the first reader,
// `Preload` loads it and waits for it, `BackgroundLoad` loads it without waiting.
enum class LoadPolicy : uint8_t { None, Preload, BackgroundLoad };
using enum LoadPolicy;

struct Kind {
    // Serves as the key of the document too: the same pointer picks its version in `kept` and in
    // `server`, and finds its request.
    std::string Versions::* field;
    // Part of the key on the disk, so another name here means that the kept document is no longer
    // found.
    const char* name;
    /// What the service calls it among its versions.
    const char* versionKey;
    const char* api;
    LoadPolicy policy;
};
// A document's position here is also its position in `State::requests` and the `kind` that the
// routines pass around.
constexpr Kind kinds[] = {
    {&Versions::booths, "booths", "boothsv3", "v3/booths", BackgroundLoad},
    {&Versions::contents, "contents", "contentsv2", "v1/contents/official", Preload},
    {&Versions::cards, "cards", "cards", "cards", Preload},
    {&Versions::officialAccounts, "officialAccounts", "officialAccounts", "officialAccounts",
     Preload},
    {&Versions::setproducts, "setproducts", "setproducts", "setproducts", Preload},
    {&Versions::banners, "banners", "banners", "banners", None},
    {&Versions::keywords, "keywords", "content_keyword", "properties/CONTENTS_KEYWORD",
     BackgroundLoad},
    {&Versions::prefernces, "prefernces", "prefernces", "properties/PREFERENCES", BackgroundLoad},
    {&Versions::notices, "notices", "notices", "notices", BackgroundLoad},
    {&Versions::currencyPackages, "currencyPackages", "currencyPackages", "currencyPackages",
     BackgroundLoad},
    {&Versions::world, "world", "world", "properties/WORLD", Preload},
    {&Versions::worldCamera, "worldCamera", "world_camera", "properties/WORLD_CAMERA", Preload},
    {&Versions::worldPopupEvents, "worldPopupEvents", "world_popup_events",
     "properties/WORLD_POPUP_EVENTS", Preload},
    {&Versions::advertisementKeys, "advertisementKeys", "advertisementKeys",
     "properties/ADVERTISEMENT_KEYS", BackgroundLoad},
    {&Versions::dailyBonus, "dailyBonus", "daily_bonus", "properties/DAILY_BONUS_V2", Preload},
    {&Versions::childPaymentAgreement, "childPaymentAgreement", "child_payment_agreement",
     "properties/CHILD_PAYMENT_AGREEMENT", Preload},
    {&Versions::boothKeywords, "boothKeywords", "booth_keywords", "properties/PHOTOBOOTH_KEYWORDS",
     BackgroundLoad},
};
// The official contents have their own address and version rule, both chosen by this position; the
// assertion stops the build if the table's order no longer fits.
constexpr size_t official = 1;
static_assert(kinds[official].field == &Versions::contents);

/// In seconds; all wait side by side.
constexpr double patience = 4;
// While no host is known there is no one to wait for, so readers soon get what is kept.
constexpr double patienceForHost = 0.1;
/// Between tries of a document that couldn't be renewed; doubled each time.
constexpr double firstPause = 5;
// The pauses are 5, 10, 20, 40, 80 and 160 seconds, then 300 each time, as 320 would be over the
// limit.
constexpr double longestPause = 300;

/// Of what has to be loaded again.
constexpr const char* unknownVersion = "UNKNOWN";

using Document = std::shared_ptr<const Json>;

struct State {
    ContentProviderRequest requests[std::size(kinds)];
    /// What lies on the disk.
    Versions kept;
    /// None while the service hasn't told it.
    std::optional<Versions> server;
    // The latest check, running or done; it is shared by all documents.
    std::optional<engine::RoutineHandle> check;
    engine::Event<> cameLate;
};
engine::Global<State> state;

std::string KeyOf(const Kind& kind) { return std::string("ContentsProvider_") + kind.name; }

// --- Versions --------------------------------------------------------------------------------------

/// The documents lie on the phone, whoever uses it, and so do their versions.
const engine::HeldKey cacheVersions("QuveloContentVersions::CacheVersions");

void LoadVersions() {
    auto json = Json::Parse(engine::Preferences::Text(cacheVersions));
    // Text that can't be parsed counts as no versions at all.
    state->kept = json ? engine::FromJson<Versions>(*json) : Versions();
}
void SaveVersions() {
    engine::Preferences::SetText(cacheVersions, engine::ToJson(state->kept).Write());
}

engine::HttpRequest RequestTo(std::string url) {
    engine::HttpRequest request{.url = std::move(url)};
    request.headers.Set("User-Agent", QuveloService::UserAgent());
    request.headers.Set("X-QUVELO-DUID", QuveloService::DUID());
    request.redirectHosts = QuveloService::OwnHosts();
    return request;
}

/// The shell may name the service after the start has begun.
bool HasHost() { return !QuveloService::hosts().API.empty(); }

Versions ReadServerVersions(const Json& answer) {
    Versions server;
    for (const Kind& kind : kinds) server.*kind.field = answer[kind.versionKey].Text();
    // These two come from the application, not from the answer: a new application version or
    // another language makes every document outdated.
    server.version = QuveloService::Version();
    server.language = QuveloService::Language();
    return server;
}

/// Marks what has to be loaded again before anything else is loaded: a start that is killed half-way must not take
/// an old document for a new one.
void CompareVersions(const Versions& server) {
    Versions& kept = state->kept;
    bool isOther = server.version != kept.version || server.language != kept.language;
    std::string text = "[Contents Provider]\n";
    for (const Kind& kind : kinds) {
        bool hasChanged = server.*kind.field != kept.*kind.field;
        bool isDirty = isOther || hasChanged || !QuveloAssetRequest::ContainsCache(KeyOf(kind));
        // The service's version isn't taken over here, since the old document still lies on the
        // disk. With "a" kept and "b" told, the mark replaces "a", and "b" follows only after the
        // download.
        if (isDirty) kept.*kind.field = unknownVersion;
        text += engine::Format("{0} : {1} {2}\n", kind.name, isDirty, hasChanged);
    }
    // Can be noted already, because the marks above now carry the need to load.
    kept.version = server.version;
    kept.language = server.language;
    engine::Log::Info(text);
    SaveVersions();
    engine::Preferences::Save();
}

engine::Routine AskVersions() {
    LoadVersions();
    engine::HttpRequest request =
        RequestTo(QuveloService::GetServiceURLWithQueryString("v2/contents/version"));
    engine::HttpResponse answer = *co_await engine::Http::Send(std::move(request));
    if (!answer.Success()) {
        engine::Log::Error("[CONTENT VERSION ERROR] - " + answer.error);
        // `server` stays empty on failure, which is how `CheckVersions` knows that it has to ask
        // again.
        co_return;
    }
    engine::Result<Json> versions = Json::Parse(answer.body);
    if (!versions || !versions->IsObject()) co_return;
    state->server = ReadServerVersions(*versions);
    CompareVersions(*state->server);
}

/// Until the service has told them; all wait for the same answer.
engine::RoutineHandle CheckVersions() {
    // Done without versions means failed, and only then is a new check started. A running one is
    // joined, and a successful one serves until the application ends.
    bool hasFailed = state->check && state->check->Done() && !state->server;
    if (!state->check || hasFailed) state->check = engine::Dispatcher::Start(AskVersions());
    return *state->check;
}

// --- Documents -------------------------------------------------------------------------------------

/// Null for what is no document, like the log-in page of a network or the service's excuse.
Document Read(const std::string& text) {
    engine::Result<Json> json = Json::Parse(text);
    if (!json || !(json->IsObject() || json->IsList())) return nullptr;
    if ((*json)["isSuccess"] == Json(false)) return nullptr;
    return std::make_shared<const Json>(std::move(*json));
}

engine::RoutineOf<Document> ReadKept(std::string key) {
    if (!QuveloAssetRequest::ContainsCache(key)) co_return nullptr;
    // Reading and parsing run as a job. Null comes back for a missing or unreadable document and
    // for a job that failed.
    auto read = [key] { return Read(QuveloAssetRequest::LoadCacheText(key).value_or("")); };
    co_return (co_await engine::Jobs::Run(read)).ValueOr(nullptr);
}
engine::RoutineOf<Document> ReadAndKeep(std::string key, std::string text) {
    auto read = [key, text = std::move(text)] {
        Document document = Read(text);
        // Saved only after it could be read, so a useless answer never replaces the kept document.
        if (document) QuveloAssetRequest::SaveCache(key, text);
        return document;
    };
    co_return (co_await engine::Jobs::Run(std::move(read))).ValueOr(nullptr);
}

engine::HttpRequest RequestFor(size_t kind) {
    if (kind == official) {
        return RequestTo(QuveloService::GetContentsURLWithQueryString(kinds[kind].api));
    }
    engine::HttpRequest request =
        RequestTo(QuveloService::GetServiceURLWithQueryString(kinds[kind].api));
    if (kinds[kind].field == &Versions::booths) {
        request.method = "POST";
        engine::Form().WriteTo(request);
    }
    return request;
}

/// The official contents say their version themselves.
std::string VersionOf(size_t kind, const Json& document) {
    std::string_view job = kind == official ? document["jobId"].Text() : "";
    if (!job.empty()) return std::string(job);
    return state->server ? *state->server.*kinds[kind].field : unknownVersion;
}

engine::RoutineOf<Document> Download(size_t kind) {
    engine::HttpResponse answer = *co_await engine::Http::Send(RequestFor(kind));
    if (!answer.Success() || answer.status != 200) co_return nullptr;
    auto document = co_await ReadAndKeep(KeyOf(kinds[kind]), std::move(answer.body));
    if (!document) co_return nullptr;
    // Must follow the saving of the document. If the application is killed in between, the mark is
    // still there and the document is loaded once more, while the other order could pass off an
    // old one as new.
    state->kept.*kinds[kind].field = VersionOf(kind, *document);
    SaveVersions();
    co_return document;
}

}  // namespace

const Json& ContentProviderRequest::Document() const {
    static const Json missing;
    return document_ ? *document_ : missing;
}

/// True when what readers have, or get at the next start, is what the service has.
engine::RoutineOf<bool> QuveloContentVersions::Renew(size_t kind) {
    co_await CheckVersions();
    Document document;
    // The kept document will do if its version isn't marked, or if the service hasn't told its
    // versions and nothing better is known.
    bool isRight = !state->server || state->kept.*kinds[kind].field != unknownVersion;
    if (isRight) document = co_await ReadKept(KeyOf(kinds[kind]));
    // A kept document is only confirmed when the service has told its versions. Offline it is
    // still handed to readers below, but the result is false and the renewal goes on.
    bool isNew = state->server && document;
    if (!document) {
        document = co_await Download(kind);
        isNew = document != nullptr;
    }
    ContentProviderRequest& request = state->requests[kind];
    // Readers who already have a document keep it for this run; the new one is on the disk for the
    // next start. Only a request still loading, or one completed without a document, is filled.
    if (!document || (request.isCompleted_ && !request.isMissed_)) co_return isNew;
    request.document_ = std::move(document);
    // Cleared before the event is raised, so a document is announced as late only once.
    if (std::exchange(request.isMissed_, false)) state->cameLate.Raise();
    co_return isNew;
}

/// Goes on until the service has answered, however long that takes.
engine::Routine QuveloContentVersions::KeepRenewing(size_t kind) {
    co_await engine::Until(HasHost);
    double pause = firstPause;
    while (!co_await Renew(kind)) {
        // Releases `Load` from its wait after the first failure, instead of letting readers sit
        // out the full limit.
        state->requests[kind].hasFailed_ = true;
        co_await engine::RealSeconds(pause);
        pause = std::min(2 * pause, longestPause);
    }
}

engine::Routine QuveloContentVersions::Load(size_t kind) {
    ContentProviderRequest& request = state->requests[kind];
    // Runs on its own and isn't ended with `Load`, so it can still bring a document after readers
    // have gone on.
    engine::RoutineHandle renewal = engine::Dispatcher::Start(KeepRenewing(kind));
    double began = engine::Time::Real();
    co_await engine::Until([&renewal, &request, began] {
        // Chosen anew at each check: a host that is named after 0.05 seconds raises the limit from
        // 0.1 to 4 seconds, counted from the same beginning.
        double longest = HasHost() ? patience : patienceForHost;
        return renewal.Done() || request.hasFailed_ || engine::Time::Real() - began > longest;
    });
    Document kept;
    // The version isn't looked at here, as an outdated document is better than none.
    if (!request.document_) kept = co_await ReadKept(KeyOf(kinds[kind]));
    // Asked again because the renewal may have brought a document while the disk was read, and
    // that one must not be overwritten.
    if (!request.document_) request.document_ = std::move(kept);
    request.isMissed_ = !request.document_;
    request.isCompleted_ = true;
}

engine::Event<>& QuveloContentVersions::CameLate() { return state->cameLate; }

ContentProviderRequest& QuveloContentVersions::GetRequest(std::string Self::* field) {
    const Kind* kind = std::ranges::find(kinds, field, &Kind::field);
    // `version` and `language` are such fields: they belong to no row of the table.
    if (kind == std::end(kinds)) throw std::invalid_argument("that is the version of no document");
    auto place = size_t(kind - kinds);
    ContentProviderRequest& request = state->requests[place];
    if (!request.isBegun_) {
        // Set before the load starts, so that further calls only get the same request.
        request.isBegun_ = true;
        engine::Dispatcher::Start(Load(place));
    }
    return request;
}

engine::Routine QuveloContentVersions::Initialize() {
    // Nothing is loaded ahead then; each document waits for its first reader.
    if (!HasHost()) co_return;
    co_await CheckVersions();
    if (!state->server) co_return;
    std::vector<ContentProviderRequest*> needed;
    for (const Kind& kind : kinds) {
        // Documents that are up to date aren't read here either, only those that are marked.
        if (kind.policy == None || state->kept.*kind.field != unknownVersion) continue;
        ContentProviderRequest& request = GetRequest(kind.field);
        if (kind.policy == Preload) needed.push_back(&request);
    }
    // All loads were started in the loop above, so these waits overlap and don't add up.
    for (ContentProviderRequest* request : needed) co_await *request;
}

int64_t QuveloContentVersions::GetVersionTimestamp(std::string_view version) {
    if (version.size() != 24) return 0;
    int64_t seconds = 0;
    const char* end = version.data() + 8;
    // Reads the first eight characters as a hexadecimal number: "65000000" and 16 more give
    // 1694498816. A 'g' among the eight gives 0; the other 16 aren't examined.
    auto read = std::from_chars(version.data(), end, seconds, 16);
    return read.ptr == end ? seconds : 0;
}
