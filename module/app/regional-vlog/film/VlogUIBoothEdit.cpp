#include "module/app/regional-vlog/film/VlogUIBoothEdit.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "module/app/regional-vlog/film/FilmStage.h"

ENGINE_COMPONENT(QuveloHesparo::VlogUIBoothEdit, "QuveloHesparo.VlogUIBoothEdit", rawImage,
                 timeText, playIcon, pauseIcon, boothSlider, icon, point)
ENGINE_CALLS(QuveloHesparo::VlogUIBoothEdit, OnPlay, OnSave)

namespace QuveloHesparo {

void VlogUIBoothEdit::OnStart() {
    PopupBase::OnStart();
    preStartTime_ = info->time.start;
    playTime_ = std::max(info->time.off - info->time.on, 1) / 1000.0;
    sumTime_ = double(info->Booth()->Duration());
    timeText->text = engine::Format("0:{0:00.0}", {playTime_});
    const auto& clip = info->Object().Get<engine::Picture>()->texture;
    rawImage->texture = clip;
    engine::Vector2 room = engine::UiRect::Of(*rawImage->Object().Parent()).Size();
    engine::Vector2 size(clip->Width(), clip->Height());
    engine::UiRect::Of(rawImage->Object())
        .SetSize(size * std::min(room.x / size.x, room.y / size.y));
    ShowStrip();
    Show(0);
}

void VlogUIBoothEdit::ShowStrip() {
    engine::UiRect& strip = *boothSlider->content;
    float window = engine::UiRect::Of(boothSlider->Object()).Width();
    // A slot can be as short as the service likes.
    constexpr double longest = 20;
    float width = window * float(std::clamp(sumTime_ / playTime_, 1.0, longest));
    strip.SetSize({width, strip.Height()});
    float side = engine::UiRect::Of(*icon).Width();
    for (int i = 0; float(i) * side < width; ++i) {
        engine::SceneObject& tile = i == 0 ? *icon : engine::Instantiate(*icon, icon->Parent());
        engine::UiRect::Of(tile).SetPosition({float(i) * side, 0});
        tile.Get<engine::Picture>()->texture =
            Thumbnail(double(float(i) * side / width) * sumTime_);
    }
    strip.SetPosition({-width * float(preStartTime_ / 1000.0 / std::max(sumTime_, 0.001)), 0});
    boothSlider->moved.Add(*this, [this](engine::Vector2) { OnSliderChange(); });
}

/// What the avatars do then.
engine::Shared<engine::Texture> VlogUIBoothEdit::Thumbnail(double seconds) {
    constexpr int side = 112;
    auto picture = engine::Make<engine::RenderTarget>(side, side);
    info->OnShow(seconds, false);
    info->OnDraw();
    engine::Texture& clip = *info->Object().Get<engine::Picture>()->texture;
    float high = float(clip.Width()) / float(clip.Height());
    engine::Rect middle = high < 1 ? engine::Rect{0, (1 - high) / 2, 1, high}
                                   : engine::Rect{(1 - 1 / high) / 2, 0, 1 / high, 1};
    engine::Draw::Blit(clip, *picture, nullptr, 0, middle);
    return picture;
}

void VlogUIBoothEdit::OnSliderChange() {
    // The list tells where it is when it is first laid out, too.
    if (!std::exchange(isReady_, true) || !info) return;
    const engine::UiRect& strip = *boothSlider->content;
    float share = std::clamp(-strip.Position().x / strip.Width(), 0.0F, 1.0F);
    info->time.start = int32_t(std::lround(double(share) * sumTime_ * 1000));
    Show(0);
}

void VlogUIBoothEdit::Show(double seconds) {
    curTime_ = seconds;
    if (info) info->OnShow(info->time.start / 1000.0 + seconds, !isPause_);
    playIcon->SetActive(isPause_);
    pauseIcon->SetActive(!isPause_);
}

void VlogUIBoothEdit::OnPlay() {
    isPause_ = !isPause_;
    Show(curTime_);
}

void VlogUIBoothEdit::OnFrame() {
    if (!info) return Close();
    if (!isPause_ && !boothSlider->Dragging()) {
        // At its end the motion goes round to where it begins.
        double run = std::max(sumTime_ - info->time.start / 1000.0, 0.05);
        double before = std::exchange(curTime_, curTime_ + double(engine::Time::Delta()));
        if (curTime_ > playTime_) {
            Show(0);
        } else if (int(curTime_ / run) != int(before / run)) {
            Show(curTime_);
        }
    }
    float window = engine::UiRect::Of(boothSlider->Object()).Width();
    point->SetPosition({float(curTime_ / playTime_) * window, point->Position().y});
}

void VlogUIBoothEdit::Close() {
    if (info && !IsClosing()) {
        if (!Result) info->time.start = preStartTime_;
        info->IsSeen() ? info->OnShow(info->time.Inside(info->Film().Time()), false)
                       : info->OnHide();
    }
    PopupBase::Close();
}

}  // namespace QuveloHesparo
