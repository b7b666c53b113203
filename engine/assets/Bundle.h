#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/TypeFilter.h"
#include "engine/base/Answer.h"

namespace engine {

/// A 128-bit hash of content, in JSON and file names 32 hex digits.
struct Hash128 {
    uint64_t high = 0;
    uint64_t low = 0;

    static Hash128 Of(std::span<const uint8_t> bytes);
    static std::optional<Hash128> Parse(std::string_view digits);
    std::string Text() const;
    friend auto operator<=>(const Hash128&, const Hash128&) = default;
};

/// Our own archive of assets; data only, never code. What holds the bundle keeps its bytes; assets that
/// were loaded live on their own.
class Bundle : public Asset {
public:
    /// The same bytes twice are the same bundle, while somebody holds it.
    static Result<Shared<Bundle>> Open(std::vector<uint8_t> bytes);
    static Result<Shared<Bundle>> Open(const std::filesystem::path& file);
    /// Reads and checks on a worker.
    static Answer<Shared<Bundle>> OpenLater(std::filesystem::path file);

    /// Where assets that name others look too, behind the bundle itself. They stay open with it.
    std::vector<Shared<Bundle>> dependencies;
    /// Which components and data assets its files may hold; null: any.
    TypeFilter::Test mayHold = nullptr;

    /// In stored order, with their endings.
    std::vector<std::string> Names() const;
    bool Has(std::string_view name) const { return FindEntry(name) != nullptr; }

    /// By its full path or else its file name, with or without the ending, in any letter case. None when it
    /// is missing, of another type or broken, which is logged.
    template <typename T>
    Shared<T> Load(std::string_view name) {
        return Shared<T>(dynamic_cast<T*>(Load(name, typeid(T)).Get()));
    }
    /// Unpacks on a worker.
    template <typename T>
    Answer<Shared<T>> LoadLater(std::string_view name) {
        Promise<Shared<T>> promise;
        LoadLater(name, typeid(T), [promise](const Shared<Asset>& asset) {
            promise.Give(Shared<T>(dynamic_cast<T*>(asset.Get())));
        });
        return promise.Answer();
    }
    Shared<Asset> Load(std::string_view name, const std::type_info& type);
    void LoadLater(std::string_view name, const std::type_info& type,
                   std::function<void(const Shared<Asset>&)> loaded);
    /// The file itself, unpacked.
    Result<std::vector<uint8_t>> Bytes(std::string_view name) const;
    /// What its file holds behind the bundle; as long as this lives.
    std::span<const uint8_t> Appendix() const;

    /// What was loaded from it and still is, for whoever closes it outright: `DestroyNow` each of them,
    /// then the bundle.
    std::vector<Ref<Asset>> Loaded() const;

    struct Content;
    explicit Bundle(std::shared_ptr<const Content> content);

private:
    struct Entry;
    /// Of any kind unless a type is given.
    const Entry* FindEntry(std::string_view name, const std::type_info* type = nullptr) const;
    Shared<Asset> Present(const Entry& entry, const std::type_info& type) const;
    Shared<Asset> Keep(const Entry& entry, const Result<AssetFormat::Finish>& read);

    std::shared_ptr<const Content> content_;
    std::vector<std::pair<const Entry*, Ref<Asset>>> loaded_;
};

/// Packs a bundle.
class BundleWriter {
public:
    /// The path has the ending of its kind, "avatar/hair.mesh".
    void Add(std::string path, std::span<const uint8_t> bytes);
    void Add(std::string path, const Asset& asset);
    std::vector<uint8_t> Write(std::string_view name) const;

private:
    struct File {
        std::string path;
        std::vector<uint8_t> stored;
        uint64_t size;
    };
    std::vector<File> files_;
};

}  // namespace engine
