#include "module/app/regional-vlog/film/FilmItems.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/regional-vlog/film/FilmStage.h"

ENGINE_COMPONENT(QuveloHesparo::FilmVideo, "QuveloHesparo.FilmVideo", time, url)
ENGINE_COMPONENT(QuveloHesparo::FilmPicture, "QuveloHesparo.FilmPicture", time, texture, color)
ENGINE_COMPONENT(QuveloHesparo::FilmText, "QuveloHesparo.FilmText", time, text, size, color, ground)
ENGINE_RECORD(QuveloHesparo::FilmTime, on, off, start)

namespace QuveloHesparo {

// --- A video ---------------------------------------------------------------------------------------

void FilmVideo::OnCreate() {
    Object().Add<engine::Picture>().fit = engine::Picture::Fit::Cover;
    player_ = Object().Add<engine::VideoPlayer>([this](engine::VideoPlayer& player) {
        player.url = url;
        player.upright = true;
    });
    player_->prepared.Add(*this, [this](const std::string& fault) { Prepared(fault); });
    player_->sought.Add(*this, [this] {
        if (showing_) showing_->Give(engine::Nothing{});
    });
    player_->Prepare();
}

void FilmVideo::Prepared(const std::string& fault) {
    error = fault;
    if (!fault.empty()) return;
    if (time.off == 0) time.off = time.on + int32_t(std::lround(player_->Length() * 1000));
    Object().Get<engine::Picture>()->texture = player_->Picture();
    isReady_ = true;
}

void FilmVideo::OnShow(double inside, bool isPlaying) {
    constexpr double near = 0.05;
    if (std::abs(player_->Position() - inside) > near) player_->Seek(inside);
    isPlaying ? player_->Play() : player_->Pause();
}

engine::Answer<> FilmVideo::ShowAt(double inside) {
    player_->Pause();
    showing_.emplace();
    player_->Seek(inside);
    return showing_->Answer();
}

std::optional<double> FilmVideo::Clock() const {
    return player_->Playing() ? std::optional(player_->Position()) : std::nullopt;
}

std::vector<engine::SoundTrack> FilmVideo::Sounds() const {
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
    picture_ = Object().Add<engine::Picture>();
    auto& inner = engine::SceneObject::Create("Text", Object());
    engine::UiRect::Of(inner).Fill();
    label_ = inner.Add<engine::Label>();
    label_->align = engine::Label::Align::Center;
    label_->wrap = false;
    Apply();
}

void FilmText::Apply() {
    label_->text = text;
    label_->size = float(size);
    label_->color = color;
    picture_->color = ground;
    picture_->radius = float(size) / 3;
    float margin = float(size) * 0.8F;
    engine::UiRect::Of(Object()).SetSize(label_->PreferredSize() +
                                         engine::Vector2(margin, margin / 2));
}

}  // namespace QuveloHesparo
