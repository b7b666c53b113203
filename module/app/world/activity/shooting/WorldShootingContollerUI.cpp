/*
 * Draws the shooting screen and knows no rules of the game: it is told what to show, and hands
 * presses on through its event. The place of the aim ties it together, being set in canvas units,
 * read back as a share of the view for the shot's ray, and used as the origin of the judgement,
 * the points and the bullet.
 */
#include "module/app/world/activity/shooting/WorldShootingContollerUI.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingContollerUI, "QuveloWorld.WorldShootingContollerUI",
                 tween, text_score, text_shot, text_max_shot, point, shot, target, transAim, timer,
                 colorNormal, colorRed, go_help_shoot, go_help_info, tutorial)

namespace QuveloWorld {

using engine::Vector2;

// Run before each game, so that a repeated one starts without the last hit, aim or finish effect.
void WorldShootingContollerUI::Reset() {
    ShowAim(false);
    ShowHelpTop(false);
    point->Object().SetActive(false);
    finish_.Clear();
    HideHit();
}

void WorldShootingContollerUI::ShowNumbers(int64_t score, int shots) const {
    text_score->text = engine::Format("{0:#,0}", score);
    text_shot->text = std::to_string(shots);
}
void WorldShootingContollerUI::ShowMostShots(int shots) const {
    text_max_shot->text = engine::Format("/{0}", shots);
}

void WorldShootingContollerUI::ShowAim(bool isShown) const {
    transAim->SetActive(isShown);
    // SetTimer only ever turns it red, so a new aim has to bring the normal colour back.
    if (isShown) timer->color = colorNormal;
}

void WorldShootingContollerUI::ShowHelpTop(bool isAiming) const {
    go_help_shoot->SetActive(isAiming);
    go_help_info->SetActive(!isAiming);
}

void WorldShootingContollerUI::SetTimer(float share) const {
    constexpr float hurry = 0.3F;
    timer->filled = share;
    // With 10 seconds to aim, this is when fewer than 3 are left.
    if (share < hurry) timer->color = colorRed;
}

void WorldShootingContollerUI::MoveAim(Vector2 at) const {
    transAim->SetLocalPosition({at.x, at.y, 0});
}

Vector2 WorldShootingContollerUI::AimInView() const {
    // On this canvas a place in the world is a pixel.
    return Vector2(transAim->Position()) /
           Vector2(float(engine::Screen::Width()), float(engine::Screen::Height()));
}

Vector2 WorldShootingContollerUI::FromView(Vector2 share) const {
    // Undoes AimInView: the share becomes pixels and then a point on this canvas, or the middle if
    // there is none.
    engine::ScreenPoint point(
        share * Vector2(float(engine::Screen::Width()), float(engine::Screen::Height())));
    return engine::Canvas::PointOn(Object(), point).value_or(Vector2());
}

void WorldShootingContollerUI::ShowHit(Vector2 from) {
    // `from` is a share of the radius: 0.4 to the right on a picture 200 high is 40 units.
    float radius = engine::UiRect::Find(*target)->Height() / 2;
    shot->SetLocalPosition({from.x * radius, from.y * radius, 0});
    tween->Play(false);
    showsHit_ = true;
}

void WorldShootingContollerUI::HideHit() {
    // Plays the picture out only if ShowHit brought it in, so it may be called after a miss too.
    if (std::exchange(showsHit_, false)) tween->Play(true);
}

// --- Effects ---------------------------------------------------------------------------------------

void WorldShootingContollerUI::ShowAt(PoolSlot& slot, const std::string& key, Vector2 at,
                                      const std::string& text) {
    slot.Show(key, Object(), [at, text](engine::SceneObject& effect) {
        effect.SetLocalPosition({at.x, at.y, 0});
        auto* label = effect.GetBelow<engine::Label>();
        if (label && !text.empty()) label->text = text;
    });
}

void WorldShootingContollerUI::ShowJudgement(const std::string& key, const std::string& text) {
    constexpr Vector2 above{0, 100};
    ShowAt(judgement_, key, Vector2(transAim->LocalPosition()) + above, text);
}

void WorldShootingContollerUI::ShowPoints(int64_t score) {
    ShowAt(points_, "Shooting/UIFX_PW_Score", Vector2(transAim->LocalPosition()),
           engine::Format("+{0:#,0}P", score));
}

engine::Routine WorldShootingContollerUI::PlayBullet() {
    constexpr Vector2 beside{130, 0};
    constexpr double flight = 0.5;
    // Read once, so the bullet leaves from where the shot was fired even if the aim moves
    // meanwhile.
    Vector2 from(transAim->LocalPosition());
    ShowAt(icon_, "Shooting/UIFX_PW_BulletIcon", from + beside);
    ShowAt(bullet_, "Shooting/UIFX_PW_Bullet", from);
    co_await engine::Seconds(0.1);
    // The label at the other end is given in world coordinates, so the start has to be as well.
    engine::Vector3 start = Object().PointToWorld({from.x, from.y, 0});
    double began = engine::Time::Now();
    float share = 0;
    while (share < 1) {
        // The share is squared for the position, so the bullet speeds up: after half the time it
        // has come a quarter of the way.
        share = std::min(float((engine::Time::Now() - began) / flight), 1.0F);
        if (auto* bullet = bullet_.Get())
            bullet->SetPosition(glm::mix(start, text_shot->Object().Position(), share * share));
        co_await engine::NextFrame();
    }
    load_.Show("Shooting/UIFX_PW_BulletLoad", text_shot->Object());
    bullet_.Clear();
}

}  // namespace QuveloWorld
