/*
 * Turns a picture file named by the shell into a request for an avatar. The picture is read,
 * decoded and brought to the wanted side, then handed to the generator installed in `OnGenerate`,
 * and the outcome goes back over the bridge as one call. Problems on the way are thrown as
 * exceptions and end in that same call, with null for the description.
 */
#include "module/app/bridge/NativeProxyCharacterGenerator.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Resize.h"
#include "module/host-bridge/NativeProxy.h"

using engine::Image;
using engine::Log;

namespace {

const Plugins::NativeRenderer::NativeProxy bridge(
    "charactergenerator.NativeProxyCharacterGenerator", [](engine::ShellHandler& handler) {
        handler.On("createCharacter", NativeProxyCharacterGenerator::CreateCharacter);
    });

void OnCreateCharacterCompleted(bool isSuccess, const std::string& metaDataJson) {
    bridge.Call("onCreateCharacterCompleted", isSuccess,
                isSuccess ? engine::ShellValue(metaDataJson) : engine::ShellValue());
}

/// The shorter side has so many pixels.
constexpr int photoSide = 500;

Image Load(const std::string& path) {
    auto file = engine::Files::Read(path);
    // A failed read is passed on in place of a failed decode, so the lines below log either cause.
    auto image = file ? engine::DecodeImage(*file, {.wantedSide = photoSide}) : file.Error();
    if (image) return std::move(*image);
    Log::Error(image.Error().text);
    throw std::runtime_error("load image error.");
}

}  // namespace

void NativeProxyCharacterGenerator::CreateCharacter(const std::string& imagePath, bool isMale) {
    // Once, also when the shell fails on the answer.
    auto answer = [told = std::make_shared<bool>(false)](bool isSuccess, const std::string& json) {
        // The flag is shared because the generator gets a copy of this function. It is set before
        // the call, so an exception from the bridge, caught below, doesn't lead to a second
        // answer.
        if (!std::exchange(*told, true)) OnCreateCharacterCompleted(isSuccess, json);
    };
    try {
        if (imagePath.empty()) throw std::invalid_argument("not found message");
        Log::Info("image path : " + imagePath);
        Image photo = engine::ResizeToSide(Load(imagePath), photoSide);
        if (!*OnGenerate) throw std::runtime_error("avatars can't be made of photos yet");
        (*OnGenerate)(std::move(photo), isMale, answer);
    } catch (const std::exception& error) {
        Log::Warning(error.what());
        answer(false, {});
    }
}
