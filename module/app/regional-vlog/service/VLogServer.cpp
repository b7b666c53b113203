/*
 * Asks the regional services for film templates and turns their JSON into typed records. A request
 * goes through Get or Post to RegionalService; a routine such as LoadTemplates awaits the answer,
 * reads and reshapes it, and AnswerOf hands the outcome to the caller. A failed answer goes on as
 * an error, though CheckIsUGC turns it into false and AddUseAmountById drops it. The one state
 * kept here is the prefix for Pelk's files, which LoadPelk fills, so Pelk's list has to be loaded
 * before CdnPrefix is of use.
 */
#include "module/app/regional-vlog/service/VLogServer.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/net/Form.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/regional-vlog/service/RegionalService.h"

namespace QuveloHesparo {

namespace {

using engine::Json;
using Values = std::vector<std::pair<std::string, std::string>>;

engine::Global<std::string> cdnPrefix;

// This code, not the userId, goes out as "ddId". TextCheck adds the userId as well, and in China
// alone.
const std::string& UserCode() { return QuveloUserInfo::Instance().hashCode; }

// The replacing covers the whole query: ids "3,5" are encoded as 3%2C5 and turned back into 3,5,
// and a comma in a tag stays bare as well.
engine::Answer<Json> Get(const std::string& address, const Values& values = {}) {
    std::string url = address;
    // Lists of ids stay lists.
    if (!values.empty())
        url += "?" + engine::Text::Replace(engine::Url::JoinQuery(values), "%2C", ",");
    return RegionalService::Ask({.url = url}, RegionalService::Good::Answered);
}

// The values travel in the body as a form, so the address stays as it was given.
engine::Answer<Json> Post(const std::string& address, const Values& values) {
    engine::Form form;
    for (const auto& [name, value] : values) form.Add(name, value);
    engine::HttpRequest request{.url = address, .method = "POST"};
    form.WriteTo(request);
    return RegionalService::Ask(std::move(request), RegionalService::Good::Answered);
}

/// Null is an empty list, anything else than a list an error.
template <typename T>
engine::Result<std::vector<T>> ReadList(const engine::Result<Json>& answer) {
    if (!answer) return answer.Error();
    if (!answer->IsList() && answer->Kind() != engine::JsonKind::Null)
        return engine::Error{"the answer has no list", -1};
    std::vector<T> items;
    for (const Json& item : *answer) items.push_back(engine::FromJson<T>(item));
    return items;
}
// The answer is taken by value: the routine keeps it in its own frame while it waits, longer than
// the caller's temporaries live.
template <typename T>
engine::RoutineOf<engine::Result<std::vector<T>>> ListOf(engine::Answer<Json> answer) {
    co_return ReadList<T>(co_await answer);
}

/// The overlay lies over the screen until it is there.
engine::RoutineOf<engine::Result<Json>> Covered(engine::Answer<Json> answer) {
    // Never read: it is here to live across the await and to go when the routine ends, with a
    // result or an error.
    auto loading = Loading::Create();
    co_return co_await answer;
}

// A failed answer counts as false, and case doesn't matter: "True" passes too. Who has to tell an
// error from a no looks at the error first, as TextCheck does.
bool IsTrue(const engine::Result<Json>& answer) {
    return answer && engine::Text::Lower(answer->AsText()) == "true";
}

/// Upright templates stand beside each other: of two columns, each gets its share.
void PairUpright(std::vector<VLogContent>& templates) {
    // The column, 0 or 1, of the last upright template; the next one should stand in the other. It
    // starts at 0 though none has been seen, so with W for wide and P for upright, W W P becomes W
    // P W.
    size_t column = 0;
    for (size_t i = 0; i < templates.size(); ++i) {
        if (!templates[i].portrait) continue;
        // It stands in the other column already, so only the column is noted.
        if (i % 2 != column) {
            column = i % 2;
            continue;
        }
        // The first has nobody before it to trade places with, and i - 1 would wrap around.
        if (i == 0) continue;
        // Twice the same column: it trades places with the one before. That one is never upright,
        // or column would already be the other. P W P W becomes P P W W at i = 2.
        std::swap(templates[i - 1], templates[i]);
        column = (i - 1) % 2;
        // The template after the swapped two isn't moved either: its column is noted if it is
        // upright, and the loop's own step passes it.
        ++i;
        if (i < templates.size() && templates[i].portrait) column = i % 2;
    }
}

// Pairing only swaps neighbours, so the list keeps its length and stays close to the order of the
// service.
engine::RoutineOf<engine::Result<std::vector<VLogContent>>> LoadTemplates(
    engine::Answer<Json> answer) {
    auto templates = ReadList<VLogContent>(co_await answer);
    if (!templates) co_return templates;
    for (VLogContent& each : *templates) each.SetContent();
    PairUpright(*templates);
    co_return templates;
}

engine::RoutineOf<engine::Result<std::vector<VLogTagInfo>>> LoadTags(engine::Answer<Json> answer) {
    auto tags = ReadList<VLogTagInfo>(co_await answer);
    // An empty list is logged but still goes on as a success.
    if (tags && tags->empty()) engine::Log::Error("[tag list is empty]");
    co_return tags;
}

/// Of what lies in a template; nothing is asked without ids.
engine::Answer<Json> GetParts(const std::string& route, const std::string& key,
                              const std::string& ids) {
    // This list passes ReadList just as one from the service would, so LoadDetail needs no special
    // case for a template without stickers, say.
    if (ids.empty()) return {Json::List()};
    return Get(VLogServer::ServerAPI() + route,
               {{key, ids}, {"lang", VLogServer::GetLanguageCode()}});
}

// There is no partial detail: the first error, in the order videos, stickers, texts, photos,
// becomes the whole result.
engine::RoutineOf<engine::Result<VLogContentDetail>> LoadDetail(VLogContent content) {
    // All are under way at the same time.
    engine::Answer<Json> videos = GetParts("getVideoInfo", "videoIds", content.videoId);
    engine::Answer<Json> stickers = GetParts("getStickerInfo", "stickerIds", content.stickerId);
    engine::Answer<Json> texts = GetParts("getTextInfo", "textIds", content.textId);
    engine::Answer<Json> photos = GetParts("getPipInfo", "pipIds", content.pipId);

    auto videoInfo = ReadList<VLogVideoInfo>(co_await videos);
    if (!videoInfo) co_return videoInfo.Error();
    engine::Result<Json> answer = co_await stickers;
    // So short is only what says that there are none.
    constexpr size_t nothing = 10;
    // Measured as written JSON: a text "none" takes 6 characters with its quotes and becomes an
    // empty list, where ReadList would have made an error of it. A failed answer is left alone and
    // still ends as an error below.
    if (answer && answer->Write().size() <= nothing) answer = Json::List();
    auto stickerInfo = ReadList<VLogStickerInfo>(answer);
    if (!stickerInfo) co_return stickerInfo.Error();
    auto textInfo = ReadList<VLogTextInfo>(co_await texts);
    if (!textInfo) co_return textInfo.Error();
    auto pipInfo = ReadList<VLogPIPInfo>(co_await photos);
    if (!pipInfo) co_return pipInfo.Error();
    // The content is moved only here, after its ids have been read for the requests.
    co_return VLogContentDetail{.data = std::move(content),
                                .videoInfo = std::move(*videoInfo),
                                .textInfo = std::move(*textInfo),
                                .stickerInfo = std::move(*stickerInfo),
                                .pipInfo = std::move(*pipInfo)};
}

engine::RoutineOf<engine::Result<VLogServer::Link>> LoadLink(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    // The field becomes a Result that has a value, so IsTrue judges it by the same rule as a whole
    // answer.
    co_return VLogServer::Link{.link = std::string((*result)["link"].Text()),
                               .show = IsTrue((*result)["show"])};
}

/// A record, or a text that holds one.
engine::Result<UGCData> ReadTemplate(const Json& json) {
    Json record = json;
    // A text is JSON within JSON and has to be parsed a second time before its fields can be read.
    if (json.IsText()) record = Json::Parse(json.Text()).ValueOr({});
    // Lists, numbers and the like are refused here rather than read as a template without fields.
    if (!record.IsObject()) return engine::Error{"the answer has no template", -1};
    return engine::FromJson<UGCData>(record);
}
engine::RoutineOf<engine::Result<VLogServer::Stored>> LoadTemplate(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    // The template lies in a field of its own, beside the address of the video.
    auto data = ReadTemplate((*result)["ugcTemplateReqStr"]);
    if (!data) co_return data.Error();
    co_return VLogServer::Stored{std::string((*result)["bgVideoUrl"].Text()), std::move(*data)};
}
// Here the answer itself is the template, and the address of the video is one more field of the
// same record; LoadTemplate finds the two side by side.
engine::RoutineOf<engine::Result<VLogServer::Stored>> LoadDraft(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    auto data = ReadTemplate(*result);
    if (!data) co_return data.Error();
    co_return VLogServer::Stored{std::string((*result)["bgVideoUrl"].Text()), std::move(*data)};
}

engine::RoutineOf<engine::Result<std::vector<UGCContent>>> LoadOwn(engine::Answer<Json> answer) {
    // The overlay is there for the wait alone: reading and SetContent come after Covered has
    // ended.
    auto templates = ReadList<UGCContent>(co_await Covered(std::move(answer)));
    if (!templates) co_return templates;
    for (UGCContent& each : *templates) each.SetContent();
    co_return templates;
}

// The route, "del" or "delDraft", is all that tells the two kinds apart. What the service writes
// in its answer isn't looked at: without an error the template counts as deleted.
engine::RoutineOf<engine::Result<>> Delete(std::string route, std::string templateId) {
    auto result = co_await Covered(Get(VLogServer::UGCServerAPI() + route,
                                       {{"ddId", UserCode()}, {"templateId", templateId}}));
    if (!result) co_return result.Error();
    co_return engine::Nothing{};
}

/// Those of its category for this application, the newest first.
std::vector<PelkContent> OurTemplates(const Json& overview) {
    std::vector<PelkContent> ours;
    // The title has to match exactly, case included. Without such a category the result is an
    // empty list and no error.
    const Json* category = std::ranges::find_if(overview["categories"], [](const Json& each) {
        return each["title"].Text() == "DovdovQuvelo";
    });
    if (category == overview["categories"].end()) return ours;
    for (const Json& each : overview["templates"]) {
        // How often the category names this template: 0 leaves it out, 2 puts it in twice. With
        // the ids 7, 9, 9 template 7 comes once and template 9 twice.
        auto count = std::ranges::count((*category)["templateIds"], each["id"]);
        auto content = engine::FromJson<PelkContent>(each);
        content.SetContent();
        ours.insert(ours.end(), size_t(count), content);
    }
    // The greatest id counts as the newest. Equal ids keep the order in which they were put in.
    std::ranges::stable_sort(ours, std::greater(), &PelkContent::id);
    return ours;
}
// Unlike the other loaders this one tells the user of a failure itself. The error still goes to
// the caller, whose own message would be a second one.
engine::RoutineOf<engine::Result<std::vector<PelkContent>>> LoadPelk(engine::Answer<Json> answer) {
    auto overview = co_await Covered(std::move(answer));
    if (!overview) {
        engine::Log::Warning("Pelk's templates can't be had: " + overview.Error().text);
        Toast::Show(Toast::Type::Error, Localization::Get("VLOG_LOAD_FAILED"));
        co_return overview.Error();
    }
    // Set before the list is returned, so whoever receives the templates finds the prefix in
    // place. A failed load leaves the former prefix as it was.
    VLogServer::CdnPrefix() = (*overview)["cdnPrefix"].Text();
    co_return OurTemplates(*overview);
}

}  // namespace

// Built from the active settings at each call, so a changed host counts from the next request on.
std::string VLogServer::ServerAPI() {
    return RegionalService::In(QuveloRuntimeSettings::Active().regionalHost) +
           "/video/api/template/";
}
std::string VLogServer::UGCServerAPI() {
    return RegionalService::In(QuveloRuntimeSettings::Active().regionalUserHost) +
           "/video/api/ugc/";
}
std::string VLogServer::ResourcesPath() {
    return QuveloRuntimeSettings::Active().regionalStoreHost + "/quvelo/activity/one_video/";
}
std::string VLogServer::ServerAPI_Pelk() { return QuveloRuntimeSettings::Active().pelkHost; }
std::string& VLogServer::CdnPrefix() { return *cdnPrefix; }

// China goes before the language of the device: a Japanese phone gets "CN" there and "JP"
// elsewhere. A language that isn't in the table, such as German, gets "EN".
std::string VLogServer::GetLanguageCode() {
    if (QuveloRuntimeSettings::Active().IsChina()) return "CN";
    static constexpr std::pair<std::string_view, std::string_view> codes[] = {
        {"Chinese", "CN"},    {"ChineseSimplified", "CN"}, {"ChineseTraditional", "CN"},
        {"Indonesian", "ID"}, {"Japanese", "JP"},          {"Korean", "KR"},
        {"Russian", "RU"}};
    const auto* code = std::ranges::find(codes, std::string_view(engine::Device::Now().language),
                                         &std::pair<std::string_view, std::string_view>::first);
    return std::string(code == std::end(codes) ? "EN" : code->second);
}

VLogServer::List<VLogBannerInfo> VLogServer::LoadBannerList() {
    if (!QuveloRuntimeSettings::Active().IsChina()) return {std::vector<VLogBannerInfo>()};
    return AnswerOf(ListOf<VLogBannerInfo>(Get(ServerAPI() + "getBannerList")));
}
VLogServer::List<VLogTagInfo> VLogServer::LoadTagList() {
    return AnswerOf(LoadTags(Get(ServerAPI() + "getTags", {{"lang", GetLanguageCode()}})));
}
VLogServer::List<VLogContent> VLogServer::LoadTemplateList(std::string tag) {
    return AnswerOf(LoadTemplates(
        Get(ServerAPI() + "getList/v2", {{"tag", tag}, {"lang", GetLanguageCode()}})));
}
engine::Answer<VLogContentDetail> VLogServer::LoadContentData(VLogContent content) {
    return AnswerOf(LoadDetail(std::move(content)));
}
void VLogServer::AddUseAmountById(std::string templateId) {
    // The answer is dropped, so the caller learns nothing of a failure.
    Get(ServerAPI() + "addUse", {{"templateId", templateId}, {"lang", GetLanguageCode()}});
}

engine::RoutineOf<bool> VLogServer::CheckIsUGC() {
    co_return IsTrue(co_await Get(UGCServerAPI() + "isCreator", {{"ddId", UserCode()}}));
}
engine::RoutineOf<engine::Result<bool>> VLogServer::TextCheck(std::string text) {
    std::string address = UGCServerAPI() + "textCheck";
    Values values{{"ddId", UserCode()}};
    if (QuveloRuntimeSettings::Active().IsChina()) {
        values.emplace_back("userId", QuveloUserInfo::Instance().userId);
    } else if (address.starts_with("https://")) {
        // Nobody on the way may read who is signed in.
        values.emplace_back("token", QuveloRuntimeSettings::AuthToken());
    }
    values.emplace_back("content", std::move(text));
    auto answer = co_await Covered(Post(address, values));
    // An error is kept apart from a no; IsTrue alone would make false of both.
    if (!answer) co_return answer.Error();
    co_return IsTrue(answer);
}
engine::Answer<VLogServer::Link> VLogServer::GetCreatorURL() {
    // The route lies beside "/video/api/ugc/" and not below it, so UGCServerAPI can't be its
    // start.
    std::string host = RegionalService::In(QuveloRuntimeSettings::Active().regionalUserHost);
    return AnswerOf(LoadLink(Get(host + "/video/api/creator/lock")));
}

engine::Answer<VLogServer::Stored> VLogServer::LoadUGCData(std::string templateId) {
    return AnswerOf(LoadTemplate(Get(UGCServerAPI() + "editUgc",
                                     {{"templateId", templateId}, {"lang", GetLanguageCode()}})));
}
engine::Answer<VLogServer::Stored> VLogServer::LoadUGCDraftData(std::string templateId) {
    // The id goes in the form and no language is sent, unlike in LoadUGCData.
    return AnswerOf(LoadDraft(Post(UGCServerAPI() + "getDraft", {{"templateId", templateId}})));
}
VLogServer::List<UGCContent> VLogServer::LoadUGCList() {
    return AnswerOf(LoadOwn(
        Get(UGCServerAPI() + "getUgcList", {{"ddId", UserCode()}, {"lang", GetLanguageCode()}})));
}
engine::Answer<> VLogServer::DeleteUGCTemplate(std::string templateId) {
    return AnswerOf(Delete("del", std::move(templateId)));
}
engine::Answer<> VLogServer::DeleteUGCDraftTemplate(std::string templateId) {
    return AnswerOf(Delete("delDraft", std::move(templateId)));
}

VLogServer::List<PelkContent> VLogServer::LoadTemplateListPelk() {
    // Pelk's address has no last "/", so the route brings its own.
    return AnswerOf(LoadPelk(Get(ServerAPI_Pelk() + "/v1/template/overview")));
}

}  // namespace QuveloHesparo
