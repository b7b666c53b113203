/*
 * Plays one jump from start to end on the ski jump screen and writes the results into labels. Run
 * is a single routine: it sets a state, awaits the phase in StartEvent and carries the score on
 * from one phase to the next. The taps of the first phase make the score, and the jump and the
 * landing each multiply it.
 */
#include "module/app/world/activity/ski-jump/WorldTestSkiJumpController.h"

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(QuveloWorld::WorldTestSkiJumpController, "QuveloWorld.WorldTestSkiJumpController",
                 skijump, phase1Result, phase2Result, phase3Result, middleScore, finalScore)

namespace QuveloWorld {

namespace {

void Write(const engine::Ref<engine::Label>& label, std::string text) {
    if (label) label->text = std::move(text);
}

}  // namespace

void WorldTestSkiJumpController::OnStart() {
    QuveloScreen::SetPreferOrientation(engine::Orientation::LandscapeLeft);
    // Run uses the screen without asking again, so it is started only if there is one.
    if (!skijump) return;
    skijump->Open();
    Start(Run());
}

engine::Routine WorldTestSkiJumpController::Run() {
    using Screen = WorldSkiJumpController;
    constexpr double pause = 3;
    co_await engine::Seconds(pause);
    skijump->UpdateSkiJumpState(Screen::STATE::DOWNHILL);
    auto taps = co_await skijump->StartEvent(Screen::PHASE::DOWN);
    // A quarter of the square: 20 taps give 100, 40 give 400. No taps give 0, which no later phase
    // can raise.
    float score = float(taps.touchCount) * float(taps.touchCount) * 0.25F;
    Write(phase1Result, "[PHASE1] " + std::to_string(taps.touchCount));

    struct Jump {
        Screen::STATE state;
        Screen::PHASE phase;
        std::string name;
        engine::Ref<engine::Label> result;
        engine::Ref<engine::Label> score;
        std::string scoreName;
    };
    // The order matters, as the score after the jump is what the landing multiplies.
    const Jump jumps[] = {{Screen::STATE::JUMP, Screen::PHASE::JUMP, "[PHASE2] ", phase2Result,
                           middleScore, "[MIDDLE SCORE] "},
                          {Screen::STATE::LAND, Screen::PHASE::LAND, "[PHASE3] ", phase3Result,
                           finalScore, "[FINAL SCORE] "}};
    for (const Jump& jump : jumps) {
        // READY closes the notice of the phase before; otherwise the next text would be ignored.
        skijump->UpdateSkiJumpState(Screen::STATE::READY);
        co_await engine::Seconds(pause);
        skijump->UpdateSkiJumpState(jump.state);
        auto outcome = co_await skijump->StartEvent(jump.phase);
        // Rounded after each phase, with halves going to the even number, and the rounded score is
        // carried on. From 21 taps come 110.25; times 1.2 that is 132, and times 1.5 then 198.
        score = float(engine::RoundEven(score * outcome.magnification));
        Write(jump.result, jump.name + engine::EnumName(outcome.result));
        Write(jump.score, jump.scoreName + engine::Text::Of(score));
        VezeZurozu::Net::Debug::LogFormat(jump.name + "magnification {0}", outcome.magnification);
    }
    skijump->UpdateSkiJumpState(Screen::STATE::RESULT);
}

}  // namespace QuveloWorld
