#include "servers/zombie/Content.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "module/app/avatar/StarterLook.h"
#include "servers/service/Service.h"

using engine::Json;

namespace {

Json Users(const std::string& question) {
    Json asked = Json::Parse(question).ValueOr({});
    Json users = Json::List();
    for (const Json& each : asked["hashCodes"]) {
        std::string code = each.AsText();
        std::string id = Service::UserOfCode(code);
        std::string name = engine::Text::Upper(id.substr(0, 1)) + id.substr(!id.empty());
        Json user = Json::Object().Set("hashCode", code).Set("name", name).Set("userId", id);
        users.Add(user.Set("character", Json::Parse(StarterLook(id).ToJSON()).ValueOr({})));
    }
    return users;
}

engine::HttpResponse Answer(const engine::HttpListener::Request& request) {
    std::string path = request.target.substr(0, request.target.find('?'));
    std::string file = path.substr(path.rfind('/') + 1);
    if (file == "Version.json") return {.status = 200, .body = "1"};
    if (file == "AssetVersion.json") return {.status = 200, .body = R"({"version":"1","data":[]})"};
    if (path.contains("/game4/") && file.ends_with(".json")) {
        auto table =
            engine::Files::ReadText(engine::Resources::Folder() / "minigame" / "tables" / file);
        return table ? engine::HttpResponse{.status = 200, .body = *table}
                     : engine::HttpResponse{.status = 404};
    }
    Json json = Json::Object();
    json.Set("isSuccess", true).Set("success", true);
    if (file == "FindCharactersFullByHashcode") json.Set("users", Users(request.body));
    return {.status = 200, .body = json.Write()};
}

}  // namespace

Content::Content(int port)
    : listener_([](const auto& request, const auto& respond) { respond(Answer(request)); }, port) {}
