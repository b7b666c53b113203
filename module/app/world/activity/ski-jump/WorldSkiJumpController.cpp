/*
 * Runs the tapping part of a ski jump on the screen and judges it. A caller picks what is seen
 * with UpdateSkiJumpState and then awaits StartEvent for the phase. While that routine ticks,
 * OnTap leaves a tap in hasInput_ and touched_; the routine picks it up, raises onUpdate and at
 * the end hands the time of the first tap to Judge. The keys of the setting's curves serve twice,
 * as the windows that are drawn and as those a tap is judged by. A text with a dark edge and a
 * notice that opens and closes are defined here too.
 */
#include "module/app/world/activity/ski-jump/WorldSkiJumpController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldSkiJumpWord, "QuveloWorld.WorldSkiJumpWord")
ENGINE_COMPONENT(QuveloWorld::WorldSkiJumpNotice, "QuveloWorld.WorldSkiJumpNotice", noticeText,
                 tweenAnimation)
ENGINE_ENUM(QuveloWorld::WorldSkiJumpController::RESULT, NOT_GOOD, GOOD, GREAT, BEAUTIFUL,
            EXCELLENT, MISS)
ENGINE_COMPONENT(QuveloWorld::WorldSkiJumpController, "QuveloWorld.WorldSkiJumpController",
                 resultConstValue, setting, notice, readyEffect, jumpButton, landButton, area,
                 progress, rects, phaseEffects)

namespace QuveloWorld {

namespace {

using Setting = WorldSkiJumpObjectSetting;

/// By which a phase is judged; null for the one in which every tap counts.
const engine::Curve* WindowsOf(const Setting& setting, WorldSkiJumpController::PHASE phase) {
    if (phase == WorldSkiJumpController::PHASE::DOWN) return nullptr;
    return phase == WorldSkiJumpController::PHASE::JUMP ? &setting.jump : &setting.land;
}

void Show(const engine::Ref<engine::SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

}  // namespace

// Draws each part nine times, eight dark copies in a circle and then the letters over them, so the
// mesh grows to nine times its vertices. The edge is 3.5% of `size` wide: 1.4 for a size of 40.
void WorldSkiJumpWord::OnFill(engine::UiMesh& mesh) {
    QuveloWorldText::OnFill(mesh);
    const float width = size * 0.035F;
    // The edge takes the alpha of the text, so both fade together.
    const engine::Color32 dark(engine::Color{0.13F, 0.16F, 0.30F, color.a});
    constexpr int copies = 8;
    for (engine::UiMesh::Part& part : mesh.parts) {
        // Takes the letters out and leaves an empty part with the same texture, which the loop
        // fills again.
        const engine::UiMesh::Part letters = std::exchange(part, {.texture = part.texture});
        // The last one is the word itself.
        for (int i = 0; i <= copies; ++i) {
            float turn = glm::radians(360.0F / copies * float(i));
            engine::Vector3 aside(std::cos(turn) * width, std::sin(turn) * width, 0);
            auto first = uint32_t(part.vertices.size());
            for (engine::FlatVertex vertex : letters.vertices) {
                if (i < copies) {
                    vertex.position += aside;
                    vertex.color = dark;
                }
                part.vertices.push_back(vertex);
            }
            // Indices count from the start of their own copy, so they are moved by the vertices
            // already there. With 4 vertices the copies start at 0, 4, 8 and so on up to 32.
            for (uint32_t index : letters.indices) part.indices.push_back(first + index);
        }
    }
}

// --- What is to be done ----------------------------------------------------------------------------

void WorldSkiJumpNotice::Open(const std::string& notice) {
    // A second text is dropped, not queued, so Close has to come between two notices.
    if (std::exchange(isOpened_, true)) return;
    if (noticeText) noticeText->text = notice;
    if (tweenAnimation) tweenAnimation->Show();
}

void WorldSkiJumpNotice::Close() {
    if (std::exchange(isOpened_, false) && tweenAnimation) tweenAnimation->Hide();
}

void WorldSkiJumpController::UpdateSkiJumpState(STATE state) {
    const char* text = state == STATE::DOWNHILL ? "QW_Sc_SkiJump_GameInfo_Phase1"
                       : state == STATE::JUMP   ? "QW_Sc_SkiJump_GameInfo_Phase3"
                       : state == STATE::LAND   ? "QW_Sc_SkiJump_GameInfo_Phase5"
                                                : nullptr;
    // A state without a text closes the notice. Going from DOWNHILL straight to JUMP would leave
    // it open with the old words; READY in between avoids that.
    if (notice) text ? notice->Open(MasterData::WorldLocalization::Get(text)) : notice->Close();
    Show(readyEffect, state == STATE::WAIT);
    // This also brings back a button that OnTap has hidden.
    Show(jumpButton, state == STATE::JUMP);
    Show(landButton, state == STATE::LAND);
    Show(area, state == STATE::JUMP || state == STATE::LAND);
}

void WorldSkiJumpController::ShowPhaseResult(RESULT result) const {
    auto shown = size_t(result);
    // A result that has no effect in the list shows nothing.
    if (shown >= phaseEffects.size()) return;
    // It begins anew.
    Show(phaseEffects[shown], false);
    Show(phaseEffects[shown], true);
}

// --- The phases ------------------------------------------------------------------------------------

float WorldSkiJumpController::GetPhaseDuration(const Setting& setting, PHASE phase) {
    if (phase == PHASE::DOWN) return setting.downHillDuration;
    return phase == PHASE::JUMP ? setting.jumpingDuration : setting.landingDuration;
}

WorldSkiJumpController::Outcome WorldSkiJumpController::Judge(const Setting& setting, PHASE phase,
                                                              std::optional<float> firstTap,
                                                              int touchCount) {
    // Begins as a miss worth 0. On the way down there are no windows, so the number of taps is all
    // that gets filled in.
    Outcome outcome{.touchCount = touchCount};
    const engine::Curve* windows = WindowsOf(setting, phase);
    if (!windows) return outcome;
    float length = GetPhaseDuration(setting, phase);
    float share = firstTap && length > 0 ? *firstTap / length : 0;
    // No tap means a share of 0. In the jump that leaves the magnification at 0, while a landing
    // without a tap still gets what its curve holds at 0.
    if (phase == PHASE::LAND || share > 0) outcome.magnification = windows->At(share);
    if (!firstTap) return outcome;
    // Finds the first window that ends at or after the tap; its number is the result. With keys at
    // 0, 0.4, 0.7 and 1 and a length of 2 seconds, a tap at 1 second is past 0.8 but not past 1.4,
    // so window 1 gives GOOD. Windows from the sixth on count as MISS, and so does a tap after the
    // last key.
    for (size_t i = 0; i + 1 < windows->keys.size(); ++i) {
        if (*firstTap > windows->keys[i + 1].time * length) continue;
        outcome.result = RESULT(std::min(i, size_t(RESULT::MISS)));
        break;
    }
    return outcome;
}

engine::RoutineOf<WorldSkiJumpController::Outcome> WorldSkiJumpController::StartEvent(PHASE phase) {
    if (!setting) {
        VezeZurozu::Net::Debug::LogError("[WorldSkiJumpController] Setting is null");
        co_return Outcome();
    }
    phase_ = phase;
    // A tap left over from before the phase must not count in it.
    hasInput_ = false;
    ShowWindows(phase);
    constexpr double tick = 0.03;
    const float duration = GetPhaseDuration(*setting, phase);
    const double began = engine::Time::Real();
    std::optional<float> firstTap;
    int touchCount = 0;
    // Whoever waits may live longer than the screen.
    const engine::Ref self(this);
    // Time is taken from the clock and not added up tick by tick, so late ticks don't stretch the
    // phase. A duration of 0 skips the loop, which also keeps the division below from dividing by
    // zero. A tap that is first seen once the time is over isn't counted.
    for (float elapsed = 0; elapsed < duration; elapsed = float(engine::Time::Real() - began)) {
        if (progress) engine::UiRect::Of(*progress).SetAnchors({0, 0}, {elapsed / duration, 1});
        // Taking the tap frees the flag for the next one. With one tap per tick, 5 seconds allow
        // about 166 at most.
        if (std::exchange(hasInput_, false)) {
            if (!firstTap) firstTap = elapsed;
            onUpdate.Raise(++touchCount, touched_);
        }
        co_await engine::RealSeconds(tick);
        // Has to come right after the wait, before any member is touched again.
        if (!self) co_return Outcome();
    }
    VezeZurozu::Net::Debug::LogFormat("resultDelta {0}", firstTap.value_or(0));
    co_return Judge(*setting, phase, firstTap, touchCount);
}

void WorldSkiJumpController::ShowWindows(PHASE phase) const {
    const engine::Curve* windows = WindowsOf(*setting, phase);
    for (size_t i = 0; i < rects.size(); ++i) {
        if (!rects[i]) continue;
        // Window i lies between keys i and i + 1, so 4 keys fill 3 rects and the others are
        // hidden. Key times are shares of the phase, which is why they serve as anchors unchanged.
        bool isShown = windows && i + 1 < windows->keys.size();
        rects[i]->SetActive(isShown);
        if (isShown) {
            engine::UiRect::Of(*rects[i]).SetAnchors({windows->keys[i].time, 0},
                                                     {windows->keys[i + 1].time, 1});
        }
    }
}

void WorldSkiJumpController::OnTap(const engine::PointerEvent& event) {
    // On the way down all of the screen counts, then only the button that is shown.
    engine::SceneObject* button = phase_ == PHASE::JUMP ? jumpButton.Get() : landButton.Get();
    bool isHit = event.hit && button && event.hit->Object().IsUnder(*button);
    // Until StartEvent has picked up a tap, further ones are dropped and touched_ keeps the place
    // of the first.
    if (hasInput_ || (phase_ != PHASE::DOWN && !isHit)) return;
    hasInput_ = true;
    touched_ = event.position;
    // A hit needs a button, so it can't be null here. It stays hidden until UpdateSkiJumpState
    // shows it again.
    if (phase_ != PHASE::DOWN) button->SetActive(false);
}

}  // namespace QuveloWorld
