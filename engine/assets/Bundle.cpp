/*
 * Reads, serves and writes packed archives of assets. Opening parses the whole head into a Content
 * that then stays constant apart from its record of sizes, and gives bytes that are already open
 * their living Bundle again. Loading finds an entry by name and type, hands back a living asset
 * made from it before, or unpacks and reads the entry and then makes the asset. Unpacking and
 * reading touch just the Content and may run on a worker; making the asset and keeping the list of
 * loaded ones belong to the Bundle. Entries are known by their address inside the Content, so its
 * list must not change after opening.
 */
#include "engine/assets/Bundle.h"

#include <xxhash.h>
#include <zlib.h>

#include <algorithm>
#include <map>
#include <mutex>

#include "engine/assets/FileWeight.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Type.h"
#include "engine/jobs/Jobs.h"

namespace engine {

// The format, numbers big-endian:
//   "ENGPACK" NUL, 4 bytes version, name NUL, maker NUL, 8 bytes total size,
//   4 bytes count, then for each file: path NUL, 8 bytes place, 8 bytes stored size, 8 bytes size,
//   then the files. One whose stored size is smaller is compressed. Bytes behind the total size don't count.

namespace {

// The length is given because the NUL belongs to the signature; without it the view would end
// after seven characters.
constexpr std::string_view signature("ENGPACK\0", 8);
// Written by the writer and demanded exactly by the reader, so a change of the layout needs a new
// number.
constexpr uint32_t version = 1;
// 1 GiB. Checked while the head is read, so that a size from the file can't make Unpack allocate
// more.
constexpr uint64_t largestFile = uint64_t(1) << 30;
/// What compressed bytes can grow by at most is a little less.
constexpr uint64_t mostGrowth = 1100;

std::string_view AsText(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// Reads from the front; once something doesn't fit, everything after it is empty and `Failed`.
class Reader {
public:
    explicit Reader(std::string_view bytes) : bytes_(bytes) {}

    // Big-endian: the bytes 1 and 2 give 1 << 8 | 2 = 258. Gives 0 when too few bytes are left, so
    // a 0 means something only after a look at Failed.
    uint64_t Number(size_t width) {
        uint64_t number = 0;
        for (char c : Take(width)) number = number << 8 | uint8_t(c);
        return number;
    }
    std::string_view Text() {
        size_t end = bytes_.find('\0');
        // Without a NUL the text has no end. Asking for one byte more than there is makes Take
        // fail and empties the rest.
        if (end == bytes_.npos) return Take(bytes_.size() + 1);
        std::string_view text = Take(end);
        Take(1);
        return text;
    }
    std::string_view Take(size_t count) {
        if (count > bytes_.size()) {
            failed_ = true;
            bytes_ = {};
            return {};
        }
        std::string_view taken = bytes_.substr(0, count);
        bytes_.remove_prefix(count);
        return taken;
    }
    bool Failed() const { return failed_; }

private:
    std::string_view bytes_;
    bool failed_ = false;
};

// The highest byte goes first, as Reader::Number expects: 258 in two bytes is shifted by 8, giving
// 1, then by 0, giving 2.
void AppendNumber(std::vector<uint8_t>& bytes, uint64_t number, size_t width) {
    for (size_t shift = width * 8; shift > 0; shift -= 8)
        bytes.push_back(uint8_t(number >> (shift - 8)));
}
// The text must hold no NUL itself, since the reader ends it at the first one.
void AppendText(std::vector<uint8_t>& bytes, std::string_view text) {
    bytes.insert(bytes.end(), text.begin(), text.end());
    bytes.push_back(0);
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path is the name.
std::string_view FileName(std::string_view path) { return path.substr(path.rfind('/') + 1); }
// Cuts just endings that a registered format knows; other paths stay whole.
std::string_view WithoutEnding(std::string_view path) {
    const AssetFormat* format = AssetFormat::Find(path);
    return format ? path.substr(0, path.size() - format->ending.size()) : path;
}

}  // namespace

Hash128 Hash128::Of(std::span<const uint8_t> bytes) {
    XXH128_hash_t hash = XXH3_128bits(bytes.data(), bytes.size());
    return {hash.high64, hash.low64};
}

std::optional<Hash128> Hash128::Parse(std::string_view digits) {
    if (digits.size() != 32) return {};
    uint64_t halves[2] = {};
    for (size_t i = 0; i < 32; ++i) {
        // Setting this bit turns "F" into "f". Decimal digits are tested on the untouched
        // character, because the bit would also turn some control characters into digits.
        auto lower = char(digits[i] | 0x20);
        int digit = digits[i] >= '0' && digits[i] <= '9' ? digits[i] - '0'
                    : lower >= 'a' && lower <= 'f'       ? lower - 'a' + 10
                                                         : -1;
        if (digit < 0) return {};
        // The first 16 digits fill the high half, the other 16 the low one, the reverse of Text.
        halves[i / 16] = halves[i / 16] << 4 | uint64_t(digit);
    }
    return Hash128{halves[0], halves[1]};
}

std::string Hash128::Text() const {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (uint64_t half : {high, low}) {
        for (int shift = 60; shift >= 0; shift -= 4) text += digits[half >> shift & 15];
    }
    return text;
}

// One file of the bundle. The span points into the bytes of its Content and is valid as long as
// that lives.
struct Bundle::Entry {
    std::string path;
    std::span<const uint8_t> stored;
    uint64_t size;
};

// All that is known from the bytes alone, shared between the bundle and the workers that read from
// it. Spans point into its own bytes, and pointers to its entries serve as keys, so neither vector
// may change after Read.
struct Bundle::Content {
    std::vector<uint8_t> bytes;
    std::span<const uint8_t> appendix;
    std::string name;
    Hash128 hash;
    std::vector<Entry> entries;

    static Result<std::shared_ptr<const Content>> Read(std::vector<uint8_t> bytes);
    static Result<std::vector<uint8_t>> Unpack(const Entry& entry);
    /// Files of strangers have limits besides.
    Result<AssetFormat::Finish> ReadAsset(const Entry& entry, bool isStrangers) const;

private:
    bool MayTake(const Entry& entry, uint64_t bytes) const;

    // Several workers may read from the same content at once, and each of them changes the record
    // below.
    mutable std::mutex lock_;
    /// What strangers' files took.
    mutable std::map<const Entry*, uint64_t> taken_;
};

namespace {

/// Open ones, by their bytes; not held.
Global<std::map<Hash128, Ref<Bundle>>> openBundles;

// Whoever opens known bytes gets the living bundle, with its dependencies and filter as they
// stand, and the content just read is dropped. A reference whose bundle is gone counts as empty
// and is replaced.
Result<Shared<Bundle>> Begin(const Result<std::shared_ptr<const Bundle::Content>>& content) {
    if (!content) return content.Error();
    Ref<Bundle>& open = (*openBundles)[(*content)->hash];
    if (open) return Shared<Bundle>(open.Get());
    auto made = Make<Bundle>(*content);
    open = made.ToRef();
    return made;
}

}  // namespace

Result<std::shared_ptr<const Bundle::Content>> Bundle::Content::Read(std::vector<uint8_t> bytes) {
    auto content = std::make_shared<Content>();
    content->bytes = std::move(bytes);
    Reader head(AsText(content->bytes));
    bool isOurs = head.Take(signature.size()) == signature && head.Number(4) == version;
    if (!isOurs) return Error{"not a bundle"};
    content->name = head.Text();
    // The maker isn't used, but has to be read to get to the size behind it.
    head.Text();
    uint64_t total = head.Number(8);
    // Failed has to be asked too: a missing size reads as 0, which would pass the comparison.
    if (head.Failed() || total > content->bytes.size()) return Error{"the bundle is cut short"};
    std::span<const uint8_t> all = std::span(content->bytes).first(total);
    content->appendix = std::span(content->bytes).subspan(total);
    // With what lies behind it: that may be all that two files differ in.
    content->hash = Hash128::Of(content->bytes);
    uint64_t count = head.Number(4);
    // The count comes from the file and may be huge; the loop ends as soon as the bytes run out.
    for (uint64_t i = 0; i < count && !head.Failed(); ++i) {
        Entry entry;
        entry.path = head.Text();
        uint64_t place = head.Number(8);
        uint64_t stored = head.Number(8);
        entry.size = head.Number(8);
        // The place is compared first, so total - place can't wrap, as place + stored could. With
        // a total of 100 and a place of 90, 20 stored bytes are refused, since 20 > 10. The last
        // test refuses impossible growth: 10 stored bytes may claim up to 12099, as 12099 / 1100
        // is 10, but not 12100.
        if (place > total || stored > total - place || stored > entry.size ||
            entry.size > largestFile || entry.size / mostGrowth > stored) {
            return Error{"the bundle's file " + entry.path + " lies outside of it"};
        }
        entry.stored = all.subspan(place, stored);
        content->entries.push_back(std::move(entry));
    }
    if (head.Failed()) return Error{"the bundle is cut short"};
    return std::shared_ptr<const Content>(std::move(content));
}

Result<std::vector<uint8_t>> Bundle::Content::Unpack(const Entry& entry) {
    // Equal sizes are the mark of a file stored plain; there is no other flag.
    if (entry.stored.size() == entry.size)
        return std::vector(entry.stored.begin(), entry.stored.end());
    std::vector<uint8_t> bytes(entry.size);
    uLongf size = entry.size;
    int code = uncompress(bytes.data(), &size, entry.stored.data(), entry.stored.size());
    // A stream that ends early still gives Z_OK, so the length is compared as well; otherwise the
    // rest would be zeros.
    if (code != Z_OK || size != entry.size) return Error{entry.path + " can't be unpacked"};
    return bytes;
}

Bundle::Bundle(std::shared_ptr<const Content> content) : content_(std::move(content)) {
    name = content_->name;
}

Result<Shared<Bundle>> Bundle::Open(std::vector<uint8_t> bytes) {
    return Begin(Content::Read(std::move(bytes)));
}

Result<Shared<Bundle>> Bundle::Open(const std::filesystem::path& file) {
    auto bytes = Files::Read(file);
    if (!bytes) return bytes.Error();
    return Open(std::move(*bytes));
}

Answer<Shared<Bundle>> Bundle::OpenLater(std::filesystem::path file) {
    Promise<Shared<Bundle>> promise;
    // The job does the slow part, reading, parsing and hashing. Begin, which touches the map of
    // open bundles, waits for the continuation; it also passes on an error of the job.
    Jobs::Run([file = std::move(file)]() -> Result<std::shared_ptr<const Content>> {
        auto bytes = Files::Read(file);
        if (!bytes) return bytes.Error();
        return Content::Read(std::move(*bytes));
    }).Then(Always(), [promise](const auto& content) { promise.Give(Begin(content)); });
    return promise.Answer();
}

std::vector<std::string> Bundle::Names() const {
    std::vector<std::string> names;
    for (const Entry& entry : content_->entries) names.push_back(entry.path);
    return names;
}

// A match of the whole path wins over an earlier one of the file name. With "a/hair.mesh" before
// "hair.mesh", asking for "hair" remembers the first but returns the second. Among equal file
// names the first stored wins.
const Bundle::Entry* Bundle::FindEntry(std::string_view name, const std::type_info* type) const {
    auto equal = [name](std::string_view path) { return Text::Equal(path, name, LetterCase::Any); };
    const Entry* byFileName = nullptr;
    for (const Entry& entry : content_->entries) {
        const AssetFormat* format = AssetFormat::Find(entry.path);
        // Filtering before comparing lets files of different kinds share a name: asked for a type,
        // an entry whose format can't hold it doesn't hide a later one.
        if (type && !(format && format->Fits(*type))) continue;
        std::string_view plain = WithoutEnding(entry.path);
        if (equal(entry.path) || equal(plain)) return &entry;
        bool isCalled = equal(FileName(entry.path)) || equal(FileName(plain));
        if (isCalled && !byFileName) byFileName = &entry;
    }
    return byFileName;
}

Result<std::vector<uint8_t>> Bundle::Bytes(std::string_view name) const {
    const Entry* entry = FindEntry(name);
    if (!entry) return Error{"there is no " + std::string(name)};
    return Content::Unpack(*entry);
}

std::span<const uint8_t> Bundle::Appendix() const { return content_->appendix; }

/// A picture of a few bytes can be as large as all that a phone has, and so can several together.
bool Bundle::Content::MayTake(const Entry& entry, uint64_t bytes) const {
    // 64 MiB for one file and 256 MiB for all files of this content together.
    constexpr uint64_t most = 64 << 20;
    constexpr uint64_t mostOfAll = 256 << 20;
    std::lock_guard guard(lock_);
    uint64_t all = bytes;
    // The entry's own earlier share is left out because the new one replaces it. If it had 10 MiB,
    // asks for 50 and the others have 200, the sum is 250 and it may. A refusal leaves the record
    // as it was.
    for (const auto& [other, taken] : taken_) all += other == &entry ? 0 : taken;
    if (bytes > most || all > mostOfAll) return false;
    taken_[&entry] = bytes;
    return true;
}

Result<AssetFormat::Finish> Bundle::Content::ReadAsset(const Entry& entry, bool isStrangers) const {
    const AssetFormat* format = AssetFormat::Find(entry.path);
    if (!format) return Error{"nothing reads this kind"};
    // Asked twice: here with the size from the head, before Unpack allocates it, and below with
    // the weight of the unpacked bytes, which replaces this first share.
    if (isStrangers && !MayTake(entry, entry.size)) return Error{"it is too large"};
    const Result<std::vector<uint8_t>> bytes = Unpack(entry);
    if (!bytes) return bytes.Error();
    if (isStrangers && !MayTake(entry, FileWeight::Of(entry.path, *bytes)))
        return Error{"it is too large"};
    // The bytes end with this call, so the function that is returned must not point into them.
    return format->read(*bytes);
}

namespace {

/// What an asset names is looked for in its own bundle first, then in those it depends on and in the built-in
/// content.
class BundleSource : public AssetSource {
public:
    BundleSource(Bundle& bundle, std::string_view name)
        : AssetSource(std::string(name)), bundle_(bundle) {}
    // The first hit wins, so a bundle's own asset hides one of the same name in a dependency, and
    // dependencies count in their order. Each bundle loads with its own filter.
    Shared<Asset> Find(std::string_view path, const std::type_info& type) override {
        if (Shared<Asset> own = bundle_.Load(path, type)) return own;
        for (const auto& other : bundle_.dependencies) {
            if (Shared<Asset> found = other->Load(path, type)) return found;
        }
        // What comes with the application may hold anything.
        TypeFilter all(nullptr);
        return Resources::Load(path, type);
    }

private:
    Bundle& bundle_;
};

}  // namespace

// One entry can have several living assets, if it was asked for as types that don't fit each
// other; the type of the object itself decides, not that of its format.
Shared<Asset> Bundle::Present(const Entry& entry, const std::type_info& type) const {
    for (const auto& [known, asset] : loaded_) {
        if (known != &entry || !asset) continue;
        const Asset& living = *asset;
        if (IsA(typeid(living), type)) return Shared<Asset>(asset.Get());
    }
    return nullptr;
}

// Turns what was read into an asset and remembers it without holding it. Making it may load others
// through the source and so come back here and change loaded_: keep no iterator into that list
// across Make.
Shared<Asset> Bundle::Keep(const Entry& entry, const Result<AssetFormat::Finish>& read) {
    BundleSource source(*this, FileName(WithoutEnding(entry.path)));
    TypeFilter filter(mayHold);
    Result<Shared<Asset>> asset =
        AssetFormat::Make(read, source, content_->hash.Text() + entry.path);
    if (!asset) {
        Log::Error(name + ", " + entry.path + ": " + asset.Error().text);
        return nullptr;
    }
    // Drops assets that are gone, so the list doesn't grow with each reload.
    std::erase_if(loaded_, [](const auto& each) { return !each.second; });
    loaded_.emplace_back(&entry, asset->ToRef());
    return *asset;
}

Shared<Asset> Bundle::Load(std::string_view name, const std::type_info& type) {
    const Entry* entry = FindEntry(name, &type);
    if (!entry) return nullptr;
    if (Shared<Asset> present = Present(*entry, type)) return present;
    return Keep(*entry, content_->ReadAsset(*entry, mayHold != nullptr));
}

void Bundle::LoadLater(std::string_view name, const std::type_info& type,
                       std::function<void(const Shared<Asset>&)> answer) {
    const Entry* entry = FindEntry(name, &type);
    // For an unknown name or a living asset the answer comes at once, before this function
    // returns.
    if (!entry) return answer(nullptr);
    if (Shared<Asset> present = Present(*entry, type)) return answer(present);
    // The worker keeps the content, the answer keeps the bundle.
    Jobs::Run([entry, content = content_, isStrangers = mayHold != nullptr] {
        return content->ReadAsset(*entry, isStrangers);
    })
        .Then(Always(), [self = Shared<Bundle>(*this), entry, &type,
                         answer = std::move(answer)](const auto& read) {
            // The bundle may have been destroyed outright while the worker was reading.
            if (!self) return answer(nullptr);
            // Looked up again, because another request for the entry may have been finished
            // meanwhile. Its asset is then shared and this reading dropped, so both callers get
            // the same one.
            Shared<Asset> present = self->Present(*entry, type);
            answer(present ? present : self->Keep(*entry, read));
        });
}

std::vector<Ref<Asset>> Bundle::Loaded() const {
    std::vector<Ref<Asset>> living;
    for (const auto& [entry, asset] : loaded_) {
        if (asset) living.push_back(asset);
    }
    return living;
}

// --- Writing ---------------------------------------------------------------------------------------

void BundleWriter::Add(std::string path, std::span<const uint8_t> bytes) {
    std::vector<uint8_t> packed(compressBound(bytes.size()));
    uLongf size = packed.size();
    int code = compress2(packed.data(), &size, bytes.data(), bytes.size(), Z_BEST_COMPRESSION);
    packed.resize(size);
    // It has to be truly smaller: 100 bytes packed into 100 would be taken for plain ones when
    // read. An empty file is stored plain too.
    bool worthIt = code == Z_OK && size < bytes.size();
    if (!worthIt) packed.assign(bytes.begin(), bytes.end());
    files_.push_back({std::move(path), std::move(packed), bytes.size()});
}

// Throws for an ending that no format knows and for kinds that can be read but not written.
void BundleWriter::Add(std::string path, const Asset& asset) {
    const AssetFormat* format = AssetFormat::Find(path);
    if (!format || !format->write) throw std::invalid_argument("nothing writes " + path);
    Add(std::move(path), format->write(asset));
}

std::vector<uint8_t> BundleWriter::Write(std::string_view name) const {
    std::vector<uint8_t> bytes(signature.begin(), signature.end());
    AppendNumber(bytes, version, 4);
    AppendText(bytes, name);
    AppendText(bytes, "engine");
    size_t sizeAt = bytes.size();
    // Places count from the start of the bundle, so the length of the whole head must be known
    // first: 8 and 4 bytes for total and count, then each path with its NUL and three numbers of
    // 8. Named "a", with one file "b" of 10 stored bytes, sizeAt is 21, the place 33 + 26 = 59 and
    // the total 69.
    uint64_t place = sizeAt + 8 + 4;
    for (const File& file : files_) place += file.path.size() + 1 + 24;
    uint64_t total = place;
    for (const File& file : files_) total += file.stored.size();
    AppendNumber(bytes, total, 8);
    AppendNumber(bytes, files_.size(), 4);
    for (const File& file : files_) {
        AppendText(bytes, file.path);
        AppendNumber(bytes, place, 8);
        AppendNumber(bytes, file.stored.size(), 8);
        AppendNumber(bytes, file.size, 8);
        place += file.stored.size();
    }
    // In the same order as the table above, which the places rely on.
    for (const File& file : files_)
        bytes.insert(bytes.end(), file.stored.begin(), file.stored.end());
    return bytes;
}

}  // namespace engine
