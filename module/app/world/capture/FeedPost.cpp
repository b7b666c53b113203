/*
 * Posts a picture or a film to the feed in two requests: the media goes up first, then a post that
 * refers to it. Send settles what depends on the current map and account, encodes the picture and
 * reads the film in a job, uploads them, takes the address out of the answer and creates the post
 * with it. Each step needs the one before, and the first that fails shows a toast and ends Send
 * with false. Analytics, the native side and the quests hear of a post only after the service has
 * taken it.
 */
#include "module/app/world/capture/FeedPost.h"

#include <algorithm>
#include <optional>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/Screen.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/session/FeedRequests.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldToast.h"

namespace QuveloWorld {

using MasterData::WorldLocalization;
using Parameters = Quvelo::Services::RequestParameters;
namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

// Goes out as the name of an uploaded picture and comes back as the key of its address in the
// answer, so both uses have to stay the same.
constexpr const char* pictureName = "world_feed_image";

/// Keys of texts, of which there are three each where the key ends with "_".
struct Texts {
    const char* text;
    const char* hash;
    bool namesMap;
};
// Indexed by the number of the ContentType, so the rows must keep the enum's order and a new type
// needs a row at its own place. Selfie is 1 and gets the Camera2 row; PartyGame is 10 and gets the
// last of the eleven.
constexpr Texts textsOf[] = {
    {"G_TXT_Camera1_", "G_HASH_Camera1_", true},
    {"G_TXT_Camera2_", "G_HASH_Camera2_", true},
    {"G_TXT_Fishing1_", "G_HASH_Fishing1_", true},
    {"G_TXT_Fishing2_", "G_HASH_Fishing2_", false},
    {"G_TXT_QuestList1_", "G_HASH_QuestList1_", false},
    {"G_TXT_ArmWrestling1_", "G_HASH_ArmWrestling1_", true},
    {"G_TXT_SkiJumping1_", "G_Hash_SkiJumping1_", true},
    {"G_TXT_SkiJumping2_", "G_Hash_SkiJumping2_", false},
    {"G_TXT_Pindlewick1_", "G_Hash_Pindlewick", false},
    {"G_TXT_Pindlewick1_", "G_Hash_Pindlewick", false},
    {"G_TXT_PartyGame1_", "G_HASH_PartyGame1_", false},
};

// Range leaves out its upper bound, so "G_TXT_Camera1_" becomes one of "G_TXT_Camera1_1" to
// "G_TXT_Camera1_3". A key without the final "_" is looked up as it is.
std::string OneOf(std::string key) {
    if (key.ends_with('_')) key += std::to_string(engine::Random::Range(1, 4));
    return WorldLocalization::Get(key);
}

// Null when there is no world map; each caller then falls back on a default of its own.
IMapLoader* Map() {
    auto* map = RoomController::Find<IWorldMap>();
    return map ? map->mapLoader() : nullptr;
}

// A space would end the hash tag, so "Sky Town" becomes "#Sky_Town". Without a map or a name the
// result is "" and not a lone "#".
std::string MapHashTag() {
    std::string name = Map() ? Map()->displayName() : "";
    std::ranges::replace(name, ' ', '_');
    return name.empty() ? "" : "#" + name;
}

/// Where the service keeps it; "" when it hasn't taken it.
std::string AddressIn(const QuveloServiceRequestBase& upload, std::string_view name) {
    // A missing status reads as -1 and so counts as not taken, just as an error message does.
    const engine::Json& answer = upload.Json();
    bool isTaken = upload.ErrorMessage().empty() && answer["status"].AsInt(-1) >= 0;
    return isTaken ? std::string(answer["success"][name].Text()) : "";
}

// Content leaves the user out, so the own account is added here.
std::vector<std::string> Mentions(std::vector<std::string> users) {
    users.push_back(Account::id());
    std::erase_if(users, BlockUserRegistry::IsBlocked);
    return users;
}

constexpr auto party = ICapture::ContentType::PartyGame;

/// All but the picture or film. To send that takes a while: by then the user may be on another map, or at home.
Service::FeedPost Describe(FeedPost::Content& content) {
    bool isOfficial = Map() && Map()->mapType() == qwcommonpb::MapType_Enum_Official;
    bool isParty = content.type == party;
    Parameters tag = {{"type", isOfficial ? 1 : 2},
                      {"id", Map() ? Map()->feedMapCode() : std::string()}};
    // For a party the optional stays without a value, so the post has no tags at all instead of an
    // empty list. Otherwise there is exactly one, of type 2 also when no map is found.
    std::optional<std::vector<Parameters>> tags;
    if (!isParty) tags.emplace(1, tag);
    // A party is asked for first, so it gets 31 even on an official map. Only the mentions are
    // moved out of content; Send still needs its picture, film and type.
    return {.contents = FeedPost::GetContentString(content.type),
            .commentPermitted = true,
            .mentions = Mentions(std::move(content.mentions)),
            .sourceType = isParty      ? 31
                          : isOfficial ? 11
                                       : 12,
            .tags = tags};
}

void ReportParty() {
    QuveloAnalyticsExtensions::SendAnalytics("feed_post",
                                             {{"place", "party"},
                                              {"mediaType", "photo"},
                                              {"cameratype", "back"},
                                              {"bg", "image"},
                                              {"bgdetail", "party"},
                                              {"ratio", "1.78"}},
                                             AnalyticsType::All);
    NativeProxyWorld::FeedUploaded();
}

void Report(const FeedPost::Content& content, const std::string& map) {
    if (content.type == party) return ReportParty();
    bool isFilm = !content.film.empty();
    // The ratio is height by width: an upright screen of 750 by 1334 gives 1334 / 750 = 1.78, a
    // wide one 750 / 1334 = 0.56.
    bool isUpright = engine::Screen::Width() < engine::Screen::Height();
    QuveloAnalyticsExtensions::Parameters details = {{"place", "world"},
                                                     {"mediaType", isFilm ? "video" : "photo"},
                                                     {"mapcode", map},
                                                     {"bg", isFilm ? "none" : "image"},
                                                     {"ratio", isUpright ? "1.78" : "0.56"}};
    bool isSelfie = content.type == ICapture::ContentType::Selfie;
    if (!isFilm) details.emplace_back("cameratype", isSelfie ? "front" : "back");
    QuveloAnalyticsExtensions::SendAnalytics("feed_post", details, AnalyticsType::All);
    NativeProxyWorld::FeedUploaded();
    CheckQuests("simplefeed");
}

}  // namespace

// Text and hash tags are drawn separately, so the first text may come with the third set of tags.
std::string FeedPost::GetContentString(ICapture::ContentType type) {
    const Texts& texts = textsOf[size_t(type)];
    return OneOf(texts.text) + "\n" + OneOf(texts.hash) + (texts.namesMap ? MapHashTag() : "");
}

engine::RoutineOf<bool> FeedPost::Send(Content content) {
    bool isFilm = !content.film.empty();
    Service::FeedPost about = Describe(content);
    // Noted before the first wait, so that Report names the map the user was on when sending.
    std::string map = Map() ? Map()->mapName() : "none";
    // A request can be turned down without an error message; the log then gets the error code
    // instead.
    auto failed = [](std::string_view step, const QuveloServiceRequestBase& request) {
        std::string reason = request.ErrorMessage();
        if (reason.empty()) reason = request.ErrorCode();
        engine::Log::Error(std::string(step) + " http error: " + reason);
        WorldToast::Show(TOAST_PRESET::ERROR, "QW_Popup_Feed_Failed");
        return false;
    };
    WorldToast::Show(TOAST_PRESET::NORMAL, "FEED_UPLOADING");
    // The picture is moved into the job because nothing needs it later. The film's path is copied,
    // since Report still tells a film from a picture by it. A file that can't be read yields no
    // bytes, which the check below takes for a failure.
    auto packed =
        co_await engine::Jobs::Run([picture = std::move(content.picture), file = content.film] {
            std::vector<uint8_t> film;
            if (!file.empty()) film = engine::Files::Read(file).ValueOr({});
            return std::pair(engine::EncodePng(picture), std::move(film));
        });
    // The film may have gone with its screen.
    if (!packed || (isFilm && packed->second.empty())) {
        WorldToast::Show(TOAST_PRESET::ERROR, "QW_Popup_Feed_Failed");
        co_return false;
    }
    auto upload = isFilm ? Service::UploadVideoWithThumbnail(std::move(packed->second),
                                                             std::move(packed->first))
                         : Service::UploadImage(pictureName, std::move(packed->first));
    co_await upload;
    // A film's address stands under "1" in the answer, a picture's under the name it was sent
    // with.
    std::string address = AddressIn(upload, isFilm ? "1" : pictureName);
    if (address.empty()) co_return failed("Upload", upload);

    about.medias = {address};
    auto post = Service::CreateFeed(about);
    co_await post;
    // What the service refuses comes with status 200, too.
    bool isRefused = post.Json()["isSuccess"] == engine::Json(false);
    if (isRefused || !post.ErrorMessage().empty()) co_return failed("Feed", post);
    WorldToast::Show(TOAST_PRESET::NORMAL, "COMMON_CONFIRM_COMPLETE");
    Report(content, map);
    co_return true;
}

}  // namespace QuveloWorld
