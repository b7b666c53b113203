#pragma once

#include <string>

#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// An action that asks the user something, and what follows from each answer.
class QuestionAction : public ActionBase {
public:
    ActionSystemCommon::Actions okActions;
    ActionSystemCommon::Actions cancelActions;

    void Initialize(const ActionRun& run) override;
    void Terminate(engine::SceneObject& owner) override;
    bool HasType(std::string_view typeName) override;

protected:
    void Follow(const WorldBasePopup::End& answer, const ActionRun& run,
                std::string_view script) const;
};

/// Opens a popup by its name, or the HUD's screen of that name, to which no actions follow.
class ActionPopup : public QuestionAction {
public:
    WorldBasePopup::LAYER layer = WorldBasePopup::LAYER::POPUP;
    std::string nameSpace = "QuveloWorld";
    std::string key;
    /// For popups that are told what to show.
    std::string jsonParams;
    /// Without: an open one of that name on the layer closes first.
    bool allowMultiple = false;
    /// Seconds until it closes by itself, which counts as agreed; 0: never.
    float autoClose = 0;

    void Do(const ActionRun& run) override;

private:
    engine::Routine Show(ActionRun run);
};

/// Asks with one button or two. Texts or their keys; only the message must be there.
class ActionPopupModal : public QuestionAction {
public:
    StringValue title;
    StringValue message;
    StringValue okButton;
    StringValue cancelButton;

    void Do(const ActionRun& run) override;

private:
    engine::Routine Ask(ActionRun run);
};

/// Shows one of the service's messages for worlds.
class ActionPopupQuveloful : public ActionBase {
public:
    StringValue popupName;
    void Do(const ActionRun& run) override;
};

class ActionToast : public ActionBase {
public:
    TOAST_PRESET preset = TOAST_PRESET::NORMAL;
    StringValue message;
    void Do(const ActionRun& run) override;

private:
    engine::Routine Show();
};

}  // namespace QuveloWorld
