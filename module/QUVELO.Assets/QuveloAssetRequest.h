#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.Assets/QuveloAssetPath.h"

/// Loads whatever an asset path names. Requests for one path that run together load it once; the later ones get
/// what the first asked for.
class QuveloAssetRequest {
public:
    enum class AssetType : int32_t {
        Bytes,
        TextureWithRect,
        Texture,
        /// Of half and of a quarter of its width and height.
        HalfTexture,
        QuadTexture,
        ObjectTemplate,
        Animation,
        Eye
    };

    /// What came; copies share it, and it ends with the last one. It may be empty: not everything that is
    /// named exists.
    struct RequestResult {
        engine::Shared<engine::Asset> asset;
        std::shared_ptr<const std::vector<uint8_t>> bytes;
        /// The part of the texture that is meant.
        std::optional<engine::Rect> rect;

        explicit operator bool() const { return asset || bytes; }
        template <typename T>
        engine::Shared<T> Get() const {
            return engine::Shared<T>(dynamic_cast<T*>(asset.Get()));
        }
    };
    using Answer = engine::Answer<RequestResult>;

    /// A path that can't be read is an error too.
    static Answer Create(std::string_view path, AssetType type = AssetType::Texture);
    /// A download is kept under the key, if there is one.
    static Answer Create(const QuveloAssetPath& path, AssetType type = AssetType::Texture,
                         std::string cacheKey = {});
    /// Makes the asset of a file's bytes. Empty for a picture that nobody can read.
    static Answer Decode(std::vector<uint8_t> bytes, AssetType type);

    /// Asked first for pictures, in their order; none for bytes of another kind.
    using TextureLoader = std::function<engine::Shared<engine::Texture>(
        RequestResult& result, std::span<const uint8_t> bytes)>;
    static std::vector<TextureLoader>& customTextureLoader();

    /// Keeps results in memory. Nobody does unless it is installed.
    class IQuveloAssetCacheHandler {
    public:
        virtual ~IQuveloAssetCacheHandler() = default;
        virtual std::optional<RequestResult> Get(const QuveloAssetPath& path) = 0;
        virtual void Set(const QuveloAssetPath& path, const RequestResult& result) = 0;
    };
    static void SetCacheHandler(std::shared_ptr<IQuveloAssetCacheHandler> handler);
    /// When a request begins, and when it is complete.
    static engine::Event<const QuveloAssetPath&, bool>& RequestHandler();

    // --- The disk cache: one folder of files, whole or not there

    static std::filesystem::path AssetCachePath();
    /// None for an id that names no file inside.
    static std::optional<std::filesystem::path> GetCachePath(std::string_view assetId);
    static bool ContainsCache(std::string_view assetId);
    /// A file of the same length stays as it is.
    static void SaveCache(std::string_view assetId, std::span<const uint8_t> bytes);
    /// "" only deletes.
    static void SaveCache(std::string_view assetId, std::string_view text);
    static std::optional<std::vector<uint8_t>> LoadCacheBytes(std::string_view assetId);
    static std::optional<std::string> LoadCacheText(std::string_view assetId);
    static bool DeleteCache(std::string_view assetId);
    static int64_t GetCacheSize();
    static void ClearAllCacheFiles();
};

/// Objects in memory that paths name with "$".
class QuveloAssetCache {
public:
    static engine::Shared<engine::Asset> Get(std::string_view key);
    static void Set(std::string_view key, engine::Shared<engine::Asset> value);
    static bool Remove(std::string_view key);
    static bool Contains(std::string_view key);
};
