/*
 * Leads the user through pages until a preference marks them as seen. Show puts a copy of the
 * template on the MENU layer, and OnStart begins the first page or hides everything. OnFrame
 * counts down the page's delay; after that a press turns the page or, on the last one, starts the
 * fade, at whose end Hide stores the preference.
 */
#include "module/app/world/screen/WorldTutorialController.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::WorldTutorialController, "QuveloWorld.WorldTutorialController", pages,
                 tutorialComponents, readyToStartText, enableDelays, pageKeys, fadeOutDuration,
                 TUTORIAL_KEY)

namespace QuveloWorld {

namespace {
template <typename T>
T At(const std::vector<T>& values, size_t page) {
    // Pages past the end share the last value: delays of {2, 3} give page 0 two seconds and pages
    // 1 and 5 three. An empty list gives a zero or an empty text.
    return values.empty() ? T() : values[std::min(page, values.size() - 1)];
}
}  // namespace

WorldTutorialController* WorldTutorialController::Show(std::string_view content) {
    auto loaded = engine::Resources::Load<engine::Template>(content);
    auto* pages = loaded ? loaded->Root().Get<WorldTutorialController>() : nullptr;
    auto* popups = WorldPopupUIController::Instance();
    // Asks the component in the template itself, so nothing is instantiated for a tutorial that
    // was already seen.
    if (!pages || !popups || !pages->HasTutorial()) return nullptr;
    auto& shown = engine::Instantiate(*loaded, popups->GetLayer(WorldBasePopup::LAYER::MENU));
    auto* tutorial = shown.Get<WorldTutorialController>();
    tutorial->Open();
    return tutorial;
}

bool WorldTutorialController::HasTutorial() const {
    // 0 means unseen, and Hide writes 1. Without a key there is nothing to remember it by, so the
    // tutorial counts as having none to show.
    return TUTORIAL_KEY && NativePreference::GetInt(engine::Key(TUTORIAL_KEY->value())) == 0;
}

void WorldTutorialController::OnStart() {
    if (HasTutorial()) {
        BeginPage();
    } else {
        Hide();
    }
}

void WorldTutorialController::BeginPage() {
    for (size_t i = 0; i < pages.size(); ++i) pages[i]->SetActive(i == currentPage_);
    enableDelay_ = At(enableDelays, currentPage_);
    // Blocks presses until OnFrame has used up the delay; even a delay of 0 waits for the next
    // frame.
    isTouchEnable_ = false;
    readyToStartText->text = MasterData::WorldLocalization::Get(At(pageKeys, currentPage_));
    readyToStartText->Object().SetActive(false);
    onChangePage.Raise(int(currentPage_));
}

void WorldTutorialController::OnFrame() {
    auto seconds = float(engine::Time::Delta());
    if (!isTouchEnable_) {
        enableDelay_ -= seconds;
        isTouchEnable_ = enableDelay_ <= 0;
        readyToStartText->Object().SetActive(isTouchEnable_);
        pulse_ = 0;
    } else {
        constexpr float least = 0.3F;
        pulse_ += seconds;
        // Swings between 0.3 and 1, one pulse in about 3.14 seconds. As pulse_ was set to 0 when
        // touch was enabled, the text begins at its faintest.
        readyToStartText->color.a = std::abs((1 - least) * std::sin(pulse_)) + least;
    }
    if (!isFadeOut_) return;
    fadeOutCount_ += seconds;
    // With a duration of 1, alpha is 0.75 after a quarter of a second; the minimum keeps it from
    // going below 0 on a late frame.
    SetAlpha(1 - std::min(fadeOutCount_ / fadeOutDuration, 1.0F));
    if (fadeOutCount_ > fadeOutDuration) Hide();
}

void WorldTutorialController::SetAlpha(float alpha) const {
    if (auto* own = Object().Get<engine::Fade>()) own->alpha = alpha;
    for (const auto& part : tutorialComponents) part->alpha = alpha;
}

void WorldTutorialController::OnPress(const engine::PointerEvent& /*event*/) {
    // Presses during the delay or the fade are lost, not kept for later.
    if (!isTouchEnable_ || isFadeOut_) return;
    if (currentPage_ + 1 < pages.size()) {
        NextPage();
    } else {
        FadeOut();
    }
}

void WorldTutorialController::NextPage() {
    // Adding to the page, not subtracting from the size, keeps an empty list from wrapping around.
    // The check is repeated here because others can call this directly.
    if (currentPage_ + 1 >= pages.size()) return;
    ++currentPage_;
    BeginPage();
}

void WorldTutorialController::FadeOut() {
    // The exchange lets repeated calls raise -1 only once. A direct Hide doesn't raise it.
    if (!std::exchange(isFadeOut_, true)) onChangePage.Raise(-1);
}

void WorldTutorialController::Hide() {
    // These lie outside this object, so switching it off wouldn't take them along.
    for (const auto& part : tutorialComponents) part->Object().SetActive(false);
    if (TUTORIAL_KEY) {
        // Also reached from OnStart when it was seen before, where it writes the same 1 again.
        NativePreference::SetInt(engine::Key(TUTORIAL_KEY->value()), 1);
        NativePreference::Save();
    }
    Object().SetActive(false);
}

}  // namespace QuveloWorld
