/*
 * Answers HTTP requests for the regional services from Json lists kept in memory. Answer gathers
 * the values of address and body into a Question and applies refused_ and cut_; Find then picks
 * the service by the path and wraps its Json into a response. Film and Creators read contents_,
 * templates and drafts, and saving changes these through Keep, Enter and Delete, so later requests
 * see it. New ids for templates, faces and the parts of films all come from lastId_.
 */
#include "servers/regional/RegionalServer.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Hash.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace QuveloHesparo {

namespace {

using engine::HttpResponse;
using engine::Json;
using engine::Text;
using Values = RegionalServer::Values;

constexpr const char* folder = "servers/regional";

// The code lies in the body, while the HTTP status stays 200: a missing face arrives as status 200
// with code 404.
HttpResponse Good(const Json& result, int code = 200) {
    Json answer = Json::Object();
    answer.Set("code", code).Set("result", result);
    return {.status = 200, .body = answer.Write()};
}
HttpResponse Bad(int status) {
    return {.status = status,
            .failure = HttpResponse::Failure::Status,
            .error = "HTTP " + std::to_string(status)};
}

// Splits before it unescapes, so an escaped "&" or "=" stays within its value: "a=b%3Dc" gives a
// the value "b=c". A pair without "=" is dropped, and the last of several equal names wins.
Values ReadForm(std::string_view text) {
    Values values;
    for (const std::string& pair : Text::Split(text, '&')) {
        size_t middle = pair.find('=');
        if (middle == std::string::npos) continue;
        values[engine::Url::Unescape(pair.substr(0, middle), true)] =
            engine::Url::Unescape(pair.substr(middle + 1), true);
    }
    return values;
}

/// Between two quotes after the key; "" without it.
std::string Quoted(std::string_view text, std::string_view key) {
    size_t begin = text.find(key);
    if (begin == std::string_view::npos) return "";
    begin += key.size();
    return std::string(text.substr(begin, text.find('"', begin) - begin));
}
Values ReadMultipart(std::string_view body, const std::string& boundary) {
    Values values;
    const std::string line = "\r\n--" + boundary;
    for (size_t at = body.find(line); at != std::string_view::npos;) {
        // The 2 skips the line break after the boundary. The break before the next boundary
        // belongs to `line`, so it doesn't end up in the value.
        size_t begin = at + line.size() + 2;
        size_t next = body.find(line, begin);
        // Nothing follows the closing boundary, so the loop ends here; a last part without its
        // closing boundary is dropped.
        if (next == std::string_view::npos) break;
        std::string_view part = body.substr(begin, next - begin);
        // An empty line ends the part's headers. The space in the key below keeps filename=" from
        // being taken for the name.
        size_t head = part.find("\r\n\r\n");
        if (head != std::string_view::npos)
            values[Quoted(part.substr(0, head), " name=\"")] = part.substr(head + 4);
        at = next;
    }
    return values;
}

Values ReadBody(const engine::HttpRequest& request) {
    std::string body = request.body;
    // A body that lies in a file replaces the one in memory; a file that can't be read counts as
    // empty.
    if (!request.bodyFile.empty()) body = engine::Files::ReadText(request.bodyFile).ValueOr("");
    std::string type = request.headers.Get("Content-Type");
    const std::string key = "boundary=";
    size_t boundary = type.find(key);
    if (boundary == std::string::npos) return ReadForm(body);
    // The first one may stand at the very beginning.
    return ReadMultipart("\r\n" + body, type.substr(boundary + key.size()));
}

/// By the time and by a word that only the application knows besides.
bool IsSigned(const engine::HttpHeaders& headers, const Values& values) {
    // Longer values, such as a whole picture, stay out of the signature.
    constexpr size_t longest = 99;
    std::string words;
    // The map goes by name, so the order of sending doesn't matter, and the names themselves
    // aren't signed. With b=2, a=1, the timestamp 5 and the word W, the text to hash is "1&2&5&W".
    for (const auto& [name, value] : values) {
        if (Text::Units(value) <= longest) words += value + "&";
    }
    words += headers.Get("timestamp") + "&" + QuveloRuntimeSettings::Active().faceCodeWord;
    return headers.Get("sign") == engine::Hash::Md5(words);
}

/// Those whose member is among the values, which "," joins.
Json Those(const Json& list, const char* member, const std::string& values) {
    std::vector<std::string> wanted = Text::Split(values, ',');
    Json found = Json::List();
    // What is found keeps the order of the list, not that of the wanted ids.
    for (const Json& each : list) {
        // What lies in creators' films has a number besides: the same sticker may lie in many.
        const char* key = each["number"].Missing() ? member : "number";
        if (std::ranges::count(wanted, each[key].AsText()) > 0) found.Add(each);
    }
    return found;
}

/// What lies in films, by its ids.
struct Route {
    const char* name;
    const char* list;
    // Film finds entries by this member, and Enter writes the new numbers into a template under
    // the same name.
    const char* member;
    const char* value;
    /// How creators send it.
    const char* sent;
};
constexpr Route lists[] = {{"getVideoInfo", "videos", "videoId", "videoIds", "boothList"},
                           {"getStickerInfo", "stickers", "stickerId", "stickerIds", "stickerList"},
                           {"getTextInfo", "texts", "textId", "textIds", "textList"},
                           {"getPipInfo", "photos", "pipId", "pipIds", "pipList"}};

}  // namespace

std::string RegionalServer::Question::Value(const std::string& name) const {
    auto found = values.find(name);
    return found == values.end() ? "" : found->second;
}

RegionalServer::RegionalServer() : drafts(Json::List()) {
    // Contents that can't be read or parsed leave an empty Json instead of stopping the server.
    auto text = engine::Files::ReadText(std::filesystem::path(folder) / "contents.json");
    contents_ = Json::Parse(text.ValueOr("{}")).ValueOr({});
    templates = contents_["templates"];
    faces = contents_["faces"];
    pelk = contents_["pelk"];
}

// Lifts both kinds of failure. The regional program calls it after each answer, so a route it has
// cut fails just once.
void RegionalServer::Allow(const std::string& route) {
    refused_.erase(route);
    cut_.erase(route);
}

HttpResponse RegionalServer::Answer(const engine::HttpRequest& request) {
    auto url = engine::Url::Parse(request.url);
    if (!url) return Bad(400);
    const std::string& path = url->Path();
    Question question{.route = path.substr(path.rfind('/') + 1), .values = ReadForm(url->Query())};
    // merge keeps what is already there, so a value in the address wins over one of the same name
    // in the body.
    if (request.method == "POST") question.values.merge(ReadBody(request));
    // Must come before Find, or a refused "save" would still be stored.
    if (refused_.contains(question.route)) return Bad(500);
    HttpResponse response = Find(path, question, request.headers);
    if (!cut_.contains(question.route)) return response;
    return {.failure = HttpResponse::Failure::Connection, .error = "the line was cut"};
}

HttpResponse RegionalServer::Find(const std::string& path, const Question& question,
                                  const engine::HttpHeaders& headers) {
    if (path.contains("/one_video/") || path.contains("/pinch-face/face/"))
        return File(question.route);
    if (path.contains("/pinch-face/api/")) {
        if (!IsSigned(headers, question.values)) return Bad(401);
        Json result = Face(question);
        return result.Missing() ? Good(result, 404) : Good(result);
    }
    if (path == "/log.cp") {
        // What can't be parsed still adds an entry, so there is one for each request.
        events.push_back(Json::Parse(question.Value("d")).ValueOr({}));
        return Good(true);
    }
    if (path == "/v1/template/overview") return Good(pelk);
    // This path also contains "/video/api/", so it has to be tested before the creators' routes.
    if (path.contains("/video/api/template/")) return Good(Film(question));
    if (!path.contains("/video/api/")) return Bad(404);
    // Missing stands for an unknown route as well as for a change that found nothing of the
    // sender's.
    Json result = Creators(question);
    return result.Missing() ? Bad(403) : Good(result);
}

Json RegionalServer::Film(const Question& question) {
    if (question.route == "getTags") return contents_["tags"];
    if (question.route == "getBannerList") return contents_["banners"];
    // getList/v2
    if (question.route == "v2") {
        Json list = Json::List();
        for (const Json& each : templates) {
            // Whole tags are compared: "cat" finds "cat,dog" but not "cats".
            auto tags = Text::Split(each["tags"].Text(), ',');
            if (std::ranges::count(tags, question.Value("tag")) == 0) continue;
            list.Add(Json(each).Set("tag", question.Value("tag")));
        }
        return list;
    }
    for (const Route& route : lists) {
        if (question.route == route.name)
            return Those(contents_[route.list], route.member, question.Value(route.value));
    }
    // Other routes of films are simply told that all went well.
    return true;
}

Json RegionalServer::Creators(const Question& question) {
    const std::string& route = question.route;
    std::string id = question.Value("templateId");
    if (route == "isCreator")
        return Those(contents_["creators"], "ddId", question.Value("ddId")).Size() > 0;
    if (route == "lock") return contents_["creatorLink"];
    if (route == "textCheck") return !question.Value("content").contains("forbidden");
    if (route == "getUgcList") {
        Json own = Those(templates, "uperDdid", question.Value("ddId"));
        for (const Json& draft : Those(drafts, "uperDdid", question.Value("ddId"))) own.Add(draft);
        return own;
    }
    if (route == "editUgc") {
        const Json found = Those(templates, "templateId", id);
        return found[0];
    }
    if (route == "getDraft") {
        // Keep stores the text just as it was sent, so a draft comes back without the numbers and
        // tags that Enter adds.
        const Json found = Those(drafts, "templateId", id);
        return found[0]["ugcTemplateReqStr"];
    }
    if (route == "del") return Delete(question, templates) ? Json(true) : Json();
    if (route == "delDraft") return Delete(question, drafts) ? Json(true) : Json();
    constexpr int waits = 1;
    constexpr int isDraft = 4;
    if (route == "save") return Keep(question, templates, waits);
    if (route == "saveDraft") return Keep(question, drafts, isDraft);
    return {};
}

/// Missing when it replaces somebody else's.
Json RegionalServer::Keep(const Question& question, Json& list, int status) {
    std::string id = question.Value("templateId");
    // An empty id or "0" means a new entry. With another id, the old entry must be in this same
    // list and belong to the sender; otherwise nothing is changed.
    if (id.empty() || id == "0") {
        id = std::to_string(++lastId_);
    } else if (!Delete(question, list)) {
        return {};
    }
    std::string text = question.Value("ugcTemplateReqStr");
    Json entry = Json::Parse(text).ValueOr({});
    // Set after parsing, so the id and status given here win over those in the sent text.
    entry.Set("templateId", id).Set("status", status).Set("ugcTemplateReqStr", text);
    entry.Set("uperDdid", question.Value("uperDdid"));
    struct Sent {
        const char* part;
        const char* member;
        const char* ending;
    };
    for (const Sent& sent :
         {Sent{"bgVideoFile", "bgVideoUrl", ".mp4"}, Sent{"previewFile", "previewUrl", ".mp4"},
          Sent{"thumbNail", "thumbNail", ".png"}}) {
        std::string bytes = question.Value(sent.part);
        // Without new bytes the member stays as the sent text has it.
        if (bytes.empty()) continue;
        // Files come as Base64 or as plain bytes; what doesn't decode is kept as it is.
        if (auto picture = engine::Hash::FromBase64(bytes)) bytes = *picture;
        // Whoever has kept a former one gets the new one.
        std::string name = sent.part + engine::Random::Id() + sent.ending;
        entry.Set(sent.member, name);
        files_[name] = std::move(bytes);
    }
    // Filled in before it is added, so the list gets the finished entry.
    Enter(entry);
    list.Add(entry);
    return Json::Object().Set("templateId", id);
}

/// So everybody finds it and can fill it: here a review takes no time.
void RegionalServer::Enter(Json& entry) {
    // Film's getList looks into "tags", but creators send "tag".
    entry.Set("tags", entry["tag"]);
    for (const Route& route : lists) {
        Json all = contents_[route.list];
        std::string ids;
        for (Json each : entry[route.sent]) {
            // If a new template took 1001 and sends no videos but two stickers, these become 1002
            // and 1003, and its stickerId is "1002,1003". getStickerInfo then finds them by these
            // numbers. Saving again adds new ones, and the former stay in contents_.
            std::string id = std::to_string(++lastId_);
            all.Add(each.Set("number", id));
            ids += (ids.empty() ? "" : ",") + id;
        }
        contents_.Set(route.list, all);
        entry.Set(route.member, ids);
    }
}

/// Only its owner's.
bool RegionalServer::Delete(const Question& question, Json& list) {
    std::string owner = question.Value("ddId");
    // Some requests name the sender only as the maker of the template.
    if (owner.empty()) owner = question.Value("uperDdid");
    Json left = Json::List();
    for (const Json& each : list) {
        bool isIt = each["templateId"].AsText() == question.Value("templateId");
        if (!isIt || each["uperDdid"].Text() != owner) left.Add(each);
    }
    // The list was rebuilt without the entry, so an equal size means that nothing matched.
    bool isGone = left.Size() < list.Size();
    list = std::move(left);
    return isGone;
}

HttpResponse RegionalServer::File(const std::string& name) const {
    // What was sent comes first and hides a file of the same name in the store.
    if (auto sent = files_.find(name); sent != files_.end())
        return {.status = 200, .body = sent->second};
    // No path from Inside ends like an unreadable file, with 404.
    auto file = engine::Files::Inside(std::filesystem::path(folder) / "store", name);
    auto bytes =
        file ? engine::Files::ReadText(*file) : engine::Result<std::string>(engine::Error{});
    return bytes ? HttpResponse{.status = 200, .body = *bytes} : Bad(404);
}

}  // namespace QuveloHesparo
