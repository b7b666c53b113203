/*
 * Answers the requests that the service hands to it besides its own calls: fixed versions with an
 * empty list of assets, and the game's tables, read from the application's resources.
 */
#include "servers/zombie/Content.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"

namespace {

std::optional<engine::HttpResponse> Answer(const engine::HttpListener::Request& request) {
    std::string path = request.target.substr(0, request.target.find('?'));
    // Folders don't matter, only what follows the last slash: "/x/game4/A.json?v=2" reads
    // minigame/tables/A.json.
    std::string file = path.substr(path.rfind('/') + 1);
    if (file == "Version.json") return engine::HttpResponse{.status = 200, .body = "1"};
    if (file == "AssetVersion.json")
        return engine::HttpResponse{.status = 200, .body = R"({"version":"1","data":[]})"};
    if (!path.contains("/game4/") || !file.ends_with(".json")) return std::nullopt;
    auto table = engine::Files::ReadText(engine::Resources::File("minigame/tables/" + file));
    return table ? engine::HttpResponse{.status = 200, .body = *table}
                 : engine::HttpResponse{.status = 404};
}

}  // namespace

Content::Content(int port) : service_({}, port) { service_.besides = Answer; }
