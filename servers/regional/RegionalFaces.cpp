/*
 * Answers the face routes of RegionalServer from the list `faces`. Face picks the answer by the
 * route: fixed contents, counters and publishing return early, and the other routes share one
 * result of FindFaces, which they count, page or return. PublishFace adds to the list, while
 * ChangeFace rewrites a status in place. Pictures go into files_, from which RegionalServer::File
 * serves them.
 */
#include <algorithm>

#include "engine/base/Hash.h"
#include "engine/base/Text.h"
#include "servers/regional/RegionalServer.h"

// What the stand-in for the regional services knows of faces.
namespace QuveloHesparo {

namespace {

using engine::Json;

// A face with this status stays in the list, but FindFaces skips it before its other tests.
constexpr int deleted = 3;
constexpr int submitted = 1;
constexpr int approved = 2;
constexpr int mostKept = 5;

// Pages count from 1: page 2 of size 3 out of 7 faces takes the indexes 3 to 5. The total stays 7,
// and without a size one page holds them all.
Json PageOf(const Json& faces, const RegionalServer::Question& question) {
    auto number = engine::Text::Read<int>(question.Value("pageNum")).value_or(1);
    auto size = engine::Text::Read<int>(question.Value("pageSize")).value_or(int(faces.Size()));
    Json records = Json::List();
    for (int i = (number - 1) * size; i < std::min(number * size, int(faces.Size())); ++i)
        records.Add(faces[size_t(i)]);
    return Json::Object().Set("records", records).Set("total", faces.Size());
}

Json Sum(const Json& faces) {
    int64_t uses = 0;
    int64_t saves = 0;
    for (const Json& face : faces) {
        uses += face["useNum"].AsInt();
        saves += face["saveNum"].AsInt();
    }
    Json sum = Json::Object();
    return sum.Set("createNum", faces.Size()).Set("useNum", uses).Set("saveNum", saves);
}

}  // namespace

/// Missing for what isn't there.
Json RegionalServer::Face(const Question& question) {
    const std::string& route = question.route;
    if (route == "tagList") return contents_["faceTags"];
    if (route == "boothList") return contents_["postures"];
    if (route == "getPrizeRule") return contents_["prize"];
    if (route == "getSchedule") return mostKept;
    if (route == "getUseNums") return usesLeft;
    if (route == "isCreator") return Creators(question);
    if (route == "publish") return PublishFace(question);
    if (route == "addUseNums") {
        --usesLeft;
        return true;
    }
    Json found = FindFaces(question);
    if (route == "getMyNums") return Sum(found);
    if (route == "getMyList") return found;
    // With two faces found, 5 - 2 = 3 places are left; with six, max turns -1 into 0.
    if (route == "getSaveNums") return std::max(mostKept - int(found.Size()), 0);
    if (route == "useCode") return found[0];
    // This route and updateStatus go on to the last line and answer true, even when no face
    // matched.
    if (route == "delFace") ChangeFace(question, deleted);
    if (route == "updateStatus")
        ChangeFace(question, engine::Text::Read<int>(question.Value("status")).value_or(0));
    bool isList = route == "listByTag" || route == "myList" || route == "favoriteList";
    return isList ? PageOf(found, question) : Json(true);
}

Json RegionalServer::FindFaces(const Question& question) const {
    std::string code = question.Value("faceCode");
    std::string tag = question.Value("tag");
    Json found = Json::List();
    for (const Json& face : faces) {
        if (face["status"].AsInt() == deleted) continue;
        bool fits = face["ddId"].Text() == question.Value("ddId");
        // Here a review takes no time.
        bool isPublic = face["status"].AsInt() == approved || face["status"].AsInt() == submitted;
        // Each test from here on replaces the result of those before it: a code outranks the
        // owner, a tag outranks the code, and favoriteList outranks them all.
        if (!code.empty()) fits = face["faceCode"].Text() == code;
        if (!tag.empty()) fits = isPublic && (tag == "new" || face["tags"].Text().contains(tag));
        if (question.route == "favoriteList") fits = face["favoriteStatus"].AsInt() == 1;
        if (fits) found.Add(face);
    }
    return found;
}

Json RegionalServer::PublishFace(const Question& question) {
    // The counter is shared with films. Id 1001 gives the code "FACE-1001-0123456789" and the
    // picture "1001.jpg".
    int id = ++lastId_;
    std::string code = "FACE-" + std::to_string(id) + "-0123456789";
    std::string picture = std::to_string(id) + ".jpg";
    if (auto bytes = engine::Hash::FromBase64(question.Value("imageFile")))
        files_[picture] = *bytes;
    Json face = Json::Object();
    for (const char* name :
         {"ddId", "userId", "nickName", "profilePic", "content", "itemList", "faceName"})
        face.Set(name, question.Value(name));
    face.Set("status", engine::Text::Read<int>(question.Value("status")).value_or(0));
    face.Set("json", question.Value("faceJson")).Set("creatorDdId", question.Value("ddId"));
    // The image's last part must equal the key in files_, because File looks it up by that part.
    face.Set("faceId", id).Set("faceCode", code).Set("image", "face/" + picture);
    faces.Add(face);
    return code;
}

/// Without the user's code nobody can tell whose it is.
void RegionalServer::ChangeFace(const Question& question, int status) {
    for (size_t i = 0; i < faces.Size(); ++i) {
        // PublishFace stores the id as a number, but a question holds text, so the two are
        // compared as text.
        bool isIt = faces[i]["faceId"].AsText() == question.Value("faceId");
        bool isOurs =
            !question.values.contains("ddId") || faces[i]["ddId"].Text() == question.Value("ddId");
        if (isIt && isOurs) faces.At(i).Set("status", status);
    }
}

}  // namespace QuveloHesparo
