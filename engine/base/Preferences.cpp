/*
 * Keeps settings in a map on the main thread and writes them as a whole: short values in one JSON
 * file, long texts in files beside it. A change only notes its time; Overdue later copies the map
 * for a worker, while Write does the work on the spot. Both draw a rising state number, and Disk
 * uses it to drop a copy that comes late. Secrets go another way: a cache in memory and one file
 * for each, written at once.
 */
#include "engine/base/Preferences.h"

#include <xxhash.h>

#include <atomic>
#include <map>
#include <mutex>
#include <variant>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace engine {

namespace {

constexpr size_t longestText = 16 << 20;
/// Longer texts lie in files of their own, so that a small change writes a small file.
constexpr size_t longestInline = 4096;

using Value = std::variant<int32_t, float, std::string>;

// Gives 16 digits, the highest first, with leading zeros kept: a hash of 0x2A ends in 2a behind
// fourteen zeros.
std::string HexHash(std::string_view text) {
    constexpr char digits[] = "0123456789abcdef";
    uint64_t hash = XXH3_64bits(text.data(), text.size());
    std::string hex;
    for (int shift = 60; shift >= 0; shift -= 4) hex += digits[hash >> shift & 15];
    return hex;
}

using Values = std::map<std::string, Value, std::less<>>;

/// Any thread: an older state never takes a newer one's place.
struct Disk {
    std::mutex lock;
    // The number of the last state that reached the disk; it moves only after preferences.json is
    // written.
    std::atomic<uint64_t> newest = 0;
    /// Handed out by `NextState`.
    std::atomic<uint64_t> latest = 0;

    // Never deleted, so a worker that still writes while the process ends finds it alive.
    static Disk& Get() {
        static auto* disk = new Disk();
        return *disk;
    }
    static uint64_t NextState() { return ++Get().latest; }
    /// The last writing failed, or a worker hasn't come to it yet.
    bool IsBehind() const { return newest < latest; }
    Result<> Write(const Files::Path& folder, const Values& values, uint64_t state);
};

class Store {
public:
    Store() { Load(); }

    const Value* Find(std::string_view key) const {
        auto found = values_.find(key);
        return found == values_.end() ? nullptr : &found->second;
    }
    void Set(std::string_view key, Value value) {
        auto found = values_.find(key);
        // An equal value costs no writing. The kind counts too: the float 1 over the int 1 is a
        // change.
        if (found != values_.end() && found->second == value) return;
        values_.insert_or_assign(std::string(key), std::move(value));
        Change();
    }
    void Remove(std::string_view key) {
        auto found = values_.find(key);
        if (found == values_.end()) return;
        values_.erase(found);
        Change();
    }
    void Clear() {
        values_.clear();
        Change();
    }
    Answer<> Save();
    void Write();
    std::function<void()> Overdue();

private:
    void Load();
    void Take(std::string_view key, const Json& json);
    // Keeps the time of the first open change, so that steady changes can't put off the writing.
    void Change() {
        if (!changed_) changed_ = Time::Real();
    }

    Values values_;
    Files::Path folder_ = Files::In(Folder::Persistent);
    /// When the oldest change was made that nobody writes yet.
    std::optional<double> changed_;
    bool isWanted_ = false;
    // Holds back the repeats after a failure, not the writing of new changes.
    double nextTry_ = 0;
    /// For the next writing.
    std::vector<Promise<>> waiting_;
};
Global<Store> store;

Global<Event<const Error&>> unsaved;

/// Any thread.
Error TellFailure(const std::string& what, const Error& error) {
    Log::Error(what + " can't be saved: " + error.text);
    Post([error] { unsaved->Raise(error); });
    return error;
}

/// A whole number stands as it is, a text too; {"float":0.1}; {"file":"name"} for a long text.
void Store::Take(std::string_view key, const Json& json) {
    if (json.Kind() == JsonKind::Int) {
        values_.emplace(key, int32_t(json.AsInt()));
    } else if (json.IsText()) {
        values_.emplace(key, std::string(json.Text()));
    } else if (json.Has("float")) {
        values_.emplace(key, json["float"].AsFloat());
    } else if (auto path = Files::Inside(folder_ / "preferences", json["file"].Text())) {
        // A text whose file can't be read is left out, and its key then gives the default.
        if (auto text = Files::ReadText(*path)) values_.emplace(key, std::move(*text));
    }
}

void Store::Load() {
    Files::Path path = folder_ / "preferences.json";
    auto text = Files::ReadText(path);
    if (!text) return;
    auto json = Json::Parse(*text);
    if (!json) {
        Log::Error("the preferences can't be read and begin anew: " + json.Error().text);
        std::error_code ignored;
        // Moved aside, since the next writing would replace it.
        std::filesystem::rename(path, folder_ / "preferences.damaged.json", ignored);
        return;
    }
    for (auto [key, value] : json->Members()) Take(key, value);
}

// Writes the long texts, then the index that names them, and only then deletes what is no longer
// named. A failure before the index leaves the old one with its files.
Result<> Disk::Write(const Files::Path& folder, const Values& values, uint64_t state) {
    std::lock_guard guard(lock);
    // Success, too: a newer state, made from a later copy, is on the disk already.
    if (state <= newest) return Nothing();
    Json json = Json::Object();
    std::vector<std::string> files;
    for (const auto& [key, value] : values) {
        const auto* text = std::get_if<std::string>(&value);
        if (text && text->size() > longestInline) {
            // Named by its content: the file that names it can't meet another one's text.
            files.push_back(HexHash(key) + HexHash(*text));
            Files::Path path = folder / "preferences" / files.back();
            // The name holds the text's hash, so a file that exists needs no second writing.
            auto written = Files::Exists(path) ? Nothing() : Files::WritePrivate(path, *text);
            if (!written) return TellFailure("a preference", written.Error());
            json.Set(key, Json::Object().Set("file", files.back()));
        } else if (text) {
            json.Set(key, *text);
        } else if (const auto* real = std::get_if<float>(&value)) {
            json.Set(key, Json::Object().Set("float", *real));
        } else {
            json.Set(key, std::get<int32_t>(value));
        }
    }
    auto written = Files::WritePrivate(folder / "preferences.json", json.Write());
    if (!written) return TellFailure("the preferences", written.Error());
    // Not reached after a failure, so IsBehind stays true and Overdue tries again.
    newest = state;
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "preferences", none)) {
        std::string name = entry.path().filename();
        if (std::ranges::find(files, name) == files.end()) Files::Delete(entry.path());
    }
    return Nothing();
}

void Store::Write() {
    // The exchange comes first, as it must clear changed_ in any case. A state that a worker still
    // holds counts as behind and is written here under a newer number; the worker's is dropped if
    // it comes later.
    if (!std::exchange(changed_, std::nullopt) && !Disk::Get().IsBehind()) return;
    const auto written = Disk::Get().Write(folder_, values_, Disk::NextState());
    for (const Promise<>& promise : std::exchange(waiting_, {})) promise.Give(written);
}

Answer<> Store::Save() {
    if (!changed_ && !Disk::Get().IsBehind()) return Result<>(Nothing());
    isWanted_ = true;
    return waiting_.emplace_back().Answer();
}

// Decides whether there is something to write and hands it out as work. A change at 100.0 s with
// another at 100.5 s is due from 101.0 s; if that writing, handed out at 101.0 s, fails, it is
// repeated from 111.0 s, or in the next call after Save.
std::function<void()> Store::Overdue() {
    constexpr double delay = 1;
    constexpr double pause = 10;
    const double now = Time::Real();
    // A promise waits only when Save was called since the last run. With isWanted set, being
    // neither due nor late means that nothing is open, so the answer below can be success.
    bool isWanted = std::exchange(isWanted_, false);
    bool isDue = changed_ && (isWanted || now - *changed_ >= delay);
    // What couldn't be written is tried again: there may be room now.
    bool isLate = Disk::Get().IsBehind() && (isWanted || now >= nextTry_);
    if (!isDue && !isLate) {
        // A worker has come to it meanwhile.
        for (const Promise<>& promise : std::exchange(waiting_, {})) promise.Give(Nothing());
        return {};
    }
    changed_.reset();
    nextTry_ = now + pause;
    // The worker gets a copy of the values, so the main thread may go on changing its own. The
    // number is drawn together with the copy, which keeps numbers in the order of the states.
    return [folder = folder_, values = values_, state = Disk::NextState(),
            waiting = std::exchange(waiting_, {})] {
        const auto written = Disk::Get().Write(folder, values, state);
        for (const Promise<>& promise : waiting) promise.Give(written);
    };
}

// Hashed, so that a key of any form gives a plain file name.
Files::Path SecretPath(const Key& key) {
    return Files::In(Folder::Persistent) / "secrets" / HexHash(key.Text());
}

/// Those in use. A disk that is full or broken must not take them from whoever is signed in.
Global<std::map<std::string, std::string, std::less<>>> secrets;

template <typename T>
T Get(const Key& key, T other) {
    const Value* value = store->Find(key.Text());
    const T* fitting = value ? std::get_if<T>(value) : nullptr;
    return fitting ? *fitting : std::move(other);
}

}  // namespace

int32_t Preferences::Int(const Key& key, int32_t other) { return Get(key, other); }
float Preferences::Float(const Key& key, float other) { return Get(key, other); }
std::string Preferences::Text(const Key& key, std::string_view other) {
    // Made a string, as Get looks for exactly the type that Value holds.
    return Get(key, std::string(other));
}

void Preferences::SetInt(const Key& key, int32_t value) { store->Set(key.Text(), value); }
void Preferences::SetFloat(const Key& key, float value) { store->Set(key.Text(), value); }
bool Preferences::SetText(const Key& key, std::string_view text) {
    if (text.size() > longestText) return false;
    store->Set(key.Text(), std::string(text));
    return true;
}

std::string Preferences::Secret(const Key& key) {
    auto known = secrets->find(key.Text());
    if (known == secrets->end()) {
        // A missing file is remembered as empty, so the disk is asked once for each key until
        // DeleteAll.
        std::string kept = Files::ReadText(SecretPath(key)).ValueOr("");
        known = secrets->emplace(key.Text(), std::move(kept)).first;
    }
    return known->second;
}

void Preferences::SetSecret(const Key& key, std::string_view secret) {
    secrets->insert_or_assign(key.Text(), std::string(secret));
    if (secret.empty()) {
        Files::Delete(SecretPath(key));
    } else if (auto written = Files::WritePrivate(SecretPath(key), secret); !written) {
        TellFailure("a secret", written.Error());
    }
}

bool Preferences::Has(const Key& key) { return store->Find(key.Text()) || !Secret(key).empty(); }
void Preferences::Delete(const Key& key) {
    store->Remove(key.Text());
    SetSecret(key, "");
}
void Preferences::DeleteAll() {
    store->Clear();
    secrets->clear();
    Files::Delete(Files::In(Folder::Persistent) / "secrets");
}
Answer<> Preferences::Save() { return store->Save(); }
Event<const Error&>& Preferences::Unsaved() { return *unsaved; }

void detail::WritePreferences() {
    if (store) store->Write();
}

std::function<void()> detail::OverduePreferences() {
    return store ? store->Overdue() : std::function<void()>();
}

}  // namespace engine
