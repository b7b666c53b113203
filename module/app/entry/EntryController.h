#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Key.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-network/lobby/LiveConfig.h"

class LoadingScreen;

/// What the loading scenes of worlds and parties share. Their steps run one after the other; any can ask to leave, and
/// then most of the later ones do nothing.
class EntryController : public QuveloUrlSchemeSceneHandler {
public:
    /// Keys of the texts that differ, and names.
    struct Road {
        const char* entrance;
        const char* scene;
        const char* unloadScene;
        std::string (*text)(std::string_view key, const std::vector<engine::FormatValue>& values);
        const char* unreachable;
        const char* closed;
        const char* outdated;
        const char* noContent;
        const char* large;
        const char* broken;
        /// Of the content that it needs.
        const char* label;
        const char* exceptLabel;
        /// The preference with the content's last version.
        const engine::HeldKey* versionKey;
        /// Of its rooms, as the service calls it.
        const char* serverType;
    };
    /// Above it users of the mobile network are asked first.
    static constexpr uint64_t mostUnasked = 100 * 1024 * 1024;

    /// Makes a text's key of its number.
    std::string downloadMessageKey;
    /// Numbers of the messages that show in turns, without the last one.
    int32_t messageBegin = 0;
    int32_t messageEnd = 0;
    float messageInterval = 4;
    engine::Ref<engine::Label> downloadMessage;
    std::vector<std::string> lstMasterData;

    bool exitToHome() const { return exitScene_ == road_.unloadScene; }
    void SetExitToHome(bool exits) { exitScene_ = exits ? road_.unloadScene : road_.scene; }

    /// Takes the invitation's values along.
    bool OnURLInvite(const engine::Url& url, bool isSameScene);

    void OnFrame() override;

protected:
    explicit EntryController(const Road& road) : road_(road), exitScene_(road.scene) {}

    static bool IsInvited(const std::optional<engine::Url>& url, std::string_view host);
    /// From now on it runs as worlds and parties do, until they are left.
    void ApplySettings() const;

    // --- Steps

    engine::Routine WaitForApplication();
    static engine::Routine AskForMicrophone();
    engine::Routine LoadConfig(std::string name);
    engine::Routine CheckMaintenance();
    engine::Routine CheckVersion();
    engine::Routine PrepareContent();
    engine::Routine DownloadContent();
    engine::Routine LoadMasterData();

    // --- What differs

    /// Where the configuration says that the game server is.
    virtual std::string GameServer() = 0;
    virtual VezeZurozu::Net::ServerSetting* Server() = 0;
    /// The user has seen why it can't be entered.
    virtual void OnRefused() {}
    virtual void OnDownloadRefused(bool /*hasFailed*/) {}
    /// Takes the first screen's place.
    virtual LoadingScreen* OpenDownloading() = 0;

    struct Invitation {
        std::string region;
        std::string server;
        std::string division;
    };
    /// None when it lacks something, or leads to a server that isn't ours.
    engine::RoutineOf<std::optional<Invitation>> ReadInvitation() const;
    std::string Query(std::string_view name) const;

    std::string Text(std::string_view key, std::vector<engine::FormatValue> values = {}) const {
        return road_.text(key, values);
    }
    /// Whether the user agrees; true when there is nothing to refuse.
    static engine::RoutineOf<bool> Ask(std::string title, std::string text, bool canRefuse = false);

    const Road& road_;
    std::string exitScene_;
    /// None unless a link with an invitation led here.
    std::optional<HttpUtility::QueryStrings> queries_;
    /// By a link into a world or party that was chosen before.
    bool urlEnter_ = false;
    /// Without a screen and without questions.
    bool isPreview_ = false;
    VezeZurozu::Net::LiveConfig liveConfig_;

private:
    /// Its steps wait for it.
    std::optional<MainAvatar::MainContextHold> avatar_;
    /// While services are waited for.
    bool canTurnBack_ = false;

    engine::Routine RollMessages();
    engine::Routine RetryPopup(bool isFull, std::function<void()> retry,
                               std::function<void()> cancel);
};
