#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/net/HttpListener.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.Renderer/QuveloRenderMessage.h"
#include "module/QUVELO.Renderer/QuveloRendererCache.h"
#include "module/QUVELO.Renderer/RenderStatistics.h"

namespace Quvelo {

/// Draws messages, one after the other, in a program that does nothing else. Those below differ in where the messages
/// come from and who gets the pictures.
class QuveloPlatformRendererBase : public engine::Component {
public:
    /// Seconds that one may take.
    float timeout = 10;
    /// So many assets stay loaded.
    int32_t cacheSize = 1500;
    /// Seconds between two reports to the outside; it needs the address and the key, too.
    int32_t statisticsInterval = 0;
    std::string statisticsAddress;
    std::string statisticsKey;

    void OnStart() override;
    void OnDestroy() override;

protected:
    struct Work {
        QuveloRenderMessage message;
        /// Whose it is.
        engine::HttpListener::Respond respond;
    };
    struct Drawn {
        /// Straight alpha; empty when it failed.
        std::vector<uint8_t> png;
        std::string error;
        /// Milliseconds since 1970.
        int64_t began = 0;
        int64_t ended = 0;
        uint64_t frames = 0;
    };
    /// None while there is nothing to do.
    virtual std::optional<Work> KeepWaitMessage() = 0;
    virtual void OnCompleted(const Work& work, const Drawn& drawn) = 0;
    void Stop() { isStarted_ = false; }

private:
    engine::Routine Run();
    engine::RoutineOf<Drawn> Draw(QuveloRenderMessage message);
    void Report() const;

    bool isStarted_ = true;
    std::shared_ptr<QuveloRendererCache> cache_;
    RenderStatistics statistics_;
};

/// Whoever posts a message gets the picture. Web pages may ask, too.
class QuveloPlatformHTTPRenderer : public QuveloPlatformRendererBase {
public:
    int32_t port = 8080;
    /// Also other machines may ask.
    bool isOpen = false;
    /// Whoever asks must send it as "Authorization: Bearer …", unless it is empty.
    std::string token;

    void OnStart() override;
    void OnDestroy() override;
    /// A message names things of the content and of its servers, never other files or addresses.
    static bool IsSafe(const engine::Json& renderData);

protected:
    std::optional<Work> KeepWaitMessage() override;
    void OnCompleted(const Work& work, const Drawn& drawn) override;

private:
    void Answer(const engine::HttpListener::Request& request,
                engine::HttpListener::Respond respond);

    std::unique_ptr<engine::HttpListener> listener_;
    std::deque<Work> messageQueue_;
};

/// Draws one message that its scene holds, and quits.
class QuveloPlatformTextAssetRenderer : public QuveloPlatformRendererBase {
public:
    /// JSON texts; `message` counts before them.
    std::vector<std::string> messageTextAssets;
    int32_t messageTextIndex = 0;
    std::string message;
    /// "captured.png", where the program runs.
    bool writeToFile = false;
    /// In place of the avatars' own, one after the other: JSON texts.
    std::vector<std::string> deformations;

protected:
    std::optional<Work> KeepWaitMessage() override;
    void OnCompleted(const Work& work, const Drawn& drawn) override;

private:
    void Close();

    bool isTaken_ = false;
};

}  // namespace Quvelo
