/*
 * Lays a medium on a canvas before the AR camera, sets background, filter, frame and items around
 * it, and turns the whole into pictures and sound tracks. OnCreate overwrites the shared view
 * settings in ACConfig and OnDestroy puts them back. SetFrame fits the medium into the view and
 * sizes the camera's target, which the drawing methods rely on. Show spreads an Edit over the
 * controllers, and Now gathers it from them again. With a timeline, OnFrame makes items and booth
 * follow the video controller's clock; Follow does so at once for callers that move the clock
 * themselves.
 */
#include "module/app/media-editor/decoration/EditStage.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sharpness.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/ACData.h"
#include "module/KIVRA/view/CanvasCustomScaler.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/media-editor/decoration/ContentTransforms.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/decoration/DecoObjects.h"

ENGINE_COMPONENT(EditStage, "EditStage", shorterSide, IsRunning)

using engine::Vector2;
using KIVRA::ACConfig;
using Mode = ACConfig::CameraViewMode;

float EditLine::ShareOf(double time) const {
    return seconds > 0 ? float(std::clamp((time - begin) / seconds, 0.0, 1.0)) : 0;
}

// --- The medium ------------------------------------------------------------------------------------

namespace {

/// The view for a booth of this width through height.
std::string RatioOf(float shape) {
    struct Row {
        float above;
        const char* ratio;
    };
    // The first row that the shape exceeds wins, so the limits must fall from row to row. A booth
    // of 720 by 1280 has 0.5625, fails the first four and passes 0.4625: "Ratio9To16". At 0.4625
    // or less no row fits and it stays "Original".
    constexpr Row rows[] = {{16 / 9.F - 0.1F, "Ratio16To9"},
                            {4 / 3.F - 0.1F, "Ratio4To3"},
                            {0.9F, "Ratio1To1"},
                            {0.65F, "Ratio3To4"},
                            {0.4625F, "Ratio9To16"}};
    const Row* row =
        std::ranges::find_if(rows, [shape](const Row& one) { return shape > one.above; });
    return row == std::end(rows) ? "Original" : row->ratio;
}

/// Behind all that stands in the picture.
engine::SceneObject& MakeSpace() {
    engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
    auto original = engine::Resources::Load<engine::Template>("kivra/Space");
    return engine::Instantiate(*original, &eye.Object(), engine::Keep::Local,
                               [&eye](engine::SceneObject& made) {
                                   // Just short of the far plane: at the full distance the canvas
                                   // could be clipped away, and much nearer it would cover things
                                   // that belong in front of it.
                                   constexpr float almost = 0.99F;
                                   auto& scaler = *made.Get<KIVRA::CanvasCustomScaler>();
                                   made.Get<engine::Canvas>()->camera = eye;
                                   scaler.targetCamera = eye;
                                   scaler.depth = eye.far * almost;
                               });
}

}  // namespace

// Without a picture or a placement nothing is made or changed, and image_ stays null; the other
// methods take that as the sign that there is nothing to lay out or to restore.
void EditStage::OnCreate() {
    const auto& picture = KIVRA::ACData::Now().frame.picture;
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (!picture || !placement) return;
    space_ = MakeSpace();
    auto& image = engine::SceneObject::Create("GalleryContent", *space_);
    image.Add<engine::Picture>().touchable = false;
    image.SetLayers(placement->Ui2DParent().Layer());
    image_ = image;

    ACConfig& config = ACConfig::Now();
    Vector2 size(picture->Width(), picture->Height());
    // That picture is smaller, and has whole pixels.
    const auto* photo = std::get_if<engine::Shared<engine::Texture>>(&medium);
    // Only the shape is taken from the photo, the width stays that of the session's picture: 100
    // wide with a photo of 20 by 800 gives a height of 4000.
    if (photo && *photo) size.y = size.x * float((*photo)->Height()) / float((*photo)->Width());
    // Has to be read before the next lines overwrite these settings, for OnDestroy gives back
    // exactly this.
    formerView_ = {config.ViewMode(), config.ViewModeOriginal, config.CameraViewOriginalSize};
    config.ViewModeOriginal = Mode::RatioCustom;
    config.ViewRatioCustom = config.CameraViewOriginalSize = size;
    // The order counts: FollowMedium takes the picture's size from ViewRatioCustom, and SetFrame
    // computes its scale from that size and from the units set in between.
    FollowMedium();
    SetUnits(DecoObjects::UnitsHigh());
    SetFrame({});
    // The session may know them from another medium.
    KivraAdapter::Get<IBgController>()->SetBackground({});
    KivraAdapter::Get<IFilterController>()->SetFilter({});
}

/// Things stay where they are when the phone is turned.
void EditStage::SetUnits(float high) {
    unitsHigh_ = high;
    const engine::SceneObject& eye = KivraAdapter::Get<IRenderController>()->ArCamera().Object();
    for (auto* canvas : eye.GetAllBelow<KIVRA::CanvasCustomScaler>(true)) canvas->height = high;
}

// A null image_ means that OnCreate gave up early, so formerView_ was never filled and must not be
// written back.
void EditStage::OnDestroy() {
    if (!image_) return;
    engine::Destroy(*space_);
    if (KivraAdapter::Get<IRenderController>()) SetUnits(0);
    ACConfig& config = ACConfig::Now();
    config.ViewModeOriginal = formerView_.original;
    config.CameraViewOriginalSize = formerView_.size;
    config.SetViewMode(formerView_.mode);
}

engine::Shared<engine::Texture> EditStage::Shown() const {
    if (boothPicture_) return boothPicture_;
    return KIVRA::ACData::Now().frame.picture;
}

void EditStage::ShowBooth(Quvelo::QuveloBooth& booth, engine::Shared<engine::RenderTarget> picture,
                          const engine::SceneObject* touched) {
    // Asked before booth_ is set. Only the first booth chooses a frame by its shape; a later one
    // keeps the frame that the user has by then.
    bool isFirst = !booth_;
    booth_ = booth;
    // The camera of one that stands still rests.
    boothMoves_ = booth.MainCamera() && booth.MainCamera()->Enabled();
    // An empty view has a zero matrix for its place, which no real camera has, so DrawStillBooth
    // draws the new booth at least once.
    boothView_ = {};
    // What the user puts behind is seen around the avatars.
    if (booth.MainCamera()) booth.MainCamera()->background = {};
    boothPicture_ = std::move(picture);
    Vector2 size(boothPicture_->Width(), boothPicture_->Height());
    // Must come before FollowMedium and SetFrame below, which both read the size from here.
    ACConfig::Now().ViewRatioCustom = ACConfig::Now().CameraViewOriginalSize = size;
    if (touched) {
        auto& shown = *image_->Get<engine::Picture>();
        auto* avatars = touched->Get<ContentBoothTransform>();
        if (avatars) avatars->picture = shown.Rect();
        image_->GetOrAdd<BoothPicture>().booth = avatars;
        shown.touchable = true;
    }
    // While the clock runs, MoveBooth only lets the booth play on and never sets its time. So when
    // the clock starts over, the booth has to be put to the new time here, or it would go on from
    // where it was.
    KivraAdapter::Get<IVideoController>()->looped.Add(booth, [this] {
        if (!boothMoves_) return;
        booth_->ShowAt(KivraAdapter::Get<IVideoController>()->Time());
        booth_->Play();
    });
    FollowMedium();
    EditFrame frame = frame_;
    // What is saved of it is transparent around the avatars, unless the user wants a colour there.
    if (isFirst) {
        frame = {.ratio = RatioOf(size.x / size.y), .colorId = ColorId::ConvertToBgId({})};
    }
    SetFrame(frame);
}

engine::Camera* EditStage::BoothCamera() const { return booth_ ? booth_->MainCamera() : nullptr; }

// Cheap enough for each frame: nothing happens while the picture is the same. A new one gets the
// size in ViewRatioCustom, so whoever changes the medium sets that first.
void EditStage::FollowMedium() {
    auto picture = Shown();
    if (!image_ || !picture) return;
    auto& shown = *image_->Get<engine::Picture>();
    if (shown.texture == picture) return;
    shown.texture = picture;
    shown.Rect().SetSize(ACConfig::Now().ViewRatioCustom);
}

// The view mode comes first, because the shape read below and in Resize follows from it. A name
// that is no mode counts as Original, though frame_ keeps the name as given.
void EditStage::SetFrame(EditFrame frame) {
    ACConfig& config = ACConfig::Now();
    config.SetViewMode(engine::ReadEnum<Mode>(frame.ratio).value_or(Mode::Original));
    frame_ = std::move(frame);
    if (image_) {
        // As large as it fits into the view.
        Vector2 view = config.ViewShape() * (unitsHigh_ / config.ViewShape().y);
        // How often the medium fits into the view each way. A view of 750 by 1000 units and a
        // medium of 1500 by 1500 give 0.5 and 0.667.
        Vector2 fit = view / config.ViewRatioCustom;
        // A booth whose shape is about that of the view fills it.
        Vector2 size = config.ViewRatioCustom;
        bool fills =
            booth_ && frame_.ratio != "Original" && RatioOf(size.x / size.y) == frame_.ratio;
        // The smaller factor shows the whole medium and leaves bars, the larger one fills the view
        // and cuts off what juts out. With 0.5 and 0.667 and a frame scale of -20, a medium that
        // doesn't fill gets 0.5 * 0.8 = 0.4.
        float scale =
            (fills ? std::max(fit.x, fit.y) : std::min(fit.x, fit.y)) * (1 + frame_.scale / 100);
        image_->SetLocalScale({scale, scale, 1});
    }
    constexpr engine::Color black{0, 0, 0, 1};
    auto color = ColorId::Read(frame_.colorId);
    KivraAdapter::Get<IBgController>()->SetEditViewColor(color.value_or(black));
    Resize(shorterSide);
}

// Computed as if upright and swapped at the end for a lying view. A view of 54 by 96 with a
// shorter side of 240 gives 240 by 427, since 426.7 is rounded up; 96 by 54 gives 427 by 240.
void EditStage::Resize(int shorterSide) {
    const Vector2 shape = ACConfig::Now().ViewShape();
    const auto [less, more] = std::minmax(shape.x, shape.y);
    int wide = shorterSide > 0 ? shorterSide : KIVRA::ACConst::APP_SAVE_RESOLUTION_WIDTH();
    // Photos of long conversations are that narrow.
    const auto longest = float(KIVRA::ACConst::APP_MAX_PHOTO_SIDE());
    // Narrows the picture when its longer side would pass the limit. If that were 4000, a view of
    // 20 by 800 could be at most 100 wide. At least one pixel remains.
    wide = std::clamp(int(longest * less / more), 1, wide);
    int high = int(std::ceil(more * float(wide) / less));
    if (shape.x > shape.y) std::swap(wide, high);
    auto& target = KivraAdapter::Get<IRenderController>()->ArCamera().target;
    if (target && target->Width() == wide && target->Height() == high) return;
    target = engine::Make<engine::RenderTarget>(wide, high, engine::TargetOptions{.samples = 4});
}

// The next call draws over the same target, and Resize may replace it, so read the pixels before
// either happens.
engine::RenderTarget& EditStage::Draw() {
    engine::Camera& camera = KivraAdapter::Get<IRenderController>()->ArCamera();
    camera.DrawNow();
    return *camera.target;
}

engine::Image EditStage::DrawLarge(int longest) const {
    engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
    auto& shown = *image_->Get<engine::Picture>();
    const auto* photo = std::get_if<engine::Shared<engine::Texture>>(&medium);
    // The session's picture may be smaller than the photo it shows, so the photo itself is drawn
    // where there is one. A booth has only the picture already shown.
    engine::Shared<engine::Texture> original = photo && !booth_ ? *photo : shown.texture;

    // Units of the canvas are as high as the view.
    const Vector2 view = ACConfig::Now().ViewShape();
    // The part of the view's width that the medium takes. If a photo 3000 pixels wide takes 0.75
    // of it, the whole must be 4000 wide to keep each pixel; in a view of 3 to 4 that is 4000 by
    // 5333, which a limit of 4000 on the longer side brings down to 3000 by 4000.
    const float seen =
        shown.Rect().Size().x * image_->LocalScale().x / (unitsHigh_ * view.x / view.y);
    Vector2 size = view * (float(original->Width()) / seen / view.x);
    size *= std::min(float(longest) / std::max(size.x, size.y), 1.0F);
    // The usual target already has as many pixels, so a larger one would gain nothing.
    if (size.x <= float(eye.target->Width())) return Draw().Read();

    // Of so many pixels one sample each is enough, and more would take a phone's memory.
    constexpr float large = 2048;
    auto target =
        engine::RenderTarget::Borrow(int(std::lround(size.x)), int(std::lround(size.y)),
                                     {.samples = std::max(size.x, size.y) > large ? 1 : 4});
    // Lends the full photo to the canvas for one drawing. The second swap must follow on every
    // path, or the large texture would stay on the canvas.
    std::swap(shown.texture, original);
    {
        // Pixels for each unit of the canvas: 4000 pixels over 1000 units make 4.
        engine::Sharpness sharp(size.y / unitsHigh_);
        engine::Draw::Lease lease(eye);
        eye.target = target;
        eye.DrawNow();
    }
    std::swap(shown.texture, original);
    return target->Read();
}

// --- The edit --------------------------------------------------------------------------------------

Edit EditStage::Now() const {
    auto* video = KivraAdapter::Get<IVideoController>();
    // Without music the volume reads as 1, the default of Edit, so an untouched stage equals an
    // empty Edit.
    const engine::SoundSource* music = KivraAdapter::Get<IMusicController>()->MusicSource();
    Edit edit{.background = KivraAdapter::Get<IBgController>()->Background(),
              .filter = KivraAdapter::Get<IFilterController>()->Filter(),
              .frame = frame_,
              .trim = video->trim,
              .videoVolume = video->volume,
              .musicVolume = music ? music->volume : 1};
    for (const auto& item : DecoItemManager::DecoItems()) {
        // Brings the record up to date with what has been moved; a copy taken before it would hold
        // the old place.
        item->Apply();
        edit.items.push_back(*item);
    }
    return edit;
}

engine::RoutineOf<bool> EditStage::Show(Edit edit) {
    // The stage may be destroyed while an item is being restored. The reference turns null then,
    // and the routine must end without touching a member or a controller again.
    engine::Ref<EditStage> self(*this);
    KivraAdapter::Get<IBgController>()->SetBackground(edit.background);
    KivraAdapter::Get<IFilterController>()->SetFilter(edit.filter);
    SetFrame(edit.frame);
    auto* video = KivraAdapter::Get<IVideoController>();
    video->trim = edit.trim;

    DecoItemManager::RemoveAll();
    bool isWhole = true;
    for (DecoModel& item : edit.items) {
        // Waited for one by one, which keeps the order of the edit. A failure is only noted, so
        // the items after it still come.
        bool isThere = co_await DecoItemManager::Restore(std::move(item));
        isWhole = isWhole && isThere;
        if (!self) co_return false;
    }
    // Tracks change both when they come.
    video->volume = edit.videoVolume;
    if (auto* music = KivraAdapter::Get<IMusicController>()->MusicSource()) {
        music->volume = edit.musicVolume;
    }
    co_return isWhole;
}

// --- Time ------------------------------------------------------------------------------------------

EditLine EditStage::Line() const {
    double length = KivraAdapter::Get<IVideoController>()->Duration();
    double seconds = std::min(length, DecoItem::LongestLine);
    // Keeps the whole line inside the medium. With 150 seconds, a line of 60 and a wish to begin
    // at 120, it begins at 90. A short medium always begins at 0.
    return {std::clamp(lineBegin_, 0.0, length - seconds), seconds};
}

// The clock is moved first, because Follow takes the moment from its Time().
engine::Answer<> EditStage::ShowAt(double seconds) {
    auto shown = KivraAdapter::Get<IVideoController>()->ShowAt(seconds);
    Follow();
    return shown;
}

void EditStage::Follow() {
    if (!KivraAdapter::Get<IVideoController>()) return;
    FollowClock();
    // Its picture is only drawn once a frame.
    if (engine::Camera* eye = BoothCamera()) eye->DrawNow();
}

void EditStage::OnFrame() {
    FollowMedium();
    DrawStillBooth();
    if (!IsRunning || !image_) return;
    FollowClock();
    bool isPlaying = KivraAdapter::Get<IVideoController>()->IsPlaying();
    // Items are told only when playing starts or stops, not each frame, and after FollowClock has
    // put them to the right moment.
    if (std::exchange(isPlaying_, isPlaying) == isPlaying) return;
    for (const auto& item : DecoItemManager::DecoItems()) item->SetPlaying(isPlaying);
}

/// While the clock runs it plays by itself: hair and clothes swing then.
void EditStage::MoveBooth(const IVideoController& clock) {
    if (clock.IsPlaying()) {
        booth_->Play();
    } else if (std::exchange(boothTime_, clock.Time()) != clock.Time()) {
        booth_->ShowAt(clock.Time());
    }
}

/// What the user puts behind takes the place of its set. Its camera rests until fingers move it.
void EditStage::DrawStillBooth() {
    engine::Camera* eye = BoothCamera();
    const auto* behind = KivraAdapter::Get<IBgController>();
    if (!eye || !behind) return;
    const bool hasSet = behind->Background().IsTransparent();
    booth_->ShowSet(hasSet);
    if (eye->Enabled()) return;
    // A resting camera draws only when this differs from the last time. Whatever should cause a
    // new drawing therefore has to be part of View.
    View now{eye->Object().ToWorld(), {eye->shift, eye->angle}, engine::Light::Ambient(), hasSet};
    if (std::exchange(boothView_, now) != now) eye->DrawNow();
}

void EditStage::FollowClock() {
    auto* video = KivraAdapter::Get<IVideoController>();
    if (booth_ && boothMoves_ && video->Duration() > 0) MoveBooth(*video);
    float share = Line().ShareOf(video->Time());
    for (const auto& item : DecoItemManager::DecoItems()) {
        if (!item->SceneObjectOnCanvas) continue;
        // Both must hold: the moment lies within the item's part, and items aren't hidden as a
        // whole, unless this one is exempt. Hidden items aren't moved in time; they catch up when
        // they appear.
        bool isThere = item->Contains(share) && (areItemsShown_ || StaysShown(*item));
        if (item->SceneObjectOnCanvas->Active() != isThere) {
            item->SceneObjectOnCanvas->SetActive(isThere);
        }
        if (isThere) item->SeekTo(share, video->Duration());
    }
}

// Avatars in a booth are the medium itself, and a hidden track would fall silent, so
// SetActiveAllItems leaves both alone.
bool EditStage::StaysShown(const DecoItem& item) const {
    auto* manager = Object().Get<DecoItemManager>();
    bool isInBooth = item.Type == DecoModel::DecoType::Character && manager && manager->IsBooth;
    return isInBooth || item.Type == DecoModel::DecoType::Music;
}

void EditStage::SetActiveAllItems(bool isActive) {
    // Remembered for FollowClock, which would otherwise show the items again at the next frame.
    // With true, the loop also shows items outside their part, until FollowClock next sorts them
    // by time.
    areItemsShown_ = isActive;
    for (const auto& item : DecoItemManager::DecoItems()) {
        if (item->SceneObjectOnCanvas && !StaysShown(*item)) {
            item->SceneObjectOnCanvas->SetActive(isActive);
        }
    }
}

std::vector<engine::SoundTrack> EditStage::Sounds() const {
    std::vector<engine::SoundTrack> tracks;
    auto* video = KivraAdapter::Get<IVideoController>();
    double first = video->trim.begin;
    if (auto sound = video->Sound()) {
        tracks.push_back({.clip = sound, .start = first, .volume = video->volume});
    }
    EditLine line = Line();
    for (const auto& item : DecoItemManager::DecoItems()) {
        const auto* source = item->SceneObjectOnCanvas
                                 ? item->SceneObjectOnCanvas->Get<engine::SoundSource>()
                                 : nullptr;
        if (!source || !source->clip) continue;
        // Negative for what began before the trimmed part. Take a line of 20 seconds from 0, a
        // part that begins at 8, and an item trimmed to 0.25 and 0.75: it is on at -3 and off at
        // 7.
        double on = line.TimeOf(item->TrimBegin) - first;
        double off = line.TimeOf(item->TrimEnd) - first;
        // It was over before the part begins.
        if (off <= 0) continue;
        // What was trimmed from the item's own front. With OrgBegin at 0.1 in that example it is
        // 0.15 * 20 = 3 seconds; the 3 seconds lost before the part are added, so the clip starts
        // 6 seconds in, at 0.
        double before = double(item->TrimBegin - item->OrgBegin) * line.seconds;
        tracks.push_back({.clip = source->clip,
                          .on = std::max(on, 0.0),
                          .off = off,
                          .start = before + std::max(-on, 0.0),
                          .volume = source->volume,
                          .loops = source->loops});
    }
    return tracks;
}
