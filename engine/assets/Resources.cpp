/*
 * Turns content files into assets and remembers the living ones, so that a second load gives the
 * same asset. `Load` finds, reads and makes on the calling thread. `LoadLater` first lets
 * `Reading` read the file and all it names on workers, then `Making` builds the assets over
 * several frames. Both end in `Finish`, which records each new asset in `loaded`; while one is
 * being made, `ContentSource` brings those it asks for, which may call `Finish` again.
 */
#include "engine/assets/Resources.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_set>
#include <utility>

#include "engine/assets/Renewal.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Slow.h"
#include "engine/base/Time.h"
#include "engine/base/Type.h"
#include "engine/jobs/Jobs.h"

namespace engine {

// --- Formats

namespace {

/// Never freed: filled before `main`.
std::vector<AssetFormat>& Formats() {
    static auto* formats = new std::vector<AssetFormat>();
    return *formats;
}

/// Files whose assets are being made, the outermost first.
Global<std::vector<std::string>> making;

}  // namespace

AssetFormat::Register::Register(const AssetFormat& format) { Formats().push_back(format); }

// The first registered ending that fits wins. The pointer goes into the vector, so it holds only
// as long as no further format is registered.
const AssetFormat* AssetFormat::Find(std::string_view path) {
    auto found = std::ranges::find_if(
        Formats(), [path](const AssetFormat& format) { return path.ends_with(format.ending); });
    return found == Formats().end() ? nullptr : &*found;
}

bool AssetFormat::Fits(const std::type_info& wanted) const {
    // Either may be the base: asking for `Asset` fits each kind derived from it, and asking for a
    // narrower type fits a format that promises only its base. What was really made is settled by
    // the cast in `Resources`.
    return IsA(type, wanted) || IsA(wanted, type);
}

std::vector<const AssetFormat*> AssetFormat::For(const std::type_info& type) {
    std::vector<const AssetFormat*> fitting;
    for (const AssetFormat& format : Formats()) {
        if (format.Fits(type)) fitting.push_back(&format);
    }
    // Registration order depends on how statics start, so sorting makes the choice between two
    // files of one name the same in each build.
    std::ranges::sort(fitting, {}, &AssetFormat::ending);
    return fitting;
}

Result<Shared<Asset>> AssetFormat::Make(const Result<Finish>& read, AssetSource& source,
                                        const std::string& id) {
    if (!read) return read.Error();
    // If A asks for B and B asks for A, `making` holds A and B when A comes up again. That inner A
    // fails and B gets none for it, instead of an endless descent.
    if (std::ranges::find(*making, id) != making->end()) return Error{"contains itself"};
    making->push_back(id);
    // Takes the id off on each way out, also when the format throws; a leftover would make the
    // next load of this file fail.
    struct End {
        ~End() { making->pop_back(); }
    } end;
    Result<Shared<Asset>> made = (*read)(source);
    if (made && (*made)->name.empty()) (*made)->name = source.name;
    return made;
}

// --- Resources

namespace {

/// Without its text, which takes ten times as long.
size_t HashOf(std::string_view path) { return std::hash<std::string_view>()(path); }

using Folders = std::vector<std::filesystem::path>;

struct KnownAsset {
    /// Not held.
    Ref<Asset> asset;
    /// Without folder and ending.
    std::string path;
};

struct Loaded {
    /// The first one that has a file counts.
    Folders folders{"content", Resources::Made};
    /// By file.
    std::map<std::string, KnownAsset, std::less<>> assets;
    /// The same by the file's hash, to go through quickly; some have ended.
    std::vector<std::pair<size_t, Ref<Asset>>> hashes;
};
Global<Loaded> loaded;

struct ContentFile {
    std::string path;
    const AssetFormat* format;
    std::string name;
};

/// Only what lies inside of the content's folder.
bool IsInside(std::string_view path) {
    std::filesystem::path plain = std::filesystem::path(path).lexically_normal();
    // The path is normalized first: "a/../b" is "b" and fine, "a/../../b" is "../b" and refused. A
    // path that isn't empty has a first part even then, so `begin` can be read.
    return !path.empty() && plain.is_relative() && *plain.begin() != "..";
}

/// A name that no file can have is missing, too.
bool IsFile(const std::filesystem::path& path) {
    std::error_code missing;
    return std::filesystem::is_regular_file(path, missing);
}

/// The file that a path means, among those that `isThere` knows. Any thread.
std::optional<ContentFile> FindFile(const Folders& folders, std::string_view path,
                                    const std::vector<const AssetFormat*>& formats,
                                    const auto& isThere) {
    if (!IsInside(path)) return std::nullopt;
    // Folders go before formats: a file in an earlier folder wins over one in a later folder,
    // whatever their endings. "textures/skin" with ".png" is looked for as
    // "content/textures/skin.png" first.
    for (const std::filesystem::path& folder : folders) {
        const std::string whole = (folder / path).string();
        for (const AssetFormat* format : formats) {
            std::string file = whole + std::string(format->ending);
            if (isThere(file)) return ContentFile{std::move(file), format, std::string(path)};
        }
    }
    return std::nullopt;
}
std::optional<ContentFile> FindFile(std::string_view path, const std::type_info& type) {
    return FindFile(loaded->folders, path, AssetFormat::For(type), IsFile);
}

using Bytes = std::vector<uint8_t>;

Result<Bytes> BytesOf(const ContentFile& file) { return Files::Read(file.path); }

Result<AssetFormat::Finish> Read(const ContentFile& file) {
    Result<Bytes> bytes = BytesOf(file);
    if (!bytes) return bytes.Error();
    // The bytes end with this function, so the returned `Finish` must own whatever it still needs
    // of them.
    return file.format->read(*bytes);
}

/// What workers have read, by the file's path.
struct ReadFile {
    ContentFile file;
    Result<AssetFormat::Finish> read;
    /// Files come before those that they name.
    size_t number = 0;
    /// Others are built upon it, so it will be needed.
    bool isBase = false;
    /// Held until all is made: what many name is made once.
    mutable Shared<Asset> made = nullptr;
};
using ReadFiles = std::map<std::string, ReadFile, std::less<>>;

// None also when the entry is there but its asset has ended; the file is then made anew and
// `Finish` replaces the entry.
Shared<Asset> Present(const ContentFile& file) {
    auto found = loaded->assets.find(file.path);
    return found == loaded->assets.end() ? nullptr : Shared<Asset>(found->second.asset.Get());
}

// Declared ahead because `ContentSource` and `Finish` call each other.
Shared<Asset> Finish(const ContentFile& file, const Result<AssetFormat::Finish>& read,
                     const ReadFiles& others = {});

class ContentSource : public AssetSource {
public:
    ContentSource(std::string name, const ReadFiles& read)
        : AssetSource(std::move(name)), read_(read) {}
    // Looks twice: among what was read or is known, then on the disk. The second look serves plain
    // loads, where nothing was read ahead, and assets that have ended since the workers passed
    // them over.
    Shared<Asset> Find(std::string_view path, const std::type_info& type) override {
        // Workers have read all files of the name that weren't there: the disk need not be asked, which takes long.
        std::optional<ContentFile> file;
        if (!read_.empty()) {
            file = FindFile(loaded->folders, path, AssetFormat::For(type), [this](const auto& one) {
                return read_.contains(one) || loaded->assets.contains(one);
            });
        }
        if (file) {
            if (auto found = read_.find(file->path); found != read_.end()) {
                const ReadFile& known = found->second;
                // Making it may lead back here for the files it names, each finished before the
                // one that asked.
                if (!known.made) known.made = Finish(known.file, known.read, read_);
                // Returned even if it is none: a file that failed is not read again from the disk.
                return known.made;
            }
            if (Shared<Asset> present = Present(*file)) return present;
        }
        file = FindFile(path, type);
        if (!file) return nullptr;
        if (Shared<Asset> present = Present(*file)) return present;
        // What was read is passed on, so that assets named by this one still find it.
        return Finish(*file, Read(*file), read_);
    }

private:
    const ReadFiles& read_;
};

Shared<Asset> Finish(const ContentFile& file, const Result<AssetFormat::Finish>& read,
                     const ReadFiles& others) {
    // It may have come while a worker was reading.
    if (Shared<Asset> present = Present(file)) return present;
    // The last part of the path: "textures/skin" gives "skin".
    ContentSource source(std::filesystem::path(file.name).filename().string(), others);
    Result<Shared<Asset>> asset = AssetFormat::Make(read, source, file.path);
    if (!asset) {
        Log::Error(file.path + ": " + asset.Error().text);
        return nullptr;
    }
    // Neither record holds the asset, so it lives only as long as the caller keeps what is
    // returned.
    loaded->assets[file.path] = {asset->ToRef(), file.name};
    // Always added, never replaced: a file made twice has two entries until the ended one is swept
    // by `PresentFiles`.
    loaded->hashes.emplace_back(HashOf(file.path), asset->ToRef());
    return *asset;
}

/// Files whose assets are there.
class PresentFiles {
public:
    PresentFiles() {
        // Ended assets go first, so that their files count as absent and are read again.
        std::erase_if(loaded->hashes, [](const auto& entry) { return !entry.second; });
        for (const auto& [hash, asset] : loaded->hashes) hashes_.insert(hash);
    }
    // Two paths with one hash would make a file seem present. It is then merely not read ahead,
    // and `ContentSource` reads it when it is asked for.
    bool Has(std::string_view path) const { return hashes_.contains(HashOf(path)); }

    /// Made once a frame, however much is loaded in it: what has come since is only read once more.
    static std::shared_ptr<const PresentFiles> Now() {
        struct Known {
            uint64_t frame = 0;
            std::shared_ptr<const PresentFiles> files;
        };
        static Global<Known> known;
        if (!known->files || known->frame != Time::Frame())
            *known = {Time::Frame(), std::make_shared<const PresentFiles>()};
        return known->files;
    }

private:
    std::unordered_set<size_t> hashes_;
};

/// Reads a file on the workers and, side by side, whatever it names, and what that names; each file once.
class Reading : public std::enable_shared_from_this<Reading> {
public:
    // The folders are copied, so a `SetFolder` in the meantime doesn't change where the workers
    // look.
    Reading() : folders_(loaded->folders), present_(PresentFiles::Now()) {}
    Answer<ReadFiles> Begin(const ContentFile& file) {
        Add(file);
        return done_.Answer();
    }

private:
    // Called by `Begin` and by any worker that comes upon a name, so the map and the count are
    // touched under the lock.
    void Add(const ContentFile& file, bool isBase = false) {
        {
            std::scoped_lock lock(mutex_);
            ReadFile unread{file, Error{"can't be read"}, files_.size()};
            auto [place, isNew] = files_.try_emplace(file.path, unread);
            // Also for a known file: it may have been named plainly at first and as a base only
            // later.
            place->second.isBase |= isBase;
            if (!isNew) return;
            // Counted before its job starts, so the count can't reach zero while a file still
            // waits to be read.
            ++open_;
        }
        // Outside of the lock, since the job takes it too. The job holds `self`, which keeps the
        // reading alive until the last file.
        Jobs::Run([self = shared_from_this(), file] { self->ReadNow(file); });
    }
    void ReadNow(const ContentFile& file) {
        Result<AssetFormat::Finish> read = Error{"can't be read"};
        try {
            if (Result<Bytes> bytes = BytesOf(file)) {
                // Must come before this file is counted off. A file that names two raises `open_`
                // from 1 to 3, and its own end leaves 2; the other way round the answer would go
                // out without them.
                AddNamed(*bytes);
                read = file.format->read(*bytes);
            }
        } catch (const std::exception& error) {
            // An exception becomes this file's error; if it escaped, the count would never reach
            // zero and no answer would come.
            read = Error{error.what()};
        }
        std::scoped_lock lock(mutex_);
        files_.at(file.path).read = std::move(read);
        if (--open_ > 0) return;
        // The count is zero, so no job is left that uses the map, and it can be moved out later
        // without the lock.
        Slow::Bring(Slow::Kind::Content,
                    [self = shared_from_this()] { self->done_.Give(std::move(self->files_)); });
    }
    /// Files that name others are JSON, and the names are texts with a slash.
    void AddNamed(const Bytes& bytes) {
        std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        if (!text.starts_with('{')) return;
        const std::vector<const AssetFormat*> formats = AssetFormat::For(typeid(Asset));
        // Goes from one quoted text to the next, keys and values alike; a key with a slash does no
        // harm, as it counts only if such a file exists.
        for (size_t begin = text.find('"'); begin != text.npos;) {
            size_t end = text.find('"', begin + 1);
            if (end == text.npos) return;
            std::string_view name = text.substr(begin + 1, end - begin - 1);
            // In `{"from": "a/b"` the name's quote is at 9. Going back from 8 over the space and
            // the colon ends at 6, and the text up to there ends with "from" in its quotes, so the
            // file is a base. The text starts with a brace, so `begin - 1` is never below 0.
            size_t before = text.find_last_not_of(" :", begin - 1);
            bool isBase = text.substr(0, before + 1).ends_with("\"from\"");
            // A mesh, its material and its picture may share a name.
            for (const AssetFormat* format : formats) {
                if (!name.contains('/')) break;
                // One format at a time, since `FindFile` stops at the first file it finds.
                auto file = FindFile(folders_, name, {format}, IsFile);
                if (file && !present_->Has(file->path)) Add(*file, isBase);
            }
            begin = text.find('"', end + 1);
        }
    }

    Folders folders_;
    std::shared_ptr<const PresentFiles> present_;
    std::mutex mutex_;
    ReadFiles files_;
    int open_ = 0;
    Promise<ReadFiles> done_;
};

/// Makes the assets that were read, a few milliseconds in each frame: first those that are sent somewhere or that others
/// are built upon, the innermost before the others.
class Making : public std::enable_shared_from_this<Making> {
public:
    Making(ContentFile file, ReadFiles files, std::function<void(const Shared<Asset>&)> answer)
        : file_(std::move(file)), files_(std::move(files)), answer_(std::move(answer)) {
        for (const auto& [path, one] : files_) {
            // The pointers go into this object's own map, whose entries stay in place. The asked
            // file itself is left for the end of `Go`.
            if ((one.isBase || one.file.format->send) && path != file_.path) first_.push_back(&one);
        }
        // Ascending, and `Go` takes from the back: with a mesh 1, its material 2 and a picture 3,
        // the picture is made first.
        std::ranges::sort(first_, {}, &ReadFile::number);
    }

    void Go() {
        // In seconds. The time is looked at after each asset, so every call gets at least one
        // done, and a single slow one may take longer.
        constexpr double longest = 0.004;
        double begin = Time::Real();
        while (!first_.empty()) {
            const ReadFile& one = *first_.back();
            first_.pop_back();
            // An earlier one may have asked for it and had it made already.
            if (!one.made) one.made = Finish(one.file, one.read, files_);
            if (one.made && one.file.format->send) one.file.format->send(*one.made);
            if (Time::Real() - begin > longest)
                return Post([self = shared_from_this()] { self->Go(); });
        }
        // Whatever was read but isn't in `first_` is made in here, as the asset asks for it, all
        // in one go. A failure answers with none.
        answer_(Finish(file_, files_.at(file_.path).read, files_));
    }

private:
    ContentFile file_;
    ReadFiles files_;
    std::function<void(const Shared<Asset>&)> answer_;
    std::vector<const ReadFile*> first_;
};

}  // namespace

Shared<Asset> Resources::Load(std::string_view path, const std::type_info& type) {
    std::optional<ContentFile> file = FindFile(path, type);
    if (!file) return nullptr;
    if (Shared<Asset> present = Present(*file)) return present;
    // Nothing was read ahead, so each file that this one names is looked up and read on this
    // thread in turn.
    return Finish(*file, Read(*file));
}

void Resources::LoadLater(std::string_view path, const std::type_info& type,
                          std::function<void(const Shared<Asset>&)> answer) {
    std::optional<ContentFile> file = FindFile(path, type);
    // Here and for a present asset the answer comes before `LoadLater` returns, so a caller must
    // be ready for it by then.
    if (!file) return answer(nullptr);
    if (Shared<Asset> present = Present(*file)) return answer(present);
    std::make_shared<Reading>()->Begin(*file).Then(
        Always(), [file = *file, answer = std::move(answer)](const Result<ReadFiles>& files) {
            std::make_shared<Making>(file, *files, answer)->Go();
        });
}

namespace {

std::vector<std::string> EachOnce(std::vector<std::string> paths) {
    std::ranges::sort(paths);
    // `unique` drops only neighbours, hence the sort. Doubles come from a path that both folders
    // have, or from one name with several endings.
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
    return paths;
}

}  // namespace

std::vector<std::string> Resources::List(std::string_view folder, const std::type_info& type) {
    std::vector<std::string> paths;
    std::error_code missing;
    if (!IsInside(folder)) return paths;
    std::vector<const AssetFormat*> formats = AssetFormat::For(type);
    for (const std::filesystem::path& root : loaded->folders) {
        // A root without this folder gives an empty loop, not an exception.
        for (const auto& entry : std::filesystem::directory_iterator(root / folder, missing)) {
            std::string name = entry.path().filename().string();
            for (const AssetFormat* format : formats) {
                if (!name.ends_with(format->ending)) continue;
                name.resize(name.size() - format->ending.size());
                paths.push_back(std::string(folder) + "/" + name);
                // One ending per file is enough; going on would test the shortened name against
                // the remaining ones.
                break;
            }
        }
    }
    return EachOnce(std::move(paths));
}

std::string Resources::PathOf(const Asset& asset) {
    for (const auto& [file, known] : loaded->assets) {
        // Goes through all entries, also those whose assets have ended, so the time grows with all
        // that was ever loaded.
        if (known.asset.Id() == asset.Id()) return known.path;
    }
    return {};
}

std::filesystem::path Resources::File(std::string_view path) {
    if (!IsInside(path)) return {};
    for (const std::filesystem::path& folder : loaded->folders) {
        if (IsFile(folder / path)) return folder / path;
    }
    // No folder has it: the answer is where it would lie in the first one, so a path returned here
    // doesn't mean that the file exists.
    return loaded->folders.front() / path;
}

std::vector<std::string> Resources::AllBelow(std::string_view folder) {
    std::vector<std::string> paths;
    if (!folder.empty() && !IsInside(folder)) return paths;
    for (const std::filesystem::path& root : loaded->folders) {
        std::error_code missing;
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator(root / folder, missing)) {
            if (entry.is_regular_file(missing))
                paths.push_back(entry.path().lexically_relative(root).string());
        }
    }
    return EachOnce(std::move(paths));
}

// Known assets stay, by their whole file path; the same content path in another folder is another
// entry and is loaded anew.
void Resources::SetFolder(std::filesystem::path folder) { loaded->folders = {std::move(folder)}; }

// --- Renewal

std::string Renewal::FileInHand() { return making->empty() ? "" : making->back(); }

void Renewal::Forget(std::string_view ending) {
    // Only the map forgets. While an old asset is held its hash remains, so workers pass over such
    // a file when another names it, and `ContentSource` reads it from the disk. `PathOf` no longer
    // knows the old asset.
    std::erase_if(loaded->assets,
                  [ending](const auto& entry) { return entry.first.ends_with(ending); });
}

}  // namespace engine
