/*
 * Compares a game's bundles on the content server with those in its folder and downloads the ones
 * that differ. CheckIfNeedUpdate must come first: it fetches the version and the list and fills
 * bundles_, which DownloadAllAsset, Progress and PutInPlace then work through. Finished files wait
 * in a second folder and are moved over once the last download has succeeded. The check adds to
 * bundles_ and totalBytes_ without clearing them, so an object serves one check.
 */
#include "module/app/minigame/flow/MiniGameDownLoad.h"

#include <deque>
#include <map>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/net/Download.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloService.h"

namespace MiniGame {

using engine::Files;
using std::filesystem::path;

namespace {

const engine::HeldKey versionOf("MINIGAME-{0}");
constexpr const char* listFile = "AssetVersion.json";

bool HasSize(const path& file, int64_t size) {
    // The error code keeps a missing file from throwing. It must be tested as well, since
    // file_size then returns a value that converts to -1.
    std::error_code missing;
    auto found = std::filesystem::file_size(file, missing);
    return !missing && int64_t(found) == size;
}

/// Versions of the bundles that lie here, by name.
std::map<std::string, std::string> Present(const path& folder) {
    std::map<std::string, std::string> versions;
    // A list that can't be read leaves the map empty, and each bundle then counts as changed.
    auto pack = MsAssetBundlePack::Read(Files::ReadText(folder / listFile).ValueOr(""));
    if (!pack) return versions;
    for (const MsAssetBundleInfo& info : pack->data)
        versions.try_emplace(info.bundleName, info.version);
    return versions;
}

}  // namespace

MiniGameDownLoad::MiniGameDownLoad(const std::string& gameName)
    : folder_(GameFolder(gameName)),
      waiting_(GameFolder(gameName + ".new")),
      address_(QuveloService::GetCDNURL("assets/common/minigame/" + gameName + "/android/")),
      versionKey_(versionOf.Of(engine::Text::Upper(gameName))) {}

std::string MiniGameDownLoad::AddressOf(std::string_view file) const {
    // The version itself is asked for with "?version=0". Once the answer is "7", the list and the
    // bundles carry "?version=7".
    const std::string& version = serverVersion_.empty() ? "0" : serverVersion_;
    return address_ + engine::Url::Escape(file) + "?version=" + engine::Url::Escape(version);
}

/// "" when it can't be had.
engine::RoutineOf<std::string> MiniGameDownLoad::Ask(std::string file) const {
    auto response = co_await engine::Http::Send({.url = AddressOf(file)});
    bool isThere = response && response->Success();
    // An empty body counts as a failure, so "" can't be mistaken for an answer.
    if (isThere && !response->body.empty()) co_return response->body;
    std::string why = response ? response->error : response.Error().text;
    engine::Log::Error(file + ": " + (isThere ? "empty" : why));
    co_return "";
}

engine::RoutineOf<bool> MiniGameDownLoad::CheckIfNeedUpdate(std::string storedVersion) {
    serverVersion_ = co_await Ask("Version.json");
    if (serverVersion_.empty()) co_return false;
    configData_ = co_await Ask(listFile);
    auto pack = MsAssetBundlePack::Read(configData_);
    if (!pack) {
        engine::Log::Error(std::string(listFile) + ": " + pack.Error().text);
        co_return false;
    }
    FindChanged(*pack);
    // Equal versions aren't enough: with "7" on both sides, a bundle that was deleted or cut short
    // still needs an update.
    ifNeedUpdate_ = storedVersion != serverVersion_ || !bundles_.empty();
    co_return true;
}

void MiniGameDownLoad::FindChanged(const MsAssetBundlePack& pack) {
    const auto present = Present(folder_);
    std::set<std::string_view> seen;
    for (const MsAssetBundleInfo& info : pack.data) {
        // Several assets may share a bundle. The first entry counts, as in Present, so its size
        // enters totalBytes_ once.
        if (!seen.insert(info.bundleName).second) continue;
        auto old = present.find(info.bundleName);
        bool isSame = old != present.end() && old->second == info.version;
        if (isSame && HasSize(folder_ / info.bundleName, info.size)) continue;
        // The hash turns any version text, even one with slashes, into something a file name can
        // hold.
        path file = waiting_ / (info.bundleName + "." + engine::Hash::Sha1Hex(info.version));
        bundles_.push_back({info.bundleName, info.size, std::move(file),
                            std::make_shared<engine::HttpProgress>()});
        totalBytes_ += info.size;
    }
}

engine::Answer<path> MiniGameDownLoad::Fetch(const Bundle& bundle) const {
    // Left complete by an earlier attempt. Its bytes are still counted, or Progress would never
    // reach 1.
    if (HasSize(bundle.file, bundle.size)) {
        bundle.progress->received = bundle.size;
        return engine::Result<path>(bundle.file);
    }
    return engine::Download::Start({.url = AddressOf(bundle.name),
                                    .file = bundle.file,
                                    .size = bundle.size,
                                    .progress = bundle.progress});
}

engine::RoutineOf<engine::Result<>> MiniGameDownLoad::DownloadAllAsset() {
    constexpr size_t most = 2;
    std::deque<engine::Answer<path>> running;
    for (size_t next = 0; next < bundles_.size() || !running.empty();) {
        if (next < bundles_.size() && running.size() < most) {
            running.push_back(Fetch(bundles_[next++]));
            continue;
        }
        // Waits for the oldest, not the fastest: with three bundles, 0 and 1 start together, and 2
        // starts when 0 is done, even if 1 was quicker.
        auto file = co_await running.front();
        running.pop_front();
        if (!file) co_return file.Error();
    }
    co_return PutInPlace();
}

/// The list comes last: until then the next visit sees what is still the old one's.
engine::Result<> MiniGameDownLoad::PutInPlace() const {
    std::error_code failed;
    std::filesystem::create_directories(folder_, failed);
    for (const Bundle& bundle : bundles_) {
        // After the first failure the other moves are skipped, which also keeps its error from
        // being overwritten by a later success.
        if (!failed) std::filesystem::rename(bundle.file, folder_ / bundle.name, failed);
    }
    if (failed) return engine::Error{failed.message(), failed.value()};
    const auto listed = Files::Write(folder_ / listFile, configData_);
    // What is here already opens on a full phone, too.
    if (!listed && !bundles_.empty()) return listed;
    Files::Delete(waiting_);
    return engine::Nothing();
}

float MiniGameDownLoad::Progress() const {
    int64_t received = 0;
    for (const Bundle& bundle : bundles_) received += bundle.progress->received;
    // When only the version is new there are no bytes to count, and this stays 0 instead of
    // dividing by zero.
    return totalBytes_ > 0 ? float(double(received) / double(totalBytes_)) : 0;
}

}  // namespace MiniGame
