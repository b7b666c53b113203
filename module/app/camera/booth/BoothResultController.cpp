/*
 * Runs the page that shows a rendered booth, from opening to closing. Opening puts the scene's
 * other cameras and lights to rest and renders the booth with the chosen members; changing members
 * goes through the same rendering and swaps the result in only when it has succeeded. What is on
 * show hangs on shown_, whose camera the gestures, the watermark and the drawing all reach through
 * Booth(), which is null until the first rendering is there. Closing wakes the rest of the scene
 * and lets go of the rendering.
 */
#include "module/app/camera/booth/BoothResultController.h"

#include <algorithm>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(BoothResultController, "BoothResultController", frame, resultImage, gridView,
                 hashCodeWatermarkToggle, banner, specialEditionHides)
ENGINE_CALLS(BoothResultController, ChangeMembers, Save, Share, Upload, ToggleWatermark,
             CloseResult)

using engine::Gesture;
using engine::SceneObject;
using engine::Vector2;
using Quvelo::QuveloRenderer;
using Quvelo::QuveloRendering;
using Quvelo::QuveloRenderMessage;

namespace {

const engine::HeldKey highQuality("BoothResultController::HighQuality");
const engine::HeldKey watermark("BoothResultController::Watermark");
// Until the user has set them, high quality is off and the watermark is on.
Preference<bool> HighQuality() { return {highQuality, false}; }
Preference<bool> Watermark() { return {watermark, true}; }

/// Where and how large fingers have made what is seen.
void KeepView(const engine::Camera& former, engine::Camera& camera) {
    camera.shift = former.shift;
    camera.angle = former.angle;
}

}  // namespace

BoothResultController* BoothResultController::ShowBoothResult(
    QuveloBoothContent content, std::vector<QuveloPhotoBoothCharacter> characters,
    std::string hashTag, SceneObject* lastPage) {
    // It reads them once it has opened.
    auto* page = PopupExtensions::OpenPopuphPage<BoothResultController>(lastPage, true);
    if (!page) return nullptr;
    page->content = std::move(content);
    page->characters = std::move(characters);
    page->HashTag = std::move(hashTag);
    return page;
}

bool BoothResultController::IsVideo() const {
    using enum QuveloBoothConstants::BoothType;
    // Both kinds count as moving. The answer decides the type of rendering that is asked for,
    // whether Draw has anything to do, and whether saving makes a film or a photo.
    return content.BoothType() == VIDEO || content.BoothType() == RANDOM;
}

// --- From its opening to its end -------------------------------------------------------------------

void BoothResultController::OnStart() {
    PopupBase::OnStart();
    for (const auto& each : specialEditionHides) {
        if (specialEdition && each) each->SetActive(false);
    }
    // Set silently, because this only shows the stored choice; the watermark itself is put in
    // place once a booth has been rendered.
    hashCodeWatermarkToggle->SetSilently(Watermark().Get());
}

void BoothResultController::OnOpened() {
    PopupBase::OnOpened();
    // The booth has its own camera and lights, and needs all of the phone.
    auto rest = [this](const auto& all) {
        for (auto* each : all) {
            // Components that are already off are not noted, so closing doesn't switch on
            // something that was off before the page opened.
            if (!each->Enabled()) continue;
            each->SetEnabled(false);
            resting_.emplace_back(*each);
        }
    };
    // This has to come before the rendering is started, or the booth's own camera and lights could
    // be put to rest with the others.
    rest(engine::Scenes::All<engine::Camera>());
    rest(engine::Scenes::All<engine::Light>());
    // With locked transforms no gesture is ever created, so OnGesture isn't reached and the
    // missing handler does no harm.
    if (!content.lockTransforms) ListenToFingers();
    Start(RenderBooth(characters));
    if (banner) banner->ShowFor(content);
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(
        {Quvelo::Services::QuestCode::A_004});
    std::string type = engine::EnumName(content.BoothType());
    Report("create_editor", {{"id", content.id}, {"type", engine::Text::Lower(type)}});
}

void BoothResultController::OnClosing() {
    PopupBase::OnClosing();
    // The list is emptied as it is taken, so each component is woken once. The check skips those
    // that have been destroyed while the page was open.
    for (const auto& each : std::exchange(resting_, {})) {
        if (each) each->SetEnabled(true);
    }
    // The picture belongs to the rendering, so the image lets go of it before the rendering is
    // released.
    resultImage->texture = nullptr;
    shown_.reset();
}

void BoothResultController::Report(const std::string& event, const Texts& more) const {
    const auto& shown = content.content;
    Texts all{{"bg", ""},
              {"bgDetail", ""},
              {"place", "booths"},
              {"boothId", shown ? shown->id : ""},
              {"boothDate", shown ? shown->StartDate().Text("yyyy-MM-dd") : ""},
              {"mediaType", engine::EnumName(content.BoothType())}};
    // The event's own values follow the common ones; a booth without inner content sends an empty
    // id and date.
    all.insert(all.end(), more.begin(), more.end());
    QuveloAnalyticsExtensions::SendAnalytics(event, all, int(AnalyticsType::All));
    QuveloAnalytics::AppendEventCount(event);
}

// --- What it shows ---------------------------------------------------------------------------------

engine::Routine BoothResultController::RenderBooth(Characters members) {
    auto overlay = Loading::Create();
    auto made = co_await Render(members);
    // Rendering takes a while, and the page may have begun to close meanwhile. Going on would give
    // it a new booth after OnClosing has cleared the former one. After a failure the former booth
    // simply stays.
    if (!made || IsClosing()) co_return;
    // Taken over only now, so that the members always match the booth on show; a later upload
    // names them from here.
    characters = std::move(members);
    if (shown_) {
        KeepView(*shown_->Booth()->MainCamera(), *made->Booth()->MainCamera());
        // The sun that has lit both ends with the former one.
        shown_->Stage()->SetActive(false);
        Quvelo::AddSunIfDark(*made->Booth()->MainCamera());
    }
    shown_ = std::move(made);
    // The former watermark hangs under the former booth's camera. Forgetting it makes
    // ToggleWatermark create a new one under the new camera.
    watermark_ = {};
    resultImage->texture = shown_->Picture();
    // Besides placing the watermark, this ends in Draw, which a photo needs to be drawn with it.
    ToggleWatermark();
    overlay.Dispose();
    // The flag falls only after a successful rendering, so a failed first attempt doesn't use up
    // the notice, and a change of members doesn't repeat it.
    if (std::exchange(isFirstRender_, false)) Start(ShowNotice());
}

engine::RoutineOf<std::shared_ptr<QuveloRendering>> BoothResultController::Render(
    Characters members) {
    if (members.empty()) members = {BoothMembers::Me()};
    auto looks = co_await LooksOf(std::move(members));
    if (!looks) co_return nullptr;
    // Refreshes the content by its id before the type, the number of places and the render data
    // are taken from it. When nothing is found, the content given by the caller is used.
    if (auto known = co_await ContentsUtils::FindBoothContent(content.id)) content = *known;
    QuveloRenderMessage message;
    message.type = IsVideo() ? "videobooth" : "photobooth";
    constexpr int normal = 1024;
    // High quality means 4 * 1024 = 4096 pixels across instead of 1024.
    message.width = HighQuality().Get() ? 4 * normal : normal;
    message.shrinks = true;
    for (int32_t i = 0; i < std::max(content.maxUserCount, 1); ++i) {
        // Fills every place by going round the looks: 4 places and 2 looks give 0, 1, 0, 1, while
        // 2 places and 3 looks leave the third out. A maximum of 0 still yields one place.
        message.characterMetadatas.push_back((*looks)[size_t(i) % looks->size()].Clone());
    }
    message.renderData = engine::ToJson(content);
    auto made = co_await QuveloRenderer::Render(std::move(message));
    if (made) co_return *made;
    engine::Log::Error(made.Error().text);
    Toast::Show(Toast::Type::Error,
                Localization::Get("FEED_ALERT_ERROR_OCCURED") + " (" + content.title + ")");
    co_return nullptr;
}

engine::Routine BoothResultController::ShowNotice() {
    if (content.content && content.content->Popup) {
        co_await MessageBox::ShowNotices({*content.content->Popup});
    }
}

void BoothResultController::Draw() {
    engine::Camera* camera = Booth() ? Booth()->MainCamera() : nullptr;
    // Only photos are drawn on demand here, so whatever changes a photo must call this afterwards.
    if (camera && !IsVideo()) camera->DrawNow();
}

void BoothResultController::Fit() {
    const auto& picture = resultImage->texture;
    if (!picture) return;
    Vector2 room = engine::UiRect::Find(*frame)->Size();
    float shape = float(picture->Width()) / float(picture->Height());
    // Takes the largest size that fits without distortion. A picture of shape 1.5 in a room of 900
    // by 400 gets min(900, 600) = 600 by 400; in a room of 900 by 800 it gets 900 by 600.
    float width = std::min(room.x, room.y * shape);
    engine::UiRect::Of(resultImage->Object()).SetSize({width, width / shape});
}

void BoothResultController::ToggleWatermark() {
    bool isOn = hashCodeWatermarkToggle->isOn;
    Watermark().Set(isOn);
    engine::Camera* camera = Booth() ? Booth()->MainCamera() : nullptr;
    auto original = engine::Resources::Load<engine::Template>("camera/HashCodeWatermark");
    // Made once for each booth, even when the toggle is off; later calls only show or hide it.
    // Before a booth is there, just the preference is stored.
    if (camera && original && !watermark_) {
        watermark_ = engine::Instantiate(*original, &camera->Object(), engine::Keep::Local,
                                         [camera](SceneObject& copy) {
                                             auto& canvas = *copy.Get<engine::Canvas>();
                                             canvas.camera = *camera;
                                             // Slightly beyond the near plane, at 0.11 for a near
                                             // plane of 0.1, so that it is not clipped and stands
                                             // in front of nearly everything in the booth.
                                             canvas.distance = camera->near * 1.1F;
                                             copy.SetLayers(Quvelo::StudioLayer);
                                         });
    }
    if (watermark_) watermark_->SetActive(isOn);
    Draw();
}

void BoothResultController::ChangeMembers() {
    NativeProxyMemberSelector::OpenCharacterSelector(
        content, MemberSelectorUI::None, nullptr,
        [self = engine::Ref(*this)](const std::string& answer) {
            auto read = engine::Json::Parse(answer);
            // The answer may come after the page has gone, and it is empty or unreadable when
            // there is no choice to apply. In each case the booth stays as it is.
            if (!self || answer.empty() || !read) return;
            self->Start(
                self->RenderBooth(engine::FromJson<QuveloPhotoBoothCharacters>(*read).characters));
        });
}

// --- Fingers ---------------------------------------------------------------------------------------

void BoothResultController::ListenToFingers() {
    // Must exist before the gestures do, since OnGesture uses it without a check.
    transformHandler_ = BoothTransformHandler::For(content.BoothType());
    auto recognise = [this](Gesture::Kind kind) {
        return engine::Ref(resultImage->Object().Add<Gesture>([this, kind](Gesture& gesture) {
            gesture.kind = kind;
            gesture.threshold = 0;
            gesture.changed.Add(*this, [this, &gesture] { OnGesture(gesture); });
        }));
    };
    drag_ = recognise(Gesture::Kind::Drag);
    pinch_ = recognise(Gesture::Kind::Pinch);
    twist_ = recognise(Gesture::Kind::Rotate);
}

void BoothResultController::OnGesture(Gesture& gesture) {
    engine::Camera* camera = Booth() ? Booth()->MainCamera() : nullptr;
    // Without a booth, or with another popup on top, the gesture is reset so that the movement
    // doesn't reach the camera.
    if (!camera || ActivePopup() != this) return gesture.Reset();
    using enum Gesture::State;
    bool isOver = gesture.Now() == Ended || gesture.Now() == Failed;
    if (gridView) gridView->SetActive(!isOver);
    // Any state but Moving, of any of the three gestures, sets a new starting point for all. A
    // second finger coming or going thus doesn't make the view jump.
    if (gesture.Now() != Moving) {
        // From here on all of them count anew.
        transformHandler_->Begin(*camera);
        began_ = {drag_->Moved(), pinch_->Scale(), twist_->Turned()};
        return;
    }
    Vector2 size = engine::UiRect::Of(resultImage->Object()).Size();
    Vector2 moved = engine::Canvas::Units(resultImage->Object(), {drag_->Moved() - began_.moved});
    // The shift is a fraction of the picture's size, the scale a ratio and the turn a difference.
    // If a pinch stood at 1.5 at the starting point and is now at 1.8, the handler gets 1.2; 60
    // units across a picture 600 wide are 0.1.
    transformHandler_->Move(*camera, moved / size, pinch_->Scale() / began_.scale,
                            twist_->Turned() - began_.turned);
    Draw();
}
