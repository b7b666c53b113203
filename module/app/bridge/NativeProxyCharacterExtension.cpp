#include "module/app/bridge/NativeProxyCharacterExtension.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/AvatarPicture.h"
#include "module/QUVELO/QuveloCaptureScope.h"
#include "module/QUVELO/QuveloRoomRenderer.h"
#include "module/app/shell/QuveloApplication.h"
#include "module/host-bridge/NativeProxy.h"

using Quvelo::AvatarPicture;
using Quvelo::QuveloContext;

namespace {

using Callback = std::shared_ptr<engine::ShellTarget>;

std::string Save(const engine::Image& picture, const char* name) {
    auto path = engine::Files::In(engine::Folder::Cache) / name;
    auto written = engine::Files::Write(path, engine::EncodePng(picture));
    if (!written) throw std::runtime_error(written.Error().text);
    return path.string();
}

QuveloContext& Avatar() {
    QuveloContext* avatar = QuveloApplication::MainContext();
    if (!avatar) throw std::logic_error("there is no avatar yet");
    return *avatar;
}

AvatarPicture WholeAvatar() { return {256, 455, 0.55F, 1.25F, {1, 1, 1, 1}}; }
constexpr const char* idle = "figures/idle";

/// With a neutral face, at the beginning of the clip.
engine::Image Take(const AvatarPicture& picture, QuveloContext& avatar, const engine::Clip& clip) {
    Quvelo::QuveloCaptureScope scope(
        avatar, [&] { clip.Sample(avatar.Animator()->Object(), 0); }, true);
    return picture.Take(avatar);
}
engine::Image Take(const AvatarPicture& picture) {
    return Take(picture, Avatar(), *engine::Resources::Load<engine::Clip>(idle));
}

void Tell(const Callback& callback, const char* method, const std::string& path) {
    engine::Shell::Tell(callback, method,
                        path.empty() ? engine::ShellValue() : engine::ShellValue(path));
}

const Plugins::NativeRenderer::NativeProxy bridge(
    "characterextension.NativeProxyCharacterExtension", [](engine::ShellHandler& handler) {
        using Self = NativeProxyCharacterExtension;
        using std::string;
        handler.On("captureProfile",
                   [](string pose, int32_t size) { return Self::CaptureProfile(pose, size); });
        handler.On("captureBackground", [](string /*controller*/, int32_t /*size*/) {
            return Self::CaptureBackground();
        });
        handler.On("captureCharacter", [](string /*controller*/, int32_t /*size*/) {
            return Self::CaptureCharacter();
        });
        handler.On("captureCharacterMetadata",
                   [](string json, string /*controller*/, string clip, Callback callback) {
                       Self::CaptureCharacterMetadata(json, clip, [callback](const string& path) {
                           Tell(callback, "onCaptureCharacterMetadata", path);
                       });
                   });
        // Booths can't be rendered yet.
        handler.On("captureBoothCharacter",
                   [](string /*content*/, Callback callback, int32_t /*size*/, bool /*fullBody*/) {
                       Tell(callback, "onCaptureBoothCharacter", "");
                   });
    });

engine::Routine Capture(Quvelo::QuveloMetadata description, engine::Shared<engine::Clip> clip,
                        std::function<void(std::string)> callback) {
    // Out of everybody's sight.
    QuveloContext& avatar = QuveloContext::Create(nullptr, std::move(description));
    engine::Ref<QuveloContext> living(avatar);
    avatar.SetVisible(false);
    avatar.Object().Survive();
    avatar.Object().SetPosition({100, 0, 0});
    co_await avatar.WaitContentLoading();
    if (!living) co_return callback("");
    std::string path = Save(Take(WholeAvatar(), avatar, *clip), "character-metadata.png");
    engine::Destroy(avatar.Object());
    callback(path);
}

}  // namespace

std::string NativeProxyCharacterExtension::CaptureProfile(const std::string& humanPoseJson,
                                                          int size) {
    constexpr int most = 2048;
    int side = std::clamp(size, 1, most);
    AvatarPicture head{side, side, 0.935F, 0.36F, {1, 1, 1, 1}};
    auto pose = engine::Json::Parse(humanPoseJson);
    if (!pose || !pose->IsObject()) return Save(Take(head), "profile.png");
    Quvelo::QuveloCaptureScope scope(Avatar(), engine::FromJson<engine::HumanPose>(*pose), {});
    return Save(head.Take(Avatar()), "profile.png");
}

std::string NativeProxyCharacterExtension::CaptureBackground() {
    AvatarPicture strip{750, 250, 0.86F, 0.52F, {0.89F, 0.92F, 0.98F, 1}};
    if (auto* room = QuveloApplication::MainRoomRenderer()) {
        strip.backdrop = room->Texture();
        strip.window = {0.135F, 0.42F, 0.732F, 0.244F};
    }
    return Save(Take(strip), "background.png");
}

std::string NativeProxyCharacterExtension::CaptureCharacter() {
    return Save(Take(WholeAvatar()), "character.png");
}

void NativeProxyCharacterExtension::CaptureCharacterMetadata(
    std::string metaDataJson, std::string animationClipPath,
    std::function<void(std::string)> callback) {
    auto description = Quvelo::QuveloMetadata::Parse(metaDataJson);
    if (metaDataJson.empty() || animationClipPath.empty() || !description) {
        engine::Log::Error("not found contents");
        return callback("");
    }
    auto clip = engine::Resources::Load<engine::Clip>(animationClipPath);
    if (!clip) {
        engine::Log::Error("not found animation clip");
        return callback("");
    }
    engine::Dispatcher::Start(Capture(std::move(*description), clip, std::move(callback)));
}
