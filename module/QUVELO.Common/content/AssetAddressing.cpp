/*
 * Finds content by key in bundles under a root, either a folder or an address, loads it, and can
 * fill the disk cache ahead of use. Initialize brings the manifest and the key table together as
 * Lists; a load then looks up the key's Info, acquires its bundle with the dependencies and reads
 * the asset from it. One global layer holds the lists, the open bundles and the running requests.
 * Routines that wait for downloads compare its generation afterwards and drop their work once
 * Terminate has raised it. Until the lists are there, keys can't be resolved and loads answer with
 * notInitialized.
 */
#include "module/QUVELO.Common/content/AssetAddressing.h"

#include <algorithm>
#include <set>

#include "engine/assets/BundleCache.h"
#include "engine/base/Date.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Environment.h"
#include "module/QUVELO.Common/text/Joined.h"

using engine::Bundle;
using engine::BundleCache;
using engine::Error;
using engine::Hash128;
using engine::Result;
using engine::Shared;
using VezeZurozu::Net::Debug;
using Info = AssetAddressingData::Info;
using BundleLoading = engine::RoutineOf<Result<Shared<Bundle>>>;

namespace {

constexpr const char* cacheFolder = "quveloworld/assets/";
constexpr const char* platform = "Android";
constexpr int maxRetryCount = 2;

/// What there is. Newer lists may come while something is loaded: it goes on with those that it began with.
struct Lists {
    Shared<AssetBundleManifest> manifest;
    Shared<AssetAddressingData> data;

    // A bundle that the manifest doesn't know, or whose hash can't be parsed, gets the default
    // hash instead of an error.
    Hash128 HashOf(std::string_view bundleName) const {
        const auto* known = manifest->Find(bundleName);
        return known ? Hash128::Parse(known->hash).value_or(Hash128()) : Hash128();
    }
    /// Tells a bundle's versions apart.
    std::string VersionOf(const std::string& bundleName) const {
        return bundleName + "#" + HashOf(bundleName).Text();
    }
    // The bundle itself comes last, so that Acquire opens it after those that it needs.
    std::vector<std::string> WithDependencies(std::string_view bundleName) const {
        const auto* known = manifest->Find(bundleName);
        std::vector<std::string> names;
        if (known) names = known->dependencies;
        names.emplace_back(bundleName);
        return names;
    }
};
using TheLists = std::shared_ptr<const Lists>;

struct Layer {
    std::optional<engine::Answer<>> initialization;
    /// Null while nothing can be loaded.
    TheLists lists;
    /// By their version, as long as something lives that was loaded from them, so that it is loaded only once.
    std::map<std::string, Shared<Bundle>> open;
    engine::Scope sweeping;
    /// Held by each load until its asset lives.
    std::shared_ptr<int> busy = std::make_shared<int>();
    Joined<std::string, Shared<Bundle>> loading;
    // By bundle name, until the turn in Download ends. ProgressOf reads them and Terminate cancels
    // them; those of FillCache aren't among them.
    std::map<std::string, std::shared_ptr<engine::BundleRequest>> requests;
    bool isDownloading = false;
    /// What this place needs stays when a full disk loses other things.
    std::map<std::string, engine::DiskRoom::Use> inUse;
    /// Rises with `Terminate`: what began before is of no use.
    int generation = 0;
};
engine::Global<Layer> layer;

const Error notInitialized{"AssetAddressing not initialized."};

// --- Addresses -------------------------------------------------------------------------------------

/// What comes with the application is opened where it lies, and takes no room a second time.
std::optional<engine::Files::Path> FileOf(std::string_view bundleName) {
    std::string root = engine::Preferences::Text(AssetAddressing::RuntimeDataPath);
    if (root.contains("://")) return std::nullopt;
    return engine::Files::Inside(engine::Files::Path(root) / platform, bundleName);
}

// For bundle hall, hash ab12 and an empty option this gives
// root/Android/hall?identifier=default&hash=ab12. Another version has another hash and so another
// address.
std::string PathOf(std::string_view bundleName, std::string hash) {
    std::string root = engine::Preferences::Text(AssetAddressing::RuntimeDataPath);
    std::string path = root + "/" + platform + "/" + std::string(bundleName);
    std::string option = engine::Preferences::Text(
        AssetAddressing::RuntimeDataPathOption, VezeZurozu::Net::Environment::Now().appVersion());
    if (option.empty()) option = "default";
    if (hash.empty()) {
        // Another one every ten minutes.
        hash = "a" + engine::Date::UtcNow().Text("MMddHHmm");
        // Drops the last digit of the minutes: 14:37 ends in 1437 and leaves 143, the same from
        // 14:30 to 14:39.
        hash.pop_back();
    }
    return path + "?identifier=" + engine::Url::Escape(option) + "&hash=" + hash;
}

/// Content from elsewhere must come from who it says; this machine is trusted.
bool IsTrusted(const std::string& root) {
    if (!root.contains("://")) return true;
    // An address that can't be parsed is refused, like one with another scheme and host.
    auto url = engine::Url::Parse(root);
    return url && (url->Scheme() == "https" || url->Scheme() == "file" ||
                   url->Host() == "localhost" || url->Host() == "127.0.0.1");
}

std::string CacheName(std::string_view bundleName) { return cacheFolder + std::string(bundleName); }
// Needs the layer's lists, which its callers have checked. A cached bundle counts only in the
// version that those lists name.
bool IsHere(std::string_view bundleName) {
    return FileOf(bundleName) ||
           BundleCache::Has(CacheName(bundleName), layer->lists->HashOf(bundleName));
}
// Entries stay until Terminate, also for versions that an Update has replaced.
void Use(const Lists& lists, const std::string& bundleName) {
    layer->inUse.try_emplace(lists.VersionOf(bundleName),
                             BundleCache::PathOf(CacheName(bundleName), lists.HashOf(bundleName)));
}

// --- Bundles ---------------------------------------------------------------------------------------

/// One after the other, each up to three times.
BundleLoading Download(std::string bundleName, Hash128 hash, uint32_t crc) {
    // The generation is noted before the first wait, so that a Terminate during that wait shows,
    // too.
    auto isOver = [generation = layer->generation] { return generation != layer->generation; };
    co_await engine::Until([] { return !layer->isDownloading; });
    if (isOver()) co_return notInitialized;
    // The destructor gives the turn back and forgets the request on every way out. No wait may
    // come between the one above and this object, or two downloads could both find the flag down.
    struct Turn {
        std::string name;
        explicit Turn(std::string name) : name(std::move(name)) { layer->isDownloading = true; }
        ~Turn() {
            layer->isDownloading = false;
            layer->requests.erase(name);
        }
    } turn(bundleName);
    // A crc of 0 means that none is checked.
    std::optional<uint32_t> check = crc ? std::optional(crc) : std::nullopt;
    // Older versions go. What has come of this one stays: the next try goes on from there.
    BundleCache::ClearAllBut(CacheName(bundleName), hash);
    for (int retry = 0;; ++retry) {
        auto request = std::make_shared<engine::BundleRequest>(PathOf(bundleName, hash.Text()),
                                                               CacheName(bundleName), hash, check);
        layer->requests[bundleName] = request;
        Result<Shared<Bundle>> bundle = co_await auto(request->Bundle());
        if (bundle || isOver()) co_return bundle;
        std::string text = bundle.Error().text;
        // The tries count 0, 1 and 2, so the third failure is handed on.
        if (retry == maxRetryCount) {
            Debug::Log("[Download Bundle] encounter error and failed - " + text);
            co_return bundle;
        }
        Debug::Log("[Download Bundle] encounter error and retry " + std::to_string(retry + 1) +
                   ", - " + text);
    }
}

// A bundle in the root's folder returns before Use, as it has no place in the cache to hold.
// Others are marked before their download starts to need room.
BundleLoading Open(TheLists lists, std::string bundleName) {
    const Info* info = lists->data->FindBundle(bundleName);
    if (!info) co_return Error{"the content has no bundle " + bundleName};
    if (auto file = FileOf(bundleName)) co_return co_await Bundle::OpenLater(*file);
    Use(*lists, bundleName);
    co_return co_await Download(bundleName, lists->HashOf(bundleName), info->crc);
}

void CloseUnused() {
    // The layer holds one reference itself. A second means that a load is under way, whose newly
    // opened bundles have no living asset yet and would be closed under it.
    if (layer->busy.use_count() > 1) return;
    std::erase_if(layer->open, [](const auto& each) { return each.second->Loaded().empty(); });
}

bool Needs(const Lists& lists, std::string_view bundleName, std::string_view other) {
    const auto* known = lists.manifest->Find(bundleName);
    return known && std::ranges::find(known->dependencies, other) != known->dependencies.end();
}

/// What its assets name may lie in those that it needs. Of two that need each other only one holds the other.
void Link(const Lists& lists, const std::string& bundleName) {
    Bundle& bundle = *layer->open[lists.VersionOf(bundleName)];
    const auto* known = lists.manifest->Find(bundleName);
    // One that is linked already is left alone, or a second load would add its dependencies again.
    if (!known || !bundle.dependencies.empty()) return;
    for (const std::string& other : known->dependencies) {
        // If a and b need each other, a takes b, since b < a is false; b skips a, since a < b and
        // a needs b. Holding each other, both would stay alive for good.
        bool isRing =
            other == bundleName || (other < bundleName && Needs(lists, other, bundleName));
        auto found = layer->open.find(lists.VersionOf(other));
        if (!isRing && found != layer->open.end()) bundle.dependencies.push_back(found->second);
    }
}

/// With all that it depends on.
BundleLoading Acquire(TheLists lists, std::string bundleName) {
    int generation = layer->generation;
    std::vector<std::string> names = lists->WithDependencies(bundleName);
    // Callers hold the layer's busy meanwhile; without it the sweep could close a bundle opened
    // early in this loop while a later one is awaited.
    for (const std::string& name : names) {
        std::string version = lists->VersionOf(name);
        if (layer->open.contains(version)) continue;
        auto opened =
            co_await layer->loading.Ask(version, [&lists, &name] { return Open(lists, name); });
        if (!opened) co_return opened.Error();
        // Terminate has emptied the open bundles; one of the former generation mustn't get in
        // among the new.
        if (generation != layer->generation) co_return notInitialized;
        layer->open[version] = *opened;
    }
    // Only now are all of them open, and Link passes over a dependency that it doesn't find.
    for (const std::string& name : names) Link(*lists, name);
    co_return layer->open[lists->VersionOf(bundleName)];
}

/// It never goes back: what follows the download has no progress of its own.
std::function<float()> ProgressOf(const std::string& bundleName) {
    // A half finished request shows 0.35 and a finished one at most 0.7; the step to 1 comes from
    // PercentComplete once the answer is ready. Requests of dependencies don't count. If a retry
    // begins lower, the value reached stays.
    return [bundleName, reached = 0.0F]() mutable {
        auto found = layer->requests.find(bundleName);
        // One that has failed is ready, too.
        bool isComing = found != layer->requests.end() && !found->second->Bundle().Ready();
        if (isComing) reached = std::max(reached, 0.7F * found->second->Progress());
        return reached;
    };
}

// --- The lists -------------------------------------------------------------------------------------

/// Past the cache: it opens on a full phone, too.
BundleLoading ReadNow(std::string bundleName) {
    if (auto file = FileOf(bundleName)) co_return co_await Bundle::OpenLater(*file);
    // The empty hash makes PathOf put in the time, since no manifest is there yet to give one.
    engine::HttpResponse response =
        *co_await engine::Http::Send({.url = PathOf(bundleName, ""),
                                      .silenceTimeout = 30,
                                      .redirectHosts = {engine::HttpRequest::AnyHost}});
    if (!response.Success()) co_return Error{response.error, response.status};
    co_return Bundle::Open(std::vector<uint8_t>(response.body.begin(), response.body.end()));
}

template <typename T>
engine::RoutineOf<Result<Shared<T>>> LoadList(std::string bundleName, std::string assetName) {
    auto bundle = co_await ReadNow(bundleName);
    if (!bundle) co_return bundle.Error();
    Shared<T> list = (*bundle)->template Load<T>(assetName);
    if (!list) co_return Error{bundleName + " has no " + assetName};
    co_return list;
}

engine::RoutineOf<Result<TheLists>> LoadLists() {
    const auto file = FileOf(platform);
    Debug::Log("[AssetAddressing] cdnPath: " +
               (file ? "file://" + file->string() : PathOf(platform, "")));
    auto manifest = co_await LoadList<AssetBundleManifest>(platform, "AssetBundleManifest");
    if (!manifest) co_return manifest.Error();
    auto data =
        co_await LoadList<AssetAddressingData>("assetaddressingdata", "AssetAddressingData");
    if (!data) co_return data.Error();
    co_return TheLists(std::make_shared<const Lists>(*manifest, *data));
}

/// The former lists serve until the new ones are there.
engine::RoutineOf<Result<>> BringLists() {
    int generation = layer->generation;
    auto lists = co_await LoadLists();
    // Comes before the look at the error, so a Terminate in between answers as cancelled and the
    // new state isn't touched.
    if (generation != layer->generation) co_return Error::Cancelled();
    // Nothing has been replaced up to here, so a failed Update leaves the former lists in place.
    if (!lists) co_return lists.Error();
    layer->lists = *lists;
    // Restarted so that the timer of an earlier call doesn't run on beside the new one.
    layer->sweeping.Restart();
    engine::Every(layer->sweeping, 1, [](float) { CloseUnused(); });
    co_return engine::Nothing();
}

// Replaces the kept answer, so after an Update Initialize gives that one's answer. A refused
// address becomes an error without any request.
engine::Answer<> Begin() {
    bool isSafe = IsTrusted(engine::Preferences::Text(AssetAddressing::RuntimeDataPath));
    layer->initialization =
        isSafe ? engine::Ask(BringLists()) : Result<>(Error{"the content's address isn't safe"});
    return *layer->initialization;
}

}  // namespace

engine::Answer<> AssetAddressing::Initialize() {
    return layer->initialization ? *layer->initialization : Begin();
}

engine::Answer<> AssetAddressing::Update() {
    if (!layer->lists) return Result<>(notInitialized);
    return Begin();
}

void AssetAddressing::Terminate() {
    layer->initialization.reset();
    layer->lists.reset();
    layer->open.clear();
    layer->inUse.clear();
    // Raised before the requests are cancelled, so that a download woken by that sees it is over
    // and doesn't retry.
    ++layer->generation;
    // Goes over a copy, because a download that ends erases its own entry from the map.
    for (const auto& [name, request] : std::map(layer->requests)) request->Cancel();
    engine::Preferences::Delete(RuntimeDataPath);
    engine::Preferences::Delete(RuntimeDataPathOption);
}

// --- What is still to come -------------------------------------------------------------------------

namespace {

using Missing = std::vector<const Info*>;

// Covers the key's bundle and its dependencies. The pointers lead into the layer's lists and hold
// no longer than those.
Missing MissingForKey(const Info& info) {
    Missing missing;
    for (const std::string& name : layer->lists->WithDependencies(info.bundleName)) {
        const Info* known = layer->lists->data->FindBundle(name);
        // A bundle in a ring is among those that it needs itself.
        bool isCounted = std::ranges::find(missing, known) != missing.end();
        if (known && !isCounted && !IsHere(name)) missing.push_back(known);
    }
    return missing;
}

// Takes just the bundles with the label, not their dependencies. Without checkCache it clears
// their cached copies while counting, so even asking for the size changes the cache.
Missing MissingForLabel(std::string_view label, std::string_view exceptLabel, bool checkCache) {
    Missing missing;
    for (const Info* info : layer->lists->data->BundlesWith(label)) {
        if (!checkCache) {
            BundleCache::Clear(CacheName(info->bundleName), layer->lists->HashOf(info->bundleName));
        }
        bool isExcluded = !exceptLabel.empty() && info->labels.contains(exceptLabel);
        if (isExcluded || IsHere(info->bundleName)) continue;
        missing.push_back(info);
    }
    return missing;
}

/// What is here already must not go to make room for the rest.
void UseAll(std::string_view keyOrLabel, std::string_view exceptLabel) {
    const Lists& lists = *layer->lists;
    // Chooses between key and label as DownloadDependencies does, so that both speak of the same
    // bundles.
    if (const Info* info = lists.data->Find(keyOrLabel)) {
        for (const std::string& name : lists.WithDependencies(info->bundleName)) Use(lists, name);
        return;
    }
    for (const Info* info : lists.data->BundlesWith(keyOrLabel)) {
        if (exceptLabel.empty() || !info->labels.contains(exceptLabel))
            Use(lists, info->bundleName);
    }
}

uint64_t BytesOf(const Missing& missing) {
    uint64_t bytes = 0;
    // A negative size counts as 0; cast as it is, -1 would become 2^64 - 1.
    for (const Info* info : missing) bytes += uint64_t(std::max<int64_t>(info->fileSize, 0));
    return bytes;
}

// Shared between FillCache, which advances it, and the progress function, which may outlive that
// routine.
struct Course {
    uint64_t done = 0;
    uint64_t total = 0;
    std::shared_ptr<engine::BundleRequest> current;
};
using Downloaded = std::vector<std::string>;

// Without a callback the answer is no, and so it is when the choice ends without a value.
engine::RoutineOf<bool> AskToRetry(AssetAddressing::RetryOnError ask, Error why) {
    if (!ask) co_return false;
    auto begin = [&] {
        engine::Promise<bool> choice;
        ask(why, [choice] { choice.Give(true); }, [choice] { choice.Give(false); });
        return choice.Answer();
    };
    co_return (co_await begin()).ValueOr(false);
}

// Works from the back and takes a bundle off the list only when it has come whole, so that
// continue tries the same one again. The bundles don't enter the layer's open ones: what counts is
// the copy in the cache, where a later load finds it.
engine::Routine FillCache(TheLists lists, std::vector<Info> missing,
                          AssetAddressing::RetryOnError retryOnError,
                          std::shared_ptr<Course> course, engine::Promise<Downloaded> promise) {
    Downloaded names;
    auto isOver = [generation = layer->generation] { return generation != layer->generation; };
    while (!missing.empty()) {
        Info info = missing.back();
        Hash128 hash = lists->HashOf(info.bundleName);
        std::string url = PathOf(info.bundleName, hash.Text());
        std::string name = CacheName(info.bundleName);
        std::optional<uint32_t> check = info.crc ? std::optional(info.crc) : std::nullopt;
        BundleCache::ClearAllBut(name, hash);
        course->current = std::make_shared<engine::BundleRequest>(url, name, hash, check);
        auto answer = course->current->Bundle();
        // Watches the generation itself, since Terminate doesn't find this request among the
        // layer's.
        co_await engine::Until([&] { return answer.Ready() || isOver(); });
        if (isOver()) {
            answer.Cancel();
            co_return promise.Give(notInitialized);
        }
        const Result<Shared<Bundle>>& bundle = answer.Get();
        Error error = bundle.Error();
        // The bytes received must match the table's size. Otherwise the copy is cleared, or IsHere
        // would take it for present.
        if (bundle && course->current->Received() != info.fileSize) {
            error = {info.bundleName + " has another size than it should"};
            BundleCache::Clear(name, hash);
        }
        if (!error.text.empty()) {
            Debug::Log("[Download Failed] " + url + ", " + error.text);
            // The generation is checked again, as the question may stay open for long. Giving up
            // answers with the error alone, though bundles that came before are left in the cache.
            if (co_await AskToRetry(retryOnError, error) && !isOver()) continue;
            co_return promise.Give(error);
        }
        course->current.reset();
        course->done += uint64_t(info.fileSize);
        names.push_back(info.bundleName);
        missing.pop_back();
    }
    promise.Give(names);
}

}  // namespace

// A key counts its dependencies and ignores checkCache; what is no key is taken as a label.
// Without lists the 0 says nothing about what is missing.
uint64_t AssetAddressing::GetTotalDownloadBytes(std::string_view keyOrLabel, bool checkCache) {
    if (!layer->lists) return 0;
    const Info* info = layer->lists->data->Find(keyOrLabel);
    return info ? BytesOf(MissingForKey(*info)) : GetTotalDownloadBytes(keyOrLabel, {}, checkCache);
}
uint64_t AssetAddressing::GetTotalDownloadBytes(std::string_view label,
                                                std::string_view exceptLabel, bool checkCache) {
    return layer->lists ? BytesOf(MissingForLabel(label, exceptLabel, checkCache)) : 0;
}

std::vector<std::pair<std::string, Info>> AssetAddressing::GetAllInfoByLabel(
    std::string_view label) {
    return layer->lists ? layer->lists->data->AllWith(label)
                        : std::vector<std::pair<std::string, Info>>();
}

AssetOperation<Downloaded> AssetAddressing::DownloadDependencies(std::string_view keyOrLabel,
                                                                 std::string_view exceptLabel,
                                                                 RetryOnError retryOnError) {
    if (!layer->lists) return {Result<Downloaded>(notInitialized), {}};
    if (keyOrLabel == exceptLabel) {
        return {Result<Downloaded>(Error{"'keyOrLabel' equals 'exceptLabel'"}), {}};
    }
    const Info* info = layer->lists->data->Find(keyOrLabel);
    Missing missing = info ? MissingForKey(*info) : MissingForLabel(keyOrLabel, exceptLabel, true);
    UseAll(keyOrLabel, exceptLabel);
    // Copies, because the pointers lead into the current lists and FillCache shortens its list as
    // it goes.
    std::vector<Info> copies;
    for (const Info* each : missing) copies.push_back(*each);
    auto course = std::make_shared<Course>();
    course->total = BytesOf(missing);
    engine::Promise<Downloaded> promise;
    engine::Dispatcher::Start(
        FillCache(layer->lists, std::move(copies), std::move(retryOnError), course, promise));
    return {promise.Answer(), [course] {
                // With 200 bytes in total, 50 done and 30 received of the current bundle this
                // gives 0.4. If nothing is missing it gives 0 until the answer is ready.
                int64_t now = course->current ? course->current->Received() : 0;
                return course->total
                           ? float((double(course->done) + double(now)) / double(course->total))
                           : 0;
            }};
}

// --- Loading ---------------------------------------------------------------------------------------

namespace {

// Without a slash rfind gives npos, and adding 1 wraps it to 0, so the whole path remains.
std::string FileName(std::string_view path) {
    return std::string(path.substr(path.rfind('/') + 1));
}
// The point must follow the last slash: ui/room.png becomes ui/room, but v1.2/room stays, as its
// point at 2 lies before the slash at 4.
std::string WithoutEnding(std::string_view path) {
    size_t point = path.rfind('.');
    size_t folder = path.rfind('/');
    bool hasEnding =
        point != std::string_view::npos && (folder == std::string_view::npos || point > folder);
    return std::string(hasEnding ? path.substr(0, point) : path);
}

using AssetLoaded = std::function<void(const Result<Shared<engine::Asset>>&)>;

// Lists and info come by value, since the routine outlasts the call and an Update may replace the
// layer's lists. The type can be a pointer, as type infos live as long as the program.
engine::Routine LoadFromBundle(TheLists lists, Info info, const std::type_info* type,
                               AssetLoaded loaded) {
    // The callback below holds it as well, so the sweep waits until the asset is handed over and
    // not just until this routine ends.
    std::shared_ptr<int> busy = layer->busy;
    auto bundle = co_await Acquire(lists, info.bundleName);
    if (!bundle) co_return loaded(bundle.Error());
    (*bundle)->LoadLater(FileName(info.assetName), *type,
                         [loaded, busy](const Shared<engine::Asset>& asset) { loaded(asset); });
}

// The key only leads to the bundle: the first name in it that ends in .scene is taken, and
// worlds/Hall.scene loads under the name Hall.
engine::Routine LoadSceneFromBundle(TheLists lists, Info info, engine::Scenes::Mode mode,
                                    std::function<void()> downloadComplete,
                                    engine::Promise<engine::Scene> promise) {
    std::shared_ptr<int> busy = layer->busy;
    auto bundle = co_await Acquire(lists, info.bundleName);
    if (!bundle) co_return promise.Give(bundle.Error());
    // Comes once the bundles are open but before the scene is read, and not after a failed
    // download.
    if (downloadComplete) downloadComplete();
    std::vector<std::string> names = (*bundle)->Names();
    auto scene = std::ranges::find_if(
        names, [](const std::string& name) { return name.ends_with(".scene"); });
    if (scene == names.end()) co_return promise.Give(Error{"Scene not found in assetbundle."});
    auto content = co_await (*bundle)->LoadLater<engine::Template>(*scene);
    if (!content || !*content) co_return promise.Give(Error{"Scene not found in assetbundle."});
    promise.Give(co_await engine::Scenes::Load(*content, WithoutEnding(FileName(*scene)), mode));
}

}  // namespace

// The callback may run before this returns, as it does without lists. A key that the table lacks
// is looked up among the built-in resources, without its ending and without progress.
std::function<float()> AssetAddressing::Load(std::string_view key, const std::type_info& type,
                                             AssetLoaded loaded) {
    if (!layer->lists) {
        loaded(notInitialized);
        return {};
    }
    if (const Info* info = layer->lists->data->Find(key)) {
        engine::Dispatcher::Start(LoadFromBundle(layer->lists, *info, &type, std::move(loaded)));
        return ProgressOf(info->bundleName);
    }
    engine::Resources::LoadLater(
        WithoutEnding(key), type,
        [loaded = std::move(loaded)](const Shared<engine::Asset>& asset) { loaded(asset); });
    return {};
}

AssetOperation<engine::Ref<engine::SceneObject>> AssetAddressing::Instantiate(
    std::string_view key, engine::SceneObject* parent, engine::Keep keep) {
    engine::Promise<engine::Ref<engine::SceneObject>> promise;
    engine::Ref<engine::SceneObject> under(parent);
    // Tells a parent that was never given from one destroyed during the load, which cancels
    // instead of leaving the copy without its parent.
    bool hasParent = parent != nullptr;
    auto progress = Load(key, typeid(engine::Template), [=](const LoadResult& loaded) {
        if (!loaded) return promise.Give(loaded.Error());
        // A null asset casts to null, too, so missing content and content of another type give the
        // same error.
        auto* content = dynamic_cast<engine::Template*>(loaded->Get());
        if (!content) return promise.Give(Error{"Asset not found."});
        if (hasParent && !under) return promise.Give(Error::Cancelled());
        promise.Give(engine::Ref(engine::Instantiate(*content, under.Get(), keep)));
    });
    return {promise.Answer(), progress};
}

bool AssetAddressing::HasScene(std::string_view key) {
    if (!layer->lists) return false;
    if (layer->lists->data->Find(key)) return true;
    // Part of a path is enough, in any case: hall finds Scenes/Hall.scene.
    return std::ranges::any_of(engine::Project::Now().scenes, [key](const std::string& path) {
        return engine::Text::Contains(path, key, engine::LetterCase::Any);
    });
}

AssetOperation<engine::Scene> AssetAddressing::LoadScene(std::string_view key,
                                                         engine::Scenes::Mode mode,
                                                         std::function<void()> downloadComplete) {
    if (!layer->lists) return {Result<engine::Scene>(notInitialized), {}};
    const Info* info = layer->lists->data->Find(key);
    // Built-in scenes load by their bare file name and report no progress.
    if (!info) return {engine::Scenes::Load(WithoutEnding(FileName(key)), mode), {}};
    engine::Promise<engine::Scene> promise;
    engine::Dispatcher::Start(
        LoadSceneFromBundle(layer->lists, *info, mode, std::move(downloadComplete), promise));
    return {promise.Answer(), ProgressOf(info->bundleName)};
}
