#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Key.h"
#include "engine/net/Http.h"
#include "engine/scene/Routine.h"
#include "module/app/minigame/flow/AssetList.h"

namespace MiniGame {

/// Brings a game's assets from the content server. What is new waits beside the game's folder until all of it is there;
/// then it gets its place together with the list that names it. For one visit.
class MiniGameDownLoad {
public:
    explicit MiniGameDownLoad(const std::string& gameName);

    /// Asks what there is, and compares it with what lies here. False when that can't be told.
    engine::RoutineOf<bool> CheckIfNeedUpdate(std::string storedVersion);
    /// Also when only the version is new.
    bool IfNeedUpdate() const { return ifNeedUpdate_; }
    int64_t GetTotalDownloadBytes() const { return totalBytes_; }

    /// Where something couldn't be had, the next attempt goes on from there.
    engine::RoutineOf<engine::Result<>> DownloadAllAsset();
    /// 0 to 1.
    float Progress() const;

    /// The preference with the version that was last brought.
    const engine::Key& VersionKey() const { return versionKey_; }
    const std::string& ServerVersion() const { return serverVersion_; }
    /// The list of the game's assets.
    const std::string& ConfigDataStr() const { return configData_; }

private:
    struct Bundle {
        std::string name;
        int64_t size;
        /// Where it waits; another version waits elsewhere.
        std::filesystem::path file;
        std::shared_ptr<engine::HttpProgress> progress;
    };
    std::string AddressOf(std::string_view file) const;
    engine::RoutineOf<std::string> Ask(std::string file) const;
    void FindChanged(const MsAssetBundlePack& pack);
    engine::Answer<std::filesystem::path> Fetch(const Bundle& bundle) const;
    engine::Result<> PutInPlace() const;

    std::filesystem::path folder_;
    std::filesystem::path waiting_;
    std::string address_;
    engine::Key versionKey_;
    std::string serverVersion_;
    std::string configData_;
    std::vector<Bundle> bundles_;
    int64_t totalBytes_ = 0;
    bool ifNeedUpdate_ = false;
};

}  // namespace MiniGame
