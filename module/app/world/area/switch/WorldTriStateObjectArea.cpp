/*
 * Switches a place between three sets of objects, for this user alone: no state is sent or
 * received here. A tap runs `Choose`, whose answer goes through `SetState` to `ShowState`.
 */
#include "module/app/world/area/switch/WorldTriStateObjectArea.h"

#include "engine/base/Record.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldTriStateObjectArea, "QuveloWorld.WorldTriStateObjectArea",
                 showOnDefault, showOnA, showOnB, systemAlertTitleKey, systemAlertMessageKey,
                 systemAlertAKey, systemAlertBKey)

namespace QuveloWorld {

void WorldTriStateObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    // `SetState` shows only changes, so the first look has to be set here.
    ShowState();
}

void WorldTriStateObjectArea::OnClick() {
    // A tap while the question is open is ignored.
    if (choice_.Done()) choice_ = Start(Choose());
}

engine::Routine WorldTriStateObjectArea::Choose() {
    auto* popup = WorldSystemPopup::Create({.title = systemAlertTitleKey,
                                            .text = systemAlertMessageKey,
                                            .confirm = systemAlertAKey,
                                            .cancel = systemAlertBKey});
    if (!popup) co_return;
    popup->ApplyChoosePopupLookAndFeel();
    auto answer = popup->Open();
    bool isFirst = co_await answer;
    // A popup that was taken away has no answer, so the look stays; otherwise cancel means B.
    if (!answer.isTakenAway()) SetState(isFirst ? TriState::A : TriState::B);
}

void WorldTriStateObjectArea::SetState(TriState state) {
    if (std::exchange(state_, state) != state) ShowState();
}

void WorldTriStateObjectArea::ShowState() const {
    // In the order of `TriState`, whose value is the index.
    const std::vector<engine::Ref<engine::SceneObject>>* looks[] = {&showOnDefault, &showOnA,
                                                                    &showOnB};
    // First all others go: one object may belong to several.
    for (bool isShown : {false, true}) {
        for (int look = 0; look < 3; ++look) {
            // With A, the first round hides looks 0 and 2, the second shows look 1. An object in
            // both default and A thus ends up visible.
            if ((look == int(state_)) != isShown) continue;
            for (const auto& object : *looks[look]) {
                if (object) object->SetActive(isShown);
            }
        }
    }
}

}  // namespace QuveloWorld
