#include "module/QUVELO.Common/phone/NativeCameraRoll.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Image.h"
#include "engine/shell/Shell.h"

ENGINE_RECORD(NativeCameraRoll::Media, id, isVideo, duration)
ENGINE_RECORD(NativeCameraRoll::ImageProperty, width, height, rotation)
ENGINE_RECORD(NativeCameraRoll::VideoProperty, width, height, duration, rotation)

using engine::Shell;

namespace {

const std::string plugin = "me.quvelo.plugins.cameraroll.NativeCameraRoll";

struct Medias {
    std::vector<NativeCameraRoll::Media> results;
};

/// "" for anything but a text.
template <typename... Values>
std::string Ask(const std::string& method, Values&&... values) {
    auto answer = Shell::Call(plugin, method, nullptr, std::forward<Values>(values)...);
    return answer.Kind() == engine::ShellKind::Text ? answer.template To<std::string>() : "";
}

}  // namespace

ENGINE_RECORD(Medias, results)

namespace {

template <typename T>
std::optional<T> AskFor(const std::string& method, const std::string& path) {
    std::string text = Ask(method, path);
    if (text.empty()) return std::nullopt;
    return engine::FromJson<T>(engine::Json::Parse(text).ValueOr({}));
}

}  // namespace

std::string NativeCameraRoll::CameraRollPath(const std::string& title) {
    auto storage = Shell::Call("android.os.Environment", "getExternalStorageDirectory", nullptr);
    auto root = engine::Files::In(engine::Folder::Pictures);
    // The phone has an object for it.
    if (storage.Kind() == engine::ShellKind::Object)
        storage = storage.To<std::shared_ptr<engine::ShellTarget>>()->Call("toString", {});
    if (storage.Kind() == engine::ShellKind::Text) root = storage.To<std::string>();
    return (root / title).string();
}

bool NativeCameraRoll::PickMedia(const std::string& title, bool includeImage, bool includeVideo,
                                 std::function<void(bool, bool, std::string)> pickedMedia,
                                 int imageMaxSize) {
    if (includeImage && includeVideo) return false;
    auto listener =
        std::make_shared<engine::ShellListener>("me.quvelo.plugins.cameraroll.PickedMediaCallback");
    listener->On("onPicked", std::move(pickedMedia));
    return Shell::Call(plugin, "pickMedia", nullptr, title, int32_t(imageMaxSize), includeImage,
                       includeVideo, listener)
        .To<bool>();
}

std::vector<NativeCameraRoll::Media> NativeCameraRoll::GetRecentCameraRollMedias(int count,
                                                                                 int offset,
                                                                                 bool withVideo) {
    std::string text = Ask("getRecentCameraRollMedias", int32_t(offset), int32_t(count), withVideo);
    if (text.empty()) return {};
    return engine::FromJson<Medias>(engine::Json::Parse(text).ValueOr({})).results;
}

std::string NativeCameraRoll::GetCameraRollMedia(const Media& media, int maxSize) {
    return Ask("getCameraRollMedia", media.id, media.isVideo, int32_t(maxSize));
}

bool NativeCameraRoll::SaveToCameraRoll(const std::vector<std::string>& files) {
    bool isComplete = !files.empty();
    for (const std::string& file : files) {
        if (engine::Files::Exists(file)) continue;
        engine::Log::Info("no exist file: " + file);
        isComplete = false;
    }
    if (!isComplete) return false;
    try {
        Shell::Call(plugin, "saveToCameraRoll", nullptr, files);
        return true;
    } catch (const engine::ShellError& error) {
        engine::Log::Error(error.what());
        return false;
    }
}

std::optional<NativeCameraRoll::ImageProperty> NativeCameraRoll::GetImageProperty(
    const std::string& path) {
    return AskFor<ImageProperty>("getImageProperty", path);
}
NativeCameraRoll::VideoProperty NativeCameraRoll::GetVideoProperty(const std::string& path) {
    try {
        return AskFor<VideoProperty>("getVideoProperty", path).value_or(VideoProperty());
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(error.what());
        return {};
    }
}

engine::Shared<engine::Texture> NativeCameraRoll::LoadImageAtPath(const std::string& loadPath) {
    if (loadPath.empty()) return {};
    auto file = engine::Files::Read(loadPath);
    if (!file) {
        engine::Log::Error(file.Error().text);
        return {};
    }
    // The largest cameras' photos are unpacked smaller.
    constexpr int longest = 4096;
    auto size = engine::PeekImage(*file);
    int longer = size ? std::max({size->width, size->height, longest}) : longest;
    int shorter = size ? std::min(size->width, size->height) : 0;
    auto image = engine::DecodeImage(
        *file, {.wantedSide = longer > longest ? int(int64_t(shorter) * longest / longer) : 0});
    return image ? engine::Make<engine::Texture>(std::move(*image))
                 : engine::Shared<engine::Texture>();
}
