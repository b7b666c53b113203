/*
 * Turns messages into PNG pictures, one after the other. Run takes work from KeepWaitMessage,
 * awaits Draw and hands the outcome to OnCompleted; the hosts below fill in the first and the last
 * of these. The network host queues requests and answers them over HTTP, while the scene host
 * reads a single message, may write a file and quits. A Drawn with an empty error is a success,
 * and both the statistics and the HTTP answers go by that.
 */
#include "module/QUVELO.Renderer/RenderHost.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/QUVELO.Renderer/QuveloRendererVersion.h"

ENGINE_RECORD(Quvelo::QuveloPlatformRendererBase, timeout, cacheSize, statisticsInterval,
              statisticsAddress, statisticsKey)
ENGINE_COMPONENT(Quvelo::QuveloPlatformHTTPRenderer, "Quvelo.QuveloPlatformHTTPRenderer", port,
                 isOpen, token)
ENGINE_COMPONENT(Quvelo::QuveloPlatformTextAssetRenderer, "Quvelo.QuveloPlatformTextAssetRenderer",
                 messageTextAssets, messageTextIndex, message, writeToFile, deformations)

namespace Quvelo {

using engine::HttpListener;
using engine::HttpResponse;
using engine::Json;
using engine::Time;

namespace {

/// The renderer's error for a message that nobody can draw.
constexpr const char* unknownType = "Invalid Render Message";

std::string MachineName() {
    // Filled with zeros and offered one byte less than it has, so a host name that is cut off
    // still ends in a zero.
    std::array<char, 256> name{};
    gethostname(name.data(), name.size() - 1);
    return name.data();
}

engine::HttpHeaders OwnHeaders() {
    return {{"Server", "QUVELO Renderer v" + engine::Device::Now().appVersion},
            {"Access-Control-Allow-Origin", "*"}};
}

/// `Unknown` for what is no path.
QuveloAssetPathType TypeOfPath(std::string_view path) {
    // The constructor throws for text that it can't read. As Unknown such a path falls into the
    // refusing default of IsSafe.
    try {
        return QuveloAssetPath(path).Type;
    } catch (const std::invalid_argument&) {
        return QuveloAssetPathType::Unknown;
    }
}

/// Whoever isn't answered hears that the host has ended.
HttpListener::Respond AlwaysAnswered(HttpListener::Respond respond) {
    // Answers 503 from its destructor, when the last copy of the function returned below is gone.
    // That reaches messages that are dropped from the queue undrawn. Asker can't be copied, since
    // the end of a copy would answer too early.
    struct Asker {
        HttpListener::Respond respond;

        explicit Asker(HttpListener::Respond own) : respond(std::move(own)) {}
        Asker(const Asker&) = delete;
        // The first answer counts.
        ~Asker() { respond({.status = 503, .headers = OwnHeaders()}); }
    };
    auto asker = std::make_shared<Asker>(std::move(respond));
    return [asker](HttpResponse response) { asker->respond(std::move(response)); };
}

}  // namespace

// --- One after the other ---------------------------------------------------------------------------

void QuveloPlatformRendererBase::OnStart() {
    constexpr int mostFrames = 300;
    engine::Screen::SetFrameRate(mostFrames);
    // A negative size would become a huge one as size_t; as 0 it turns the storing off.
    cache_ = std::make_shared<QuveloRendererCache>(size_t(std::max(cacheSize, 0)));
    QuveloAssetRequest::SetCacheHandler(cache_);
    engine::Log::Info("[Version] " + QuveloRendererVersion::Instance()->ToString());
    Start(Run());
}

// The handler is set for QuveloAssetRequest as a whole and not for this object, so it is taken
// away when the host ends.
void QuveloPlatformRendererBase::OnDestroy() { QuveloAssetRequest::SetCacheHandler(nullptr); }

engine::Routine QuveloPlatformRendererBase::Run() {
    double reported = Time::Real();
    while (isStarted_) {
        if (auto work = KeepWaitMessage()) {
            Drawn drawn = co_await Draw(work->message);
            // A type that the renderer doesn't know stays out of the statistics; other failures
            // are counted as such.
            if (drawn.error != unknownType)
                statistics_.AddMessage(work->message.type, drawn.error.empty());
            if (!drawn.error.empty()) engine::Log::Error(drawn.error);
            OnCompleted(*work, drawn);
        } else {
            // Only an idle loop waits here. Without this wait it would spin and the frame would
            // never end.
            co_await engine::NextFrame();
        }
        // Reached between two messages, so a report can come later than its interval while a long
        // one is drawn. An interval of 0 or less turns reports off.
        if (statisticsInterval <= 0 || Time::Real() - reported < statisticsInterval) continue;
        reported = Time::Real();
        Report();
    }
}

engine::RoutineOf<QuveloPlatformRendererBase::Drawn> QuveloPlatformRendererBase::Draw(
    QuveloRenderMessage message) {
    Drawn drawn{.began = Time::UtcMs()};
    uint64_t frame = Time::Frame();
    // The deadline is for the rendering alone; the encoding further down isn't bound by it.
    double last = Time::Real() + double(timeout);
    auto answer = QuveloRenderer::Render(message);
    while (!answer.Ready() && Time::Real() < last) co_await engine::NextFrame();
    // Asked again, because the loop ends for either reason: an answer that came in the very last
    // frame still counts.
    if (!answer.Ready()) {
        // Gives the rendering up, so that its avatars don't stay lent while the next message is
        // drawn.
        answer.Cancel();
        drawn.error = engine::Format(
            "QuveloRenderer Timeout : {0}\n[{1} :: {0}] : {2}ms # {3} frames", message.messageId,
            message.type, Time::UtcMs() - drawn.began, Time::Frame() - frame);
    } else if (const auto& made = answer.Get(); !made) {
        drawn.error = made.Error().text;
    } else {
        engine::Log::Info((*made)->ToString());
        // The picture is read right here, when the lambda is made, and only the encoding runs as a
        // job. The lambda owns its image, so the job doesn't touch the render target.
        auto packed = co_await engine::Jobs::Run(
            [image = (*made)->Picture()->Read()] { return engine::EncodePng(image); });
        if (packed) drawn.png = std::move(*packed);
        if (!packed) drawn.error = packed.Error().text;
    }
    // Taken after the encoding, so the time and the frames told to the client include it.
    drawn.ended = Time::UtcMs();
    drawn.frames = Time::Frame() - frame;
    co_return drawn;
}

void QuveloPlatformRendererBase::Report() const {
    // Both are needed; a host that lacks either reports nothing.
    if (statisticsAddress.empty() || statisticsKey.empty()) return;
    const engine::Device& device = engine::Device::Now();
    auto version = QuveloRendererVersion::Instance();
    Json user = Json::Object();
    // Time::Real counts seconds, the report carries milliseconds.
    user.Set("runningTime", Time::Real() * 1000)
        .Set("sdk", version->sdk)
        .Set("renderer", version->renderer)
        .Set("buildDate", version->buildDate);
    Json event = Json::Object();
    event.Set("event_type", "statistics")
        .Set("event_properties", statistics_.ToJSONNode(*cache_))
        .Set("user_properties", std::move(user))
        .Set("user_id", MachineName())
        .Set("device_id", MachineName())
        .Set("app_version", device.appVersion)
        .Set("platform", device.platform)
        .Set("time", Time::UtcMs());
    Json body = Json::Object();
    body.Set("api_key", statisticsKey).Set("events", std::move(Json::List().Add(std::move(event))));
    // Nothing waits for the reply, so a slow or failing address doesn't hold up the drawing.
    engine::Http::Send({.url = statisticsAddress + "/2/httpapi",
                        .method = "POST",
                        .headers = {{"Content-Type", "application/json"}},
                        .body = body.Write()});
}

// --- Over the network ------------------------------------------------------------------------------

bool QuveloPlatformHTTPRenderer::IsSafe(const Json& renderData) {
    if (renderData.IsList()) return std::ranges::all_of(renderData, IsSafe);
    for (const Json& holder : {renderData, renderData["content"]}) {
        std::string_view text = holder["path"].Text();
        if (text.empty()) continue;
        using enum QuveloAssetPathType;
        if (text.contains("..")) return false;
        switch (TypeOfPath(text)) {
            case Content:
            case HostedAsset:
            case HostedAssetBundleAsset: break;
            // Of the host's own resources only booths and figures may be asked for:
            // "booths/PHOTOBOOTH_01" passes, "QuveloRendererVersion" doesn't.
            case Resource:
                if (!text.starts_with("booths/") && !text.starts_with("figures/")) return false;
                break;
            default: return false;
        }
    }
    return true;
}

void QuveloPlatformHTTPRenderer::OnStart() {
    QuveloPlatformRendererBase::OnStart();
    engine::Device::Now().runInBackground = true;
    // With isOpen the host listens on every network interface, otherwise it can be reached from
    // its own machine alone.
    listener_ = std::make_unique<HttpListener>(
        [this](const auto& request, auto respond) { Answer(request, std::move(respond)); }, port,
        isOpen ? "0.0.0.0" : "127.0.0.1");
    engine::Log::Info("pictures are drawn at " + listener_->Address());
}

void QuveloPlatformHTTPRenderer::OnDestroy() {
    QuveloPlatformRendererBase::OnDestroy();
    // Run has to stop before the queue is emptied, so that it takes no more work. The messages
    // cleared next are answered with 503 by their Asker.
    StopRoutines();
    messageQueue_.clear();
}

void QuveloPlatformHTTPRenderer::Answer(const HttpListener::Request& request,
                                        HttpListener::Respond respond) {
    constexpr size_t mostWaiting = 1000;
    // Comes before the token is checked, because browsers send this preflight without the
    // Authorization header. That header is listed as allowed only if a token is set.
    if (request.method == "OPTIONS") {
        std::string headers = "Content-Type, Access-Control-Allow-Headers";
        if (!token.empty()) headers += ", Authorization";
        return respond({.status = 200,
                        .headers = {{"Access-Control-Allow-Origin", "*"},
                                    {"Access-Control-Allow-Methods", "POST, OPTIONS"},
                                    {"Access-Control-Allow-Headers", headers}}});
    }
    if (request.method != "POST") return respond({.status = 404});
    auto refuse = [&respond](int status, std::string why = {}) {
        respond({.status = status, .headers = OwnHeaders(), .body = std::move(why)});
    };
    // An empty token turns this check off. It stands before the parsing, so a request without the
    // right token costs no reading of its body.
    if (!token.empty() && request.headers.Get("Authorization") != "Bearer " + token)
        return refuse(401);
    // Counts waiting messages only; the one being drawn has already left the queue.
    if (messageQueue_.size() >= mostWaiting) return refuse(503);
    auto message = QuveloRenderMessage::Parse(request.body);
    if (!message) return refuse(400, message.Error().text);
    if (!IsSafe(message->renderData)) return refuse(400, "invalid path");
    // Wrapped only now, since the ways out above answer for themselves. From here on the message
    // may be dropped anywhere and its sender still hears something.
    messageQueue_.push_back({std::move(*message), AlwaysAnswered(std::move(respond))});
}

std::optional<QuveloPlatformRendererBase::Work> QuveloPlatformHTTPRenderer::KeepWaitMessage() {
    if (messageQueue_.empty()) return std::nullopt;
    Work work = std::move(messageQueue_.front());
    messageQueue_.pop_front();
    return work;
}

void QuveloPlatformHTTPRenderer::OnCompleted(const Work& work, const Drawn& drawn) {
    HttpResponse response{.status = 200, .headers = OwnHeaders()};
    if (!drawn.error.empty()) {
        // Whatever went wrong in Draw, a timeout included, becomes a 400 with the error as its
        // body. Only the text for an unknown type is replaced by "Invalid Operations".
        response.status = 400;
        response.body = drawn.error == unknownType ? "Invalid Operations" : drawn.error;
        return work.respond(std::move(response));
    }
    response.headers.Set("Content-Type", "image/png");
    response.headers.Set("QUVELO-Message-Id", work.message.messageId);
    // Milliseconds from the start of Draw to its end; the time spent in the queue isn't part of
    // it.
    response.headers.Set("QUVELO-Renderer-Time", std::to_string(drawn.ended - drawn.began));
    response.headers.Set("QUVELO-Renderer-Frame", std::to_string(drawn.frames));
    response.headers.Set("QUVELO-Renderer-Start", std::to_string(drawn.began));
    response.headers.Set("QUVELO-Renderer-End", std::to_string(drawn.ended));
    response.body.assign(drawn.png.begin(), drawn.png.end());
    work.respond(std::move(response));
}

// --- From its scene --------------------------------------------------------------------------------

std::optional<QuveloPlatformRendererBase::Work> QuveloPlatformTextAssetRenderer::KeepWaitMessage() {
    // Run asks again in every idle frame, but there is just one message: the first call sets the
    // flag and goes on, later ones return nothing.
    if (std::exchange(isTaken_, true)) return std::nullopt;
    // An index outside the list leads to an empty text unless message is set, which goes first.
    // Empty text can't be parsed, so the host then logs the error and closes.
    bool isListed = messageTextIndex >= 0 && size_t(messageTextIndex) < messageTextAssets.size();
    std::string text = !message.empty() ? message
                       : isListed       ? messageTextAssets[size_t(messageTextIndex)]
                                        : "";
    auto read = QuveloRenderMessage::Parse(text);
    if (!read) {
        engine::Log::Error(read.Error().text);
        Close();
        return std::nullopt;
    }
    // Forms are dealt out in turn: with 2 forms, avatars 0 to 4 get 0, 1, 0, 1, 0. Testing for an
    // empty list in the condition also keeps the modulo from dividing by zero.
    for (size_t i = 0; i < read->characterMetadatas.size() && !deformations.empty(); ++i) {
        const std::string& form = deformations[i % deformations.size()];
        read->characterMetadatas[i].SetDeformations(QuveloMetadata::DeformationItem::Parse(form));
    }
    // There is nobody to answer, so respond stays empty and OnCompleted below must not call it.
    return Work{std::move(*read), {}};
}

void QuveloPlatformTextAssetRenderer::OnCompleted(const Work& /*work*/, const Drawn& drawn) {
    // After a failed drawing png is empty and no file is written; Run has logged the error by
    // then.
    if (writeToFile && !drawn.png.empty()) {
        auto written = engine::Files::Write("captured.png", drawn.png);
        if (!written) engine::Log::Error(written.Error().text);
    }
    Close();
}

void QuveloPlatformTextAssetRenderer::Close() {
    Stop();
    engine::Log::Info("APPLICATION CLOSE!");
    engine::World::Quit();
}

}  // namespace Quvelo
