#pragma once

#include "engine/ui/TextField.h"
#include "module/app/popup/Popup.h"

/// Opens any link, for developers.
class SchemeSampleController : public PopupBase<bool> {
public:
    engine::Ref<engine::TextField> debugObj;

    void OnStart() override;
    void OnURLSchemeButtonClicked();
    void Run(const std::string& text);

    /// Opens it when fingers touch the screen in a certain order, but not in the released application.
    static void WatchGesture(const engine::Tracked& owner);
};
