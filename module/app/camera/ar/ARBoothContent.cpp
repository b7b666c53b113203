/*
 * Builds a booth with its avatars and hangs it on an object of the scene. Load completes the wish,
 * fetches the members' looks, has QuveloRenderer make the stage, and hands the result to Take on
 * the ARBoothContent of the base object. A first load creates that object, a replacement reuses it
 * together with its component. Load waits several times, so it checks again afterwards that the
 * object still exists.
 */
#include "module/app/camera/ar/ARBoothContent.h"

#include <utility>

#include "engine/audio/SoundSource.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConst.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/camera/ar/BoothJson.h"
#include "module/app/camera/booth/ContentsUtils.h"

ENGINE_COMPONENT(ARBoothContent, "ARBoothContent")

using engine::SceneObject;
using engine::Vector3;
using Quvelo::QuveloMetadata;
using Quvelo::QuveloRenderer;
using Quvelo::QuveloRenderMessage;
using ContentMode = ARContent::ContentMode;

namespace {

/// For each place; few members repeat. None: they can't be had.
engine::RoutineOf<std::optional<std::vector<QuveloMetadata>>> Describe(ARContent wish) {
    std::vector<QuveloMetadata> all;
    // An empty selection is a valid result and differs from nullopt, which makes Load give up.
    if (wish.SelectedCharacters.empty()) co_return all;
    auto members = co_await LooksOf(std::move(wish.SelectedCharacters));
    if (!members) co_return std::nullopt;
    // A booth that states no places still gets one. With 4 places and 2 members the order is 0, 1,
    // 0, 1; with 2 places and 3 members the third is left out. Each place gets a clone, as one
    // member may fill several.
    auto places = size_t(std::max(wish.BoothContent.maxUserCount, 1));
    for (size_t i = 0; i < places; ++i) all.push_back((*members)[i % members->size()].Clone());
    co_return all;
}

QuveloRenderMessage MessageFor(const ARContent& wish, std::vector<QuveloMetadata> avatars) {
    using enum QuveloBoothConstants::BoothType;
    auto type = wish.BoothContent.BoothType();
    QuveloRenderMessage message;
    // RANDOM is handled as a film. The fourfold width below therefore needs both HighQuality and a
    // booth that is neither VIDEO nor RANDOM.
    const bool isVideo = type == VIDEO || type == RANDOM;
    message.type = isVideo ? "videobooth" : "photobooth";
    message.renderData = engine::ToJson(wish.BoothContent);
    message.characterMetadatas = std::move(avatars);
    message.ignoreRootTransform = wish.BoothContent.ignoreRootTransform;
    // Films are saved smaller than that.
    message.width =
        KIVRA::ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE() * (wish.HighQuality && !isVideo ? 4 : 1);
    message.shrinks = true;
    return message;
}

/// So that whom the booth's camera would see from before is seen so by who stands before its base.
void TurnToViewer(SceneObject& stage, const engine::Camera* camera) {
    if (!camera) return;
    // Brings the camera's direction into the stage's own frame, so the result doesn't depend on
    // how the stage is turned now. Dropping y leaves a turn about the upright axis, which keeps
    // the floor level.
    Vector3 look = glm::inverse(stage.Rotation()) * camera->Object().Forward();
    look.y = 0;
    constexpr float least = 1e-3F;
    // A camera that looks straight up or down has no horizontal direction to turn by.
    if (glm::length(look) < least) return;
    // -look points from the avatars back to the camera; the inverse rotation brings that direction
    // onto the base's forward axis.
    stage.SetLocalRotation(glm::inverse(engine::LookRotation(-look)));
}

}  // namespace

// The wish is taken by value because the routine goes on after its first wait, when the caller's
// object may be gone.
engine::RoutineOf<ARBoothContent::Content> ARBoothContent::Load(ARContent wish, bool isActive) {
    if (!wish.BoothContent.content && !wish.BoothContent.id.empty()) {
        // Who only knows its id.
        auto known = co_await ContentsUtils::FindBoothContent(wish.BoothContent.id);
        if (known) wish.BoothContent = *known;
    }
    if (!wish.BoothContent.content) {
        engine::Log::Error("[AR] booth content is null");
        co_return nullptr;
    }
    if (wish.Mode == ContentMode::Action) wish.BoothContent.ignoreRootTransform = true;
    // Noted before the waits, since BaseGo turns null if its object is destroyed meanwhile. Later
    // this tells a lost object from one that was not given.
    bool isReplaced = bool(wish.BaseGo);
    auto overlay = Loading::Create();
    // Describe moves the characters out of its own copy. The list in wish stays whole, and
    // GetSelectedMembers reads it later.
    auto avatars = co_await Describe(wish);
    if (!avatars) co_return nullptr;
    auto filmedBy = wish.Mode == ContentMode::Booth ? QuveloRenderer::FilmedBy::ItsCamera
                                                    : QuveloRenderer::FilmedBy::Others;
    auto made = co_await QuveloRenderer::Render(MessageFor(wish, std::move(*avatars)), filmedBy);
    if (!made) {
        engine::Log::Error("[AR] " + made.Error().text);
        Toast::Show(Toast::Type::Error, Localization::Get("FEED_ALERT_ERROR_OCCURED"));
        co_return nullptr;
    }
    // The object to be refilled went away during the waits, so there is nothing left to put the
    // booth on.
    if (isReplaced && !wish.BaseGo) co_return nullptr;
    if (!isReplaced) {
        wish.BaseGo = SceneObject::Create(wish.BoothContent.content->id);
        // Stays hidden until Take has arranged the stage, so that no half-made booth is seen.
        wish.BaseGo->SetActive(false);
    }
    auto content = std::make_shared<ARContent>(std::move(wish));
    SceneObject& base = *content->BaseGo;
    base.GetOrAdd<ARBoothContent>().Take(content, *made);
    // Whether the floor below the former one is seen may have changed meanwhile.
    if (!isReplaced) base.SetActive(isActive);
    if (auto json = BoothJson::Of(content->BoothContent)) {
        // Not awaited: the effects load on their own, tied to the base object. Booth() finds the
        // booth through the component, so this has to come after Take.
        engine::Dispatcher::Start(FxTrigger::Load(json->effects, *content->Booth()), base);
    }
    co_return content;
}

// After the swap the parameter holds the former rendering and lets go of it on return, so the old
// booth is kept until the new one is in place.
void ARBoothContent::Take(Content content, std::shared_ptr<Quvelo::QuveloRendering> rendering) {
    content_ = std::move(content);
    // The former one ends with this.
    std::swap(rendering_, rendering);
    SceneObject& stage = *rendering_->Stage();
    // Silenced before Switch can turn the stage on, or the sounds would start by themselves.
    for (auto* sound : stage.GetAllBelow<engine::SoundSource>(true)) {
        sound->playsAtOnce = false;
        sound->Stop();
    }
    // In Booth mode the stage stays where the renderer put it, with its set. Otherwise it moves to
    // the origin of this object, faces the viewer and loses its set.
    if (content_->Mode != ContentMode::Booth) {
        stage.SetParent(&Object(), engine::Keep::Local);
        stage.SetLocalPosition({});
        TurnToViewer(stage, rendering_->Booth()->MainCamera());
        rendering_->Booth()->ShowSet(false);
    }
    Switch(Object().InScene());
}

// In Booth mode the stage isn't a child of this object, so its visibility has to be passed on by
// hand. Does nothing while there is no rendering, as when OnEnable comes before Take.
void ARBoothContent::Switch(bool isOn) const {
    if (rendering_ && rendering_->Stage()) rendering_->Stage()->SetActive(isOn);
}

engine::Shared<engine::RenderTarget> ARBoothContent::Picture() const {
    return rendering_ ? rendering_->Picture() : nullptr;
}

engine::Camera* ARBoothContent::GetMainCamera() const {
    return Booth() ? Booth()->MainCamera() : nullptr;
}

// Call it after Take, which sets content_. Two members give "u1,u2", none give an empty text.
std::string ARBoothContent::GetSelectedMembers() const {
    std::string members;
    for (const auto& character : content_->SelectedCharacters) {
        if (!members.empty()) members += ",";
        members += character.userId;
    }
    return members;
}
