#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Key.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Common/content/AssetAddressingData.h"

/// Something that is on its way: await its answer, show its progress.
template <typename T>
struct AssetOperation {
    engine::Answer<T> answer;
    std::function<float()> progress;

    /// 0 to 1.
    float PercentComplete() const { return answer.Ready() ? 1 : progress ? progress() : 0; }
};

/// The content of worlds and parties, by key. It comes in bundles from the content's root, each once a version;
/// what is loaded lives as long as somebody holds it. Unknown keys name built-in content.
class AssetAddressing {
public:
    /// Where the content lies, an address or a folder, and its version. Set before `Initialize`.
    static inline const engine::HeldKey RuntimeDataPath{"AssetAddressingRuntimeDataPath"};
    static inline const engine::HeldKey RuntimeDataPathOption{
        "AssetAddressingRuntimeDataPathOption"};

    /// Brings the list of bundles and the table of keys. Asked again it gives the same answer, also after a
    /// failure, until `Terminate`.
    static engine::Answer<> Initialize();
    /// Brings them anew; until they are there the former ones serve.
    static engine::Answer<> Update();
    static void Terminate();

    /// What a key or a label still has to bring, in bytes. Without the check, labels bring all of it anew.
    static uint64_t GetTotalDownloadBytes(std::string_view keyOrLabel, bool checkCache = true);
    static uint64_t GetTotalDownloadBytes(std::string_view label, std::string_view exceptLabel,
                                          bool checkCache);
    static bool HasScene(std::string_view key);
    static std::vector<std::pair<std::string, AssetAddressingData::Info>> GetAllInfoByLabel(
        std::string_view label);

    /// Asked when a download has failed, and why: call one of the two.
    using RetryOnError = std::function<void(const engine::Error& why, std::function<void()> retry,
                                            std::function<void()> cancel)>;
    /// Fills the cache; answers with the bundles that came.
    static AssetOperation<std::vector<std::string>> DownloadDependencies(
        std::string_view keyOrLabel, RetryOnError retryOnError = {}) {
        return DownloadDependencies(keyOrLabel, {}, std::move(retryOnError));
    }
    static AssetOperation<std::vector<std::string>> DownloadDependencies(
        std::string_view keyOrLabel, std::string_view exceptLabel, RetryOnError retryOnError);

    static AssetOperation<engine::Scene> LoadScene(std::string_view key, engine::Scenes::Mode mode,
                                                   std::function<void()> downloadComplete = {});

    template <typename T>
    static AssetOperation<engine::Shared<T>> LoadAsset(std::string_view key) {
        engine::Promise<engine::Shared<T>> promise;
        auto progress = Load(key, typeid(T), [promise](const LoadResult& loaded) {
            if (!loaded) return promise.Give(loaded.Error());
            engine::Shared<T> asset(dynamic_cast<T*>(loaded->Get()));
            if (asset) return promise.Give(std::move(asset));
            promise.Give(engine::Error{"Asset not found."});
        });
        return {promise.Answer(), progress};
    }
    /// A copy of a template.
    static AssetOperation<engine::Ref<engine::SceneObject>> Instantiate(
        std::string_view key, engine::SceneObject* parent = nullptr,
        engine::Keep keep = engine::Keep::Local);

private:
    using LoadResult = engine::Result<engine::Shared<engine::Asset>>;
    /// Gives its progress.
    static std::function<float()> Load(std::string_view key, const std::type_info& type,
                                       std::function<void(const LoadResult&)> loaded);
};
