#include "module/app/samples/SamplePage.h"

#include "engine/base/Record.h"

ENGINE_RECORD(SamplePage, buttonLayout, buttonTemplate)

void SamplePage::OnStart() {
    PopupBase::OnStart();
    buttonTemplate->Object().SetActive(false);
    AddButtons();
}

HomeMainButton& SamplePage::AddButton(const std::string& caption, std::function<void()> onClick) {
    return buttonTemplate->Copy(*buttonLayout, caption, std::move(onClick));
}
