/*
 * Builds links to the room the user is in and hands them on. A press on one button copies a plain
 * invitation at once; the other starts a routine that builds the link, has it shortened by a web
 * service if that is set up, and then opens the share dialog or, for a reviewer, fills the
 * clipboard. An empty string stands for failure all along this path and ends in a toast. The room
 * is looked up anew where it is needed, since it can be gone after a wait.
 */
#include "module/app/world/hub/RoomLink.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Clipboard.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/NativeShare.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/Links.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::RoomLink, "QuveloWorld.RoomLink")

namespace QuveloWorld {

using engine::Json;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::Misc;
using VezeZurozu::Net::WorldProperties;
using World::Connector;

namespace {

// Null when there is no room component or when it has no data yet. The data belongs to the room,
// so the pointer shouldn't be kept across a co_await.
const qwcommonpb::RoomInfo* Present() {
    auto* entry = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
    return entry ? entry->roomInfo() : nullptr;
}

std::string Link(const std::string& query) {
    return Links::Scheme() + "://worldload/invite?" + query;
}

}  // namespace

void RoomLink::Init() {
    WorldButtonBind::Pressed("RoomLink").Add(*this, [this] { ShareRoomLink(); });
    WorldButtonBind::Pressed("GenerateInviteURL").Add(*this, [this] { GenerateInviteURL(); });
}

void RoomLink::ShareRoomLink() {
    const auto* room = Present();
    // While a link is still being made, including its retries, further presses do nothing.
    if (!room || !Dispatcher() || !sharing_.Done()) return;
    // A secret room is shared by its owner alone; others get a toast that says why nothing
    // happens.
    if (room->type() == qwcommonpb::Secret && !VezeZurozu::Net::Account::IsMe(room->owner())) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_RoomURL_noshare");
    }
    sharing_ = Start(ShortenAndShare());
}

void RoomLink::GenerateInviteURL() const {
    if (!Present() || !Dispatcher()) return;
    // The region is that of the connected server here, while GetShareURL takes the one from
    // Connector.
    engine::Clipboard::Copy(Link("s=" + Dispatcher()->rpcManager().address() + "&d=" +
                                 Present()->id() + "&r=" + Dispatcher()->serverSetting->Region()));
}

// Needs a room and a dispatcher, as neither is tested here. ShareRoomLink does so before it starts
// the routine, which calls this ahead of its first wait.
std::string RoomLink::GetShareURL(bool isReviewer) const {
    const qwcommonpb::RoomInfo& room = *Present();
    const std::string server = Dispatcher()->rpcManager().address();
    // Reviewers get a link that opens the application directly, so no share page has to be
    // configured.
    if (isReviewer) {
        return Link("r=" + Connector::ReferrerRegion() + "&s=" + server + "&d=" + room.id() +
                    "&p=Player");
    }
    const std::string& base = WorldProperties::Instance().shareBaseURL;
    // Without a share page there is no link; the caller turns "" into a toast.
    if (base.empty()) return "";
    bool isOfficial = room.maptype() == qwcommonpb::MapType_Enum_Official;
    // An official map is type 1 and named by its code, any other is type 2 and named by its id.
    std::string query = engine::Format(
        "lang={0}&server_address={1}&region={2}&map_type={3}&map_id={4}&version={5}",
        Misc::LanguageCode(), server, Connector::ReferrerRegion(), isOfficial ? 1 : 2,
        isOfficial ? room.mapcode() : room.mapid(), QuveloService::Version());
    return base + "/" + room.id() + "/" +
           engine::Url::Escape(QuveloUserInfo::Instance().NameWithoutEmoji()) +
           "?qs=" + VezeZurozu::Net::Extensions::ToBase62(query);
}

engine::Routine RoomLink::ShortenAndShare() {
    // A copy, so that the settings stay the same across the waits below, even if the shared
    // instance changes meanwhile.
    const WorldProperties properties = WorldProperties::Instance();
    bool isReviewer =
        LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost).IsReviewer();
    std::string link = GetShareURL(isReviewer);
    bool shortens = properties.useShortLink && !properties.shortLinkApi.empty() &&
                    !properties.shortLinkDomain.empty();
    if (!isReviewer && !link.empty() && shortens) {
        // Covers the screen during all attempts and the pauses between them, and ends with this
        // block, before a toast or the share dialog appears.
        Loading::LoadingScope loading("ShortLink");
        std::string shortLink = co_await Shorten(link);
        // Counts the attempts after the first one. With a count of 2 and an interval of 1.5
        // seconds there are up to three requests; a count of 0 leaves it at one.
        for (int64_t left = properties.shortLinkRetryCount; shortLink.empty() && left > 0; --left) {
            if (properties.shortLinkRetryInterval > 0) {
                co_await engine::Seconds(properties.shortLinkRetryInterval);
            }
            shortLink = co_await Shorten(link);
        }
        // Also when all attempts failed: the link is then empty, and the user gets the toast below
        // rather than the long link.
        link = shortLink;
    }
    if (link.empty()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "COMMON_ERROR_TEMPORAL");
    } else if (isReviewer) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "TOAST_URL_COPY");
        engine::Clipboard::Copy(link);
    } else {
        auto asked = NativeShare::Share(
            {.body = link,
             .subject = MasterData::WorldLocalization::Get("QW_RoomURL_TitleEnter"),
             .mimeType = "text/plain",
             .url = link});
        if (!asked) WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_TEMPORAL");
    }
    // Fetched again because the room may have been left during the waits. The event is sent
    // whatever became of the link.
    const auto* room = Present();
    if (!room) co_return;
    bool isOfficial = room->maptype() == qwcommonpb::MapType_Enum_Official;
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.roomurlinvite",
                                             {{"maptype", isOfficial ? "official" : "custom"},
                                              {"roomtype", AccessName(*room)},
                                              {"region", Connector::ReferrerRegion()}},
                                             AnalyticsType::Ferrow);
}

// Takes the text by value, so it lives in the routine for as long as that runs. The references to
// the settings are not used after the request has been sent.
engine::RoutineOf<std::string> RoomLink::Shorten(std::string url) {
    const WorldProperties& properties = WorldProperties::Instance();
    const auto& settings = QuveloRuntimeSettings::Active();
    Json question = Json::Object();
    question.Set("allowDuplicates", false).Set("domain", properties.shortLinkDomain);
    question.Set("originalURL", url).Set("title", settings.worldAPIHost);
    constexpr int64_t minute = 60'000;
    // The setting counts minutes and the service is given a moment in milliseconds: 60 adds
    // 3,600,000 to the present time. Below 1 the field is left out.
    if (properties.shortLinkExpire >= 1) {
        question.Set("expiresAt", engine::Time::UtcMs() + properties.shortLinkExpire * minute);
    }
    engine::HttpRequest request{
        .url = properties.shortLinkApi, .method = "POST", .body = question.Write(), .timeout = 30};
    request.headers.Set("accept", "application/json");
    request.headers.Set("content-type", "application/json");
    request.headers.Set("authorization", settings.shortLinkAPIKey);
    auto answer = co_await engine::Http::Send(request);
    // Either the request gave no answer at all or the answer carries an error. The body is read
    // when neither is the case.
    std::string failure = answer ? answer->error : answer.Error().text;
    if (failure.empty()) {
        auto json = Json::Parse(answer->body);
        std::string shortLink(json ? (*json)["shortURL"].Text() : "");
        if (!shortLink.empty()) co_return shortLink;
        // A readable body without a short link is a failure too: {"error":"busy"} is logged as
        // "busy", {} as "no error message".
        failure = !json                  ? "invalid json"
                  : (*json).Has("error") ? std::string((*json)["error"].Text())
                                         : "no error message";
    }
    Debug::LogError("[World] Shorten URL Failed: " + failure);
    // The reason stays in the log. The caller sees the empty string and decides whether to try
    // again.
    co_return "";
}

}  // namespace QuveloWorld
