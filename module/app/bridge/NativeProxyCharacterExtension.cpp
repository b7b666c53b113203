#include "module/app/bridge/NativeProxyCharacterExtension.h"

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/QUVELO/photo/QuveloPhotoBooth.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/bridge/NativeProxyCharacter.h"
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
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->IsInitialized()) throw std::logic_error("there is no avatar yet");
    return *avatar;
}

using Graph = engine::Shared<engine::MotionGraph>;
constexpr const char* standing = "QuveloAnimatorControllerBase";

/// The other one when the path is empty or unknown.
Graph GraphAt(const std::string& path, const char* other) {
    Graph graph = path.empty() ? nullptr : engine::Resources::Load<engine::MotionGraph>(path);
    return graph ? graph : engine::Resources::Load<engine::MotionGraph>(other);
}

AvatarPicture WholeAvatar() { return {256, 455, 0.55F, 1.25F, {1, 1, 1, 1}}; }

/// Holds it still with a neutral face, as the graph or that clip begins.
Quvelo::QuveloCaptureScope Hold(QuveloContext& avatar, const Graph& graph,
                                const engine::Shared<engine::Clip>& clip = nullptr) {
    auto pose = [&] {
        engine::MotionPlayer& animator = *avatar.Animator();
        if (clip) {
            NativeProxyCharacter::Play(animator, graph, clip);
        } else {
            animator.graph = graph;
        }
        animator.Evaluate(0);
    };
    return Quvelo::QuveloCaptureScope(avatar, pose, true);
}

/// The picture's middle is meant from the head, wherever the avatar's form and pose have it.
engine::Image TakeHead(AvatarPicture picture, QuveloContext& avatar) {
    if (const engine::SceneObject* head = avatar.Bone("head")) {
        engine::Vector3 place = avatar.Object().PointToLocal(head->Position());
        picture.middle += place.y;
        picture.aside = place.x;
    }
    return picture.Take(avatar);
}

/// All of the room, without what covers it while it is loaded.
class WholeRoom {
public:
    WholeRoom() {
        if (!room_) return;
        room_->SetFill(1);
        room_->SetPlaceHolderFill(0);
        room_->OnLateFrame();
    }
    ~WholeRoom() {
        if (!room_) return;
        room_->SetFill(fill_);
        room_->SetPlaceHolderFill(cover_);
    }
    WholeRoom(const WholeRoom&) = delete;
    engine::Shared<engine::Texture> Picture() const { return room_ ? room_->Texture() : nullptr; }

private:
    Quvelo::QuveloRoomRenderer* room_ = MainAvatar::MainRoomRenderer();
    float fill_ = room_ ? room_->fill : 0;
    float cover_ = room_ ? room_->PlaceHolderFill() : 0;
};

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
        handler.On("captureBackground", [](string controller, int32_t /*size*/) {
            return Self::CaptureBackground(controller);
        });
        handler.On("captureCharacter", [](string controller, int32_t /*size*/) {
            return Self::CaptureCharacter(controller);
        });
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
    QuveloContext& avatar = QuveloContext::Create(nullptr, std::move(description));
    engine::Ref<QuveloContext> living(avatar);
    avatar.SetVisible(false);
    avatar.Object().Survive();
    avatar.Object().SetPosition({100, 0, 0});
    co_await avatar.WaitContentLoading();
    std::string path;
    try {
        if (!living || !living->IsInitialized()) throw std::logic_error("the avatar has no body");
        auto held = Hold(*living, graph, clip);
        path = Save(WholeAvatar().Take(*living), "character-metadata.png");
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
    if (living) engine::Destroy(living->Object());
    callback(path);
}

engine::Routine CaptureBooth(std::string path, Quvelo::QuveloBoothRenderer::RenderOptions options,
                             std::function<void(std::string)> callback) {
    auto& object = engine::SceneObject::Create("Photo booth");
    object.Survive();
    engine::Ref<engine::SceneObject> living(object);
    auto answer = object.Add<Quvelo::QuveloPhotoBooth>().RenderWithURL(path, std::move(options));
    auto rendered = co_await answer;
    std::string file;
    try {
        if (rendered && rendered->picture) {
            file = Save(rendered->picture->Read(), "character-booth-capture.png");
        }
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
    if (living) engine::Destroy(*living);
    callback(file);
}

}  // namespace

void NativeProxyCharacterExtension::CaptureBoothCharacter(
    const std::string& boothContent, int size, bool fullBody,
    std::function<void(std::string)> callback) {
    auto json = engine::Json::Parse(boothContent);
    auto booth = json && json->IsObject() ? engine::FromJson<QuveloBoothContent>(*json)
                                          : QuveloBoothContent();
    if (!booth.content || booth.content->path.empty()) {
        engine::Log::Error("not found booth content");
        return callback("");
    }
    QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) {
        engine::Log::Error("there is no avatar yet");
        return callback("");
    }
    constexpr int most = 2048;
    int width = std::clamp(size, 1, most);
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
    int side = std::clamp(size, 1, most);
    AvatarPicture head{side, side, 0.09F, 0.42F, {1, 1, 1, 1}};
    QuveloContext& avatar = Avatar();
    MainAvatar::MainContextHold awake;
    auto pose = engine::Json::Parse(humanPoseJson);
    if (!pose || !pose->IsObject()) {
        auto held = Hold(avatar, GraphAt("", standing));
        return Save(TakeHead(head, avatar), "profile.png");
    }
    Quvelo::QuveloCaptureScope held(avatar, engine::FromJson<engine::HumanPose>(*pose), {});
    return Save(TakeHead(head, avatar), "profile.png");
}

std::string NativeProxyCharacterExtension::CaptureBackground(
    const std::string& animatorControllerPath) {
    MainAvatar::MainContextHold awake;
    std::string path;
    {
        WholeRoom room;
        AvatarPicture strip{750, 250, 0.05F, 0.52F, {0.89F, 0.92F, 0.98F, 1}};
        strip.backdrop = room.Picture();
        strip.window = {0.135F, 0.42F, 0.732F, 0.244F};
        auto held = Hold(Avatar(), GraphAt(animatorControllerPath, standing));
        path = Save(TakeHead(strip, Avatar()), "background.png");
    }
    MainAvatar::PlayRandomAnimation();
    return path;
}

std::string NativeProxyCharacterExtension::CaptureCharacter(
    const std::string& animatorControllerPath) {
    QuveloContext& avatar = Avatar();
    MainAvatar::MainContextHold awake;
    const char* atEase = avatar.Metadata.IsMale ? "PoseMaleAnimatorController"  //
                                                : "PoseFemaleAnimatorController";
    auto held = Hold(avatar, GraphAt(animatorControllerPath, atEase));
    return Save(WholeAvatar().Take(avatar), "character.png");
}

void NativeProxyCharacterExtension::CaptureCharacterMetadata(
    const std::string& metaDataJson, const std::string& animatorControllerPath,
    const std::string& animationClipPath, std::function<void(std::string)> callback) {
    auto fail = [&callback](const char* reason) {
        engine::Log::Error(reason);
        callback("");
    };
    auto description = Quvelo::QuveloMetadata::Parse(metaDataJson);
    if (!description || animatorControllerPath.empty() || animationClipPath.empty()) {
        return fail("not found contents");
    }
    auto graph = engine::Resources::Load<engine::MotionGraph>(animatorControllerPath);
    if (!graph) return fail("not found animator controller");
    auto clip = engine::Resources::Load<engine::Clip>(animationClipPath);
    if (!clip) return fail("not found animation clip");
    engine::Dispatcher::Start(Capture(std::move(*description), graph, clip, std::move(callback)));
}
