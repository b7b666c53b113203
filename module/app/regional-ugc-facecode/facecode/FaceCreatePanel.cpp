/*
 * Stores the face that the main avatar wears now, under a name and a few words, as one that is
 * kept or submitted. OnStart wires the fields and the colour list and starts LoadPostures, whose
 * picture and backdrop never enter the request. Submit starts Publish, which copies the look, lets
 * FindSent see whether an earlier request without an answer arrived after all, and calls Send only
 * if none did. unanswered_ and former_ carry what FindSent needs from one attempt to the next,
 * while posing_ and publishing_ keep a second tap from starting the same work twice.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCreatePanel.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Model.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/camera/screen/CameraConst.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/regional-ugc-facecode/facecode/DecoFaceCodeContentsPresenter.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"
#include "module/app/regional-vlog/film/VlogBoothRenderer.h"
#include "module/app/regional-vlog/service/RegionalService.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCreatePanel, "QuveloHesparo.FaceCreatePanel", boothImage,
                 backdrop, colors, colorCellTemplate, colorPicker, nameField, nameLength,
                 description, descriptionLength, publishes, submitText)
ENGINE_CALLS(QuveloHesparo::FaceCreatePanel, ChoosePosture, Submit)

using engine::Text;

namespace QuveloHesparo {

namespace {
constexpr size_t longestName = 10;
constexpr size_t longestDescription = 40;

std::string Count(const std::string& text, size_t most) {
    return std::to_string(Text::Units(text)) + "/" + std::to_string(most);
}

}  // namespace

void FaceCreatePanel::OnStart() {
    PopupBase::OnStart();
    FaceCodeController::Tell("facecode.post");
    const auto* faces = FaceCodeController::Instance();
    // Hidden for whoever isn't a creator; Publish takes a hidden toggle for an unticked one.
    publishes->Object().SetActive(faces && faces->IsCreator);
    FollowTexts();
    InitColor();
    posing_ = Start(LoadPostures());
}

// --- What it is called -----------------------------------------------------------------------------

void FaceCreatePanel::FollowTexts() {
    nameField->limit = int(longestName);
    nameField->changed.Add(*this, [this](const std::string&) { ShowName(); });
    nameField->ended.Add(*this, [this](const std::string& text) {
        // A name of blanks becomes empty here, and ShowName follows by hand because the silent
        // change tells nobody.
        nameField->SetSilently(Text::Trim(text));
        ShowName();
    });
    ShowName();
    description->limit = int(longestDescription);
    auto showDescription = [this](const std::string& text) {
        constexpr engine::Color normal{122 / 255.0F, 122 / 255.0F, 134 / 255.0F, 1};
        constexpr engine::Color full{246 / 255.0F, 0, 0, 1};
        descriptionLength->text = Count(text, longestDescription);
        // Grey up to 39 units, red from the 40th, when no more fit.
        descriptionLength->color = Text::Units(text) < longestDescription ? normal : full;
    };
    description->changed.Add(*this, showDescription);
    showDescription("");
}

bool FaceCreatePanel::HasName() const {
    size_t length = Text::Units(nameField->Text());
    return length >= 1 && length <= longestName;
}

bool FaceCreatePanel::HasUnsavedWork() const {
    return !nameField->Text().empty() || !description->Text().empty();
}

void FaceCreatePanel::ShowName() {
    constexpr float pale = 100 / 255.0F;
    nameLength->text = Count(nameField->Text(), longestName);
    // It only turns pale: a tap still goes through, and Send then asks for a name.
    submitText->color = {1, 1, 1, HasName() ? 1 : pale};
}

// --- Keeping it ------------------------------------------------------------------------------------

void FaceCreatePanel::Submit() {
    if (publishing_.Done()) publishing_ = Start(Publish());
}

// The first attempt only notes the faces that are there, say 4 and 7, in former_. If its request
// then gets no answer, the next attempt finds 9 in the list, which must have come since, and
// compares it with what was sent.
engine::RoutineOf<std::optional<std::string>> FaceCreatePanel::FindSent(Wish wish) {
    constexpr int32_t deleted = 3;
    // A copy, because sent points into it across the waits below.
    const std::vector<Wish> unanswered = unanswered_;
    // Without a name nothing is sent, and once former_ is known only unanswered wishes are worth a
    // request.
    if (!HasName() || (former_ && unanswered.empty())) co_return "";
    auto mine = co_await DovServiceManager::GetFaceMyListRequest();
    if (!mine) co_return std::nullopt;
    // It has to be taken before the first Send: later the face sent from here would count as an
    // old one.
    if (!former_) {
        former_.emplace();
        for (const FaceMetaData& each : mine->records) former_->insert(each.faceId);
    }
    for (const FaceMetaData& each : mine->records) {
        if (former_->contains(each.faceId)) continue;
        // Statuses are compared only as 0 or not 0, since a submitted face may have moved on from
        // 1 to 2. Words are trimmed because Publish sends a blank for an empty description.
        auto sent = std::ranges::find_if(unanswered, [&each](const Wish& former) {
            // One that was to be kept isn't submitted.
            return each.faceName == former.name && (each.status == 0) == (former.status == 0) &&
                   Text::Trim(each.content) == Text::Trim(former.words);
        });
        if (sent == unanswered.end()) continue;
        // A list entry that fits by name and words may still be another face, so its stored data
        // decides.
        auto found = co_await DovServiceManager::GetFaceCodeInfoRequest(each.faceCode);
        if (!found && RegionalService::IsUnanswered(found.Error())) co_return std::nullopt;
        if (!found || found->json != sent->face) continue;
        if (*sent == wish) co_return each.faceCode;
        // The user has thought of another name.
        auto gone = co_await DovServiceManager::PostFaceUpdateStatusRequest(each.faceId, deleted);
        if (!gone && RegionalService::IsUnanswered(gone.Error())) co_return std::nullopt;
    }
    co_return "";
}

engine::RoutineOf<std::optional<std::string>> FaceCreatePanel::Send(Wish wish,
                                                                    Quvelo::QuveloMetadata look,
                                                                    engine::Image picture) {
    if (!co_await FaceCodeController::PublishFaceCodeCheck()) co_return std::nullopt;
    if (!co_await FaceCodeController::CheckCanPublish(FaceCodeFormat::GetFaceItemJson(look)))
        co_return std::nullopt;
    if (!HasName()) {
        Toast::Show(Toast::Type::Error, Localization::Get("FACECODE_NAME_FIRST"));
        co_return std::nullopt;
    }
    auto code = co_await DovServiceManager::PostFacePublishRequest(
        wish.name, wish.words, wish.status, look, std::move(picture));
    if (code) co_return std::move(*code);
    Toast::Show(Toast::Type::Error, Localization::Get("FACECODE_SAVE_FAILED"));
    // Nobody answered: the same button sends it again, unless it is there.
    const bool mayBeThere = RegionalService::IsUnanswered(code.Error());
    // The wish is kept as it was sent, as the user may edit the fields before the next tap. A
    // definite refusal closes the panel instead.
    mayBeThere ? unanswered_.push_back(std::move(wish)) : Close();
    co_return std::nullopt;
}

engine::Routine FaceCreatePanel::Publish() {
    constexpr int size = 512;
    engine::Ref<Quvelo::QuveloContext> avatar(MainAvatar::MainContext());
    if (!co_await Quvelo::PictureReady(avatar)) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
        co_return;
    }
    // As it is now, whatever happens meanwhile.
    Quvelo::QuveloMetadata look = avatar->Metadata.Clone();
    // Nothing is awaited between the copy and the picture, so both show the same look.
    engine::Image picture = AvatarPhotos::Profile(*avatar, size);
    auto loading = Loading::Create();
    int32_t status = publishes->Object().Active() && publishes->isOn ? 1 : 0;
    std::string words = description->Text().empty() ? " " : description->Text();
    const Wish wish{nameField->Text(), words, status, FaceCodeFormat::GetFaceJson(look)};
    auto code = co_await FindSent(wish);
    // Sending without knowing the list could store the same face twice.
    if (!code) co_return FaceCodeController::ShowNetworkError();
    if (code->empty()) code = co_await Send(wish, std::move(look), std::move(picture));
    if (!code) co_return;
    FaceCodeController::Tell("facecode.my", *code);
    if (auto* faces = FaceCodeController::Instance()) faces->RefreshMyRole();
    if (status == 1) {
        FaceCodeController::TellSubmitted("direct");
    } else {
        Toast::Show(Toast::Type::Success, Localization::Get("FACECODE_KEPT"));
    }
    Close();
}

// --- Backdrop --------------------------------------------------------------------------------------

void FaceCreatePanel::InitColor() {
    // Cell 0 opens the picker, so palette colour 2 stands in cell 1, colour 3 in cell 2 and so on.
    colorCells_.push_back({.Property = ColorSlot::ColorPickerSlot});
    // All but white and black, which come first.
    const auto& palette = CameraConst::BackgroundColors();
    for (size_t i = 2; i < palette.size(); ++i)
        colorCells_.push_back({ColorSlot::NormalSlot, palette[i]});
    colorPicker->SelectedColorChanged.Add(*this,
                                          [this](engine::Color color) { backdrop->color = color; });
    colors->SetDelegate(this);
    colors->SelectedIndexChanged.Add(*this, [this] { OnColorChosen(); });
    constexpr int first = 1;
    constexpr int last = 7;
    // Range leaves out its upper end, so this gives 1 to 7: never the picker in cell 0. Cell 7
    // needs a palette of at least 9 colours.
    colors->SetSelectedIndex(engine::Random::Range(first, last + 1));
}

void FaceCreatePanel::OnColorChosen() {
    int index = colors->SelectedIndex();
    // A tap on what is chosen: the picker opens again, a colour stays.
    if (index < 0) return colors->SetSelectedIndex(color_);
    if (index == 0) return OpenPicker();
    color_ = index;
    backdrop->color = colorCells_[size_t(index)].Color;
}

void FaceCreatePanel::OpenPicker() {
    // Opening it again would make a colour that is only being tried the one to return to.
    if (colorPicker->Active()) return;
    // The picker paints the backdrop while the user tries colours, so cancelling puts the former
    // one back. With color_ at 0 the list stays as it is, since choosing cell 0 would open the
    // picker again.
    auto cancel = [this, before = backdrop->color] {
        backdrop->color = before;
        if (color_ != 0) colors->SetSelectedIndex(color_);
    };
    colorPicker->Open(cancel, [this] { color_ = 0; }, backdrop->color);
}

void FaceCreatePanel::OnBackKeyDown() {
    // It is on its way: whoever left now would send it again.
    if (!publishing_.Done()) return;
    if (!colorPicker->Active()) return PopupBase::OnBackKeyDown();
    if (IsActive() && engine::Input::TakeBackKey()) colorPicker->Cancel();
}

int FaceCreatePanel::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return int(colorCells_.size());
}
Quvelo::UI::CollectionViewCell* FaceCreatePanel::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*colorCellTemplate);
    cell->SetData(colorCells_[size_t(dataIndex)]);
    return cell;
}

// --- Postures --------------------------------------------------------------------------------------

engine::Routine FaceCreatePanel::LoadPostures() {
    auto loading = Loading::Create();
    constexpr double patience = 30;
    auto booths = co_await Within(
        patience, QuveloBoothsExtension::FindContentsAsync(QuveloBoothContentVisibility::Booth));
    const auto* faces = FaceCodeController::Instance();
    if (!booths) co_return FaceCodeController::ShowNetworkError();
    if (booths->empty() || !faces) co_return;
    for (const QuveloBoothContent& booth : *booths) {
        if (std::ranges::count(faces->PostureList, booth.title) > 0)
            postures_.push_back(std::make_shared<const QuveloBoothContent>(booth));
    }
    // The first booth is shown even if it isn't in PostureList; if it fails, the panel goes on
    // without a picture.
    co_await Pose(std::make_shared<const QuveloBoothContent>(booths->front()));
}

void FaceCreatePanel::ChoosePosture() {
    if (posing_.Done()) posing_ = Start(AskForPosture());
}

engine::Routine FaceCreatePanel::AskForPosture() {
    auto* picker = TemplateFactory::Instantiate<DecoFaceCodeContentsPresenter>();
    if (!picker) co_return;
    picker->Contents = postures_;
    picker->Open();
    Booth chosen = co_await ResultOf(picker);
    if (!chosen) co_return;
    auto loading = Loading::Create();
    if (!co_await Pose(chosen)) co_return FaceCodeController::ShowNetworkError();
    // After a new posture a creator has to tick publishing again; a failed one leaves the toggle
    // alone.
    publishes->SetOn(false);
}

/// From where the camera stands, with another lens.
void FaceCreatePanel::LookAtHead(engine::Camera& camera, const Quvelo::QuveloContext& avatar) {
    constexpr float metres = 0.8F;
    const engine::SceneObject* head = avatar.Bone("head");
    // Without a head the booth's own view stays.
    if (!head) return;
    float distance = glm::length(head->Position() - camera.Object().Position());
    // Chosen so that 0.8 metres fill the view at the head's distance: from 2 metres it is 2 *
    // atan(0.2), about 22.6 degrees.
    camera.angle = glm::degrees(2 * std::atan(metres / 2 / distance));
    // The shift must be zero while the head is measured, or the old one would be counted in. A
    // head at (0.5, 0.7) gives (0, 0.2).
    camera.shift = {0, 0};
    camera.shift = engine::Vector2(camera.ToViewport(head->Position())) - 0.5F;
}

/// It stands still: it is drawn once, without what stands around it.
engine::RoutineOf<bool> FaceCreatePanel::Pose(Booth booth) {
    auto made = co_await VlogBoothRenderer::RenderBooth({.booth = std::move(booth)});
    Quvelo::QuveloBooth* posed = made ? (*made)->Booth() : nullptr;
    // Returns before posed_ is replaced, so the former picture stays.
    if (!posed || !posed->MainCamera() || !posed->Avatar(0)) co_return false;
    posed_ = std::move(*made);
    posed->ShowAt(0);
    engine::Camera& camera = *posed->MainCamera();
    LookAtHead(camera, *posed->Avatar(0));
    // Transparent, so that the backdrop's colour shows behind the avatar.
    camera.background = {0, 0, 0, 0};
    for (auto* thing : posed->Object().GetAllBelow<engine::Model>()) thing->SetEnabled(false);
    camera.DrawNow();
    // Only after drawing: the stage isn't needed any more, the picture keeps that one frame.
    posed_->Stage()->SetActive(false);
    boothImage->texture = posed_->Picture();
    boothImage->color = {1, 1, 1, 1};
    co_return true;
}

}  // namespace QuveloHesparo
