#include "module/app/regional-vlog/film/VlogDataInfo.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Model.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/app/regional-vlog/film/FilmStage.h"
#include "module/app/regional-vlog/film/SceneLight.h"

ENGINE_COMPONENT(QuveloHesparo::VlogDataInfo, "QuveloHesparo.VlogDataInfo", time)

namespace QuveloHesparo {

// --- What fills it ---------------------------------------------------------------------------------

engine::Answer<> VlogDataInfo::Choose(VlogChoice choice) {
    if (rendering_ && choice.LooksLike(choice_)) {
        choice_ = std::move(choice);
        Show();
        return {engine::Nothing{}};
    }
    return AnswerOf(Fill(std::move(choice)));
}

engine::RoutineOf<engine::Result<>> VlogDataInfo::Fill(VlogChoice choice) {
    engine::Ref<VlogDataInfo> self(*this);
    uint32_t question = ++question_;
    // Lists show who will come, and whoever tries again begins with it.
    if (!rendering_) choice_ = choice;
    auto made = co_await VlogBoothRenderer::RenderBooth(choice);
    if (!self || question != question_) co_return engine::Error::Cancelled();
    hasFailed_ = !made;
    if (!made) co_return made.Error();
    if (rendering_) OnHide();
    // Another motion begins at its beginning.
    if (rendering_ && choice.booth->id != choice_.booth->id) time.start = 0;
    bool isFirst = !std::exchange(rendering_, *made);
    choice_ = std::move(choice);
    if (auto* camera = Booth()->MainCamera()) angle_ = camera->angle;
    Show();
    if (IsSeen()) OnShow(time.Inside(Film().Time()), Film().IsPlaying());
    if (isFirst) ApplyEdit();
    co_return engine::Nothing{};
}

void VlogDataInfo::Show() {
    if (!rendering_) return;
    auto& picture = Object().GetOrAdd<engine::Picture>();
    picture.texture = rendering_->Picture();
    engine::UiRect& rect = engine::UiRect::Of(Object());
    float ratio = float(rendering_->Picture()->Width()) / float(rendering_->Picture()->Height());
    rect.SetSize({rect.Width(), rect.Width() / ratio});
    // The film's background is seen around the avatars.
    Booth()->ShowSet(false);
    if (auto* camera = Booth()->MainCamera()) {
        camera->background = {0, 0, 0, 0};
        camera->angle = angle_ / choice_.lensScale;
        camera->shift = choice_.lensOffset;
    }
    // What moves is drawn all the time. Lists also show what isn't in view.
    if (IsSeen() && choice_.HasMotion()) return;
    OnShow(time.start / 1000.0, false);
    DrawNow();
    if (!IsSeen()) OnHide();
}

// --- Fingers ---------------------------------------------------------------------------------------

FilmItem::Mover VlogDataInfo::MoveFromHere() {
    if (!videoInfo.usePostLUT) return FilmItem::MoveFromHere();
    return [this, before = choice_.lensOffset](engine::Vector2 /*units*/, engine::Vector2 shares) {
        constexpr float farthest = 10;
        engine::Vector2 offset = before - choice_.lensScale * shares;
        choice_.lensOffset = glm::clamp(offset, -farthest, farthest);
        Show();
    };
}

FilmItem::Scaler VlogDataInfo::ScaleFromHere() {
    if (!videoInfo.usePostLUT) return FilmItem::ScaleFromHere();
    return [this, before = choice_.lensScale](float ratio) {
        choice_.lensScale = std::clamp(ratio * before, 0.1F, 20.0F);
        Show();
    };
}

// --- Edits -----------------------------------------------------------------------------------------

VlogDataInfo::Look VlogDataInfo::Now() const {
    return {.choice = choice_,
            .rendering = rendering_,
            .angle = angle_,
            .start = time.start,
            .frame = engine::UiRect::Of(Object()).Form(),
            .turn = Object().LocalAngles().z};
}

bool VlogDataInfo::isOnEdit() const {
    Look now = Now();
    return rendering_ && (now.rendering != applied_.rendering || now.start != applied_.start ||
                          now.frame != applied_.frame || now.turn != applied_.turn ||
                          now.choice.lensScale != applied_.choice.lensScale ||
                          now.choice.lensOffset != applied_.choice.lensOffset);
}

void VlogDataInfo::ApplyEdit() { applied_ = Now(); }

void VlogDataInfo::ResetEdit() {
    if (!applied_.rendering) return;
    // What is still being filmed isn't wanted any more.
    ++question_;
    if (rendering_ != applied_.rendering) OnHide();
    choice_ = applied_.choice;
    rendering_ = applied_.rendering;
    angle_ = applied_.angle;
    time.start = applied_.start;
    engine::UiRect::Of(Object()).SetForm(applied_.frame);
    Object().SetLocalAngles({0, 0, applied_.turn});
    Show();
    if (IsSeen()) OnShow(time.Inside(Film().Time()), Film().IsPlaying());
}

// --- Its moments -----------------------------------------------------------------------------------

int VlogDataInfo::RunAt(double inside) const {
    double begin = time.start / 1000.0;
    double run = double(Booth()->Duration()) - begin;
    constexpr double shortest = 0.05;
    // The strip of its motion also shows what comes before its begin.
    return run < shortest || inside < begin ? 0 : int(std::floor((inside - begin) / run));
}

void VlogDataInfo::OnShow(double inside, bool isPlaying) {
    if (!Booth()) return;
    rendering_->Stage()->SetActive(true);
    if (auto* camera = Booth()->MainCamera()) camera->SetEnabled(choice_.HasMotion());
    SceneLight::Of(Film()).Add(*rendering_->Stage(), *choice_.booth);
    if (!choice_.HasMotion()) return;
    run_ = RunAt(inside);
    Booth()->ShowAt(inside - run_ * (double(Booth()->Duration()) - time.start / 1000.0));
    if (isPlaying) Booth()->Play();
}

void VlogDataInfo::OnFrame() {
    if (time.start == 0 || !IsSeen() || !Booth() || !Film().IsPlaying()) return;
    double inside = time.Inside(Film().Time());
    if (RunAt(inside) != run_) OnShow(inside, true);
}

/// Nobody draws what nobody sees.
void VlogDataInfo::OnHide() {
    if (!Booth()) return;
    rendering_->Stage()->SetActive(false);
    SceneLight::Of(Film()).Remove(*rendering_->Stage());
}

/// The film draws it, once.
engine::Answer<> VlogDataInfo::ShowAt(double inside) {
    OnShow(inside, false);
    if (auto* camera = Booth() ? Booth()->MainCamera() : nullptr) camera->SetEnabled(false);
    return {engine::Nothing{}};
}

void VlogDataInfo::OnDraw() {
    // A photo was drawn when it last changed.
    if (choice_.HasMotion()) DrawNow();
}

void VlogDataInfo::DrawNow() {
    auto* camera = Booth() ? Booth()->MainCamera() : nullptr;
    if (!camera) return;
    if (choice_.HasMotion()) return camera->DrawNow();
    // The picture stays, also when those who are in view now are gone.
    SceneLight::Of(Film()).DrawAlone(*rendering_->Stage(), *camera);
}

}  // namespace QuveloHesparo
