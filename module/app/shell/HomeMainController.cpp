/*
 * Shows the home screen while no popup is open, and holds the main avatar so that it stands there
 * facing ahead. OnCreate sets up the watches and takes the hold, OnStart adds the avatar's room as
 * a dependency, and OnDestroy gives that one back. Test mode adds a list, built once from two
 * templates, whose buttons open sample pages or links.
 */
#include "module/app/shell/HomeMainController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/popup/Popup.h"
#include "module/app/samples/CameraSampleController.h"
#include "module/app/samples/SampleController.h"
#include "module/app/samples/ShopSampleController.h"

ENGINE_COMPONENT(HomeMainController, "HomeMainController", character, scrollRect, buttonLayout,
                 buttonTemplate, inputFieldTemplate)

namespace {

const std::string samplePackageId = "me.quvelo.sample.minigame";

struct SampleLink {
    const char* caption;
    const char* url;
};
constexpr SampleLink samples[] = {{"Template Sample", "QUVELO://DOVDOV?MODULE=VLOG"},
                                  {"Zombie Sample", "QUVELO://MINIGAMELOAD:4"},
                                  {"FaceCode Sample", "QUVELO://DOVDOV?MODULE=FaceCode"}};

}  // namespace

void HomeMainController::OnCreate() {
    engine::Watch(
        *this, [] { return Popup::PopupCount() == 0; },
        [this](bool isFree) { Object().SetActive(isFree); });
    // Besides showing the screen again, this renews the hold on the avatar and undoes any turn it
    // was given in a popup.
    Popup::onLastPopupClosed().Add(*this, [this] {
        engine::Log::Info("LastPopupClosed");
        ContextRestore();
        Object().SetActive(true);
    });
    engine::Watch(
        *this, [] { return QuveloRuntimeSettings::Active().testMode; },
        [this](bool isTesting) {
            // Leaving test mode only hides the list; its buttons stay for the next time.
            if (!isTesting && scrollRect) scrollRect->SetActive(false);
            if (!isTesting) return;
            engine::Log::Info("TEST MODE RENDER!!");
            BuildTestUI();
        });
    if (character) character->clicked.Add(*this, MainAvatar::OnCharacterClick);
    ContextRestore();
}

// The base's OnStart isn't called, which loses nothing, as OnHandleUrl isn't overridden here.
// Without a room renderer room_ stays empty, and OnDestroy has nothing to remove.
void HomeMainController::OnStart() {
    auto* room = MainAvatar::MainRoomRenderer();
    if (!room) return;
    room->SetFill(1);
    room_ = DependencyActivator::CreateDependencyGroup({&room->Object()});
}

void HomeMainController::OnDestroy() {
    if (room_) room_->Remove();
}

// On a filled optional, emplace ends the old hold before it makes the new one, so calling this
// again doesn't pile up holds.
void HomeMainController::ContextRestore() {
    // The scene shows it by a camera of its own, so only the avatar itself is held.
    avatar_.emplace();
    // The studio's screens turn it by the user's finger, and nothing does here.
    if (auto* avatar = MainAvatar::MainContext()) avatar->Object().SetLocalAngles({0, 0, 0});
}

void HomeMainController::BuildTestUI() {
    scrollRect->SetActive(true);
    // The first call gets false and builds; later ones get true and stop here, so that no button
    // is added twice.
    if (std::exchange(isTestModeInitialize_, true)) return;
    buttonTemplate->Object().SetActive(false);
    inputFieldTemplate->Object().SetActive(false);
    AddButton("Change Sample",
              [this] { PopupExtensions::OpenPopuphPage<SampleController>(&Object()); });
    AddButton("Shop Sample",
              [this] { PopupExtensions::OpenPopuphPage<ShopSampleController>(&Object()); });
    AddButton("Camera Sample",
              [this] { PopupExtensions::OpenPopuphPage<CameraSampleController>(&Object()); });
    for (const SampleLink& sample : samples) {
        AddButton(sample.caption, [url = sample.url] { Links::OpenWithUrl(url, true); });
    }
    engine::TextField& field = AddInputField("PackageId: " + samplePackageId);
    // The text is read at the tap, not now. The callback refers to the field itself, which must
    // live as long as the button.
    AddButton("GameSystem Sample", [&field] {
        std::string id = field.Text().empty() ? samplePackageId : field.Text();
        engine::Log::Info("Try to load package ID : " + id);
        Links::OpenWithUrl("QUVELO://GAMESYSTEM/" + id, true);
    });
}

void HomeMainController::AddButton(const std::string& buttonName, std::function<void()> onClick) {
    buttonTemplate->Copy(*buttonLayout, buttonName, std::move(onClick));
}

engine::TextField& HomeMainController::AddInputField(const std::string& placeholder) {
    auto& made = *engine::Instantiate(inputFieldTemplate->Object(), buttonLayout.Get())
                      .Get<engine::TextField>();
    if (auto* label = made.placeholder ? made.placeholder->Get<engine::Label>() : nullptr)
        label->text = placeholder;
    // The copy is made from a template that BuildTestUI has turned off, so it has to be turned on;
    // its placeholder is set before that.
    made.Object().SetActive(true);
    return made;
}
