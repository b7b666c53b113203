/*
 * Takes pictures of avatars for the shell and answers with the path of a PNG in the cache folder.
 * Profile, background and character show the user's avatar and return their path directly;
 * failures there are thrown. Pictures of a given description or in a booth need loading, so they
 * run as routines and answer through a callback, where an empty path means failure and reaches the
 * shell as null. Both ways end in Save.
 */
#include "module/app/bridge/NativeProxyCharacterExtension.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/bridge/NativeProxyCharacter.h"
#include "module/host-bridge/NativeProxy.h"

using Quvelo::AvatarPicture;
using Quvelo::QuveloContext;

namespace {

using Callback = std::shared_ptr<engine::ShellTarget>;

// The names are fixed, so a new picture of the same kind replaces the last one: whoever gets the
// path should read the file before asking again. Throws when writing fails, which the routines
// turn into an empty path.
std::string Save(const engine::Image& picture, const char* name) {
    auto path = engine::Files::In(engine::Folder::Cache) / name;
    auto written = engine::Files::Write(path, engine::EncodePng(picture));
    if (!written) throw std::runtime_error(written.Error().text);
    return path.string();
}

// Having an avatar isn't enough for a picture; it must also have been shown once.
QuveloContext& Avatar() {
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->WasShown()) throw std::logic_error("there is no avatar yet");
    return *avatar;
}

using Graph = AvatarPhotos::Graph;

// Shared by CaptureCharacter and Capture, so both pictures are framed alike whatever size the
// shell passes.
AvatarPicture WholeAvatar() { return {256, 455, 0.55F, 1.25F, {1, 1, 1, 1}}; }

/// With a neutral face, as the clip begins.
Quvelo::QuveloCaptureScope Hold(QuveloContext& avatar, const Graph& graph,
                                const engine::Shared<engine::Clip>& clip) {
    // Evaluating at 0 puts the first moment of the clip on the avatar without letting time pass,
    // so the same clip gives the same pose.
    auto pose = [&] {
        NativeProxyCharacter::Play(*avatar.Animator(), graph, clip);
        avatar.Animator()->Evaluate(0);
    };
    // The caller must keep the scope in a variable until the picture is taken, as the pose is held
    // for its lifetime.
    return Quvelo::QuveloCaptureScope(avatar, pose, true);
}

// Failure arrives here as an empty path and leaves as an empty value, so the shell needn't compare
// texts.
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
        // The size is taken so that the arguments line up, and has no effect here or in
        // captureCharacter.
        handler.On("captureBackground", [](string controller, int32_t /*size*/) {
            return Self::CaptureBackground(controller);
        });
        handler.On("captureCharacter", [](string controller, int32_t /*size*/) {
            return Self::CaptureCharacter(controller);
        });
        // These two answer later, so the shell's callback is captured by value and stays alive as
        // long as the routine holds it.
        handler.On("captureCharacterMetadata", [](string json, string controller, string clip,
                                                  Callback callback) {
            Self::CaptureCharacterMetadata(json, controller, clip, [callback](const string& path) {
                Tell(callback, "onCaptureCharacterMetadata", path);
            });
        });
        handler.On("captureBoothCharacter", [](string content, Callback callback, int32_t size,
                                               bool fullBody) {
            Self::CaptureBoothCharacter(content, size, fullBody, [callback](const string& path) {
                Tell(callback, "onCaptureBoothCharacter", path);
            });
        });
        handler.On("changeIdleAnimationRandomly", [] { MainAvatar::PlayRandomAnimation(); });
    });

/// Out of everybody's sight.
engine::Routine Capture(Quvelo::QuveloMetadata description, Graph graph,
                        engine::Shared<engine::Clip> clip,
                        std::function<void(std::string)> callback) {
    // A second avatar just for this picture; the user's own keeps its look and motion.
    QuveloContext& avatar = QuveloContext::Create(nullptr, std::move(description));
    // The avatar may be destroyed during the wait. After it, go through this and not through the
    // plain reference.
    engine::Ref<QuveloContext> living(avatar);
    avatar.SetVisible(false);
    avatar.Object().Survive();
    avatar.Object().SetPosition({100, 0, 0});
    bool isReady = co_await Quvelo::PictureReady(living, false);
    // Declared outside the try, so that it stays empty after a failure and can still be handed to
    // the callback.
    std::string path;
    try {
        // Thrown to the catch just below, which gives all failures one way out: logged, cleaned up
        // and answered.
        if (!isReady) throw std::logic_error("not all of the avatar can be had");
        // Must live past Take. It ends with the try block, and so before the avatar is destroyed.
        auto held = Hold(*living, graph, clip);
        path = Save(WholeAvatar().Take(*living), "character-metadata.png");
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
    // Reached after success and failure alike, or hidden avatars would pile up.
    if (living) engine::Destroy(living->Object());
    callback(path);
}

// Path and options are taken by value, since the caller returns while the picture is still being
// made.
engine::Routine CaptureBooth(std::string path, Quvelo::QuveloBoothRenderer::RenderOptions options,
                             std::function<void(std::string)> callback) {
    std::string file;
    try {
        auto picture = co_await AvatarPhotos::InBooth(std::move(path), std::move(options));
        // No picture isn't an error here; the file name just stays empty.
        if (picture) file = Save(*picture, "character-booth-capture.png");
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
    callback(file);
}

}  // namespace

void NativeProxyCharacterExtension::CaptureBoothCharacter(
    const std::string& boothContent, int size, bool fullBody,
    std::function<void(std::string)> callback) {
    auto json = engine::Json::Parse(boothContent);
    // Text that isn't a JSON object becomes empty content, which the check below refuses along
    // with an empty path.
    auto booth = json && json->IsObject() ? engine::FromJson<QuveloBoothContent>(*json)
                                          : QuveloBoothContent();
    if (!booth.content || booth.content->path.empty()) {
        engine::Log::Error("not found booth content");
        return callback("");
    }
    // The avatar's description is all that is used, so it needn't have been shown, unlike in the
    // direct captures.
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) {
        engine::Log::Error("there is no avatar yet");
        return callback("");
    }
    constexpr int most = 2048;
    int width = std::clamp(size, 1, most);
    // A full body is twice as high as wide up to the limit: 256 gives 256 by 512, but 1500 gives
    // 1500 by 2048. Otherwise the height is 512 whatever the width.
    Quvelo::QuveloBoothRenderer::RenderOptions options{
        .metadataOverride = booth.metadataOverride,
        .characters = {avatar->Metadata},
        .size = width,
        .height = fullBody ? std::min(width * 2, most) : 512};
    engine::Dispatcher::Start(
        CaptureBooth(booth.content->path, std::move(options), std::move(callback)));
}

std::string NativeProxyCharacterExtension::CaptureProfile(const std::string& humanPoseJson,
                                                          int size) {
    constexpr int most = 2048;
    auto json = engine::Json::Parse(humanPoseJson);
    std::optional<engine::HumanPose> pose;
    // Text that isn't an object leaves the pose unset, and Profile is then given null instead of a
    // pose.
    if (json && json->IsObject()) pose = engine::FromJson<engine::HumanPose>(*json);
    // Keeps the side between 1 and 2048: 0 becomes 1, 64 stays and 5000 becomes 2048.
    int side = std::clamp(size, 1, most);
    return Save(AvatarPhotos::Profile(Avatar(), side, pose ? &*pose : nullptr), "profile.png");
}

std::string NativeProxyCharacterExtension::CaptureBackground(
    const std::string& animatorControllerPath) {
    auto graph = AvatarPhotos::GraphAt(animatorControllerPath);
    std::string path = Save(AvatarPhotos::Background(Avatar(), graph), "background.png");
    // Comes after the picture is saved, so the new motion can't get into it. If taking or saving
    // throws, this isn't reached.
    MainAvatar::PlayRandomAnimation();
    return path;
}

std::string NativeProxyCharacterExtension::CaptureCharacter(
    const std::string& animatorControllerPath) {
    QuveloContext& avatar = Avatar();
    MainAvatar::MainContextHold awake;
    // Depends on the avatar's description and goes to GraphAt beside the path the shell asked for.
    const char* atEase = avatar.Metadata.IsMale ? "PoseMaleAnimatorController"  //
                                                : "PoseFemaleAnimatorController";
    // Locals end in reverse order, so the pose is let go while the avatar is still kept awake.
    auto held = AvatarPhotos::Hold(avatar, AvatarPhotos::GraphAt(animatorControllerPath, atEase));
    return Save(WholeAvatar().Take(avatar), "character.png");
}

void NativeProxyCharacterExtension::CaptureCharacterMetadata(
    const std::string& metaDataJson, const std::string& animatorControllerPath,
    const std::string& animationClipPath, std::function<void(std::string)> callback) {
    // Refers to the callback, so it may be used only until the callback is moved into the routine
    // at the end.
    auto fail = [&callback](const char* reason) {
        engine::Log::Error(reason);
        callback("");
    };
    // An empty text would be read as the default avatar.
    std::optional<Quvelo::QuveloMetadata> description;
    if (!metaDataJson.empty()) description = Quvelo::QuveloMetadata::Parse(metaDataJson);
    // All three are required; there is no default for the controller or the clip as there is in
    // CaptureCharacter.
    if (!description || animatorControllerPath.empty() || animationClipPath.empty()) {
        return fail("not found contents");
    }
    // Graph and clip are looked up before the routine starts, so a wrong path is answered at once
    // and no avatar is made for it.
    auto graph = engine::Resources::Load<engine::MotionGraph>(animatorControllerPath);
    if (!graph) return fail("not found animator controller");
    auto clip = engine::Resources::Load<engine::Clip>(animationClipPath);
    if (!clip) return fail("not found animation clip");
    engine::Dispatcher::Start(Capture(std::move(*description), graph, clip, std::move(callback)));
}
