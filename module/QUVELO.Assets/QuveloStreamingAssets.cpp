/*
 * Gives the streaming folder, and paths of single assets in the module's own directory below
 * `streaming`.
 */
#include "module/QUVELO.Assets/QuveloStreamingAssets.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"

using engine::Files;
using std::filesystem::path;

path QuveloStreamingAssets::GetStreamingAssetPath() { return Files::In(engine::Folder::Streaming); }
// The parameter hides the `path` alias, hence the full type name inside.
path QuveloStreamingAssets::GetAssetPath(std::string_view path) {
    return engine::Resources::File(
        (std::filesystem::path("streaming") / QUVELO_STREAMING_ASSET_DIRECTORY / path).string());
}
