/*
 * Lets the user pose the avatar before a camera of its own, lay a background and stickers around
 * it, and send the result as a picture with its description. Begin waits for the avatar, builds
 * the Stage and loads the catalogue; from then on taps and sliders change the staged avatar and
 * the placed pictures, and Description reads them back into one sticker. OnClosing drops stage_,
 * so a routine that goes on to the avatar after a wait has to ask for stage_ first. OnSave draws
 * the artwork, lets FindSent look for an earlier upload that got no answer, and uploads.
 */
#include "module/app/studio/emoji/EmojiCreateController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloStickers.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Assets/AssetFailure.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/lists/FitColumns.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/body/StateStores.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/QUVELO/wardrobe/ForeignAsset.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/popup/MayUse.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/emoji/EmojiFacialCaptureController.h"
#include "module/app/studio/emoji/EmojiSaveController.h"
#include "module/app/studio/preview/QuveloCamera.h"

ENGINE_COMPONENT(EmojiCreateController, "EmojiCreateController", DistanceSlider, RotationSlider,
                 previewImage, backgroundImage, foregroundPanel, stickerTransform, saveController,
                 collectionView, cellTemplate, poseCellTemplate, categories, faceTrackingButton)
ENGINE_CALLS(EmojiCreateController, Save, FitCharacterPosition, ShowFacialCapture)

using engine::Vector3;
using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;
using Quvelo::QuveloSticker;
using AssetType = QuveloAssetRequest::AssetType;
using namespace Quvelo::Services;

namespace {

/// "EMOJI_FACIAL_01" is "facial"; "" for what isn't meant for stickers.
std::string CategoryOf(std::string_view id) {
    // "EMOJI_BACKGROUND_02" loses its prefix, and what stands before the next '_' becomes
    // "background". Without another '_' the whole rest counts, as find then gives npos.
    constexpr std::string_view emoji = "EMOJI_";
    if (id.starts_with("POSE_")) return "pose";
    if (!id.starts_with(emoji)) return "";
    id.remove_prefix(emoji.size());
    return engine::Text::Lower(id.substr(0, id.find('_')));
}

// The path is taken by value, since the routine still needs it after the caller has gone on. An
// empty path and a failed load both give null.
engine::RoutineOf<engine::Shared<engine::Texture>> LoadPicture(std::string path) {
    if (path.empty()) co_return nullptr;
    auto loaded = co_await Quvelo::ForeignAsset::Load(path, AssetType::Texture);
    co_return loaded ? loaded->Get<engine::Texture>() : nullptr;
}

/// On tablets the picture is smaller, so that its controls have their place below it or beside it. `Sheet` ends where the
/// template says, less by what the picture gives.
void FitSheet(engine::UiRect& picture, engine::UiRect& sheet) {
    constexpr float leastSheet = 430;
    const engine::Vector2 all = engine::UiRect::Find(*sheet.Object().Parent())->Size();
    const bool isUpright = all.y > all.x;
    const float before = isUpright ? 112 : 120;
    const float gap = isUpright ? 24 : 40;
    const float side = picture.Width();
    const float length = isUpright ? all.y : all.x;
    // The picture shrinks until the sheet has its 430, but never below 0.3 and never grows.
    // Upright with a height of 1024 and a side of 600, (1024 - 112 - 24 - 430) / 600 is about
    // 0.76; edge is then 112 + 458 + 24 = 594, which leaves exactly 430. With a height of 1400 the
    // scale stops at 1 and the sheet gets 664.
    const float scale = std::clamp((length - before - gap - leastSheet) / side, 0.3F, 1.0F);
    picture.Object().SetLocalScale(engine::Vector3(scale));
    const float edge = before + side * scale + gap;
    sheet.Fill(isUpright ? engine::Vector4(0, 0, 0, edge) : engine::Vector4(edge, 0, 0, 0));
}

}  // namespace

/// The user's avatar before a camera of its own, posed by hand. In the end all is as it was.
class EmojiCreateController::Stage {
public:
    explicit Stage(QuveloContext& avatar)
        : avatar_(avatar),
          place_(avatar.Object(), true),
          expression_(avatar.FacialExpression()),
          animator_(*avatar.Animator(), true) {
        // The initialisers above have already kept place, expression and animator, so the changes
        // start only here.
        MakeEye(avatar);
        // At ease, and from here on still.
        avatar.Animator()->graph = AvatarPhotos::GraphAt({});
        // Evaluated once by hand, because the animator is switched off next and wouldn't bring the
        // body into this pose any more.
        avatar.Animator()->Evaluate(0);
        avatar.Animator()->SetEnabled(false);
        // Whoever measures the avatar would put it at ease again.
        avatar.Animator()->graph = nullptr;
        avatar.ApplyFacialExpressions({});
    }
    ~Stage() {
        // The avatar or the camera may be gone before the stage is, so each is asked for first.
        if (avatar_) avatar_->Animator()->SetEnabled(true);
        if (avatar_) avatar_->SetFacialExpression(std::move(expression_));
        if (eye_) engine::Destroy(*eye_);
    }
    Stage(const Stage&) = delete;

    QuveloContext& Avatar() const { return *avatar_; }
    engine::Camera& Camera() const { return *eye_->Get<engine::Camera>(); }

private:
    /// As finished stickers show it.
    void MakeEye(QuveloContext& avatar) {
        constexpr float above = 0.15F;
        Vector3 position = QuveloSticker::DefaultCameraPosition;
        // Only the height follows the avatar: with the head at 1.4 the camera stands at 1.55. The
        // rest of the position is the sticker default.
        position.y = Quvelo::QuveloDeformationSnapshot(avatar)
                         .GetTransform(engine::HumanBone::Head)
                         ->Position()
                         .y +
                     above;
        eye_ = MainAvatar::InitializeQuveloCamera(avatar, nullptr, false);
        // Both components go before the camera is placed and set up below, so that neither is left
        // to work on it.
        DestroyNow(*eye_->Get<QuveloCamera>());
        DestroyNow(*eye_->Get<Quvelo::QuveloRoomRenderer>());
        eye_->SetPosition(position);
        eye_->SetAngles(QuveloSticker::DefaultCameraAngles);
        Camera().clearing = engine::Clearing::Color;
        // With alpha 0 the target stays transparent around the avatar.
        Camera().background = {0, 0, 0, 0};
        Camera().angle = 45;
    }

    // The order of the members matters: awake_ is built first and destroyed last, so it spans the
    // whole time in which the others keep and give back the avatar's state.
    MainAvatar::MainContextHold awake_;
    engine::Ref<QuveloContext> avatar_;
    Quvelo::TransformStore place_;
    QuveloContext::Expression expression_;
    Quvelo::AnimatorStore animator_;
    engine::Ref<engine::SceneObject> eye_;
};

// Constructor and destructor stand here, below Stage, because stage_ can only destroy it where the
// type is complete.
EmojiCreateController::EmojiCreateController() = default;
EmojiCreateController::~EmojiCreateController() = default;

// --- Its life --------------------------------------------------------------------------------------

void EmojiCreateController::OnStart() {
    PopupBase::OnStart();
    faceTrackingButton->SetActive(ARKitFaceTracker::IsSupported());
    // Both templates stay hidden; GetCellView switches on the cells it hands out.
    cellTemplate->Object().SetActive(false);
    poseCellTemplate->Object().SetActive(false);
    collectionView->SetDelegate(this);
    collectionView->SelectedIndexChanged.Add(*this, [this] {
        // No selection is -1, which as size_t is larger than any size, so the reset below does
        // nothing if it is reported here again.
        auto index = size_t(collectionView->SelectedIndex());
        if (index >= Contents().size()) return;
        OnSelectContent(Contents()[index]);
        collectionView->SetSelectedIndex(-1);  // so that another tap chooses it again
    });
    for (auto* category : categories->GetAllBelow<QuveloContentCategory>()) {
        category->Object().Get<engine::Toggle>()->changed.Add(*this, [this, category](bool isOn) {
            if (isOn) ShowCategory(category->rawCategory);
        });
    }
    DistanceSlider->changed.Add(*this, [this](float value) { UpdateZDistance(value); });
    RotationSlider->changed.Add(*this, [this](float value) { UpdateRotation(value); });
    auto& picture = *engine::UiRect::Find(*previewImage->Object().Parent());
    auto& sheet = *engine::UiRect::Find(*picture.Object().Parent()->Child("Sheet"));
    // Also after a turn, which places both anew.
    engine::Watch(
        *this,
        [&sheet] {
            return std::pair(engine::UiRect::Find(*sheet.Object().Parent())->Size(),
                             sheet.Form().size);
        },
        [this, &picture, &sheet](const auto&) {
            // The sheet gets its size first, as the columns are fitted to what it leaves them.
            FitSheet(picture, sheet);
            Quvelo::UI::FitColumns(*collectionView);
        });
    QuveloAnalytics::AppendEventCount("emoji_create");
    Start(Begin());
}

engine::Routine EmojiCreateController::Begin() {
    engine::Ref<QuveloContext> avatar(MainAvatar::MainContext());
    if (!avatar) co_return Close();
    {
        MainAvatar::MainContextHold awake;
        auto loading = Loading::Create();
        // The wait also ends when the avatar disappears, and the page may have begun to close
        // meanwhile; both are checked below before a Stage is built.
        co_await engine::While([&avatar] { return avatar && !avatar->WasShown(); });
    }
    if (IsClosing()) co_return;
    if (!avatar) co_return Close();
    stage_ = std::make_unique<Stage>(*avatar);
    previewImage->texture = stage_->Camera().target;
    stickerTransform->CharacterTransform = avatar->Object();
    stickerTransform->CharacterHeight =
        Quvelo::QuveloDeformationSnapshot(*avatar, true).GetHeight();
    stickerTransform->Camera = stage_->Camera();
    co_await LoadContents();
}

void EmojiCreateController::OnClosing() {
    PopupBase::OnClosing();
    // The avatar is given back now, not when the page itself is destroyed. Routines still waiting
    // find stage_ empty when they resume.
    stage_.reset();
}

engine::Routine EmojiCreateController::LoadContents() {
    auto loading = Loading::Create();
    auto found = co_await QuveloContentsExtention::SearchContentsAsync(
        {.keywords = {"emoji", "pose"}, .isMale = true, .withPurchase = true});
    // Who leaves meanwhile has the avatar back.
    if (!stage_) co_return;
    // A failed search counts as an empty one: there is nothing to choose, but InitSticker is still
    // set up.
    for (QuveloContent& content : found.ValueOr({})) {
        std::string category = CategoryOf(content.id);
        if (category.empty()) continue;
        emojiContents_[category].push_back(
            std::make_shared<const QuveloContent>(std::move(content)));
    }
    if (InitSticker) InitializeInitSticker();
    for (auto* category : categories->GetAllBelow<QuveloContentCategory>()) {
        if (category->Object().Get<engine::Toggle>()->isOn) ShowCategory(category->rawCategory);
    }
    if (InitSticker) co_await PlaceDecorations(sticker_.decorations);
    // Taken only after the decorations are back in place, or they would count as the user's own
    // changes in HasUnsavedWork.
    if (stage_) opened_ = engine::ToJson(Description()).Write();
}

// --- What can be chosen ----------------------------------------------------------------------------

const std::vector<EmojiCreateController::Content>& EmojiCreateController::Contents() const {
    // Gives callers something to refer to when the category has no content, without adding an
    // entry to the map.
    static const std::vector<Content> none;
    auto found = emojiContents_.find(category_);
    return found == emojiContents_.end() ? none : found->second;
}

void EmojiCreateController::ShowCategory(const std::string& category) {
    // Set before ReloadData, because the number of cells and their content are both read through
    // category_.
    category_ = category;
    collectionView->SetSelectedIndex(-1);
    collectionView->ReloadData();
}

int EmojiCreateController::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return int(Contents().size());
}

Quvelo::UI::CollectionViewCell* EmojiCreateController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    QuveloContentCellView* cell = category_ == "pose" ? scroller.GetCellView(*poseCellTemplate)
                                                      : scroller.GetCellView(*cellTemplate);
    cell->SetData(Contents().at(size_t(dataIndex)));
    cell->Object().SetActive(true);
    return cell;
}

void EmojiCreateController::OnSelectContent(const Content& content) {
    // Face, pose and background each replace the one before, so each has a handle of its own and
    // choosing a face doesn't stop a pose that is still loading. Content of any other category is
    // added as one more sticker, and several may load at once.
    if (category_ == "facial") {
        Apply(expression_, ApplyFacialExpressions(content->path));
    } else if (category_ == "pose") {
        // A pose without a path is loaded through its thumbnail instead.
        Apply(pose_, ApplyPose(content->path.empty() ? content->thumbnail : content->path));
    } else if (category_ == "background") {
        Apply(background_, ApplyBackground(content->path));
    } else {
        Start(ApplySticker(content, {}));
    }
}

/// Of several taps the last one counts.
void EmojiCreateController::Apply(engine::RoutineHandle& latest, engine::Routine choice) {
    // Stopped before the next one starts, as a slow earlier load could otherwise finish last and
    // replace the newer choice.
    latest.Stop();
    latest = Start(std::move(choice));
}

engine::Routine EmojiCreateController::ApplyPose(std::string path) {
    auto pose = co_await AvatarThumbnail::LoadPose(path);
    if (pose && stage_) stage_->Avatar().SetPose(*pose);
}

engine::Routine EmojiCreateController::ApplyFacialExpressions(std::string path) {
    auto loaded = co_await Quvelo::ForeignAsset::Load(path, AssetType::Bytes);
    // When the load fails the face stays as it is.
    if (!loaded || !loaded->bytes || !stage_) co_return;
    std::string text(loaded->bytes->begin(), loaded->bytes->end());
    stage_->Avatar().ApplyFacialExpressions(QuveloMetadata::BlendShapeItem::ParseItems(text));
}

engine::Routine EmojiCreateController::ApplyBackground(std::string path) {
    auto picture = co_await LoadPicture(path);
    // Only a path whose picture has loaded gets into the sticker. An empty path or a failed load
    // takes the background away: the path is emptied and the image made transparent.
    sticker_.background = picture ? path : "";
    backgroundImage->texture = picture;
    backgroundImage->color.a = picture ? 1 : 0;
}

engine::Routine EmojiCreateController::ApplySticker(
    Content content, std::optional<QuveloSticker::Decoration> decoration) {
    auto picture = co_await LoadPicture(content->path);
    if (!picture) co_return;
    auto& object = engine::SceneObject::Create("Sticker", foregroundPanel->Object());
    object.Add<engine::Picture>().texture = picture;
    object.Add<QuveloContentBehaviour>().content = content;
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    // A newly chosen sticker lies in the middle at 80% of its picture's size: 500 by 400 becomes
    // 400 by 320. A decoration overrides both position and size below.
    constexpr float share = 0.8F;
    engine::Vector2 size{picture->Width(), picture->Height()};
    engine::RectForm form{middle, middle, middle, {0, 0}, size * share};
    if (decoration) {
        form.position = {decoration->x, decoration->y};
        form.size = {decoration->w, decoration->h};
        object.SetLocalAngles({0, 0, decoration->rotation});
        // flipped is optional, and an unset one isn't equal to true, so it leaves the scale alone.
        if (decoration->flipped == true) object.SetLocalScale({-1, 1, 1});
    }
    engine::UiRect::Of(object).SetForm(form);
    // A decoration of InitSticker is done here; only a sticker that was just tapped is selected
    // and animated.
    if (decoration) co_return;
    stickerTransform->Select(&engine::UiRect::Of(object));
    co_await StickerTransformController::SelectAnimation(object);
}

void EmojiCreateController::InitializeInitSticker() {
    sticker_ = *InitSticker;
    QuveloContext& avatar = stage_->Avatar();
    // Goes through background_ like a tap does, so that a background chosen while this one loads
    // replaces it.
    Apply(background_, ApplyBackground(sticker_.background));
    QuveloSticker::ApplyPoseAndBlendShapes(avatar, &sticker_, false, true);
    // Both sliders are set silently, since the avatar already stands where the sticker put it and
    // needn't be moved by them.
    DistanceSlider->SetSilently(avatar.Object().LocalPosition().z);
    // Brings the angle into the slider's terms: 350 becomes -10, and the slider shows 10.
    // UpdateRotation turns 10 back into -10, which is the same direction.
    float turn = std::remainder(avatar.Object().LocalAngles().y, 360.0F);
    RotationSlider->SetSilently(-turn);
}

/// One after the other: the last lies on top.
engine::Routine EmojiCreateController::PlaceDecorations(
    std::vector<QuveloSticker::Decoration> decorations) {
    for (const QuveloSticker::Decoration& decoration : decorations) {
        // Also one that the catalogue has lost.
        auto content = std::make_shared<QuveloContent>();
        // The path is enough: ApplySticker loads the picture from it and Description writes it
        // back.
        content->path = decoration.image;
        co_await ApplySticker(content, decoration);
    }
}

// --- Where the avatar stands -----------------------------------------------------------------------

float EmojiCreateController::Snapped(engine::Slider& slider, float value, float near, bool& snaps) {
    // The caller's flag remembers whether the slider already rested at 0, so the phone ticks once
    // on the way in. With a limit of 5, the values 7, 4 and 2 give 7, then 0 with a tick, then 0
    // without one. Exactly 5 doesn't snap.
    bool isNear = std::abs(value) < near;
    if (isNear && !snaps) HapticUtils::Execute(false);
    snaps = isNear;
    // Silently, or moving the knob to 0 would call the update again from within itself.
    if (isNear) slider.SetSilently(value = 0);
    return value;
}

void EmojiCreateController::UpdateZDistance(float value) {
    value = Snapped(*DistanceSlider, value, 0.05F, snapDistance_);
    if (!stage_) return;
    engine::SceneObject& avatar = stage_->Avatar().Object();
    Vector3 place = avatar.LocalPosition();
    // Only the depth is the slider's; x and y stay, also where MoveToFit has put them.
    avatar.SetLocalPosition({place.x, place.y, value});
}

void EmojiCreateController::UpdateRotation(float value) {
    value = Snapped(*RotationSlider, value, 5, snapRotation_);
    if (stage_) stage_->Avatar().Object().SetLocalAngles({0, -value, 0});
}

void EmojiCreateController::FitCharacterPosition() {
    if (stage_) Start(MoveToFit());
}

engine::Routine EmojiCreateController::MoveToFit() {
    constexpr float length = 0.3F;
    constexpr float distance = -1.9F;
    QuveloContext& avatar = stage_->Avatar();
    float height = Quvelo::QuveloDeformationSnapshot(avatar, true).GetHeight();
    // Puts the avatar half its height and another 0.1 below the camera: with the camera at 1.55
    // and a height of 1.6, y is 1.55 - 0.8 - 0.1 = 0.65.
    Vector3 to{0, stage_->Camera().Object().Position().y - height / 2 - 0.1F, distance};
    Vector3 from = avatar.Object().Position();
    double began = engine::Time::Now();
    for (float share = 0; share < 1;) {
        co_await engine::NextFrame{};
        if (!stage_) co_return;
        // Goes by the clock and not by the number of frames. If a frame comes 0.4 after the
        // beginning, 0.4 / 0.3 is held to 1, so the avatar ends exactly at its goal and the loop
        // stops.
        share = std::min(float(engine::Time::Now() - began) / length, 1.0F);
        avatar.Object().SetPosition(glm::mix(from, to, share));
    }
    // Brings the slider in line with where the avatar now stands, without moving it once more.
    DistanceSlider->SetSilently(distance);
}

void EmojiCreateController::ShowFacialCapture() { Start(CaptureFace()); }

engine::Routine EmojiCreateController::CaptureFace() {
    // The user may take a while to answer, and the page can close meanwhile, so stage_ is asked
    // for afterwards.
    if (!co_await MayUse(NativePermission::Type::CAMERA, "ALERT_AUTH_CHECK_CAMERA")) co_return;
    if (!stage_) co_return;
    auto* page = PopupExtensions::OpenPopuphPage<EmojiFacialCaptureController>(*this);
    if (!page) co_return;
    page->avatar = stage_->Avatar();
    // The capture page shows the same target as this one, so its changes to the avatar are seen
    // through the same camera.
    page->previewImage->texture = stage_->Camera().target;
}

// --- Saving ----------------------------------------------------------------------------------------

QuveloSticker EmojiCreateController::Description() const {
    // Needs stage_, which callers check first. Starting from sticker_ keeps what isn't read from
    // the scene below, such as the id and the background.
    QuveloSticker sticker = sticker_;
    QuveloContext& avatar = stage_->Avatar();
    // Its form isn't part of the pose: whoever shows the sticker adds his own.
    Quvelo::QuveloModifierContext::Suspension formless(*avatar.ModifierContext());
    // Has to be read while the suspension above lives, which is until the end of this method.
    engine::HumanPose pose = Quvelo::QuveloCustomAvatarBuilder::Humanoid(avatar)->Pose();
    sticker.muscles = pose.muscles;
    sticker.bodyPosition = pose.bodyPosition;
    sticker.bodyRotation = pose.bodyRotation;
    sticker.position = avatar.Object().LocalPosition();
    sticker.rotation = avatar.Object().LocalRotation();
    sticker.blendShapes.clear();
    for (const auto& [shape, weight] : avatar.FacialExpression()) {
        // Cuts off what stands before the first dot: "face.JawOpen" becomes "jawopen". A name
        // without a dot stays whole, because npos + 1 is 0.
        std::string name = avatar.Renderer()->mesh->ShapeAt(shape).name;
        name = engine::Text::Lower(name.substr(name.find('.') + 1));
        // Shapes at rest are left out. The mesh counts to 100 and the sticker to 1, so 50 is
        // written as 0.5.
        if (weight != 0) sticker.blendShapes.push_back({name, weight * 0.01F});
    }
    sticker.decorations.clear();
    // The order in the list is kept, as PlaceDecorations lays them down again in that order.
    for (auto* placed : foregroundPanel->Object().GetAllBelow<QuveloContentBehaviour>()) {
        const engine::UiRect& rect = engine::UiRect::Of(placed->Object());
        // ApplySticker mirrors by a negative x scale, and this reads it back. One that isn't
        // mirrored leaves the field unset rather than false.
        const bool isFlipped = placed->Object().LocalScale().x < 0;
        sticker.decorations.push_back({.image = placed->content->path,
                                       .x = rect.Position().x,
                                       .y = rect.Position().y,
                                       .w = rect.Width(),
                                       .h = rect.Height(),
                                       .rotation = placed->Object().LocalAngles().z,
                                       .flipped = isFlipped ? std::optional(true) : std::nullopt});
    }
    return sticker;
}

// Looks for a new sticker that reached the server although its answer didn't reach us. Gives its
// id, "" when there is none, or nullopt when that can't be told now. Say the first list holds a
// and b, and the upload gets no answer: the next save finds a, b and c, loads only c, and if c
// matches what was sent, saves over it instead of adding a second one.
engine::RoutineOf<std::optional<std::string>> EmojiCreateController::FindSent() {
    // Once the earlier ids are known, a request is needed only if some upload went unanswered.
    if (former_ && unanswered_.empty()) co_return "";
    auto request = QuveloServiceManager::GetEmojiList();
    co_await request;
    auto own = request.isSuccess() ? request.Value() : nullptr;
    if (!own) co_return std::nullopt;
    // The first list has to be noted before anything is sent, as later nothing would tell old
    // stickers from new ones. On that first call none counts as new, so the answer is "".
    if (!former_) {
        former_.emplace();
        for (const QuveloStickerModel& each : own->stickers) former_->insert(each.id);
    }
    for (const QuveloStickerModel& each : own->stickers) {
        if (former_->contains(each.id)) continue;
        auto loaded = co_await QuveloSticker::Load(each.id, each.ImageURL(), false);
        // A failure that may pass leaves the question open, since this could be the very sticker.
        // One that stays, or a picture without a description, is skipped.
        if (!loaded && MayComeLater(loaded.Error())) co_return std::nullopt;
        if (!loaded || !loaded->sticker) continue;
        // New ones are sent without.
        loaded->sticker->id.clear();
        // Compared as written text, so a match needs all that is written to be the same.
        if (std::ranges::count(unanswered_, engine::ToJson(*loaded->sticker).Write()) > 0)
            co_return each.id;
    }
    co_return "";
}

// Compares the sticker as it would be written now with how it was when the page had opened. Before
// LoadContents has filled opened_ there is nothing to compare with, so the answer is no.
bool EmojiCreateController::HasUnsavedWork() const {
    return stage_ && !Result && !opened_.empty() &&
           engine::ToJson(Description()).Write() != opened_;
}

void EmojiCreateController::Save() {
    // A second tap while a save is under way is dropped.
    if (!isSaving_ && stage_) engine::Dispatcher::Start(OnSave(), *this);
}

engine::Routine EmojiCreateController::OnSave() {
    // The destructor clears isSaving_ on all the ways out below, also if the routine is destroyed
    // while it waits; otherwise Save would do nothing from then on.
    struct Flag {
        explicit Flag(bool& value) : value(value) { value = true; }
        ~Flag() { value = false; }
        Flag(const Flag&) = delete;
        bool& value;
    } saving(isSaving_);
    stickerTransform->Select(nullptr);
    if (!co_await MessageBox::Ask(
            Localization::Get("ALERT_WAIT"), Localization::Get("EMOJI_CUSTOM_SAVE"),
            Localization::Get("COMMON_CONFIRM_SAVE"), Localization::Get("COMMON_CONFIRM_CANCLE")) ||
        !stage_)
        co_return;
    auto loading = Loading::Create();
    // Owns the copy of the save layout, so that an early return removes it from the scene too.
    struct Canvas {
        engine::Ref<engine::SceneObject> object;
        ~Canvas() {
            if (object) engine::Destroy(*object);
        }
    } canvas{engine::Instantiate(*saveController)};
    auto& drawn = *canvas.object->Get<EmojiSaveController>();
    drawn.Show(*backgroundImage, *foregroundPanel);
    // What Show has set up must be drawn in a frame before Take can fetch it.
    co_await engine::EndOfFrame{};
    if (!stage_) co_return;
    engine::Image artwork = drawn.Take();
    // A sticker that already has an id is saved over; only a new one might have arrived unnoticed.
    if (sticker_.id.empty()) {
        auto sent = co_await FindSent();
        // Sending now could store the same sticker twice, so the save ends. The id is still empty,
        // and the next try asks again.
        if (!sent) {
            Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
            co_return;
        }
        sticker_.id = std::move(*sent);
    }
    if (!stage_) co_return;
    // Read anew after the waits, with the id that FindSent may have found. No wait lies between
    // the check of stage_ and this.
    sticker_ = Description();
    // Nobody sees the old picture again, also where no new one can be kept below.
    using Quvelo::QuveloStickerImage;
    if (QuveloStickerImage::HasCache(stage_->Avatar(), sticker_.id))
        QuveloStickerImage::RemoveCache(stage_->Avatar(), sticker_.id);
    std::string json = engine::ToJson(sticker_).Write();
    // The job works on copies, because both are used again afterwards: the JSON in unanswered_,
    // the artwork for the cached picture.
    auto packed = co_await engine::Jobs::Run(
        [artwork, json] { return QuveloSticker::EncodeWithQVLSChunk(artwork, json); });
    if (!packed) co_return;
    auto request = QuveloServiceManager::SaveEmoji(std::move(*packed), sticker_.id);
    co_await request;
    // It may have been stored all the same, so FindSent will look for this JSON on the next try.
    // With an id there is no need, since sending again replaces the same sticker.
    if (IsUnanswered(request) && sticker_.id.empty()) unanswered_.push_back(json);
    if (!request.isSuccess()) co_return QuveloServiceManager::ShowErrorCodeToast(request, {});
    QuveloAnalytics::AppendEventCount("emoji_save");
    // Not waited for, so the page closes without the quest's answer.
    QuveloServiceManager::ActionRequestAsync({Quvelo::Services::QuestCode::B_001});
    // The old cached picture was removed above, so the new one takes its place. A sticker sent
    // without an id has none to keep it under.
    if (!sticker_.id.empty() && stage_) {
        auto picture = engine::Make<engine::Texture>(std::move(artwork));
        QuveloStickerImage::Render(stage_->Avatar(), sticker_, *picture);
    }
    Close(true);
}
