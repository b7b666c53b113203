/*
 * Reaches the phone's gallery through a plugin, and loads pictures from files itself. Ask makes a
 * plugin call that gives a text, and AskFor reads such a text as JSON into a record. Both run
 * through AskPhone, so a failing phone becomes an error in the result instead of an exception;
 * some methods pass it on, others replace it with a default.
 */
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Image.h"
#include "module/QUVELO.Common/phone/AskPhone.h"

ENGINE_RECORD(NativeCameraRoll::Media, id, isVideo, duration)
ENGINE_RECORD(NativeCameraRoll::ImageProperty, width, height, rotation)
ENGINE_RECORD(NativeCameraRoll::VideoProperty, width, height, duration, rotation)

using engine::Shell;

namespace {

const std::string plugin = "me.quvelo.plugins.cameraroll.NativeCameraRoll";

// The plugin's list comes inside an object, under "results".
struct Medias {
    std::vector<NativeCameraRoll::Media> results;
};

/// A text of the plugin, "" without one.
template <typename... Values>
engine::Result<std::string> Ask(const std::string& method, const Values&... values) {
    // The activity goes before the method's own values. An answer that isn't a text becomes "" and
    // still counts as a success.
    return AskPhone(
        [&] { return TextOf(Shell::Call(plugin, method, Shell::Activity(), values...)); });
}

}  // namespace

ENGINE_RECORD(Medias, results)

namespace {

template <typename T>
engine::Result<T> AskFor(const std::string& method, const std::string& path) {
    // Either step can fail, the call or the parsing, and the caller gets the error of the one that
    // did.
    auto text = Ask(method, path);
    if (!text) return text.Error();
    auto json = engine::Json::Parse(*text);
    return json ? engine::Result<T>(engine::FromJson<T>(*json)) : json.Error();
}

}  // namespace

std::string NativeCameraRoll::CameraRollPath(const std::string& title) {
    // Two calls in one question: the first gives a Java object, the second its path as text. If
    // either fails, or the text is empty, the pictures folder is used below.
    auto storage = AskPhone([] {
        auto root = Shell::Call("android.os.Environment", "getExternalStorageDirectory")
                        .To<std::shared_ptr<engine::ShellTarget>>();
        return TextOf(Shell::CallOn(root, "toString"));
    });
    const bool isKnown = storage && !storage->empty();
    std::filesystem::path root =
        isKnown ? std::filesystem::path(*storage) : engine::Files::In(engine::Folder::Pictures);
    return (root / title).string();
}

engine::Result<bool> NativeCameraRoll::PickMedia(
    const std::string& title, bool includeImage, bool includeVideo,
    std::function<void(bool, bool, std::string)> pickedMedia, int imageMaxSize) {
    if (includeImage && includeVideo) return false;
    auto listener =
        std::make_shared<engine::ShellListener>("me.quvelo.plugins.cameraroll.PickedMediaCallback");
    // The picked file comes through this listener; the returned bool is only what the plugin
    // answers to the call itself.
    listener->On("onPicked", std::move(pickedMedia));
    return AskPhone([&] {
        return Shell::Call(plugin, "pickMedia", Shell::Activity(), title, int32_t(imageMaxSize),
                           includeImage, includeVideo, listener)
            .To<bool>();
    });
}

engine::Result<std::vector<NativeCameraRoll::Media>> NativeCameraRoll::GetRecentCameraRollMedias(
    int count, int offset, bool withVideo) {
    // The plugin takes the offset first, the reverse of this method's parameters. Both are
    // numbers, so the compiler wouldn't notice a swap.
    auto text = Ask("getRecentCameraRollMedias", int32_t(offset), int32_t(count), withVideo);
    if (!text) return text.Error();
    // Only a failed call is an error here; a text that doesn't parse is read as an empty Json.
    return engine::FromJson<Medias>(engine::Json::Parse(*text).ValueOr({})).results;
}

engine::Result<std::string> NativeCameraRoll::GetCameraRollMedia(const Media& media, int maxSize) {
    return Ask("getCameraRollMedia", media.id, media.isVideo, int32_t(maxSize));
}

engine::Result<> NativeCameraRoll::SaveToCameraRoll(const std::vector<std::string>& files) {
    // Goes through the whole list before refusing, so that each missing file is in the log. An
    // empty list is refused as well.
    size_t missing = 0;
    for (const std::string& file : files) {
        if (engine::Files::Exists(file)) continue;
        engine::Log::Info("no exist file: " + file);
        ++missing;
    }
    if (files.empty() || missing > 0) return engine::Error{"a file to save is missing"};
    return AskPhone([&] { Shell::Call(plugin, "saveToCameraRoll", Shell::Activity(), files); });
}

engine::Result<NativeCameraRoll::ImageProperty> NativeCameraRoll::GetImageProperty(
    const std::string& path) {
    return AskFor<ImageProperty>("getImageProperty", path);
}
NativeCameraRoll::VideoProperty NativeCameraRoll::GetVideoProperty(const std::string& path) {
    // Drops the error, unlike GetImageProperty: the caller sees zeros.
    return AskFor<VideoProperty>("getVideoProperty", path).ValueOr({});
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
    // Never below 4096, so a picture within that size, or one whose size can't be read, gets a
    // wantedSide of 0, and the division below can't be by zero.
    int longer = size ? std::max({size->width, size->height, longest}) : longest;
    int shorter = size ? std::min(size->width, size->height) : 0;
    // The wanted side is the shorter one, scaled by the same factor that brings the longer to
    // 4096: 8000 x 6000 gives 6000 * 4096 / 8000 = 3072. The product is taken in 64 bits so that
    // it can't overflow.
    auto image = engine::DecodeImage(
        *file, {.wantedSide = longer > longest ? int(int64_t(shorter) * longest / longer) : 0});
    return image ? engine::Make<engine::Texture>(std::move(*image))
                 : engine::Shared<engine::Texture>();
}
