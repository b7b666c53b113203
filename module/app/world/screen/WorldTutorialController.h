#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Pointer.h"
#include "module/app/state/SharedVariable.h"

namespace QuveloWorld {

/// Explains something in pages, until it was seen once on this device. A page can be turned after a while.
class WorldTutorialController : public engine::Component, public engine::PointerListener {
public:
    std::vector<engine::Ref<engine::SceneObject>> pages;
    /// What lies elsewhere and goes with it.
    std::vector<engine::Ref<engine::Fade>> tutorialComponents;
    /// Tells that a touch leads on.
    engine::Ref<engine::Label> readyToStartText;
    /// Of each page, in seconds; further pages have the last one's.
    std::vector<float> enableDelays{2, 3};
    std::vector<std::string> pageKeys{"QW_Popup_Help_Touch_Next", "QW_Popup_Help_Touch"};
    float fadeOutDuration = 1;
    /// The preference that keeps whether it was seen.
    engine::Shared<VezeZurozu::Net::StringVariable> TUTORIAL_KEY;

    /// The page that shows, -1 when it begins to go.
    engine::Event<int> onChangePage;

    /// Over the HUD and the panels, below questions; null when the user has seen it.
    static WorldTutorialController* Show(std::string_view content);

    /// It wasn't seen yet.
    bool HasTutorial() const;
    void Open() { Object().SetActive(true); }
    /// Counts as seen.
    void Hide();
    void NextPage();
    void FadeOut();

    void OnStart() override;
    void OnFrame() override;
    int PointerKinds() const override { return Presses; }
    void OnPress(const engine::PointerEvent& event) override;

private:
    void BeginPage();
    void SetAlpha(float alpha) const;

    size_t currentPage_ = 0;
    /// Until the page can be turned.
    float enableDelay_ = 0;
    bool isTouchEnable_ = false;
    float pulse_ = 0;
    bool isFadeOut_ = false;
    float fadeOutCount_ = 0;
};

}  // namespace QuveloWorld
