#include "servers/zombie/Content.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"

using engine::Json;

namespace {

/// Each user's own, by the code.
Json Avatar(const std::string& code) {
    constexpr const char* skins[] = {"F3D3BD", "E8B590", "C98F69", "8D5A3C"};
    constexpr const char* hairs[] = {"3A2A26", "B5793F", "E0B95B", "7A3B8F", "2F4F7F"};
    size_t number = std::hash<std::string>()(code);
    auto item = [&](const char* name, const char* kind, size_t count) {
        Json property = Json::Object();
        std::string id = "@" + std::string(kind) + "_0" + std::to_string(1 + number / 7 % count);
        return std::move(property.Set("name", name).Set("value", id));
    };
    Json skin = Json::Object();
    skin.Set("name", "Skin").Set("color", skins[number % std::size(skins)]);
    Json hair = item("Hair", "HAR", 5);
    hair.Set("color", hairs[number % std::size(hairs)]);
    Json properties = Json::List();
    properties.Add(std::move(skin)).Add(std::move(hair));
    properties.Add(item("ClothesTop", "TOP", 6)).Add(item("ClothesBottom", "BTM", 3));
    properties.Add(item("ClothesShoes", "SHO", 2));
    return std::move(Json::Object().Set("Properties", std::move(properties)));
}

Json Users(const std::string& question) {
    Json asked = Json::Parse(question).ValueOr({});
    Json users = Json::List();
    for (const Json& each : asked["hashCodes"]) {
        std::string code = each.AsText();
        std::string name = code;
        if (!name.empty()) name.replace(0, 1, engine::Text::Upper(name.substr(0, 1)));
        Json user = Json::Object();
        user.Set("hashCode", code).Set("name", name).Set("userId", code);
        users.Add(std::move(user.Set("character", Avatar(code))));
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
