/*
 * Runs the editing screen: it opens for a gallery file, a camera shot or a booth, lays out the
 * preview above the tools, and tracks whether the user would lose changes. The static openers fill
 * a new editor and leave opening it to the caller. Once the stage is there, OnChangedSticker
 * connects the listeners, whose order matters, and then ShowPreview sets up watches that keep the
 * layout right. Tools lead to the timeline or to a popup, and what they apply ends in
 * AskConfirmBack, which makes leaving ask first.
 */
#include "module/app/media-editor/editor/EditPresenter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "engine/world/World.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/PlacedAvatars.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/media-editor/panels/DecoBorderPresenter.h"
#include "module/app/media-editor/panels/DecoSubtitlesPresenter.h"
#include "module/app/media-editor/panels/DecoVolumePresenter.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(EditPresenter, "EditPresenter", room, previewImage, deleteButton, musicTool,
                 timeline)
ENGINE_CALLS(EditPresenter, OnTrimming, OnSticker, OnText, OnMusic, OnCharacter, OnFilter,
             OnBackground, OnBorder, OnVolume, OnDelete)

using engine::Vector2;

namespace {

// The proxies reach the editor through these two hooks, filled at program start; a booth wish is
// unpacked here into the arguments of OpenBooth.
const engine::AtStart install([] {
    *NativeProxyARCamera::Gallery = EditPresenter::OpenGallery;
    *NativeProxyBoothEditor::Editor = [](const NativeProxyBoothEditor::Wish& wish) -> Popup* {
        return EditPresenter::OpenBooth(wish.content, wish.characters, wish.hashTag);
    };
});

}  // namespace

// --- Opening ---------------------------------------------------------------------------------------

engine::Routine EditPresenter::TellAndGiveUp(std::string key, std::function<void(Popup*)> opened) {
    // Key and callback are taken by value, because they have to outlast the caller while the
    // message stands.
    co_await MessageBox::Ask("", Localization::Get(key), Localization::OK());
    opened(nullptr);
}

// A good file calls back before this returns, a bad one only after its message is closed, so
// callers have to cope with both. A missing template gives null at once.
void EditPresenter::OpenGallery(const std::string& file, const std::string& hashTag,
                                std::function<void(Popup*)> opened) {
    std::string fault = CheckMediaValidation(file);
    KIVRA::Media medium = std::filesystem::path(file);
    // A photo is decoded here, so a damaged one never gets an editor. A video stays a path, and
    // whether it plays shows only after opening.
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
    // The former state is copied whole first; analytics set before it would be overwritten. The
    // booth is taken out, as that field is what OpenBooth fills for an editor of booths.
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

// Connects the editor with its stage, gestures and timeline. Listeners to the same event are added
// around the item manager on purpose: time is given before it, selecting happens after it.
void EditPresenter::OnChangedSticker() {
    MediaFileEditor::OnChangedSticker();
    // Before the manager, which asks how much time there is.
    DecoItemObserver::OnStartDecoModel().Add(
        *this, [this](engine::SceneObject&, DecoModel::DecoType, const std::string&,
                      double seconds) { GiveTimeFor(seconds); });
    Object().GetOrAdd<DecoItemManager>().OnChangedDecoItems.Add(*this,
                                                                [this] { AskConfirmBack = true; });
    // After the manager, which knows the thing by then.
    DecoItemObserver::OnStartDecoModel().Add(
        *this, [this](engine::SceneObject& object, DecoModel::DecoType, const std::string&,
                      double) { Gestures().Select(&object); });
    // Not by rows of other screens, as where music is cut.
    TimelineCellView::OnChangedTimelineState().Add(*this, [this] {
        if (IsTop()) AskConfirmBack = true;
    });
    // A photo alone, without tools.
    Gestures().onNothingHit.Add(*this, [this] {
        // Full screen is asked first, so the next tap leads out again by the same listener that
        // led in.
        if (CurrentMode() == UiMode::OnFullScreen) return BackToPrevMode();
        bool isPhoto = KivraAdapter::Get<IVideoController>()->Duration() <= 0;
        if (isPhoto && CurrentMode() != UiMode::OnBoothEditor) SetMode(UiMode::OnFullScreen);
    });
    Gestures().area = [this] { return PreviewOnScreen(); };
    ConnectGuides();
    Stage()->IsRunning = true;
    if (CurrentMode() == UiMode::OnBoothEditor) {
        // The manager has to know that it serves a booth before the booth loads. The preview waits
        // for Begin's callback here, while a photo or film shows at once below.
        Object().Get<DecoItemManager>()->IsBooth = true;
        Object().Get<BoothLoading>()->Begin([this] { ShowPreview(); });
    } else {
        Stage()->SetFrame({.ratio = "Original", .colorId = ColorId::ConvertToBgId({1, 1, 1, 1})});
        // That is no change of the user's.
        KivraAdapter::Get<IRenderController>()->HasRenderDirty = false;
        SendAnalyticsData(std::holds_alternative<std::filesystem::path>(MediaFile),
                          BoothState::none);
        ShowPreview();
        double seconds = KivraAdapter::Get<IVideoController>()->Duration();
        // No duration means a photo, which gets the hint about decorating. A film gets the one
        // about cutting, unless it is longer than a line may be.
        guideBox->ShowIfNeed(seconds <= 0                      ? Decorating
                             : seconds > DecoItem::LongestLine ? LongVideos
                                                               : Cutting);
    }
    KivraAdapter::Get<IVideoController>()->Play();
    Gestures().onTapped.Add(*this, [this](engine::SceneObject& thing) { ChangeTapped(thing); });
    // The watch notices a new selection after the tap that made it, so ChangeTapped still finds
    // the earlier choice in `chosen_`. That is how a first tap selects and a second one edits.
    engine::Watch(
        *Stage(), [this] { return Gestures().Selected(); },
        [this](ContentTransformBase* chosen) {
            chosen_ = chosen ? &chosen->Object() : nullptr;
            // Without its booth there would be nothing to edit.
            deleteButton->SetActive(chosen && chosen->Space() != ContentSpace::BoothSpace);
        });
}

// Hints that follow from what the user does in the timeline. Booths are led to the volumes after
// music and get no hint about cutting.
void EditPresenter::ConnectGuides() {
    bool isBooth = CurrentMode() == UiMode::OnBoothEditor;
    timeline->OnToolClosed.Add(*this, [this, isBooth](DecoModel::DecoType tool) {
        if (tool != DecoModel::DecoType::Music) return;
        // The tools are covered by the timeline's hint else.
        guideBox->SetTarget(Decorating, timeline->videoStatusBar->Object());
        guideBox->ShowIfNeed(isBooth ? Volumes : Decorating);
    });
    timeline->OnCuttingTaught.Add(*this, [this, isBooth] {
        if (!isBooth) guideBox->ShowIfNeed(Cutting);
    });
}

// --- The picture -----------------------------------------------------------------------------------

/// Above whatever stands below. When the phone lies on its side, that stands at the right: what is beside it is larger
/// then, but seldom on a tablet.
engine::Vector4 EditPresenter::RoomMargins() const {
    constexpr float gap = 16;
    constexpr float column = 750;
    constexpr float navigation = 116;
    if (CurrentMode() == UiMode::OnFullScreen) return {};
    // Timeline and sheet overlap instead of standing on each other, so the higher one counts. With
    // a timeline of 300 and a sheet of 500 the margins are 0, 516, 0 and 16, in the order left,
    // bottom, right, top.
    float below = std::max(timeline->Height(), SheetHeight());
    bool isAlone = !CurrentPopup() && !timeline->HasTool();
    const engine::Vector4 above{0, below + gap, 0, isAlone ? navigation : gap};
    if (UprightLook::IsUpright(Object())) return above;
    const engine::Vector4 beside{gap, gap, column + gap, gap};
    const Vector2 all = engine::UiRect::Find(*room->Parent())->Size();
    // The margins are judged by how large the picture could become between them, not by area,
    // since a tall picture gains nothing from mere width.
    auto scale = [&](const engine::Vector4& margins) {
        return ScaleInto(all - Vector2(margins.x + margins.z, margins.y + margins.w));
    };
    // On 1600 by 1000 with a sheet of 500, a picture of 300 by 400 could grow 2.42 times beside
    // the column but only 1.17 times above the sheet, so it goes beside.
    return scale(beside) >= scale(above) ? beside : above;
}

/// Of the open popup; 0 without one.
float EditPresenter::SheetHeight() const {
    const auto* sheet = CurrentPopup() ? CurrentPopup()->Object().Child("Sheet") : nullptr;
    const auto* rect = sheet ? engine::UiRect::Find(*sheet) : nullptr;
    // The offset makes a sheet count as far as it has slid in: 500 high at -200 takes up 300.
    return rect ? rect->Height() + rect->Position().y : 0;
}

Vector2 EditPresenter::PictureSize() const {
    const auto& picture = previewImage->texture;
    // Without a picture the size is 1 by 1, never 0, because ScaleInto divides by it.
    return picture ? Vector2(picture->Width(), picture->Height()) : Vector2(1, 1);
}

float EditPresenter::ScaleInto(Vector2 space) const {
    const Vector2 size = PictureSize();
    // The smaller ratio lets the whole picture fit: 300 by 400 in a space of 600 by 600 gives the
    // smaller of 2 and 1.5, so 450 by 600.
    return std::min(space.x / size.x, space.y / size.y);
}

// Layout is a chain of watches: timeline and popups change the margins, these change the room, and
// the room changes the picture. Nothing else has to ask for a new layout when a sheet moves or the
// phone turns.
void EditPresenter::ShowPreview() {
    previewImage->Object().SetActive(true);
    engine::Watch(
        *Stage(), [this] { return RoomMargins(); },
        [this](engine::Vector4 margins) { engine::UiRect::Of(*room).Fill(margins); });
    engine::Watch(
        *Stage(),
        [this] { return IsTop() && CurrentMode() != UiMode::OnRecording && !timeline->HasTool(); },
        [this](bool isAlone) {
            SetTopNavigationVisible(isAlone);
            Gestures().UseTrash = isAlone;
        });
    // On a tablet half a line would look out above a sheet.
    auto isCovered = [this] {
        const float line = engine::UiRect::Find(timeline->videoStatusBar->Object())->Height();
        // With a timeline of 540, a sheet of 500 and a line of 80, just 40 of the line would show,
        // so the panel is faded out. A sheet higher than the timeline covers it as well.
        return SheetHeight() > 0 && timeline->Height() - SheetHeight() < line;
    };
    engine::Watch(*Stage(), isCovered, [this](bool isCovered) {
        timeline->panel->GetOrAdd<engine::Fade>().alpha = isCovered ? 0 : 1;
    });
    // The room, and the picture's size. While the screen closes, the last ones stay.
    auto sizes = [this] {
        const auto* render = KivraAdapter::Get<IRenderController>();
        if (render) previewImage->texture = render->ArCamera().target;
        const Vector2 picture = PictureSize();
        // Room and picture are watched as one value, so a change of either one resizes the
        // preview.
        return engine::Vector4(engine::UiRect::Find(*room)->Size(), picture.x, picture.y);
    };
    engine::Watch(*Stage(), sizes, [this](engine::Vector4 now) {
        previewImage->Rect().SetSize(PictureSize() * ScaleInto({now.x, now.y}));
    });
}

engine::Rect EditPresenter::PreviewOnScreen() const {
    Vector2 half = previewImage->Rect().Size() / 2.0F;
    engine::SceneObject& object = previewImage->Object();
    // On a canvas over the screen a place is a pixel.
    Vector2 from(object.PointToWorld({-half, 0}));
    // Two opposite corners are turned into screen places and subtracted, which takes in whatever
    // scale the canvas has.
    Vector2 to(object.PointToWorld({half, 0}));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

/// A photo becomes a film as soon as something moves on it: of a minute the first third, unless the user wants more.
void EditPresenter::GiveTimeFor(double seconds) {
    AskConfirmBack = true;
    auto* video = KivraAdapter::Get<IVideoController>();
    // A still thing has changed the edit, as noted above, but needs no time. A film keeps the
    // length it has, and an editor with SaveInstead stays with a picture.
    if (seconds <= 0 || video->Duration() > 0 || SaveInstead) return;
    constexpr double boothSeconds = 10;
    constexpr double share = 0.33;
    bool isBooth = CurrentMode() == UiMode::OnBoothEditor;
    video->SetDuration(isBooth ? boothSeconds : DecoItem::LongestLine);
    // With a LongestLine of 60 seconds the trim ends at 60 * 0.33 = 19.8. A booth keeps its ten
    // seconds untrimmed.
    if (!isBooth) video->trim = {0, DecoItem::LongestLine * share};
    video->Play();
    Toast::Show(Toast::Type::Info, Localization::Get("CC_TOAST_VIDEOEDIT"));
}

// --- Tools -----------------------------------------------------------------------------------------

/// What was applied there has changed the edit, also when it can only be heard.
void EditPresenter::AddPopup(Popup& popup) {
    MediaFileEditor::AddPopup(popup);
    popup.OnPopupClosing()->Add(*this, [this, &popup] {
        const auto* applied = dynamic_cast<DecoPopup*>(&popup);
        // A popup left without applying has no result and mustn't make leaving ask. Other kinds of
        // popups don't count either.
        if (!applied || !applied->HasResult()) return;
        AskConfirmBack = true;
        // A row tells the new text.
        Object().Get<DecoItemManager>()->OnListed.Raise(false);
    });
}

void EditPresenter::OnBackKeyDown() {
    // An open tool uses up the key press; the screen itself reacts to the next one. While the
    // screen can't be touched, the base class decides.
    if (IsTouchable() && timeline->CloseTool()) return;
    MediaFileEditor::OnBackKeyDown();
}

void EditPresenter::OnTrimming() { timeline->OpenTool(DecoModel::DecoType::Trimming); }
void EditPresenter::OnSticker() {
    // The timeline answers true when it has opened its own tool for this kind. The popup is for
    // the other case, and the same goes for text, music and avatars.
    if (timeline->OpenTool(DecoModel::DecoType::ImageSticker)) return;
    (*IDecorationPopups::Installed)->OpenSticker();
}
void EditPresenter::OnMusic() {
    if (timeline->OpenTool(DecoModel::DecoType::Music)) return;
    (*IDecorationPopups::Installed)->OpenMusic();
}
void EditPresenter::OnFilter() {
    // Playback goes back to the start only if the popup really opened; a press that doesn't count
    // leaves the clock alone.
    if ((*IDecorationPopups::Installed)->OpenFilter()) timeline->Rewind();
}
void EditPresenter::OnBackground() {
    Popup* popup = (*IDecorationPopups::Installed)->OpenBackground();
    if (!popup) return;
    timeline->Rewind();
    MakeRoomForBackground(*popup);
}

/// A medium that fills its frame would hide it.
void EditPresenter::MakeRoomForBackground(Popup& popup) {
    constexpr float smaller = -20;
    const EditFrame before = Stage()->Frame();
    // A booth has no medium that could hide the background, and a frame the user has already
    // scaled is left as it is.
    if (Stage()->HasBooth() || before.scale != 0) return;
    // Transparent and the camera's own background both read as an empty id: neither needs room
    // around the medium.
    auto seen = [] {
        Backdrop now = KivraAdapter::Get<IBgController>()->Background();
        bool isNone = now.IsTransparent() || now.id == DecoPopupColorTabPresenter::CameraBg;
        return isNone ? "" : now.id;
    };
    // What was there at opening is remembered, so coming back to it, or to none, restores the
    // frame from before. The first look is skipped, as nothing has been chosen yet.
    engine::Watch(
        popup, seen,
        [this, before, former = seen()](const std::string& id) {
            // It starts from the old frame each time, not from the present one, so trying several
            // backgrounds doesn't shrink the medium again and again.
            EditFrame frame = before;
            if (!id.empty() && id != former) frame.scale = smaller;
            if (!Stage() || Stage()->Frame() == frame) return;
            // The background itself is the change; its room follows, also once that was taken back.
            bool& isChanged = KivraAdapter::Get<IRenderController>()->HasRenderDirty;
            const bool wasChanged = isChanged;
            Stage()->SetFrame(frame);
            isChanged = wasChanged;
        },
        engine::First::Skip);
}

void EditPresenter::OnText() {
    // The hint goes in either case, whether the timeline or the popup takes over.
    guideBox->CloseGuide(Decorating);
    if (timeline->OpenTool(DecoModel::DecoType::TextSticker)) return;
    (*IDecorationPopups::Installed)->OpenText();
}
void EditPresenter::OnCharacter() {
    guideBox->CloseGuide(Decorating);
    if (!timeline->OpenTool(DecoModel::DecoType::Character)) OpenCharacterPopup();
}

/// Avatars on a photo at once, the chosen thing with the next tap.
void EditPresenter::ChangeTapped(engine::SceneObject& thing) {
    bool isPhoto = KivraAdapter::Get<IVideoController>()->Duration() <= 0;
    bool isAvatar = thing.Get<PlacedAvatars>();
    // An avatar on a photo passes at the first tap; other things, and avatars in a film, pass when
    // they were selected before this tap.
    if (chosen_.Get() != &thing && !(isAvatar && isPhoto)) return;
    if (isAvatar) return OpenCharacterPopup(&thing);
    auto* text = thing.Get<SubtitleInfo>();
    // Things without a text, such as stickers, open nothing here.
    auto* popup = text ? OpenSubPopup<DecoSubtitlesPresenter>() : nullptr;
    if (popup) popup->editingInfo = text;
}

void EditPresenter::OnBorder() {
    auto* popup = OpenSubPopup<DecoBorderPresenter>();
    if (!popup) return;
    popup->controller = Stage();
    popup->isBooth = popup->useTransparentSlot = CurrentMode() == UiMode::OnBoothEditor;
    // Profile pictures are square.
    popup->keepsShape = bool(SaveInstead);
    popup->OnChangedRatio.Add(*this, [this] { AnalyticsRatioChanged = true; });
    // The medium alone is framed.
    Stage()->SetActiveAllItems(false);
    // The items come back on closing, however the popup is left. Hidden for good, they would be
    // missing from the edit.
    popup->OnPopupClosing()->Add(*Stage(), [this] { Stage()->SetActiveAllItems(true); });
}

void EditPresenter::OnVolume() {
    if (OpenSubPopup<DecoVolumePresenter>()) timeline->Rewind();
}

void EditPresenter::OnDelete() {
    // Gestures know what is selected and remove it; the flag is raised here, so leaving asks
    // afterwards.
    Gestures().Delete();
    AskConfirmBack = true;
}
