/*
 * Builds a page's buttons from one template and ends the page along with the test mode. The
 * template is hidden before the subclass adds its buttons, and AddButton places each copy in the
 * layout.
 */
#include "module/app/samples/SamplePage.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

ENGINE_RECORD(SamplePage, buttonLayout, buttonTemplate)

void SamplePage::OnStart() {
    PopupBase::OnStart();
    buttonTemplate->Object().SetActive(false);
    AddButtons();
    auto isOver = [this] { return IsActive() && !QuveloRuntimeSettings::Active().testMode; };
    // Nobody has seen it come who opened something through it.
    if (QuveloRuntimeSettings::Active().testMode)
        engine::WatchOnce(*this, isOver, std::identity(),
                          [this](bool) { RootAnimation()->Clear(true); });
}

void SamplePage::Close() {
    // Only the active page takes the base's way of closing.
    if (IsActive()) return PopupBase::Close();
    RootAnimation()->Clear(true);
}

HomeMainButton& SamplePage::AddButton(const std::string& caption, std::function<void()> onClick) {
    return buttonTemplate->Copy(*buttonLayout, caption, std::move(onClick));
}
