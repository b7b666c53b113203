/*
 * Writes the content files and remembers which part wrote which, so that files no part claims any
 * more can be deleted. SetTarget has to come first, since it makes the folder for the lists.
 * MakePart then runs the makers, whose files pass through NewFile into `written` and into the
 * part's list on disk, and cleans up afterwards. Lock guards these lists against other threads and
 * programs.
 */
#include "tools/make-content/common/Content.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <mutex>
#include <set>
#include <stdexcept>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"

using engine::Json;

namespace {

using Paths = std::set<std::string>;

std::filesystem::path target;
std::string current;
Paths written;

/// Holds a line for each file that the part has written.
std::filesystem::path ListOf(const std::string& part) { return target / ".parts" / part; }

Paths ReadList(const std::string& part) {
    Paths paths;
    std::ifstream list(ListOf(part));
    for (std::string path; std::getline(list, path);) paths.insert(path);
    return paths;
}

/// Parts are made side by side, by programs of their own: a file may go from one to another.
class Lock {
public:
    // The mutex keeps out other threads of this program, flock on the folder of lists keeps out
    // other programs.
    Lock() : threads_(mutex), folder_(open(ListOf("").c_str(), O_RDONLY | O_CLOEXEC)) {
        if (flock(folder_, LOCK_EX) != 0) throw std::runtime_error("can't lock the lists of files");
    }
    // Closing the folder gives up the flock; the mutex follows, as members go after this body has
    // run.
    ~Lock() { close(folder_); }
    Lock(const Lock&) = delete;

private:
    static inline std::mutex mutex;
    std::scoped_lock<std::mutex> threads_;
    int folder_;
};

// NewFile has already added this run's files to the old list on disk. If that held a and b, and
// the part now wrote b and c, it reads a, b, b, c; only a is missing from `kept`, and it goes
// unless another part lists it.
void DeleteWhatNobodyWrites() {
    const Lock lock;
    Paths kept = written;
    for (const std::string& part : MadeParts()) {
        // The part's own list still names its old files; merged in here, it would keep them all.
        if (part != current) kept.merge(ReadList(part));
    }
    for (const std::string& path : ReadList(current)) {
        if (!kept.contains(path)) std::filesystem::remove(target / path);
    }
    // Removed even if nothing was written, so that a part without files drops out of MadeParts.
    std::filesystem::remove(ListOf(current));
    if (written.empty()) return;
    std::ofstream list(ListOf(current));
    for (const std::string& path : written) list << path << "\n";
}

void NameReplaced() {
    std::string names;
    for (const std::string& path : written) {
        if (engine::Files::Exists("content/" + path)) names += " content/" + path;
    }
    if (!names.empty()) std::printf("Used in place of made files:%s\n", names.c_str());
}

}  // namespace

void SetTarget(std::filesystem::path folder) {
    target = std::move(folder);
    std::filesystem::create_directories(ListOf(""));
}
const std::filesystem::path& Target() { return target; }

void MakePart(std::string_view part, std::span<void (*const)()> makers) {
    current = part;
    // One program may make several parts in turn; files of the part before must not count for this
    // one.
    written.clear();
    for (auto make : makers) make();
    DeleteWhatNobodyWrites();
    NameReplaced();
}

std::vector<std::string> MadeParts() {
    std::vector<std::string> parts;
    for (const auto& list : std::filesystem::directory_iterator(ListOf("")))
        parts.push_back(list.path().filename().string());
    return parts;
}

std::filesystem::path NewFile(const std::string& path) {
    std::filesystem::create_directories((target / path).parent_path());
    // Held while the set and the list change together. A path enters the list on its first write
    // only, however often it is written again.
    const Lock lock;
    // At once, so that no other part deletes it.
    if (written.insert(path).second) std::ofstream(ListOf(current), std::ios::app) << path << "\n";
    return target / path;
}

void Write(const std::string& path, std::string_view text) {
    // Unless a maker catches it, this error leaves MakePart before anything is deleted, and the
    // list still names old and new files for the next run.
    if (!engine::Files::Write(NewFile(path), text)) throw std::runtime_error("can't write " + path);
}
void Write(const std::string& path, std::span<const uint8_t> bytes) {
    Write(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}
void Save(const std::string& path, const engine::Asset& asset) {
    Write(path, engine::AssetFormat::Find(path)->write(asset));
}

void SavePicture(const std::string& path, engine::Image image) {
    Save(path, *engine::Make<engine::Texture>(std::move(image)));
}

void SaveBundle(const std::string& path, const std::vector<std::string>& files) {
    engine::BundleWriter bundle;
    for (const std::string& file : files) {
        auto bytes = engine::Files::Read(target / file);
        if (!bytes) throw std::runtime_error("no " + file + " to pack");
        bundle.Add(file, std::span<const uint8_t>(*bytes));
    }
    Write(path, std::span<const uint8_t>(bundle.Write(path)));
}

void SaveMaterial(const std::string& path, const std::string& shader, float wrap, float rim,
                  const std::string& shade) {
    Json texture;
    texture.Set("texture", path);
    Json material;
    material.Set("shader", shader)
        .Set("_MainTex", std::move(texture))
        .Set("_Wrap", wrap)
        .Set("_Rim", rim)
        .Set("_Shade", shade);
    Write(path + ".material", material.WritePretty());
}
