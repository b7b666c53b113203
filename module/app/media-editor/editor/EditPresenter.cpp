#include "module/app/media-editor/editor/EditPresenter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/world/World.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/PlacedAvatars.h"
#include "module/app/media-editor/panels/DecoBorderPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/DecoVolumePresenter.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(EditPresenter, "EditPresenter", previewImage, deleteButton, timeline)
ENGINE_CALLS(EditPresenter, OnTrimming, OnSticker, OnText, OnMusic, OnCharacter, OnFilter,
             OnBackground, OnBorder, OnVolume, OnDelete)

using engine::Vector2;

namespace {

const engine::AtStart install([] {
    *NativeProxyARCamera::Gallery = EditPresenter::OpenGallery;
    *NativeProxyBoothEditor::Editor = [](const NativeProxyBoothEditor::Wish& wish) -> Popup* {
        return EditPresenter::OpenBooth(wish.content, wish.characters, wish.hashTag);
    };
});

}  // namespace

// --- Opening ---------------------------------------------------------------------------------------

engine::Routine EditPresenter::TellAndGiveUp(std::string key, std::function<void(Popup*)> opened) {
    co_await MessageBox::Ask("", Localization::Get(key), Localization::OK());
    opened(nullptr);
}

void EditPresenter::OpenGallery(const std::string& file, const std::string& hashTag,
                                std::function<void(Popup*)> opened) {
    std::string fault = CheckMediaValidation(file);
    KIVRA::Media medium = std::filesystem::path(file);
    if (fault.empty() && !IsVideoExt(file)) {
        auto photo = NativeCameraRoll::LoadImageAtPath(file);
        if (!photo) fault = "CC_ALERT_MEDIA_FILE_NOT_SUPPORT";
        medium = photo;
    }
    if (!fault.empty()) {
        engine::Dispatcher::Start(TellAndGiveUp(fault, std::move(opened)));
        return;
    }
    auto* editor = TemplateFactory::Instantiate<EditPresenter>();
    if (editor) {
        editor->AskConfirmBack = IsVideoExt(file) && NeedsSmallerVideo(file);
        editor->MediaFile = std::move(medium);
        editor->PreConditionFromScheme.hashTag = hashTag;
        editor->Place = "gallery";
    }
    opened(editor);
}

PopupBase<std::string>* EditPresenter::OpenShot(const QuveloCameraController::Shot& shot) {
    auto* editor = TemplateFactory::Instantiate<EditPresenter>();
    if (!editor) return nullptr;
    editor->MediaFile = shot.media;
    editor->Members = shot.members;
    editor->PreConditionFromScheme = shot.former;
    editor->PreConditionFromScheme.analytics = shot.analytics;
    editor->PreConditionFromScheme.BoothContent.reset();
    editor->Place = shot.place;
    return editor;
}

EditPresenter* EditPresenter::OpenBooth(const QuveloBoothContent& booth,
                                        std::vector<QuveloPhotoBoothCharacter> members,
                                        const std::string& hashTag) {
    auto* editor = TemplateFactory::Instantiate<EditPresenter>();
    if (!editor) return nullptr;
    // Until the booth stands; its shape counts.
    constexpr int width = 90;
    float shape = booth.aspectRatio > 0 ? booth.aspectRatio : 1;
    editor->MediaFile = engine::Make<engine::Texture>(width, int(float(width) / shape));
    editor->Members = std::move(members);
    editor->PreConditionFromScheme.BoothContent = booth;
    editor->PreConditionFromScheme.hashTag = hashTag;
    editor->Place = "booths";
    return editor;
}

void EditPresenter::OnChangedSticker() {
    MediaFileEditor::OnChangedSticker();
    Object().GetOrAdd<DecoItemManager>().OnChangedDecoItems.Add(*this,
                                                                [this] { AskConfirmBack = true; });
    // After the manager, which knows the thing by then.
    DecoItemObserver::OnStartDecoModel().Add(
        *this, [this](engine::SceneObject& object, DecoModel::DecoType, const std::string&,
                      double seconds) { OnStartedDecoModel(object, seconds); });
    TimelineCellView::OnChangedTimelineState().Add(*this, [this] { AskConfirmBack = true; });
    Gestures().area = [this] { return PreviewOnScreen(); };
    Stage()->IsRunning = true;
    if (CurrentMode() == UiMode::OnBoothEditor) {
        Object().Get<DecoItemManager>()->IsBooth = true;
        Object().Get<BoothLoading>()->Begin([this] { ShowPreview(); });
    } else {
        SendAnalyticsData(std::holds_alternative<std::filesystem::path>(MediaFile),
                          BoothState::none);
        ShowPreview();
    }
    KivraAdapter::Get<IVideoController>()->Play();
    engine::Watch(
        *Stage(), [this] { return Gestures().Selected() != nullptr; },
        [this](bool isChosen) { deleteButton->SetActive(isChosen); });
}

// --- The picture -----------------------------------------------------------------------------------

void EditPresenter::ShowPreview() {
    previewImage->Object().SetActive(true);
    // The room, and the picture's size. While the screen closes, the last ones stay.
    auto sizes = [this] {
        const auto* render = KivraAdapter::Get<IRenderController>();
        if (render) previewImage->texture = render->ArCamera().target;
        const auto& picture = previewImage->texture;
        Vector2 room = engine::UiRect::Find(*previewImage->Object().Parent())->Size();
        return engine::Vector4(room, picture->Width(), picture->Height());
    };
    engine::Watch(*Stage(), sizes, [this](engine::Vector4 now) {
        previewImage->Rect().SetSize(Vector2(now.z, now.w) *
                                     std::min(now.x / now.z, now.y / now.w));
    });
}

engine::Rect EditPresenter::PreviewOnScreen() const {
    Vector2 half = previewImage->Rect().Size() / 2.0F;
    engine::SceneObject& object = previewImage->Object();
    // On a canvas over the screen a place is a pixel.
    Vector2 from(object.PointToWorld({-half, 0}));
    Vector2 to(object.PointToWorld({half, 0}));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

/// A photo gets time as soon as something moves on it; at first a third of that is shown. In a booth ten seconds are enough.
void EditPresenter::OnStartedDecoModel(engine::SceneObject& object, double seconds) {
    AskConfirmBack = true;
    auto* video = KivraAdapter::Get<IVideoController>();
    if (seconds > 0 && DecoItemManager::Find(object) && video->Duration() <= 0) {
        constexpr double inBooth = 10;
        constexpr double share = 0.33;
        bool isBooth = CurrentMode() == UiMode::OnBoothEditor;
        video->SetDuration(isBooth ? inBooth : DecoItem::LongestLine);
        if (!isBooth) video->trim = {0, DecoItem::LongestLine * share};
        video->Play();
        Toast::Show(Toast::Type::Info, Localization::Get("CC_TOAST_VIDEOEDIT"));
    }
    Gestures().Select(&object);
}

// --- Tools -----------------------------------------------------------------------------------------

void EditPresenter::OnBackKeyDown() {
    if (IsTouchable() && timeline->CloseTool()) return;
    MediaFileEditor::OnBackKeyDown();
}

void EditPresenter::OnTrimming() { timeline->OpenTool(DecoModel::DecoType::Trimming); }
void EditPresenter::OnSticker() {
    if (timeline->OpenTool(DecoModel::DecoType::ImageSticker)) return;
    (*IDecorationPopups::Installed)->OpenSticker();
}
void EditPresenter::OnMusic() {
    if (timeline->OpenTool(DecoModel::DecoType::Music)) return;
    (*IDecorationPopups::Installed)->OpenMusic();
}
void EditPresenter::OnFilter() { (*IDecorationPopups::Installed)->OpenFilter(); }
void EditPresenter::OnBackground() { (*IDecorationPopups::Installed)->OpenBackground(); }

/// A new text, or the chosen one.
void EditPresenter::OnText() {
    if (timeline->OpenTool(DecoModel::DecoType::TextSticker)) return;
    ContentTransformBase* chosen = Gestures().Selected();
    engine::Ref<SubtitleInfo> text(chosen ? chosen->Object().Get<SubtitleInfo>() : nullptr);
    if (auto* popup = OpenSubPopup<DecoSubtitlesPresenter>()) popup->editingInfo = text;
}

/// New ones, or the chosen ones.
void EditPresenter::OnCharacter() {
    if (timeline->OpenTool(DecoModel::DecoType::Character)) return;
    ContentTransformBase* chosen = Gestures().Selected();
    bool isAvatar = chosen && chosen->Object().Get<PlacedAvatars>();
    OpenCharacterPopup(isAvatar ? &chosen->Object() : nullptr);
}

void EditPresenter::OnBorder() {
    auto* popup = OpenSubPopup<DecoBorderPresenter>();
    if (!popup) return;
    popup->controller = Stage();
    popup->OnChangedRatio.Add(*this, [this] { AnalyticsRatioChanged = true; });
}

void EditPresenter::OnVolume() { OpenSubPopup<DecoVolumePresenter>(); }

void EditPresenter::OnDelete() {
    Gestures().Delete();
    AskConfirmBack = true;
}
