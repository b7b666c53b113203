/*
 * Lets the user build the background from videos, pictures and colours that follow each other
 * without gaps, up to UGC::MaxDuration. New parts come from the media picker through AddVideo or
 * from the background popup through SetBackground, and AutoBGItemLayout then closes the gaps, fits
 * the parts and reports the edit. Refresh answers that by keeping one bar for each ready part on a
 * strip that slides with the film's time. Dragging a bar's ends trims its part, and dragging
 * elsewhere moves through the film. Leaving records the parts when there is no recording of their
 * present state.
 */
#include "module/app/regional-ugc-facecode/editor/UGCBackgroundPanel.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"
#include "module/app/regional-vlog/service/RegionalService.h"

ENGINE_COMPONENT(QuveloHesparo::UGCBackgroundPanel, "QuveloHesparo.UGCBackgroundPanel", strip,
                 mBgItemTemplate, mBgInfoText, mDeleteBtn, confirm)
ENGINE_CALLS(QuveloHesparo::UGCBackgroundPanel, BG_OnOpenPhoto, BG_OnOpenBgPresenter, BG_OnRemove,
             BG_OnConfirm)

namespace QuveloHesparo {

using Layer = FilmStage::Layer;

namespace {

// Item times and lengths count in milliseconds, while Time, Seek and Duration of a film count in
// seconds.
constexpr int32_t second = 1000;

int32_t LengthOf(const FilmItem& part) { return part.time.off - part.time.on; }

}  // namespace

void UGCBackgroundPanel::OnCreate() {
    mBgItemTemplate->Object().SetActive(false);
    // Keeps the film's time from when the finger takes hold, from which Pull reckons.
    strip->taken.Add(*this, [this] { taken_ = Film().Time(); });
    strip->moved.Add(*this, [this](float units) { Pull(units); });
    strip->tapped.Add(*this, [this] { Editor().Select(nullptr); });
}

void UGCBackgroundPanel::OnStart() {
    Film().moved.Add(*this, [this] {
        engine::UiRect& rect = engine::UiRect::Of(strip->Object());
        // The strip moves left as time goes on, by SecondPerLen units for each second.
        rect.SetPosition({-SecondPerLen * float(Film().Time()), rect.Position().y});
    });
}

void UGCBackgroundPanel::Pull(float units) {
    Film().Pause();
    // Here units is the whole way since the finger took hold, not the last step. Pulling to the
    // right by SecondPerLen goes back one second from taken_.
    Film().Seek(taken_ - double(units / SecondPerLen));
}

void UGCBackgroundPanel::Refresh() {
    // The keys are Refs, which turn null when their part is destroyed; such entries go together
    // with their bars.
    std::erase_if(bars_, [](const auto& each) {
        if (!each.first && each.second) engine::Destroy(each.second->Object());
        return !each.first;
    });
    for (FilmItem* part : Film().Items(Layer::Background)) {
        // Parts still loading get no bar; a later Refresh makes it.
        if (!part->IsReady()) continue;
        auto& bar = bars_[*part];
        if (!bar) bar = MakeBar(*part);
        // The bar shows a window into the source, not the place on the film. A part that starts
        // 2000 into its source and lasts 3000 shows 2.0 to 5.0.
        double start = part->time.start / 1000.0;
        bar->Show(start, start + LengthOf(*part) / 1000.0);
        bool isSelected = Editor().Selected() == part;
        bar->SetSelected(isSelected);
        engine::SceneObject& object = bar->Object();
        if (isSelected) object.SetPlace(object.Parent()->ChildCount() - 1);
    }
    engine::UiRect::Of(strip->Object()).SetWidth(float(Film().Duration()) * SecondPerLen);
    mBgInfoText->text =
        Localization::Get("VLOG_UGC_SELECT_SEC", engine::Format("{0:0.0}", {Film().Duration()}));
    Enable(*mDeleteBtn, Editor().Selected() != nullptr);
    Enable(*confirm, Film().Length() > 0);
}

/// Whichever way one leaves, the film is made of the parts as they are.
void UGCBackgroundPanel::OnClose() {
    // With parts but no recording, Recording runs and opens Home itself. With a valid recording
    // Home opens at once. Without parts, an editor whose film is empty too goes back to the list
    // through Reset, while one with items keeps them and opens Home.
    const bool hasParts = Film().Length() > 0;
    if (hasParts && Editor().BgVideoFilePath.empty())
        return void(engine::Dispatcher::Start(Recording(*this), *this));
    bool isNew = !hasParts && Editor().Film().Items().empty();
    isNew ? Editor().Reset() : Editor().OpenPanel(UGC::Panel::Home);
}

// --- New parts -------------------------------------------------------------------------------------

bool UGCBackgroundPanel::HasRoom() const {
    // Asks only whether the film is full, as the length of the new part isn't known yet; AddVideo
    // checks again when it is.
    bool hasRoom = Film().Length() < UGC::MaxDuration * second;
    if (!hasRoom) TellFull();
    return hasRoom;
}
void UGCBackgroundPanel::TellFull() {
    Toast::Show(Toast::Type::Error,
                Localization::Get("CC_TUTORIAL_SELECT_SECOND", UGC::MaxDuration));
}

void UGCBackgroundPanel::BG_OnOpenPhoto() {
    if (!HasRoom()) return;
    MediaChoice::SelectMedia(
        MediaChoice::LargestSize(),
        [self = engine::Ref(*this)](const std::string& path, bool /*isSelected*/) {
            if (!self || path.empty()) return;
            auto refuse = [](Toast::Type type, const char* key) {
                Toast::Show(type, Localization::Get(key));
            };
            if (!engine::Files::Exists(path))
                return refuse(Toast::Type::Warning, "CC_ALERT_MEDIA_FILE_NOT_EXIST");
            // In lower case, so that ".MP4" passes as well. Besides mp4, the endings mov and avi
            // are taken on platforms other than Android.
            std::string ending =
                engine::Text::Lower(std::filesystem::path(path).extension().string());
            bool isOther = engine::Device::Now().platform != "Android" &&
                           (ending == ".mov" || ending == ".avi");
            if (ending != ".mp4" && !isOther)
                return refuse(Toast::Type::Error, "CC_ALERT_MEDIA_FILE_NOT_SUPPORT");
            engine::Dispatcher::Start(AddVideo(self, path), *self);
        },
        Localization::Get("CAPTURE_VIDEO"), false, true);
}

engine::Routine UGCBackgroundPanel::AddVideo(engine::Ref<UGCBackgroundPanel> self,
                                             std::string path) {
    auto loading = Loading::Create();
    // Measured before the new part is added, so that its own length isn't counted twice below.
    int32_t before = self->Film().Length();
    engine::Ref<FilmVideo> video =
        self->Film().Add<FilmVideo>(Layer::Background, [&](FilmVideo& made) { made.url = path; });
    bool isThere = co_await BringPart(video);
    if (!self) co_return;
    // The video may be gone when isThere is false, so its length is asked only after that. With
    // 25000 before, a video of 5000 just fits, and one of 5001 is refused.
    if (isThere && before + video->Length() <= UGC::MaxDuration * second) {
        // The layout gives the video its final time, which the next line seeks to.
        self->AutoBGItemLayout();
        self->Film().Seek(video->time.on / 1000.0);
        co_return;
    }
    // The other parts are as they were, and so is what was recorded of them.
    if (isThere) {
        TellFull();
        // Not by Editor().Remove, whose OnEdited would drop the recorded background although the
        // old parts haven't changed. The panels are therefore told separately below.
        engine::DestroyNow(video->Object());
    } else {
        Toast::Show(Toast::Type::Error, Localization::Get("CC_ALERT_MEDIA_FILE_NOT_SUPPORT"));
    }
    self->Film().Seek(self->Film().Time());
    self->Editor().changed.Raise();
}

// Waits until the video is ready, reports an error, is destroyed or a minute has passed. On false
// it is gone, destroyed here if need be, so callers must not touch it. UGC::ShowBackground uses
// this for the recorded background too.
engine::RoutineOf<bool> UGCBackgroundPanel::BringPart(engine::Ref<FilmVideo> video) {
    constexpr double patience = 60;
    double end = engine::Time::Real() + patience;
    co_await engine::Until([&] {
        return !video || video->IsReady() || !video->error.empty() || engine::Time::Real() > end;
    });
    if (!video) co_return false;
    if (!video->IsReady()) {
        engine::DestroyNow(video->Object());
        co_return false;
    }
    // Its bar shows its first picture.
    constexpr double moment = 5;
    // The result is ignored: a first picture that doesn't come within five seconds is no reason to
    // refuse the video. It may have been destroyed during this wait, hence the new check.
    std::ignore = co_await Within(moment, video->ShowAt(0));
    if (!video) co_return false;
    Fit(*video);
    co_return true;
}

void UGCBackgroundPanel::Fit(FilmItem& part) {
    const auto& picture = part.Object().Get<engine::Picture>()->texture;
    // A part without a texture is a plain colour and covers the whole film.
    if (!picture) return engine::UiRect::Of(part.Object()).Fill();
    float shape = float(picture->Width()) / float(picture->Height());
    engine::Vector2 film = part.Film().Size();
    // A video on a lying film takes the full height, anything else the full width; the other side
    // follows from the shape.
    bool isLying = film.x > film.y && dynamic_cast<FilmVideo*>(&part);
    engine::Vector2 size =
        isLying ? engine::Vector2(film.y * shape, film.y) : engine::Vector2(film.x, film.x / shape);
    // A film is nearly 16 by 9: what is, too, leaves no line at its edges.
    constexpr float hair = 1.01F;
    // The factor by which the part would have to grow to cover the film. On a film of 720 by 1280,
    // a shape of 0.565 gives 720 by about 1274, which lacks only 0.4 percent and is enlarged to
    // cover it. A square of 720 would need 1.78 and keeps its empty edges.
    float missing = std::max(film.x / size.x, film.y / size.y);
    if (missing < hair) size *= std::max(missing, 1.0F);
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    engine::UiRect::Of(part.Object()).SetForm({middle, middle, middle, {}, size});
}

void UGCBackgroundPanel::BG_OnOpenBgPresenter() {
    if (!HasRoom()) return;
    Film().Pause();
    auto* popup = TemplateFactory::Instantiate<DecoBackgroundPresenter>();
    if (!popup) return;
    // Forgets the part of an earlier visit, so that the first choice in this popup adds a part
    // instead of replacing that one.
    chosen_ = {};
    chosenPart_ = {};
    editPop = popup;
    popup->controller = this;
    popup->isBooth = true;
    popup->Open();
}

// Each new choice in the same popup replaces the part made by the one before. An empty Backdrop
// takes the choice back; a fully transparent colour or a missing picture is refused with a
// message, and the popup closes.
void UGCBackgroundPanel::SetBackground(Backdrop background) {
    bool isNothing = background == Backdrop();
    // White is a colour like others: the free picker begins with it.
    bool isRefused = background.IsColor() ? background.IsTransparent() : !background.picture;
    // Kept, because chosenPart_ turns null with the removal. Only if a part went is the layout
    // needed; otherwise the recorded background may stay.
    const bool hadPart = bool(chosenPart_);
    if (hadPart) Editor().Remove(*chosenPart_);
    chosen_ = isNothing || isRefused ? Backdrop() : std::move(background);
    if (!isNothing && isRefused) {
        Toast::Show(Toast::Type::Error, Localization::Get("EMAIL_ERROR_TITLE"));
        if (editPop) editPop->Close();
    }
    // Who only looked at the list has changed nothing.
    if (isNothing || isRefused) return hadPart ? AutoBGItemLayout() : void();
    constexpr int32_t length = 5000;
    int32_t end = Film().Length();
    auto& part = Film().Add<FilmPicture>(Layer::Background, [&](FilmPicture& made) {
        // Added at the end: after 12000 of film, the part lies from 12000 to 17000.
        made.time = {end, end + length};
        made.texture = chosen_.picture;
        if (!made.texture) made.color = chosen_.color;
    });
    chosenPart_ = part;
    AutoBGItemLayout();
    Film().Seek(part.time.on / 1000.0);
}

// --- Their times -----------------------------------------------------------------------------------

/// As long as its source: trimmed, the bar shows a part of it.
void UGCBackgroundPanel::ShowThumbnails(UGCTimelineItem& bar, const engine::Picture& shown) {
    engine::UiRect& strip = engine::UiRect::Of(bar.mIcon->Object());
    if (shown.texture) {
        // A source of 12 seconds makes the strip 12 times SecondPerLen wide, however short the
        // part is trimmed.
        strip.SetWidth(float(SourceLength(*bar.item)) / second * SecondPerLen);
        UGCTimelineItem::ShowAlong(*bar.mIcon, *shown.texture);
    } else {
        strip.Fill();
        bar.mIcon->color = shown.color;
    }
}

UGCTimelineItem& UGCBackgroundPanel::MakeBar(FilmItem& part) {
    engine::SceneObject& original = mBgItemTemplate->Object();
    engine::SceneObject& copy = engine::Instantiate(original, original.Parent());
    auto& bar = *copy.Get<UGCTimelineItem>();
    bar.item = part;
    bar.perSecond = SecondPerLen;
    // Parts keep their order: there is nowhere to move one.
    bar.movesByEnds = false;
    // The copy is as hidden as the template it was made from.
    copy.SetActive(true);
    ShowThumbnails(bar, *part.Object().Get<engine::Picture>());
    bar.tapped.Add(*this, [this, ref = engine::Ref(part)](FilmTime::Drag) {
        if (!ref) return;
        Film().Seek(ref->time.on / 1000.0);
        Editor().Select(ref.Get());
    });
    bar.middle->taken.Add(*this, [this] { taken_ = Film().Time(); });
    bar.dragged.Add(*this, [this, &bar](const FilmTime& before, FilmTime::Drag drag, int32_t by) {
        // Dragging the middle moves through the film, as on the strip. The milliseconds become
        // units because Pull takes those: 1500 goes back by 1.5 seconds.
        if (drag == FilmTime::Drag::Whole) return Pull(float(by) / second * SecondPerLen);
        if (bar.item) Trim(*bar.item, before, drag, by);
        isTrimmed_ = true;
    });
    bar.left.Add(*this, [this] {
        // Only a trim calls for a new layout. After a tap or a pull through the film, the layout
        // would needlessly drop the recorded background.
        if (std::exchange(isTrimmed_, false)) AutoBGItemLayout();
    });
    return bar;
}

int32_t UGCBackgroundPanel::SourceLength(const FilmItem& part) {
    // Pictures and colours have no length of their own, so they can be drawn out to 15 seconds.
    constexpr int32_t still = 15'000;
    const auto* video = dynamic_cast<const FilmVideo*>(&part);
    return video ? video->Length() : still;
}

/// One edge follows the finger; the others come after it when that leaves.
void UGCBackgroundPanel::Trim(FilmItem& part, const FilmTime& before, FilmTime::Drag drag,
                              int32_t by) {
    int32_t length = before.off - before.on;
    int32_t others = 0;
    for (const FilmItem* each : Film().Items(Layer::Background))
        if (each != &part) others += LengthOf(*each);
    // What the other parts leave of the 30 seconds, but at least the present length, so that the
    // limits below always allow no change at all. With 20000 in the others and 4000 here, the part
    // may grow to 10000.
    int32_t most = std::max(UGC::MaxDuration * second - others, length);
    // Begins again from the times before the drag, as `by` counts from there and would otherwise
    // add up.
    part.time = before;
    if (drag == FilmTime::Drag::Begin) {
        by = std::clamp(by, std::max(-before.start, length - most), length);
        // The start in the source and on the film move together, while the end stays. A part that
        // starts 1000 into its source can be drawn out by 1000 at most, even if `by` is -3000.
        part.time.start += by;
        part.time.on += by;
    } else {
        // Nor can the end pass that of the source: with a source of 12000 and a start of 1000,
        // 11000 are left.
        most = std::min(most, SourceLength(part) - before.start);
        part.time.off = before.on + std::clamp(length + by, 0, std::max(most, 0));
    }
    Refresh();
}

// Lays the ready parts end to end: 0 to 5000 and 8000 to 11000 become 0 to 5000 and 5000 to 8000.
// It ends in OnEdited, which drops the recorded background, so call it only when the parts have
// changed.
void UGCBackgroundPanel::AutoBGItemLayout() {
    int32_t now = 0;
    for (FilmItem* part : Film().Items(Layer::Background)) {
        if (!part->IsReady()) continue;
        // Read before time.on is overwritten, as the length is the difference of both times.
        int32_t length = LengthOf(*part);
        part->time.on = now;
        part->time.off = now += length;
    }
    // The first one decides; it may go, as long as others are left.
    auto parts = Film().Items(Layer::Background);
    // Parts that Refresh has already shown have a bar. When none has, these are the first ones,
    // and the film takes its direction from them; this must be asked before OnEdited leads to new
    // bars.
    bool areAllNew =
        std::ranges::none_of(parts, [this](FilmItem* part) { return bars_.contains(*part); });
    if (areAllNew && !parts.empty() && parts[0]->IsReady()) {
        const auto& first = parts[0]->Object().Get<engine::Picture>()->texture;
        // Square pictures and plain colours make the film upright.
        Editor().SetPortrait(!first || first->Width() <= first->Height());
    }
    // After SetPortrait, since the size of the film may have changed for every part.
    for (FilmItem* part : parts)
        if (part->IsReady()) Fit(*part);
    Editor().OnEdited();
}

void UGCBackgroundPanel::BG_OnRemove() {
    // Removal alone leaves a gap, which the layout then closes.
    if (FilmItem* part = Editor().Selected()) Editor().Remove(*part);
    AutoBGItemLayout();
}

void UGCBackgroundPanel::BG_OnConfirm() { OnClose(); }

engine::Routine UGCBackgroundPanel::Recording(engine::Ref<UGCBackgroundPanel> self) {
    // After a failure a draft tries it again.
    co_await self->Editor().RecordBackground();
    // Home opens whether or not the recording succeeded, unless the panel went away meanwhile.
    if (self) self->Editor().OpenPanel(UGC::Panel::Home);
}

}  // namespace QuveloHesparo
