/*
 * The kinds of things that can lie in a film: a video, a picture, a text, and another film shown
 * in a grid. Each builds its own Picture in OnCreate. Those that play correct their position in
 * OnShow when it is too far from the film's, and give their own time through Clock so that the
 * film can follow them. Sounds lists what a recording hears, in seconds of the film.
 */
#include "module/app/regional-vlog/film/FilmItems.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/regional-vlog/film/FilmStage.h"

ENGINE_COMPONENT(QuveloHesparo::FilmVideo, "QuveloHesparo.FilmVideo", time, url)
ENGINE_COMPONENT(QuveloHesparo::FilmPicture, "QuveloHesparo.FilmPicture", time, texture, color)
ENGINE_COMPONENT(QuveloHesparo::FilmText, "QuveloHesparo.FilmText", time)
ENGINE_COMPONENT(QuveloHesparo::FilmCopy, "QuveloHesparo.FilmCopy", time, grid)
ENGINE_RECORD(QuveloHesparo::FilmTime, on, off, start)

namespace QuveloHesparo {

namespace {

/// What plays keeps its time by itself; only larger differences are jumps.
constexpr double near = 0.05;

}  // namespace

// --- A video ---------------------------------------------------------------------------------------

void FilmVideo::OnCreate() {
    Object().Add<engine::Picture>().fit = engine::Picture::Fit::Cover;
    player_ = Object().Add<engine::VideoPlayer>([this](engine::VideoPlayer& player) {
        player.url = url;
        player.upright = true;
    });
    // Both handlers are added before Prepare, so that neither event can be missed.
    player_->prepared.Add(*this, [this](const std::string& fault) { Prepared(fault); });
    player_->sought.Add(*this, [this] {
        // The player has arrived, so its own position counts again. If ShowAt is waiting for this
        // seek, its answer is given here.
        sought_.reset();
        if (showing_) showing_->Give(engine::Nothing{});
    });
    player_->Prepare();
}

void FilmVideo::Prepared(const std::string& fault) {
    error = fault;
    if (!fault.empty()) return;
    Object().Get<engine::Picture>()->texture = player_->Picture();
    isReady_ = true;
    // An end of 0 means that none was set, and the video stays for its full length: from 2000 with
    // 5 seconds, until 7000.
    if (time.off == 0) time.off = time.on + Length();
}

// 0 until the video is ready, then rounded to whole milliseconds.
int32_t FilmVideo::Length() const {
    return isReady_ ? int32_t(std::lround(player_->Length() * 1000)) : 0;
}

void FilmVideo::OnShow(double inside, bool isPlaying) {
    // During a seek the player may still report the old position, so the target is compared
    // instead. At 3.00 a wish for 3.04 is left alone; 3.10 seeks.
    if (std::abs(sought_.value_or(player_->Position()) - inside) > near) Seek(inside);
    isPlaying ? player_->Play() : player_->Pause();
}

engine::Answer<> FilmVideo::ShowAt(double inside) {
    player_->Pause();
    // Made before the seek, so that the sought handler finds it even if it is called at once.
    showing_.emplace();
    Seek(inside);
    return showing_->Answer();
}

void FilmVideo::Seek(double inside) {
    sought_ = inside;
    player_->Seek(inside);
}

std::optional<double> FilmVideo::Clock() const {
    // The target, not the old position: otherwise the film would follow the video back to where it
    // was before the seek.
    if (sought_) return sought_;
    return player_->Playing() ? std::optional(player_->Position()) : std::nullopt;
}

std::vector<engine::SoundTrack> FilmVideo::Sounds() const {
    // A video without sound, or one whose player doesn't exist yet, adds no track.
    if (!player_ || !player_->Sound()) return {};
    return {{.clip = player_->Sound(),
             .on = time.on / 1000.0,
             .off = time.off / 1000.0,
             .start = time.start / 1000.0,
             .volume = Film().volume}};
}

// --- What stands still -----------------------------------------------------------------------------

void FilmPicture::OnCreate() {
    auto& picture = Object().Add<engine::Picture>();
    picture.texture = texture;
    picture.color = color;
    picture.fit = engine::Picture::Fit::Cover;
}

void FilmText::OnCreate() {
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    engine::UiRect::Of(Object()).SetForm({middle, middle, middle, {}, {}});
    auto& picture = Object().Add<engine::Picture>();
    auto& label = engine::SceneObject::Create("Text", Object()).Add<engine::Label>();
    label.align = engine::Label::Align::Center;
    label.wrap = false;
    info_ = Object().Add<SubtitleInfo>();
    info_->targetText = label;
    info_->targetImage = picture;
    // In units of the film: 648 when it is 720 wide.
    info_->widest = 0.9F * Film().Size().x;
    info_->Apply();
}

SubtitleInfo& FilmText::Info() const { return *info_; }

void FilmText::Pop() {
    // A second call during the motion is ignored. It would take the enlarged scale for the usual
    // one and leave the text too large.
    if (std::exchange(isPopping_, true)) return;
    constexpr float larger = 0.5F;
    constexpr float seconds = 0.5F;
    QuveloTween::Tween(
        [text = engine::Ref(*this), usual = Object().LocalScale()](float progress) {
            if (!text) return;
            // Starts at one and a half times the usual size and shrinks back to it as progress
            // reaches 1.
            text->Object().SetLocalScale(usual * (1 + larger * (1 - progress)));
            text->isPopping_ = progress < 1;
        },
        seconds, 0, EaseType::easeOutQuad);
}

FilmItem::Scaler FilmText::ScaleFromHere() {
    // The size at the start is copied, so ratios don't multiply up from call to call. From 64, a
    // ratio of 2 gives 128 and one of 6 is held at 320.
    return [this, before = float(info_->FontSize)](float ratio) {
        constexpr int32_t smallest = 32;
        constexpr int32_t largest = 320;
        info_->SetFontSize(std::clamp(int32_t(ratio * before), smallest, largest));
    };
}

// --- Another film ----------------------------------------------------------------------------------

void FilmCopy::OnCreate() {
    float share = 1 / float(grid);
    for (int i = 0; i < grid * grid; ++i) {
        auto& object = engine::SceneObject::Create("Copy", Object());
        const int row = i / grid;
        // In a grid of 2, copy 3 is in column 1 and row 1, so its anchors go from (0.5, 0.5) to
        // (1, 1).
        engine::Vector2 corner = share * engine::Vector2(float(i % grid), float(row));
        engine::UiRect& rect = engine::UiRect::Of(object);
        rect.Fill();
        rect.SetAnchors(corner, corner + share);
        auto& picture = object.Add<engine::Picture>();
        // All copies show the same texture, so the other film is drawn once, however many there
        // are.
        picture.texture = film->Picture();
        picture.fit = engine::Picture::Fit::Cover;
    }
    if (time.off > 0) return;
    // The other film may have no length yet, as its videos are still being prepared. The end is
    // set once, when the length is first above 0.
    engine::WatchOnce(
        *this, [this] { return film ? film->Length() : 0; },
        [](int32_t length) { return length > 0; },
        [this](int32_t length) { time.off = time.on + length; });
}

void FilmCopy::OnShow(double inside, bool isPlaying) {
    // Small differences are left alone, as a seek in each of them would disturb a film that is
    // playing.
    if (std::abs(film->Time() - inside) > near) film->Seek(inside);
    isPlaying ? film->Play() : film->Pause();
}

std::optional<double> FilmCopy::Clock() const {
    return film->IsPlaying() ? std::optional(film->Time()) : std::nullopt;
}

std::vector<engine::SoundTrack> FilmCopy::Sounds() const {
    std::vector<engine::SoundTrack> all;
    // Shifts the other film's times into this one. Seen from 4000 with its content from 1000, that
    // is 3 seconds, so a sound at 1.5 comes at 4.5.
    double later = (time.on - time.start) / 1000.0;
    for (const FilmItem* item : film->Items()) {
        for (engine::SoundTrack track : item->Sounds()) {
            track.on += later;
            // No sound outlasts the copy, even if its own film goes on.
            track.off = std::min(track.off + later, time.off / 1000.0);
            all.push_back(std::move(track));
        }
    }
    return all;
}

}  // namespace QuveloHesparo
