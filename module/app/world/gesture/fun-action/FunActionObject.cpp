/*
 * Runs the shows that hover over a player: a number that rolls to its digits, and a bomb that
 * counts down. ShowObject keeps the callback and starts Play; each Play calls CompleteAction once
 * its result is seen, waits for the echo and destroys its own object.
 */
#include "module/app/world/gesture/fun-action/FunActionObject.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloWorld::SlotObject, "QuveloWorld.SlotObject", slots, result)
ENGINE_COMPONENT(QuveloWorld::CountBomb, "QuveloWorld.CountBomb", totalCount, countLabel, bomb,
                 bang)

namespace QuveloWorld {

namespace {

/// Stays so long after its point.
constexpr float echo = 3;

// PowerOfTen(2) is 100, and power 0 gives 1.
int PowerOfTen(size_t power) {
    int result = 1;
    for (; power > 0; --power) result *= 10;
    return result;
}

}  // namespace

void FunActionObject::ShowObject(int value, std::function<void()> completed) {
    completed_ = std::move(completed);
    Start(Play(value));
}

void FunActionObject::CompleteAction() {
    // Emptied before the call, so a second CompleteAction does nothing.
    if (auto completed = std::exchange(completed_, nullptr)) completed();
}

// --- Numbers ---------------------------------------------------------------------------------------

int SlotObject::MaxValue() const { return PowerOfTen(slots.size()) - 1; }

// Starts at 1, so 0 is never drawn.
int SlotObject::GetRandomValue() const { return engine::Random::Range(1, MaxValue()); }

// Place 0 is the units: DigitOf(57, 1) is 57 / 10 % 10 = 5.
int SlotObject::DigitOf(int number, size_t place) { return number / PowerOfTen(place) % 10; }

engine::Routine SlotObject::Play(int value) {
    constexpr int turns = 12;
    constexpr float turn = 0.08F;
    for (size_t still = 0; still < slots.size(); ++still) {
        for (int i = 0; i < turns; ++i) {
            for (size_t k = still; k < slots.size(); ++k) {
                slots[k]->text = std::to_string((i * 7 + int(k) * 3) % 10);
            }
            co_await engine::Seconds(turn);
        }
        // The first slot gets the highest place. Places beyond the slots are dropped: 12 in a
        // single slot shows 2.
        slots[still]->text = std::to_string(DigitOf(value, slots.size() - 1 - still));
    }
    if (result) result->SetActive(true);
    CompleteAction();
    co_await engine::Seconds(echo);
    engine::Destroy(Object());
}

// --- Bombs -----------------------------------------------------------------------------------------

engine::Routine CountBomb::Play(int /*value*/) {
    for (int left = totalCount; left > 0; --left) {
        countLabel->text = std::to_string(left);
        co_await engine::Seconds(1);
    }
    countLabel->text = "";
    bomb->SetActive(false);
    bang->SetActive(true);
    CompleteAction();
    co_await engine::Seconds(echo);
    engine::Destroy(Object());
}

}  // namespace QuveloWorld
