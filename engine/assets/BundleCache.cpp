/*
 * Keeps each downloaded bundle as one file: a folder per escaped name, in it a file per hash. A
 * request goes through `Start`, which either opens the file that is there or downloads it to that
 * same place first; both ways end in `OpenInto`, which deletes a file that doesn't open. So being
 * in the cache means only that the file exists, and damage shows when it is opened.
 */
#include "engine/assets/BundleCache.h"

#include <unistd.h>

#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/net/Download.h"
#include "engine/net/Url.h"

namespace engine {

namespace {

const DiskRoom::Spare spare("bundles");
std::filesystem::path Root() { return Files::In(Folder::Cache) / "bundles"; }
/// Names come from manifests: escaped, none of them leaves the cache.
std::string FolderOf(std::string_view name) { return Root().native() + "/_" + Url::Escape(name); }
/// Thousands are asked at once, for which paths are slow.
bool IsThere(const std::string& file) { return access(file.c_str(), F_OK) == 0; }

void OpenInto(const Promise<Shared<Bundle>>& promise, const std::filesystem::path& file) {
    Bundle::OpenLater(file).Then(Always(), [promise, file](const Result<Shared<Bundle>>& bundle) {
        if (!bundle) Files::Delete(file);  // damaged: the next request loads it anew
        promise.Give(bundle);
    });
}

Answer<Shared<Bundle>> Start(const std::string& url, const std::string& name, const Hash128& hash,
                             std::optional<uint32_t> crc32,
                             const std::shared_ptr<HttpProgress>& progress) {
    Promise<Shared<Bundle>> promise;
    std::filesystem::path file = BundleCache::PathOf(name, hash);
    if (BundleCache::Has(name, hash)) {
        std::error_code ignored;
        // Both get the same number, so a cached bundle counts as fully received before it is open.
        // If the size can't be read, both become -1, and `Progress` stays at 0 until the answer is
        // ready.
        progress->size = progress->received = int64_t(std::filesystem::file_size(file, ignored));
        OpenInto(promise, file);
        return promise.Answer();
    }
    auto download = Download::Start(
        {.url = url, .file = file, .crc32 = crc32, .isOwnPlace = true, .progress = progress});
    promise.OnCancel([download] { download.Cancel(); });
    download.Then(Always(), [promise](const Result<std::filesystem::path>& loaded) {
        if (!loaded) return promise.Give(loaded.Error());
        OpenInto(promise, *loaded);
    });
    return promise.Answer();
}

}  // namespace

std::filesystem::path BundleCache::PathOf(std::string_view name, const Hash128& hash) {
    return FolderOf(name) + "/" + hash.Text();
}
bool BundleCache::Has(std::string_view name, const Hash128& hash) {
    return IsThere(FolderOf(name) + "/" + hash.Text());
}
void BundleCache::Clear(std::string_view name, const Hash128& hash) {
    Files::Delete(PathOf(name, hash));
}
void BundleCache::Clear(std::string_view name) { Files::Delete(FolderOf(name)); }
void BundleCache::ClearEverything() { Files::Delete(Root()); }

void BundleCache::ClearAllBut(std::string_view name, const Hash128& hash) {
    std::string folder = FolderOf(name);
    if (!IsThere(folder)) return;
    std::error_code missing;
    // A missing folder or a failed opening gives an empty loop through the error code.
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        // The version's own download may be half-way.
        if (entry.path().stem() != hash.Text()) Files::Delete(entry.path());
    }
}

BundleRequest::BundleRequest(std::string url, std::string name, const Hash128& hash,
                             std::optional<uint32_t> crc32)
    : bundle_(Start(url, name, hash, crc32, progress_)) {}

float BundleRequest::Progress() const {
    // Asked first, since a failed request is ready too and its size may still be 0.
    if (bundle_.Ready()) return 1;
    int64_t size = progress_->size;
    return size > 0 ? float(double(progress_->received) / double(size)) : 0;
}

}  // namespace engine
