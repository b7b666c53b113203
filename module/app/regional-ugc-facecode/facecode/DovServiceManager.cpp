/*
 * Talks to the regional service for face codes: lists, permissions and counts are asked for with
 * Get, and publishing, likes, favourites, status changes and deletions go through Post. Both sign
 * the request from the same name and value pairs they send, then leave it to RegionalService::Ask.
 * The JSON that comes back is turned into the wanted type by ReadOne, ReadList or ReadAllowance,
 * and an error passes through them unchanged. Publishing takes one step more, because its picture
 * is encoded on a job before the request can be built and signed.
 */
#include "module/app/regional-ugc-facecode/facecode/DovServiceManager.h"

#include <algorithm>
#include <utility>

#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Form.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-vlog/service/RegionalService.h"

ENGINE_RECORD(QuveloHesparo::FaceMetaData, ddId, userId, profilePic, content, nickName, status,
              likeStatus, likeNum, image, favoriteStatus, faceCode, faceId, publishTime, itemList,
              redNew, faceName)
ENGINE_RECORD(QuveloHesparo::FaceCodeData, json, image, itemList, creatorDdId, faceId)
ENGINE_RECORD(QuveloHesparo::FaceTagData, tagName, tag)
ENGINE_RECORD(QuveloHesparo::FaceMyInfoData, createNum, useNum, saveNum)
ENGINE_RECORD(QuveloHesparo::FaceCreatorCenterRoleData, image, useNum, saveNum, publishTime)
ENGINE_RECORD(QuveloHesparo::FaceCreatorCenterBonusData, name, url)
ENGINE_RECORD(QuveloHesparo::DovServiceManager::Page, records, total)

namespace QuveloHesparo {

namespace {

using engine::Json;
using Good = RegionalService::Good;
using Values = std::vector<std::pair<std::string, std::string>>;

/// The service works out the same. Long values don't count, and names never do.
void Sign(engine::HttpRequest& request, Values values) {
    // Counted in text units: a value of 99 is still signed, one of 100 is left out.
    constexpr size_t longest = 99;
    std::string time = std::to_string(RegionalService::Seconds());
    // Sorted by name, whatever order the caller used. The list is a copy, so the request keeps its
    // own order. For ddId "me", tag "NEW", pageNum "1" and pageSize "20" the words begin
    // "me&1&20&NEW&", because pageNum and pageSize come before tag.
    std::ranges::sort(values, {}, &Values::value_type::first);
    std::string words;
    for (const auto& [name, value] : values) {
        if (engine::Text::Units(value) <= longest) words += value + "&";
    }
    // The time and the shared word close the text, so a request without values is signed too.
    words += time + "&" + QuveloRuntimeSettings::Active().faceCodeWord;
    request.headers.Set("sign", engine::Hash::Md5(words));
    // This has to be the very time that was signed, or the service would reach another hash.
    request.headers.Set("timestamp", time);
}

// The values go into the address as a query, and a request without values gets no question mark.
// What counts as a good answer can be changed, for a route that answers without a code.
engine::Answer<Json> Get(const std::string& api, const Values& values = {},
                         Good good = Good::Code200) {
    engine::HttpRequest request{.url = DovServiceManager::Host() + "/pinch-face/api/" + api};
    if (!values.empty()) request.url += "?" + engine::Url::JoinQuery(values);
    Sign(request, values);
    return RegionalService::Ask(std::move(request), good);
}
// The values travel as a form in the body. They are signed as they are here, before the form
// encodes them.
engine::Answer<Json> Post(const std::string& api, const Values& values) {
    engine::HttpRequest request{.url = DovServiceManager::Host() + "/pinch-face/api/" + api,
                                .method = "POST"};
    engine::Log::Info(request.url);
    engine::Form form;
    for (const auto& [name, value] : values) form.Add(name, value);
    form.WriteTo(request);
    Sign(request, values);
    return RegionalService::Ask(std::move(request), Good::Code200);
}

// Read anew for each request, so that it names the user of that moment.
std::pair<std::string, std::string> Me() { return {"ddId", QuveloUserInfo::Instance().hashCode}; }

// Records are read field by field from their JSON; the plain types have their own versions below.
// Those must be declared before a use makes the compiler build this general one for the same type.
template <typename T>
T Read(const Json& json) {
    return engine::FromJson<T>(json);
}
template <>
std::string Read(const Json& json) {
    return json.AsText();
}
template <>
int32_t Read(const Json& json) {
    return int32_t(json.AsInt());
}
/// Numbers say yes too, whichever they are.
template <>
bool Read(const Json& json) {
    return json.IsNumber() || json.AsBool();
}
template <>
engine::Nothing Read(const Json&) {
    // For requests where success is the whole answer; whatever came with it is ignored.
    return {};
}

// The answer is taken by value, so the routine owns it while it waits.
template <typename T>
engine::RoutineOf<engine::Result<T>> ReadOne(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    co_return Read<T>(*result);
}
// Keeps the service's order. One failed answer gives an error, not an empty list.
template <typename T>
engine::RoutineOf<engine::Result<std::vector<T>>> ReadList(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    std::vector<T> items;
    for (const Json& item : *result) items.push_back(Read<T>(item));
    co_return items;
}
// Without a type it gives Nothing, which suits the posts whose callers just need to know whether
// they worked.
template <typename T = engine::Nothing>
engine::Answer<T> One(engine::Answer<Json> answer) {
    return AnswerOf(ReadOne<T>(std::move(answer)));
}
template <typename T>
DovServiceManager::List<T> All(engine::Answer<Json> answer) {
    return AnswerOf(ReadList<T>(std::move(answer)));
}

/// How many are left.
engine::RoutineOf<engine::Result<bool>> ReadAllowance(engine::Answer<Json> answer) {
    auto result = co_await answer;
    if (!result) co_return result.Error();
    // Read<bool> can't serve here, as it takes a 0 for yes. Here 0 left means no and 3 left means
    // yes.
    co_return result->AsInt() != 0;
}

// Fills in the picture and sends the rest as it was given. The values must already hold an
// "imageFile" pair: its place is looked up and written to without a check.
engine::RoutineOf<engine::Result<std::string>> Publish(Values values, engine::Image picture) {
    // The picture moves into the job, where making a JPEG and its Base64 text doesn't hold up the
    // caller. An empty picture gives an empty text.
    auto encode = [picture = std::move(picture)] {
        return picture.pixels.empty() ? std::string()
                                      : engine::Hash::Base64(engine::EncodeJpeg(picture));
    };
    auto encoded = co_await engine::Jobs::Run(std::move(encode));
    if (!encoded) co_return encoded.Error();
    auto place = std::ranges::find(values, "imageFile", &Values::value_type::first);
    place->second = std::move(*encoded);
    // Post signs after the picture is in its place. Its text is normally far longer than 99 units,
    // so the signature leaves it out, while an empty one adds a bare "&".
    co_return co_await ReadOne<std::string>(Post("face/publish", values));
}

}  // namespace

std::string DovServiceManager::Host() {
    return RegionalService::In(QuveloRuntimeSettings::Active().regionalHost);
}
std::string DovServiceManager::ResourcesPath() {
    return QuveloRuntimeSettings::Active().regionalStoreHost + "/quvelo/activity/pinch-face/";
}

// The same for everyone, so it names no user.
DovServiceManager::List<FaceTagData> DovServiceManager::GetFaceTagListRequest() {
    return All<FaceTagData>(Get("tagList"));
}
engine::Answer<DovServiceManager::Page> DovServiceManager::GetFaceListByTagRequest(std::string tag,
                                                                                   int32_t page,
                                                                                   int32_t size) {
    return One<Page>(Get("listByTag", {Me(),
                                       {"tag", std::move(tag)},
                                       {"pageNum", std::to_string(page)},
                                       {"pageSize", std::to_string(size)}}));
}
engine::Answer<DovServiceManager::Page> DovServiceManager::GetFaceFavoriteListRequest(
    int32_t page, int32_t size) {
    return One<Page>(
        Get("favoriteList",
            {Me(), {"pageNum", std::to_string(page)}, {"pageSize", std::to_string(size)}}));
}
// Sends no page number or size, though the answer has the form of a page like the other lists.
engine::Answer<DovServiceManager::Page> DovServiceManager::GetFaceMyListRequest() {
    return One<Page>(Get("myList", {Me()}));
}
engine::Answer<FaceCodeData> DovServiceManager::GetFaceCodeInfoRequest(std::string faceCode) {
    return One<FaceCodeData>(Get("face/useCode", {Me(), {"faceCode", std::move(faceCode)}}));
}
engine::Answer<> DovServiceManager::PostFaceFavoriteRequest(int32_t faceId) {
    return One(Post("face/favorite", {Me(), {"faceId", std::to_string(faceId)}}));
}
engine::Answer<> DovServiceManager::PostFaceLikeRequest(int32_t faceId) {
    return One(Post("face/like", {Me(), {"faceId", std::to_string(faceId)}}));
}

engine::Answer<bool> DovServiceManager::GetIsCreatorRequest() {
    return One<bool>(Get("face/isCreator", {Me()}));
}
// The service tells how many uses are left, and the caller learns whether there are any. Saving
// works the same way below.
engine::Answer<bool> DovServiceManager::GetCheckFaceUseRequest() {
    return AnswerOf(ReadAllowance(Get("face/getUseNums", {Me()})));
}
engine::Answer<bool> DovServiceManager::GetCheckFaceSaveRequest() {
    return AnswerOf(ReadAllowance(Get("face/getSaveNums", {Me()})));
}
engine::Answer<int32_t> DovServiceManager::GetFaceSaveScheduleRequest() {
    return One<int32_t>(Get("face/getSchedule", {Me()}));
}

// The items are plain texts, not records, so they are read one by one as strings.
DovServiceManager::List<std::string> DovServiceManager::GetFaceBoothListRequest() {
    // This one has no code.
    return All<std::string>(Get("face/boothList", {}, Good::Answered));
}
engine::Answer<std::string> DovServiceManager::PostFacePublishRequest(
    std::string faceName, std::string content, int32_t status, const Quvelo::QuveloMetadata& avatar,
    engine::Image picture) {
    // The user's details and both texts about the avatar are taken here, before the routine
    // starts, so the avatar needn't outlive this call. Just the picture's encoding is left for
    // later.
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    Values values = {Me(),
                     {"userId", user.userId},
                     {"nickName", user.name},
                     {"profilePic", user.profilePic},
                     {"content", std::move(content)},
                     {"status", std::to_string(status)},
                     {"itemList", FaceCodeFormat::GetFaceItemJson(avatar)},
                     {"faceJson", FaceCodeFormat::GetFaceJson(avatar)},
                     {"imageFile", ""},
                     {"faceName", std::move(faceName)}};
    return AnswerOf(Publish(std::move(values), std::move(picture)));
}
engine::Answer<> DovServiceManager::PostFaceUpdateStatusRequest(int32_t faceId, int32_t status) {
    return One(Post("face/updateStatus",
                    {{"status", std::to_string(status)}, {"faceId", std::to_string(faceId)}}));
}
engine::Answer<> DovServiceManager::PostFaceDelRequest(int32_t faceId) {
    return One(Post("face/delFace", {Me(), {"faceId", std::to_string(faceId)}}));
}

engine::Answer<FaceMyInfoData> DovServiceManager::GetFaceMyInfoRequest() {
    return One<FaceMyInfoData>(Get("getMyNums", {Me()}));
}
DovServiceManager::List<FaceCreatorCenterRoleData>
DovServiceManager::GetFaceCreatorRoleListRequest() {
    return All<FaceCreatorCenterRoleData>(Get("getMyList", {Me()}));
}
// Goes out as a query although it reports something: the user who saved the face, its creator and
// the face itself.
engine::Answer<> DovServiceManager::GetSaveFaceCodeSuccessRequest(std::string creatorDdId,
                                                                  int32_t faceId) {
    return One(
        Get("face/addUseNums",
            {Me(), {"creatorDdId", std::move(creatorDdId)}, {"faceId", std::to_string(faceId)}}));
}
// The rule doesn't depend on the user, so nothing is sent but the signature and its time.
engine::Answer<FaceCreatorCenterBonusData> DovServiceManager::GetSaveFaceCodeBonusRequest() {
    return One<FaceCreatorCenterBonusData>(Get("operate/getPrizeRule"));
}

}  // namespace QuveloHesparo
